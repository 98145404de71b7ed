import type { SessionStatus } from '@renderer/features/recording/session-status'
import type { LiveRunningInfo } from '@renderer/store/live/live-fields'
import { RunningStatus } from '@shared/types/enums'

/** Shared by the microphone and one program, which differ in what an idle screen has to say. */
export function resolveSessionStatus(
  { status, isStarting }: Pick<LiveRunningInfo, 'status' | 'isStarting'>,
  idle: SessionStatus,
): SessionStatus {
  if (isStarting) return 'starting'
  if (status === RunningStatus.Running) return 'recording'
  if (status === RunningStatus.Paused) return 'paused'
  return status === RunningStatus.Error ? 'disconnected' : idle
}
