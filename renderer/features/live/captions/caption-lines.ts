import type { RealtimeSessionContentSnapshot } from '@shared/live/session-content'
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

/** Only what the main process still awaits gets a mark: nobody translates what was said before that was switched on. */
export function buildCaptionLinesFromSnapshot(
  scope: LiveScope,
  { segments, translationEnabled, translationMap, pendingTranslationIds }: RealtimeSessionContentSnapshot,
): CaptionLine[] {
  const pending = new Set(translationEnabled ? pendingTranslationIds : [])
  return newest(segments).map((segment) => {
    const translation = translationEnabled ? translationOf(translationMap, segment.id) : undefined
    return createCaptionLineFromSegment(segment, scope, translation, pending.has(segment.id ?? ''))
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
