import { setImmediate as breathe } from 'node:timers/promises'
import { lengthOf, type Span } from '../common/samples'
import { FRAME_SAMPLES, type VoiceDetector } from '../whisper/voice/detectors'
import { SpeechTracker } from '../whisper/voice/speech-tracker'
import type { Audio } from './audio'
import type { VoiceOptions } from './options'

/** About 16 s. */
const BLOCK_SAMPLES = 512 * FRAME_SAMPLES

export interface Finding {
  regions: Span[]
  /** How far the audio has been searched. */
  position: number
}

/** Searches the range block by block for the regions to decode: in order, apart from each other, none too long. */
export async function* findSpeechRegions(
  audio: Audio,
  range: Span,
  detector: VoiceDetector,
  options: VoiceOptions,
): AsyncGenerator<Finding> {
  const tracker = new SpeechTracker(options.rules, range.start)
  const joiner = new RegionJoiner(range, options)
  const shape = (regions: Span[]) =>
    regions
      .filter((region) => lengthOf(region) >= options.minSegment)
      .flatMap((region) => [...audio.cutAtPauses(region, options.maxSegment, options.splitSearchWindow)])

  for (let start = range.start; start < range.end; start += BLOCK_SAMPLES) {
    const end = Math.min(start + BLOCK_SAMPLES, range.end)
    const speech = tracker.push(detector.score(audio.read([{ start, end }])))
    yield { regions: shape(joiner.push(speech)), position: end }
    await breathe()
  }
  yield { regions: shape([...joiner.push(tracker.finish()), ...joiner.finish()]), position: range.end }
}

/** Pads stretches of speech, and joins those that then touch or lie within the merge gap. */
export class RegionJoiner {
  private open: Span | undefined

  constructor(
    private readonly range: Span,
    private readonly options: Pick<VoiceOptions, 'padding' | 'mergeGap' | 'rules'>,
  ) {}

  /** Answers the regions that can grow no further. */
  push(speech: readonly Span[]): Span[] {
    const { padding, mergeGap, rules } = this.options
    const closed: Span[] = []
    for (const stretch of speech) {
      const start = Math.max(stretch.start - padding, this.range.start)
      const end = Math.min(stretch.end + padding, this.range.end)
      const open = this.open
      if (open && start - open.end <= mergeGap && end - open.start <= rules.maxSpeech) {
        open.end = end
        continue
      }
      // Neighbours that stay apart share the padding between them.
      if (open && open.end > start) open.end = Math.round((open.end + start) / 2)
      if (open) closed.push(open)
      this.open = { start: Math.max(start, open?.end ?? start), end }
    }
    return closed
  }

  finish(): Span[] {
    return this.open ? [this.open] : []
  }
}
