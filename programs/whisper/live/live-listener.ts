import { trimLeadingCommitOverlap } from '@shared/live/text'
import { lengthOf, millisecondsOf, SAMPLE_RATE, type Span, samplesIn } from '../../common/samples'
import { type FinishedLine, joinLateLines } from './late-lines'
import type { Line, LineCutter, OpenLine } from './line-cutters'
import { RecentSound } from './recent-sound'

/** How far the sound may run ahead of the decoder. */
const MAX_BACKLOG = 30 * SAMPLE_RATE
/** In a pause this long the line is heard at once, for it may have been the last. */
const PROMISING_PAUSE = samplesIn(150)
/** More than any cutter looks back for a line that has not begun. */
const MEMORY = 5 * SAMPLE_RATE
/**
 * A careful decode may take this share of the time for which somebody speaks, and a hasty one half of it. With more, text
 * would come late, and without previews.
 */
const AFFORDABLE = 0.5
/** A decode of less takes as long. */
const SHORT = 3 * SAMPLE_RATE
/** Completes the last frame of whatever listens. */
const CLOSING_SILENCE = SAMPLE_RATE

export interface LiveText {
  /** What is understood so far of the line in progress. */
  onPreview(text: string): void
  /** Empty when the line turned out to hold no words. */
  onLine(text: string, line: FinishedLine): void
}

export interface LiveRules {
  /** The new sound that is worth another preview, in samples. */
  step: number
  /** There is no preview of less, nor before so much was heard. */
  minPreview: number
  warmup: number
  /** Without previews, and sound waits for each line: so a file gives the lines of a computer that is never late. */
  linesOnly: boolean
}

/** What a decode is for: a line, a line that must come soon, or a preview that the next one replaces. */
export type Care = 'line' | 'late line' | 'preview'

export interface LineDecoder {
  /** Answers nothing when it was interrupted. */
  decode(samples: Float32Array, care: Care): Promise<string | undefined>
  interrupt(): void
}

interface Guess extends OpenLine {
  text: string
}

/** Turns a stream into lines while it goes on. One decode runs at a time: finished lines first, then the newest sound. */
export class LiveListener {
  /** Rejects when a decode fails, after which nothing more is heard. */
  readonly failure: Promise<never>
  private fail: (error: unknown) => void = () => {}
  private readonly sound = new RecentSound()
  private readonly finished: FinishedLine[] = []
  /** Silence that was added to complete lines. */
  private added = 0
  private guess: Guess | undefined
  private previewed: OpenLine | undefined
  /** The line before. What was cut in speech is heard again, in part, with the next line. */
  private last = { text: '', end: 0 }
  private isSlow = false
  private isWorking = false
  private work = Promise.resolve()
  private onRoom = () => {}

  constructor(
    private readonly cutter: LineCutter,
    private readonly decoder: LineDecoder,
    private readonly rules: LiveRules,
    private readonly text: LiveText,
  ) {
    this.failure = new Promise((_, reject) => (this.fail = reject))
    this.failure.catch(() => {})
  }

  /** Resolves when there is room for more. */
  async hear(samples: Float32Array): Promise<void> {
    this.sound.append(samples)
    this.takeLines(this.cutter.push(this.sound))
    this.sound.forget(Math.min(this.cutter.open?.start ?? this.sound.end, this.sound.end - MEMORY))
    this.startWork()
    const limit = this.rules.linesOnly ? 0 : MAX_BACKLOG
    while (this.backlog > limit) await new Promise<void>((resolve) => (this.onRoom = resolve))
  }

  /** Completes the line in progress. Resolves once every line was told. */
  async finish(): Promise<void> {
    const { end } = this.sound
    this.sound.append(new Float32Array(CLOSING_SILENCE))
    this.takeLines([...this.cutter.push(this.sound), ...this.cutter.finish()], end)
    this.added += CLOSING_SILENCE
    this.startWork()
    await this.work
  }

  private get backlog(): number {
    return this.finished.reduce((sum, { span }) => sum + lengthOf(span), 0)
  }

  private takeLines(spans: Line[], soundEnd = this.sound.end): void {
    for (const span of spans) {
      const heard = Math.min(span.end, soundEnd) - this.added
      this.finished.push({ span, samples: this.sound.read(span), begun: Math.max(0, span.start - this.added), heard })
    }
    // A finished line need not wait for a preview, unless that is all but the line itself.
    const [line] = this.finished
    if (line && this.previewed && !holds(this.previewed, line.span)) this.decoder.interrupt()
  }

  private startWork(): void {
    if (this.isWorking) return
    this.isWorking = true
    this.work = this.decodeAll().catch(this.fail)
  }

  private async decodeAll(): Promise<void> {
    for (;;) {
      const [line, ...others] = this.finished
      const due = line ? undefined : this.dueForPreview()
      if (line) await this.complete([line, ...others])
      else if (due) await this.preview(due)
      else break
    }
    this.isWorking = false
  }

  private dueForPreview(): OpenLine | undefined {
    const { open } = this.cutter
    if (!open || this.rules.linesOnly) return undefined
    if (isPromising(open)) return this.guess && holds(this.guess, open) ? undefined : open
    const { step, minPreview, warmup } = this.rules
    const heardEnd = this.guess?.start === open.start ? this.guess.end : open.start
    const isDue = open.end - heardEnd >= step && lengthOf(open) >= minPreview && this.sound.end >= warmup
    return isDue ? open : undefined
  }

  private async preview(line: OpenLine): Promise<void> {
    const { start, end } = line
    this.previewed = line
    const text = await this.decode(this.sound.read(line), isPromising(line) ? 'line' : 'preview')
    this.previewed = undefined
    if (text === undefined) return
    this.guess = { start, end, pause: line.pause, text }
    const isOpen = this.finished.length === 0 && this.cutter.open?.start === start
    const shown = this.withoutRepetition(text, line)
    if (!isOpen || !shown) return
    this.text.onPreview(shown)
  }

  private async complete(waiting: [FinishedLine, ...FinishedLine[]]): Promise<void> {
    const guess = this.guess && holds(this.guess, waiting[0].span) ? this.guess : undefined
    const { line, count } = guess ? { line: waiting[0], count: 1 } : joinLateLines(waiting)
    const care = waiting.length > 1 ? 'late line' : 'line'
    const heard = guess?.text ?? (await this.decode(line.samples, care)) ?? ''
    const text = this.withoutRepetition(heard, line.span)
    this.last = { text: heard, end: line.span.end }
    this.finished.splice(0, count)
    this.onRoom()
    this.text.onLine(text, line)
  }

  private async decode(samples: Float32Array, asked: Care): Promise<string | undefined> {
    const care = asked === 'line' && this.isSlow ? 'late line' : asked
    const startedAt = performance.now()
    const text = await this.decoder.decode(samples, care)
    const share = (performance.now() - startedAt) / millisecondsOf(Math.max(samples.length, SHORT))
    const isMeasured = text !== undefined && !this.rules.linesOnly
    if (isMeasured) this.isSlow = share > (care === 'line' ? AFFORDABLE : AFFORDABLE / 2)
    return text
  }

  private withoutRepetition(text: string, { start }: Span): string {
    return start < this.last.end ? trimLeadingCommitOverlap(this.last.text, text) : text
  }
}

const isPromising = ({ pause }: OpenLine) => pause >= PROMISING_PAUSE

/** Whether a preview that was made in a pause heard all of a line, because the speaker did not go on. */
const holds = (preview: OpenLine, { start, end }: Span) =>
  isPromising(preview) && preview.start === start && preview.end === end
