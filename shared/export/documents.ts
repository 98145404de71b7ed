/*
 * Turns captions into plain text, JSON and Markdown, each returned as one string with nothing
 * written to disk. Text and JSON work on the captions alone; Markdown puts a header built from the
 * options before numbered sections, whose times go through `clockOf`.
 */
import type { Caption } from './caption'
import { clockOf, pad } from './clock'

export interface CaptionExportOptions {
  title?: string
  generatedAt?: Date
  fileName?: string
}

export function asText(captions: readonly Caption[]): string {
  return captions.map(({ text }) => `${text.trim()}\n`).join('')
}

export function asJson(captions: readonly Caption[]): string {
  // The array lists the keys to keep, so any further property of a caption is dropped. A NaN time
  // becomes null, as JSON has no NaN.
  return JSON.stringify(captions, ['start', 'end', 'text'], 4)
}

/** The header's words are English in every interface language. */
export function buildCaptionMarkdown(captions: readonly Caption[], options: CaptionExportOptions = {}): string {
  const fileName = options.fileName?.trim()
  const header = [
    `# ${options.title?.trim() || 'Transcription Export'}`,
    '',
    `- Generated At: ${localDateTime(options.generatedAt ?? new Date())}`,
    ...(fileName ? [`- File: ${fileName}`] : []),
    '',
    '---',
  ].join('\n')
  const sections = captions.map(({ start, end, text }, index) => {
    // Without two blanks before it, a line break is none: a translation would run on from its text.
    const lines = text.trim().replaceAll('\n', '  \n')
    return `## ${index + 1}. ${headingTime(start)} - ${headingTime(end)}\n\n${lines}`
  })
  // No captions means no sections, and the empty string gives way to the notice. Trimming removes
  // the blank lines that a last caption without text leaves behind.
  return `${header}\n\n${sections.join('\n\n') || '_No transcription content_'}`.trimEnd()
}

function headingTime(ms: number): string {
  if (!Number.isFinite(ms)) return '--'
  // `clockOf` rounds, so the fraction is cut off first: 999.5 ms stays at 00:00:00 where rounding
  // would give 00:00:01.
  const { hours, minutes, seconds } = clockOf(Math.floor(ms), 1000)
  return `${pad(hours)}:${pad(minutes)}:${pad(seconds)}`
}

function localDateTime(date: Date): string {
  const day = `${pad(date.getFullYear(), 4)}-${pad(date.getMonth() + 1)}-${pad(date.getDate())}`
  return `${day} ${pad(date.getHours())}:${pad(date.getMinutes())}:${pad(date.getSeconds())}`
}
