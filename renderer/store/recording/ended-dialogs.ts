import { useRealtimeAppStore } from '@renderer/store/live/app.store'
import { useGlobalRealtimeStore } from '@renderer/store/live/global.store'
import { isLiveStatus, type LiveRunningInfo } from '@renderer/store/live/live-fields'
import { useRealtimeMicrophoneStore } from '@renderer/store/live/microphone.store'
import type { useWindowsStore } from '@renderer/store/windows.store'
import { RecordingStatus } from '@shared/types/enums'
import { useQmRecordingAppStore } from './app.store'
import { useQmRecordingMicrophoneStore } from './microphone.store'
import type { RecordingFields } from './recording-fields'

const isOver = ({ status, isStarting, isStopping }: LiveRunningInfo) =>
  !isLiveStatus(status) && !isStarting && !isStopping

/**
 * What could not be saved leaves its dialog open, which would hide the note. One that was not open `before` belongs to
 * whoever is about to record again.
 */
export function closeEndedDialogs(before: ReturnType<typeof useWindowsStore.getState>): void {
  const { actions } = before
  const isLeft = (isOpen: boolean, { runningInfo }: { runningInfo: LiveRunningInfo }) => isOpen && isOver(runningInfo)
  if (isLeft(before.realtimeMicrophoneModal, useRealtimeMicrophoneStore.getState())) {
    actions.setRealtimeMicrophoneModal(false)
  }
  if (isLeft(before.realtimeAppModal, useRealtimeAppStore.getState())) actions.setRealtimeAppModal(false)
  if (isLeft(before.globalRealtimeModal, useGlobalRealtimeStore.getState())) actions.setGlobalModal(false)
  const hasStopped = ({ recordingStatus }: RecordingFields) => recordingStatus === RecordingStatus.Stopped
  if (before.recordMicroModal && hasStopped(useQmRecordingMicrophoneStore.getState()))
    actions.setRecordMicroModal(false)
  if (before.recordAppModal && hasStopped(useQmRecordingAppStore.getState())) actions.setRecordAppModal(false)
}
