import type { LiveScope } from '@shared/types/live-scope'
import type { Segment } from '@shared/types/segment'

export const SCOPES: readonly LiveScope[] = ['microphone', 'app', 'global']

/** Readers show "stopping" as running. */
export type RealtimeSessionStatus = 'idle' | 'running' | 'paused' | 'stopping' | 'error' | 'closed'

/** All that a live session has to show. The main process holds the true one, and windows their copies. */
export interface RealtimeSessionContentSnapshot {
  scope: LiveScope
  /** Empty while the scope has had no session. */
  sessionId: string
  /** Counts the changes of a session; its first content is number 1. */
  version: number
  status: RealtimeSessionStatus
  /** What is being recognised now, and may still change. */
  previewText: string
  /** Oldest first. */
  segments: Segment[]
  /** By segment key. Empty where a translation failed. */
  translationMap: Record<string, string>
  /** Keys of segments whose translation is on its way. */
  pendingTranslationIds: string[]
  translationEnabled: boolean
  /** A digest: it holds no credential. */
  activeTranslationConfigKey: string | null
  lastError?: string
  /** What the user should know while it lasts: a translation key. */
  notice?: string
}

interface Change<Type extends string> {
  type: Type
  scope: LiveScope
  sessionId: string
  version: number
}

/** Why a session ends by itself. It is told at once, for what was heard may take minutes to save. */
export interface LiveFailure {
  /** May be a translation key. */
  error: string
  /** The sound stopped coming. Otherwise it is the speech engine, or the disk, that failed. */
  isCaptureFailure?: boolean
}

export type RealtimeSessionContentDelta =
  | (Change<'reset'> & { snapshot: RealtimeSessionContentSnapshot })
  | (Change<'status'> & { status: RealtimeSessionStatus; failure?: LiveFailure })
  | (Change<'preview'> & { previewText: string })
  | (Change<'commit'> & { segment: Segment; translationPending: boolean })
  | (Change<'translations'> & { translationMap: Record<string, string> })
  | (Change<'policy'> & { translationEnabled: boolean; activeTranslationConfigKey: string | null })
  | (Change<'notice'> & { notice?: string })
  | (Change<'error'> & { status: 'error'; lastError: string })

export const createEmptyRealtimeSessionContentSnapshot = (scope: LiveScope): RealtimeSessionContentSnapshot => ({
  scope,
  sessionId: '',
  version: 0,
  status: 'idle',
  previewText: '',
  segments: [],
  translationMap: {},
  pendingTranslationIds: [],
  translationEnabled: false,
  activeTranslationConfigKey: null,
})

export const cloneSegment = (segment: Segment): Segment => ({ ...segment })

export const cloneRealtimeSessionContentSnapshot = (
  snapshot: RealtimeSessionContentSnapshot,
): RealtimeSessionContentSnapshot => ({
  ...snapshot,
  segments: snapshot.segments.map(cloneSegment),
  translationMap: { ...snapshot.translationMap },
  pendingTranslationIds: [...snapshot.pendingTranslationIds],
})

/** What a segment's translation is filed under. */
export const resolveRealtimeSegmentKey = ({ id, text }: Segment) => id ?? text

/** Leaves both arguments, and every line, as they are. Whether the change belongs to what a reader holds is for the reader to decide. */
export function applyRealtimeSessionContentDelta(
  current: RealtimeSessionContentSnapshot,
  delta: RealtimeSessionContentDelta,
): RealtimeSessionContentSnapshot {
  const next = { ...current, version: delta.version }
  switch (delta.type) {
    case 'reset':
      return cloneRealtimeSessionContentSnapshot(delta.snapshot)
    case 'status':
      return { ...next, status: delta.status }
    case 'preview':
      return { ...next, previewText: delta.previewText }
    case 'commit': {
      const { segment, translationPending } = delta
      const pending = current.pendingTranslationIds
      return {
        ...next,
        previewText: '',
        segments: [...current.segments, cloneSegment(segment)],
        pendingTranslationIds: translationPending ? [...pending, resolveRealtimeSegmentKey(segment)] : pending,
      }
    }
    case 'translations':
      return {
        ...next,
        translationMap: { ...current.translationMap, ...delta.translationMap },
        pendingTranslationIds: current.pendingTranslationIds.filter((key) => !Object.hasOwn(delta.translationMap, key)),
      }
    case 'policy': {
      const { translationEnabled, activeTranslationConfigKey } = delta
      const pendingTranslationIds = translationEnabled ? current.pendingTranslationIds : []
      return { ...next, translationEnabled, activeTranslationConfigKey, pendingTranslationIds }
    }
    case 'notice':
      return { ...next, notice: delta.notice }
    case 'error':
      return { ...next, status: delta.status, lastError: delta.lastError }
    default:
      return current
  }
}

/** Which content a reader holds, or is offered. */
export type ContentMark = Pick<RealtimeSessionContentSnapshot, 'sessionId' | 'version'>

const isNewer = (held: ContentMark, incoming: ContentMark) =>
  held.sessionId === incoming.sessionId && incoming.version > held.version

/** For a snapshot that was asked for: another session's answer came too late. */
export const shouldHydrateRealtimeSessionContentSnapshot = (held: ContentMark, incoming: ContentMark) =>
  !held.sessionId || isNewer(held, incoming)

export const shouldAcceptRealtimeSessionReset = (held: ContentMark, incoming: ContentMark) =>
  held.sessionId !== incoming.sessionId || isNewer(held, incoming)
