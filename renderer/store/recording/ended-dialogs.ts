/*
 * Closes the recording and live dialogs whose work has ended. Which dialogs were open comes from
 * the earlier state that the caller hands in, whereas whether the work is over is read from the
 * five stores at the moment of the call. A dialog is closed only when both agree.
 */
import { useRealtimeAppStore } from '@renderer/store/live/app.store'
import { useGlobalRealtimeStore } from '@renderer/store/live/global.store'
import { isLiveStatus, type LiveRunningInfo } from '@renderer/store/live/live-fields'
import { useRealtimeMicrophoneStore } from '@renderer/store/live/microphone.store'
import type { useWindowsStore } from '@renderer/store/windows.store'
import { RecordingStatus } from '@shared/types/enums'
import { useQmRecordingAppStore } from './app.store'
import { useQmRecordingMicrophoneStore } from './microphone.store'
import type { RecordingFields } from './recording-fields'

/**
 * A session that is starting or stopping isn't over, even if its status isn't live, so its dialog
 * stays.
 */
const isOver = ({ runningInfo: { status, isStarting, isStopping } }: { runningInfo: LiveRunningInfo }) =>
  !isLiveStatus(status) && !isStarting && !isStopping

/**
 * What could not be saved leaves its dialog open, which would hide the note. One that was not open `before` belongs to
 * whoever is about to record again.
 */
export function closeEndedDialogs(before: ReturnType<typeof useWindowsStore.getState>): void {
  const { actions } = before
  // Stopped is also the status before anything has begun, so an idle dialog counts as ended too.
  const hasStopped = ({ recordingStatus }: RecordingFields) => recordingStatus === RecordingStatus.Stopped
  const dialogs = [
    [before.realtimeMicrophoneModal, isOver(useRealtimeMicrophoneStore.getState()), actions.setRealtimeMicrophoneModal],
    [before.realtimeAppModal, isOver(useRealtimeAppStore.getState()), actions.setRealtimeAppModal],
    [before.globalRealtimeModal, isOver(useGlobalRealtimeStore.getState()), actions.setGlobalModal],
    [before.recordMicroModal, hasStopped(useQmRecordingMicrophoneStore.getState()), actions.setRecordMicroModal],
    [before.recordAppModal, hasStopped(useQmRecordingAppStore.getState()), actions.setRecordAppModal],
  ] as const
  // A dialog opened after `before` was taken has `wasOpen` false and stays, though its store may
  // still say Stopped.
  for (const [wasOpen, hasEnded, setOpen] of dialogs) if (wasOpen && hasEnded) setOpen(false)
}
