import type { TranslationLines, TranslationMeta } from '@shared/types/records'

/** Blanks and nothing are no text. */
export const hasText = (text: string | null | undefined) => Boolean(text?.trim())

const LETTER = /\p{L}/u

/** A "♪" or "2026" reads the same in every language, and stands for itself. */
export const needsTranslating = (text: string) => LETTER.test(text)

/** The lines that may be made anew since their segments have changed. What the user may have written is not among them. */
export const linesToRenew = (meta: TranslationMeta | null | undefined) => (meta?.writtenLines && meta.staleLines) ?? []

/**
 * How much of the texts has a line, in whole percent: at least 1 once there is one, and 100 only with all. A text that
 * says nothing needs none.
 */
export function resolveTranslationProgress(
  texts: string[],
  lines?: TranslationLines | null,
  staleLines?: number[],
): number {
  const stale = new Set(staleLines)
  const rows = [...texts.keys()].filter((index) => hasText(texts[index]))
  const done = rows.filter((index) => hasText(lines?.[index]) && !stale.has(index))
  if (done.length === 0 || done.length === rows.length) return done.length && 100
  return Math.min(99, Math.max(1, Math.round((done.length / rows.length) * 100)))
}
