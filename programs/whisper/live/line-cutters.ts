import { lengthOf, quietestPoint, rmsOf, SAMPLE_RATE, type Span, samplesIn } from '../../common/samples'
import { FRAME_SAMPLES, frameLoudness, type VoiceDetector } from '../voice/detectors'
import { type SpeechRules, SpeechTracker } from '../voice/speech-tracker'
import type { RecentSound } from './recent-sound'
import type { Voices } from './voices'

/** Where speech that never pauses can be cut with the least harm. */
const PAUSE = samplesIn(150)
const SEARCH_WINDOW = 2 * SAMPLE_RATE
/** Between two words. Within one, a "t" is silent for less, and so is an "s" on the telephone. */
const CERTAIN_PAUSE = samplesIn(200)
/** Taken when a full line has waited in vain. */
const LIKELY_PAUSE = samplesIn(120)
/** Sound that goes on for longer without a voice is noise. */
const LONGEST_CONSONANT = samplesIn(400)
/** How much louder a line is than its pauses. */
const PAUSE_DEPTH = 8
/** Whisper hears no more at once. */
const LONGEST_LINE = 30 * SAMPLE_RATE
/** How long a full line waits for a certain pause. */
const PATIENCE = samplesIn(2500)

export interface Line extends Span {
  /** It was cut for its length, in the middle of speech. */
  goesOn?: boolean
}

/** A line in progress. Its end may lie ahead. `pause` tells for how long nobody has spoken. */
export interface OpenLine extends Span {
  pause: number
}

/** Decides which parts of the sound become lines of text. All lengths are in samples. */
export interface LineCutter {
  readonly open: OpenLine | undefined
  /** Answers the lines that the newest sound completed. */
  push(sound: RecentSound): Line[]
  /** Completes the line in progress. */
  finish(): Line[]
}

export interface WindowRules {
  /** The longest line. */
  length: number
  /** How far back a line may begin before the last cut. */
  keep: number
  /** How much sound after the longest line helps to find the best place for its cut. */
  lookahead: number
  /** Silence that ends a line early; 0 for none. */
  resetSilence: number
}

/** Cuts in a late pause of a line that has reached its length, which starts when somebody speaks. */
export class WindowCutter implements LineCutter {
  private position = 0
  private lastCut = 0
  private wasCutInSpeech = false

  constructor(
    private readonly rules: WindowRules,
    private readonly voices: Voices,
  ) {}

  get open(): OpenLine | undefined {
    const speech = this.voices.speechWithin({ start: this.lastCut, end: this.position })
    if (!speech) return undefined
    const goesOn = this.wasCutInSpeech && speech.start === this.lastCut
    const start = goesOn ? Math.max(0, speech.start - this.rules.keep) : speech.start
    return { start, end: speech.end, pause: this.position - speech.end }
  }

  push(sound: RecentSound): Span[] {
    this.voices.hear(sound)
    this.position = sound.end
    const lines: Span[] = []
    for (let line = this.completeLine(sound); line; line = this.completeLine(sound)) lines.push(line)
    return lines
  }

  finish(): Span[] {
    const { open } = this
    this.lastCut = this.position
    this.wasCutInSpeech = false
    return open ? [open] : []
  }

  private completeLine(sound: RecentSound): Span | undefined {
    const { open } = this
    if (!open) return undefined
    const { length, lookahead, resetSilence } = this.rules
    if (resetSilence > 0 && open.pause >= resetSilence) return this.cutAt(open, open.end)
    const full = open.start + length
    if (this.position < full + lookahead) return undefined
    const latest = Math.min(full + PATIENCE, open.start + LONGEST_LINE)
    const late = { start: open.start + (length >> 1), end: Math.min(this.position, latest) }
    const quiet = longestQuiet(sound.read(late), rmsOf(sound.read(open)) / PAUSE_DEPTH)
    const isLate = this.position >= latest
    const shortest = isLate ? LIKELY_PAUSE : CERTAIN_PAUSE
    // Noise and music fill the pauses.
    const pause = lengthOf(quiet) >= shortest ? shift(quiet, late.start) : this.voices.longestPause(late)
    if (lengthOf(pause) >= shortest) return this.cutAt(open, (pause.start + pause.end) >> 1)
    if (!isLate) return undefined
    const window = { start: latest - SEARCH_WINDOW, end: latest }
    return this.cutAt(open, window.start + quietestPoint(sound.read(window), PAUSE), true)
  }

