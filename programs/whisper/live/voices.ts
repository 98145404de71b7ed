import { type Span, samplesIn } from '../../common/samples'
import { FRAME_SAMPLES, type VoiceDetector } from '../voice/detectors'
import type { RecentSound } from './recent-sound'

const VOICE_PROBABILITY = 0.5
/** Words begin and end more softly than the detector notices. */
const PADDING = samplesIn(200)
/** No line is as long as this. */
const MEMORY = samplesIn(60_000)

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
    if (first === undefined || last === undefined) return undefined
    return { start: Math.max(start, first - PADDING), end: Math.min(end, last + FRAME_SAMPLES + PADDING) }
  }

  forget(before: number): void {
    this.frames = this.frames.filter((frame) => frame >= before)
  }
}
