import { lengthOf, type Span, samplesIn } from '../../common/samples'
import { FRAME_SAMPLES, type VoiceDetector } from '../voice/detectors'
import type { RecentSound } from './recent-sound'

const VOICE_PROBABILITY = 0.5
/** Words begin and end more softly than the detector notices. */
export const VOICE_PADDING = samplesIn(200)
/** No line is as long as this. */
const MEMORY = samplesIn(60_000)

/** A sound in which the detector hears less of a voice is none. */
const FEWEST_FRAMES = 3

/** Remembers where somebody spoke: whisper invents words for all other sound. */
export class Voices {
  /** Where the frames with a voice begin. */
  private frames: number[] = []
  private position = 0

  constructor(private readonly detector: VoiceDetector) {}

  hear(sound: RecentSound): void {
    const samples = sound.readBlocks(this.position, FRAME_SAMPLES)
    if (samples.length === 0) return
    this.detector.score(samples).forEach((probability, frame) => {
      if (probability >= VOICE_PROBABILITY) this.frames.push(this.position + frame * FRAME_SAMPLES)
    })
    this.position += samples.length
    this.forget(this.position - MEMORY)
  }

  /** From the first voice to the last one, or nothing where nobody speaks. */
  speechWithin({ start, end }: Span): Span | undefined {
    const spoken = this.frames.filter((frame) => frame + FRAME_SAMPLES > start && frame < end)
    const [first, last] = [spoken[0], spoken.at(-1)]
    if (first === undefined || last === undefined || spoken.length < FEWEST_FRAMES) return undefined
    return { start: Math.max(start, first - VOICE_PADDING), end: Math.min(end, last + FRAME_SAMPLES + VOICE_PADDING) }
  }

  /** Whether a frame of the detector with a voice reaches into the span. */
  isHeardIn({ start, end }: Span): boolean {
    return this.frames.some((frame) => frame + FRAME_SAMPLES > start && frame < end)
  }

  /** The longest time for which nobody speaks in the span. */
  longestPause({ start, end }: Span): Span {
    const spoken = this.frames.filter((frame) => frame >= start && frame < end)
    const pauses = [...spoken, end].map((next, index) => ({
      start: index === 0 ? start : (spoken[index - 1] as number) + FRAME_SAMPLES,
      end: next,
    }))
    return pauses.reduce((longest, pause) => (lengthOf(pause) > lengthOf(longest) ? pause : longest))
  }

  forget(before: number): void {
    this.frames = this.frames.filter((frame) => frame >= before)
  }
}
