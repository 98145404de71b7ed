/*
 * Picks the fallback status for the shared resolver: finished for a session that is done,
 * otherwise idle with a source selected and selectSource without one.
 */
import type { SessionStatus } from '@renderer/features/recording/session-status'
import type { LiveRunningInfo } from '@renderer/store/live/live-fields'
import { resolveSessionStatus } from '../controls/ui-status'

export function getRealtimeAppUiStatus(
  runningInfo: Pick<LiveRunningInfo, 'status' | 'isStarting' | 'isStopping' | 'isRunningDone'>,
  hasSelectedWindow: boolean,
): SessionStatus {
  const ready = hasSelectedWindow ? 'idle' : 'selectSource'
  return resolveSessionStatus(runningInfo, runningInfo.isRunningDone ? 'finished' : ready)
}
