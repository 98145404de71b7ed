/*
 * Turns messages from the main process into changes of the dictation window's runtime store.
 * Status changes find their stage in STAGE_OF, while state changes go through outcomeOf, which
 * gives a running status and sometimes a stage as well. The choice between pill and bar is not
 * stored here but handed to the caller.
 */
import { useListenManyIPC } from '@renderer/ipc/listen'
import { type DictationStateChange, DictationStatus } from '@shared/dictation/events'
import { DictationState } from '@shared/dictation/state'
import { RunningStatus } from '@shared/types/enums'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { useDictationRuntimeActions, useDictationRuntimeStore } from './runtime.store'

/**
 * Idle has no entry, because the listener turns it into a new dictation before it looks here.
 */
const STAGE_OF = {
  [DictationStatus.Starting]: DictationState.LOADING,
  [DictationStatus.Recording]: DictationState.RECORDING,
  [DictationStatus.Processing]: DictationState.TRANSCRIBING,
  [DictationStatus.Rewriting]: DictationState.AI_PROCESSING,
  [DictationStatus.Inputting]: DictationState.TYPING,
  [DictationStatus.Copied]: DictationState.COPIED,
  [DictationStatus.Error]: DictationState.CLOSING,
}

/**
 * Without a second value the stage on the screen stays as it is. 'stopped' with the text 'Hello'
 * not yet delivered gives only Closed, and with an empty state it gives Closed and COMPLETED.
 */
function outcomeOf({ type, state }: DictationStateChange): [RunningStatus, DictationState?] {
  if (type === 'started') return [RunningStatus.Running]
  if (type === 'stopped') {
    // The main window still has the text. What it does with it, the status tells.
    const isOnItsWay = Boolean(state?.transcribeText) && !state?.isDelivered
    return isOnItsWay ? [RunningStatus.Closed] : [RunningStatus.Closed, DictationState.COMPLETED]
  }
  return [type === 'cancelled' ? RunningStatus.Closed : RunningStatus.Error, DictationState.CLOSING]
}

/** Keeps the window's store in step with the dictation, and tells of each change between pill and bar. */
export function useDictationListeners(onModeChange: (isRealtime: boolean) => void): void {
  const actions = useDictationRuntimeActions()
  useListenManyIPC(
    () => ({
      [Channel.DictationStatusChange]: ({ status }) => {
        // Sent whenever the window is shown, and only then.
        if (status === DictationStatus.Idle) actions.beginDictation()
        else actions.setDictationUiState(STAGE_OF[status])
      },
      [Channel.DictationRealtimeMode]: ({ realtimeDictation }) => onModeChange(realtimeDictation),
      [Channel.DictationRunData]: actions.handleRealtimePayload,
      // Unlike DictationError below, this leaves the stage alone.
      [Channel.DictationRunError]: ({ error }) => actions.setError(error),
      [Channel.DictationError]: ({ error }) => {
        // The message goes in before the stage, so that closing shows a warning and not a tick.
        actions.setError(error)
        actions.setDictationUiState(DictationState.CLOSING)
      },
      [Channel.DictationStateChanged]: (change) => {
        const [status, stage] = outcomeOf(change)
        actions.setStatus(status)
        // Read when the message arrives, to get the present stage. The note about the clipboard
        // must outlast the 'stopped' that may follow it.
        const isCopied = useDictationRuntimeStore.getState().dictationUiState === DictationState.COPIED
        if (stage && !isCopied) actions.setDictationUiState(stage)
        if (status === RunningStatus.Error && change.state?.error) actions.setError(change.state.error)
      },
      [Channel.DictationVolume]: ({ volume }) => actions.setVolume(volume),
      [Channel.DictationDebugMode]: ({ enabled }) => actions.setDebugMode(enabled),
    }),
    [],
    [Channel.DictationRunData, Channel.DictationVolume],
  )
}
