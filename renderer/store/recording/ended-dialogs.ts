import { useRealtimeAppStore } from '@renderer/store/live/app.store'
import { useGlobalRealtimeStore } from '@renderer/store/live/global.store'
import { isLiveStatus, type LiveRunningInfo } from '@renderer/store/live/live-fields'
import { useRealtimeMicrophoneStore } from '@renderer/store/live/microphone.store'
import { useWindowsStore } from '@renderer/store/windows.store'
import { RecordingStatus } from '@shared/types/enums'
import { useQmRecordingAppStore } from './app.store'
import { useQmRecordingMicrophoneStore } from './microphone.store'
import type { RecordingFields } from './recording-fields'

const isOver = ({ status, isStarting, isStopping }: LiveRunningInfo) =>
  !isLiveStatus(status) && !isStarting && !isStopping

/** What could not be saved leaves its dialog open, which would hide the note. */
export function closeEndedDialogs(): void {
  const { actions } = useWindowsStore.getState()
  if (isOver(useRealtimeMicrophoneStore.getState().runningInfo)) actions.setRealtimeMicrophoneModal(false)
  if (isOver(useRealtimeAppStore.getState().runningInfo)) actions.setRealtimeAppModal(false)
  if (isOver(useGlobalRealtimeStore.getState().runningInfo)) actions.setGlobalModal(false)
  const hasStopped = ({ recordingStatus }: RecordingFields) => recordingStatus === RecordingStatus.Stopped
  if (hasStopped(useQmRecordingMicrophoneStore.getState())) actions.setRecordMicroModal(false)
  if (hasStopped(useQmRecordingAppStore.getState())) actions.setRecordAppModal(false)
}
