import type { CaptionScope } from '@renderer/features/live/captions/caption.store'
import type { RealtimeSessionContentSnapshot, RealtimeSessionStatus } from '@shared/live/session-content'

/** What of each source the window knows. */
export type SnapshotCache = Record<CaptionScope, RealtimeSessionContentSnapshot>

/** A session that has ended never comes back on screen. */
const STATUS_PRIORITY: Record<RealtimeSessionStatus, number> = {
  running: 5,
  stopping: 4,
  paused: 3,
  idle: 0,
  closed: 0,
  error: 0,
}

const getSnapshotPriority = ({ sessionId, status }: RealtimeSessionContentSnapshot) =>
  sessionId ? STATUS_PRIORITY[status] : 0

/** Which of the two sessions to show. Between equals, the one on screen stays. */
export function resolveActiveScope({ app, microphone }: SnapshotCache, held: CaptionScope | null): CaptionScope | null {
  const lead = getSnapshotPriority(app) - getSnapshotPriority(microphone)
  if (lead !== 0) return lead > 0 ? 'app' : 'microphone'
  return getSnapshotPriority(app) > 0 ? (held ?? 'app') : null
}
