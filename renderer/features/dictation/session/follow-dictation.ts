import { useDictationConfigStore } from '@renderer/store/dictation/dictation-config.store'
import { useDictationRuntimeStore } from '@renderer/store/dictation/dictation-runtime.store'
import type { DictationStateChange } from '@shared/dictation/events'
import { DictationState } from '@shared/dictation/state'
import type { DictationSystemStatus } from '@shared/dictation/system'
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
  runtime().handleRealtimePayload(data, { locale: useDictationConfigStore.getState().general.language })
}

/** Keeps the store in step with the main process. */
export function followState({ type, state = {} }: DictationStateChange): void {
  const { status, error } = state
  // The key's own notice of a failed start says nothing about the system, which has spoken for itself.
  if (type === 'start-failed' && !status) return
  runtime().setProcessing(state.requiresTextInput === true)
  if (type === 'started') runtime().setDictationUiState(DictationState.RECORDING)
  else if (!state.requiresTextInput) runtime().setDictationUiState(DictationState.COMPLETED)
  if (status === 'error' && error) runtime().setError(error)
  else runtime().setStatus((status && RUNNING_STATUS[status]) ?? statusAtRest())
}
