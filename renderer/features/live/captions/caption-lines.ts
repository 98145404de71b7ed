import type { RealtimeSessionContentSnapshot } from '@shared/realtime/session-content'
import type { LiveScope } from '@shared/types/live-scope'
import type { Segment } from '@shared/types/segment'

export type CaptionSource = 'realtime-app' | 'whisper'

export interface CaptionLine {
  id: string
  /** Under which the session files the translation. */
  commitId?: string
  text: string
  /** The translation, never blank. */
  secondaryText?: string
  isTranslationPending?: boolean
  source: CaptionSource
}

export const MAX_HISTORY_LINES = 200

export const newest = <Item>(items: readonly Item[]) => items.slice(-MAX_HISTORY_LINES)

export const toCaptionSource = (scope: LiveScope): CaptionSource => (scope === 'app' ? 'realtime-app' : 'whisper')

/** Empty where a translation failed, and nothing where none has come. */
export const translationOf = (translations: Record<string, string>, id?: string): string | undefined =>
  id && Object.hasOwn(translations, id) ? translations[id] : undefined

export function createCaptionLineFromSegment(
  { id, text, stop }: Segment,
  scope: LiveScope,
  translation: string | undefined,
  isTranslationPending: boolean,
): CaptionLine {
  const source = toCaptionSource(scope)
  const secondaryText = translation?.trim() ? translation : undefined
  return { id: id || `${source}-${stop}-${text}`, commitId: id, text, secondaryText, isTranslationPending, source }
}

/** A line still waits for its translation if it did so before, if it had one that is being renewed, or if it is new. */
function isStillPending(previous: CaptionLine | undefined): boolean {
  return !previous || Boolean(previous.isTranslationPending || previous.secondaryText?.trim())
}

/** Translations come from the snapshot alone; the lines so far only tell which ones are still awaited. */
export function buildCaptionLinesFromSnapshot(
  scope: LiveScope,
  snapshot: RealtimeSessionContentSnapshot,
  current: readonly CaptionLine[],
): CaptionLine[] {
  const { translationEnabled, translationMap } = snapshot
  return newest(snapshot.segments).map((segment) => {
    const translation = translationEnabled ? translationOf(translationMap, segment.id) : undefined
    const previous = current.find(({ commitId }) => commitId && commitId === segment.id)
    const isPending = translationEnabled && translation === undefined && isStillPending(previous)
    return createCaptionLineFromSegment(segment, scope, translation, isPending)
  })
}

/** A line keeps the translation that it has. */
export const withTranslation = (line: CaptionLine, translation: string): CaptionLine =>
  line.secondaryText ? line : { ...line, secondaryText: translation, isTranslationPending: false }

export const withoutTranslation = (line: CaptionLine, isTranslationPending: boolean): CaptionLine => ({
  ...line,
  secondaryText: undefined,
  isTranslationPending,
})