  private cutAt(open: OpenLine, cut: number, isInSpeech = false): Span {
    this.lastCut = cut
    this.wasCutInSpeech = isInSpeech
    this.voices.forget(open.start)
    const { end } = this.voices.speechWithin({ start: open.start, end: cut }) ?? { end: cut }
    return { start: open.start, end }
  }
}

const shift = ({ start, end }: Span, by: number): Span => ({ start: start + by, end: end + by })

/** The longest stretch below a loudness. */
function longestQuiet(samples: Float32Array, threshold: number): Span {
  let longest: Span = { start: 0, end: 0 }
  let start = 0
  for (let end = samplesIn(10); end <= samples.length; end += samplesIn(10)) {
    if (rmsOf(samples, end - samplesIn(10), end) >= threshold) start = end
    else if (end - start > lengthOf(longest)) longest = { start, end }
  }
  return longest
}

export interface PauseRules extends SpeechRules {
  padding: number
  /** How much is heard again after speech that had to be cut for its length. */
  overlap: number
}

/** Gives each frame a score; sound comes in whole blocks of frames. */
export interface Ear {
  frameLength: number
  blockLength: number
  score(samples: Float32Array): Float32Array
}

export const loudnessEar = (frameLength: number): Ear => ({
  frameLength,
  blockLength: frameLength,
  score: (samples) => frameLoudness(samples, frameLength),
})

export const voiceEar = (detector: VoiceDetector, blockLength: number): Ear => ({
  frameLength: FRAME_SAMPLES,
  blockLength,
  score: (samples) => detector.score(samples),
})

/** Cuts where the scores say that speech pauses. */
export class PauseCutter implements LineCutter {
  private readonly tracker: SpeechTracker
  private position = 0
  /** Where the speech of the last line ended, and where the line itself. */
  private lastEnd = 0
  private lastLineEnd = 0

  /** `voices` is for an ear that hears only how loud it is: it misses quiet voices, and takes noise for speech. */
  constructor(
    private readonly rules: PauseRules,
    private readonly ear: Ear,
    private readonly voices?: Voices,
  ) {
    const maxSpeech = Math.min(rules.maxSpeech, LONGEST_LINE - 2 * rules.padding - rules.overlap)
    this.tracker = new SpeechTracker({ ...rules, maxSpeech }, 0, ear.frameLength)
  }

  get open(): OpenLine | undefined {
    const { open } = this.tracker
    if (!open || lengthOf(open) < this.rules.minSpeech || !this.hasVoice(open)) return undefined
    // As it will be when the pause lasts.
    return { ...this.pad(open, Number.POSITIVE_INFINITY), pause: open.pause }
  }

  push(sound: RecentSound): Line[] {
    this.voices?.hear(sound)
    const samples = sound.readBlocks(this.position, this.ear.blockLength)
    if (samples.length === 0) return []
    const start = this.position
    this.position += samples.length
    return this.take(
      this.tracker.push(Array.from(this.ear.score(samples), (score, frame) => this.weigh(score, start, frame))),
    )
  }

  finish(): Line[] {
    return this.take(this.tracker.finish())
  }

  private weigh(score: number, start: number, frame: number): number {
    const { voices, ear, rules } = this
    const end = start + (frame + 1) * ear.frameLength
    if (!voices) return score
    if (voices.isHeardIn({ start: end - ear.frameLength, end })) return Math.max(score, rules.threshold)
    return voices.isHeardIn({ start: end - LONGEST_CONSONANT, end }) ? score : 0
  }

  private take(speech: Span[]): Line[] {
    return speech.flatMap((stretch, index) => {
      const goesOn = (speech[index + 1] ?? this.tracker.open)?.start === stretch.end
      // What follows a cut is heard with the next line.
      const line = goesOn ? { start: this.pad(stretch).start, end: stretch.end, goesOn } : this.pad(stretch)
      const isSpoken = this.hasVoice(stretch)
      this.lastEnd = stretch.end
      this.lastLineEnd = line.end
      this.voices?.forget(stretch.end)
      return isSpoken ? [line] : []
    })
  }

  private hasVoice(speech: Span): boolean {
    return !this.voices || this.voices.speechWithin(speech) !== undefined
  }

  private pad({ start, end }: Span, latest = this.position): Span {
    const { padding, overlap } = this.rules
    const isRest = start > 0 && start === this.lastEnd
    return {
      start: Math.max(0, isRest ? start - overlap : Math.max(start - padding, this.lastLineEnd)),
      end: Math.min(end + padding, latest),
    }
  }
}
