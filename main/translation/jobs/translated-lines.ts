import { hasText, needsTranslating } from '@shared/translation/lines'
import type { TranslationLines } from '@shared/types/records'
import { joinTexts } from '@shared/utils/join-texts'
import { buildFragmentMap, getTextWeight, type ManualTranslationBatch, roundProgress } from './batches'

/** The lines of a translation as they come in, and how far they have got. */
export class TranslatedLines {
  /** The answers for segments that were cut, until all their parts are there. */
  private readonly parts = new Map<number, string[]>()
  private readonly countAtStart: number

  constructor(
    readonly sourceTexts: string[],
    readonly lines: TranslationLines,
  ) {
    this.countAtStart = this.completed
  }

  get completed(): number {
    return this.lines.filter((line) => line !== null).length
  }

  get hasGrown(): boolean {
    return this.completed > this.countAtStart
  }

  /** Whether any line was made by a translator, now or earlier. */
  get hasBegun(): boolean {
    if (this.hasGrown) return true
    return this.lines.some((line, index) => line !== null && needsTranslating(this.sourceTexts[index] ?? ''))
  }

  /** Whether more of what needs a translator is missing than there. */
  get isMostlyOpen(): boolean {
    const lines = this.lines.filter((_, index) => needsTranslating(this.sourceTexts[index] ?? ''))
    return lines.filter((line) => line === null).length > lines.length / 2
  }

  /** Whether a whole transcript came back as it was sent, as a service answers that has not understood the request. */
  get isEcho(): boolean {
    const translated = this.lines.flatMap((line, index) =>
      hasText(line) && needsTranslating(this.sourceTexts[index] ?? '')
        ? [line?.trim() === this.sourceTexts[index]?.trim()]
        : [],
    )
    return translated.length > 1 && !translated.includes(false)
  }

  /** By the length of the texts, so that a long one moves it further. */
  get progress(): number {
    const weights = this.sourceTexts.map((text) => (hasText(text) ? getTextWeight(text) : 0))
    const sum = (total: number, weight: number) => total + weight
    const done = weights.filter((_, index) => this.lines[index] !== null)
    return roundProgress(done.reduce(sum, 0), weights.reduce(sum, 0))
  }

  /** A segment without an answer for one of its parts stays open. */
  merge(batch: ManualTranslationBatch, results: string[]): void {
    for (const [index, { fragments, texts }] of buildFragmentMap(batch, results)) {
      const parts = this.parts.get(index) ?? Array<string>(fragments[0]?.partCount ?? 1).fill('')
      for (const [position, { partIndex }] of fragments.entries()) parts[partIndex] = texts[position] ?? ''
      this.parts.set(index, parts)
      if (this.lines[index] === null && parts.every(Boolean)) this.lines[index] = parts.reduce(joinTexts)
    }
  }
}
