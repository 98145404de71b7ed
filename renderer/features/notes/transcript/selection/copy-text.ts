/*
 * Makes the plain text for the clipboard, either from the stored rows by index or from what the
 * browser has selected.
 */
import type { TranslationLines } from '@shared/types/records'
import type { Segment } from '@shared/types/segment'

const TIME_RANGE = /^\d\d:\d\d:\d\d\W-\W\d\d:\d\d:\d\d$/

interface CopyOptions {
  /** Every row when not given. */
  indices?: readonly number[]
  includeTranslation?: boolean
}

export function buildTranscriptionCopyText(
  segments: readonly Segment[],
  translation: TranslationLines | null | undefined,
  { indices = [...segments.keys()], includeTranslation = false }: CopyOptions = {},
): string {
  // Indices without a row, translations not asked for and missing or empty lines become falsy
  // values here and leave no blank line behind.
  return indices
    .flatMap((index) => [segments[index]?.text, includeTranslation && translation?.[index]])
    .filter(Boolean)
    .join('\n')
    .trim()
}

export function withoutTimesAndBlankLines(selected: string): string {
  return selected
    .split('\n')
    .filter((line) => line && !TIME_RANGE.test(line))
    .join('\n')
}
