import { i18nT } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import { useDictationConfigStore } from '@renderer/store/dictation/dictation-config.store'
import { languageOfDictation } from '@renderer/store/dictation/dictation-config-data'
import { useDictationRuntimeStore } from '@renderer/store/dictation/dictation-runtime.store'
import type { DictationStateChange } from '@shared/dictation/events'
import { DictationState } from '@shared/dictation/state'
import { type DictationSystemStatus, NOT_INITIALIZED } from '@shared/dictation/system'
import { I18nKey } from '@shared/i18n/keys'
import type { RealtimeData } from '@shared/live/stream-group'
import { RunningStatus } from '@shared/types/enums'

const runtime = () => useDictationRuntimeStore.getState().actions

const RUNNING_STATUS: Partial<Record<DictationSystemStatus, RunningStatus>> = {
  dictating: RunningStatus.Running,
  error: RunningStatus.Error,
}

/** At rest, dictation waits for its key, or there is none. */
const statusAtRest = () =>
  useDictationConfigStore.getState().system.isEnabled ? RunningStatus.Paused : RunningStatus.Closed

/** Whoever sees the pill is heard. What was heard then becomes text. */
export function followHearing(isOn: boolean): void {
  const { status } = useDictationRuntimeStore.getState()
  if (isOn) {
    runtime().resetTranscribe()
    runtime().clearError()
    runtime().clearProcessingFailure()
    runtime().markStartTime()
    runtime().setStatus(RunningStatus.Running)
    runtime().setDictationUiState(DictationState.LOADING)
  } else if (status === RunningStatus.Running) {
    runtime().setProcessing(true)
    runtime().setDictationUiState(DictationState.TRANSCRIBING)
  }
}

export function followText(data: RealtimeData): void {
  runtime().handleRealtimePayload(data, { locale: languageOfDictation(useDictationConfigStore.getState().general) })
}

/** Whoever presses the key in another program sees nothing of ours, and would wait for words in vain. */
export function tellObstacle(reason: string): void {
  const title = i18nT(I18nKey.home.mainCards.dictation.title)
  ipcAction.utils.systemNotification({ title, body: i18nT(reason) }).catch(() => {})
}

/** Keeps the store in step with the main process. */
export function followState({ type, state = {} }: DictationStateChange): void {
  const { status, error } = state
  // The key's own notice of a failed start says nothing about the system, which has spoken for itself.
  if (type === 'start-failed' && !status) return
  const { errorMessage, engineStarting } = useDictationRuntimeStore.getState()
  // What kept dictation from being switched on says more, and what is under way may still succeed.
  if (error === NOT_INITIALIZED && (engineStarting || errorMessage)) {
    if (errorMessage && !engineStarting) tellObstacle(errorMessage)
    return
  }
  runtime().setProcessing(state.requiresTextInput === true)
  if (type === 'started') runtime().setDictationUiState(DictationState.RECORDING)
  else if (!state.requiresTextInput) runtime().setDictationUiState(DictationState.COMPLETED)
  if (status === 'error' && error) runtime().setError(error)
  else runtime().setStatus((status && RUNNING_STATUS[status]) ?? statusAtRest())
}
