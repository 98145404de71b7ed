import { SAMPLE_RATE, type Span } from '../../common/samples'
import { FRAME_SAMPLES } from './detectors'

/** All lengths are in samples. */
export interface SpeechRules {
  /** Speech begins with a score of at least this. */
  threshold: number
  /** It pauses with a score below this. */
  releaseThreshold: number
  /** A shorter pause does not end it. */
  minSilence: number
  /** Anything shorter is taken for a noise. */
  minSpeech: number
  /** Longer speech is cut at its last breath, or else at its faintest late moment. */
  maxSpeech: number
}

/** Where speech without a breath may be cut: this long before it gets too long. */
const LATE = 2 * SAMPLE_RATE

/** Turns the scores of consecutive frames into stretches of speech. */
export class SpeechTracker {
  private speechStart: number | undefined
  private pauseStart: number | undefined
  private lastBreath: number | undefined
  private wasCut = false
  /** The scores of the newest frames. */
  private latest: number[] = []

  /** `position` is the sample at which the first frame begins. */
  constructor(
    private readonly rules: SpeechRules,
    private position = 0,
    private readonly frameLength = FRAME_SAMPLES,
  ) {}

  /** Speech that has not ended yet, without the pause that may end it. */
  get open(): (Span & { pause: number }) | undefined {
    if (this.speechStart === undefined) return undefined
    const end = this.pauseStart ?? this.position
    return { start: this.speechStart, end, pause: this.position - end }
  }

  /** Answers the stretches that these frames completed. */
  push(scores: Iterable<number>): Span[] {
    const completed: Span[] = []
    for (const score of scores) {
      const speech = this.step(score)
      if (speech) completed.push(speech)
    }
    return completed
  }

  /** Answers the speech that the end of the audio cut off. */
  finish(): Span[] {
    const speech = this.endSpeech(this.pauseStart ?? this.position)
    return speech ? [speech] : []
  }

  private step(score: number): Span | undefined {
    const frameStart = this.position
    this.position += this.frameLength
    this.latest.push(score)
    if (this.latest.length * this.frameLength > Math.min(LATE, this.rules.maxSpeech / 2)) this.latest.shift()
    if (score >= this.rules.threshold) {
      this.speechStart ??= frameStart
      if (this.pauseStart !== undefined) this.lastBreath = Math.round((this.pauseStart + frameStart) / 2)
      this.pauseStart = undefined
    }
    if (this.speechStart === undefined) return undefined
    if (score < this.rules.releaseThreshold) this.pauseStart ??= frameStart
    if (this.pauseStart !== undefined) {
      return this.position - this.pauseStart >= this.rules.minSilence ? this.endSpeech(this.pauseStart) : undefined
    }
    if (this.position - this.speechStart < this.rules.maxSpeech) return undefined
    const speech = { start: this.speechStart, end: this.lastBreath ?? this.faintestMoment() }
    this.speechStart = speech.end
    this.lastBreath = undefined
    this.wasCut = true
    return speech
  }

  private faintestMoment(): number {
    const fromEnd = this.latest.toReversed()
    const faintest = fromEnd.indexOf(Math.min(...fromEnd))
    return faintest === 0 ? this.position : this.position - Math.round((faintest + 0.5) * this.frameLength)
  }

  private endSpeech(end: number): Span | undefined {
    const start = this.speechStart
    // What remains of speech that was cut for its length is no noise, however short.
    const minimum = this.wasCut ? 1 : Math.max(1, this.rules.minSpeech)
    this.speechStart = this.pauseStart = this.lastBreath = undefined
    this.wasCut = false
    return start !== undefined && end - start >= minimum ? { start, end } : undefined
  }
}
