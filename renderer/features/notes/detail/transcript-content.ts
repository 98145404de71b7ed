/*
 * Builds the content of a transcript dialog and the plain text copied from it. Both text builders
 * trim lines and drop blank ones through `joinLines`, and turn to a given text when nothing is
 * left. Translations are matched to segments by index.
 */
import type { TranslationLines } from '@shared/types/records'
import type { Segment } from '@shared/types/segment'

export interface TranscriptContent {
  title: string
  subtitle?: string
  segments?: Segment[] | null
  /** Shown when there are no segments. */
  fallbackText?: string
  /** Shown when there is neither. */
  emptyText: string
}

export function buildTranscriptContent(
  title: string,
  segments: TranscriptContent['segments'],
  emptyText: string,
  options: Pick<TranscriptContent, 'subtitle' | 'fallbackText'> = {},
): TranscriptContent {
  return { title, segments, emptyText, ...options }
}

const joinLines = (lines: (string | null | undefined)[]) =>
  lines
    .map((line) => line?.trim())
    .filter(Boolean)
    .join('\n')

export const hasTranslation = (lines?: TranslationLines | null) => lines?.some((line) => line?.trim()) ?? false

export function buildTranscriptText(segments?: Segment[] | null, fallbackText = ''): string {
  return joinLines(segments?.map(({ text }) => text) ?? []) || fallbackText.trim()
}

export function buildCopyText(
  defaultText: string | undefined,
  segments: Segment[],
  translation: TranslationLines,
  includeTranslation: boolean,
): string {
  // One line with text is enough to make the copy bilingual.
  const isBilingual = includeTranslation && hasTranslation(translation)
  // Texts 'Hello', 'Bye' with lines 'Hola', null give 'Hello', 'Hola', 'Bye', null; joining drops
  // the null. Without a translation the list stays empty and `defaultText` is copied.
  const lines = isBilingual ? segments.flatMap(({ text }, index) => [text, translation[index]]) : []
  return joinLines(lines) || (defaultText?.trim() ?? '')
}
