import type { RealtimeData } from '@shared/live/stream-group'

/** A final text takes the place of the preview, and of a final one that it extends or cuts short. */
export function mergeSegment(segments: readonly RealtimeData[], data: RealtimeData): RealtimeData[] {
  const preview = segments.findIndex(({ isNew }) => !isNew)
  if (!data.isNew) return preview < 0 ? [...segments, data] : segments.with(preview, data)

  const others = segments.filter((_, index) => index !== preview)
  const last = others.findLastIndex(({ isNew }) => isNew)
  const text = others[last]?.text
  const isSame = text !== undefined && (data.text.startsWith(text) || text.startsWith(data.text))
  return isSame ? others.with(last, data) : [...others, data]
}

const CLAUSE_END = /[，。,.!?！？；;]$/

/** Chinese clauses are joined by a comma, unless the first has its own mark. A preview counts only at the end. */
export function convertTranscribesToText(segments: readonly RealtimeData[], locale = 'en'): string {
  const pieces = segments
    .filter(({ isNew }, index) => isNew || index === segments.length - 1)
    .map(({ text }) => text.trim())
  if (locale !== 'zh') return pieces.join(' ')
  return pieces.reduce((text, piece) => (!text || CLAUSE_END.test(text) ? text + piece : `${text}，${piece}`), '')
}
