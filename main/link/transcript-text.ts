import type { Segment } from '@shared/types/segment'

const EXCERPT_LENGTH = 200
const HUNDREDTHS = 100

export function buildTranscriptText(segments: readonly Segment[]): string {
  const lines = segments.map(({ text }) => text.trim())
  return lines.filter(Boolean).join('\n')
}

export function buildTranscriptExcerpt(text: string): string {
  const whole = text.trim()
  return whole.length > EXCERPT_LENGTH ? `${whole.slice(0, EXCERPT_LENGTH)}...` : whole
}

/** Chinese is written without blanks, so there each character counts. */
export function countTranscriptWords(text: string): number {
  const words = text.split(/\s+/).filter(Boolean)
  const [only = ''] = words
  return words.length === 1 && /[\u4e00-\u9fff]/.test(only) ? only.length : words.length
}

/** Whole seconds, up to the end of the last segment. */
export function getTranscriptDurationFromSegments(segments: readonly Segment[]): number {
  return Math.round((segments.at(-1)?.stop ?? 0) / HUNDREDTHS)
}
