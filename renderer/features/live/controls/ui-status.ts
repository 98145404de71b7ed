import type { SessionStatus } from '@renderer/features/recording/session-status'
import { isLiveStatus, type LiveRunningInfo } from '@renderer/store/live/live-fields'
import { RunningStatus } from '@shared/types/enums'

/** Shared by the microphone and one program, which differ in what an idle screen has to say. */
export function resolveSessionStatus(
  { status, isStarting, isStopping }: Pick<LiveRunningInfo, 'status' | 'isStarting' | 'isStopping'>,
  idle: SessionStatus,
): SessionStatus {
  if (isStarting) return 'starting'
  if (isStopping && isLiveStatus(status)) return 'finishing'
  if (status === RunningStatus.Running) return 'recording'
  if (status === RunningStatus.Paused) return 'paused'
  return status === RunningStatus.Error ? 'disconnected' : idle
}
