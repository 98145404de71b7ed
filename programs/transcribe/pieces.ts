import { SAMPLE_RATE, type Span } from '../common/samples'
import { energyDetector, SileroDetector, shippedVoiceModel } from '../whisper/voice/detectors'
import { type Audio, totalLength } from './audio'
import type { Options, VoiceOptions } from './options'
import { findSpeechRegions } from './speech-regions'

/** Whisper hears 30 s at once, however little it is given. */
export const WINDOW = 30 * SAMPLE_RATE
/** A piece ends in the longest pause of its last seconds, so that sentences stay whole. */
const CUT_SEARCH_WINDOW = 20 * SAMPLE_RATE
/** After a longer one, somebody begins anew. */
const LONG_PAUSE = 10 * SAMPLE_RATE
/** After this much audio a piece leaves with whatever speech it has, so that progress moves through long silence. */
const MAX_SEARCH = 900 * SAMPLE_RATE
/** Shorter pauses are heard with the speech around them: sentences are told by them. */
const HEARD_PAUSE = 5 * SAMPLE_RATE

/**
 * Without voice detection, whatever might be speech is decoded, also a whisper, or a song with its music. Where nobody
 * speaks, the model would invent a sentence, and lose some of those that follow.
 */
const ANY_SPEECH: Omit<VoiceOptions, 'sileroPath'> = {
  rules: {
    threshold: 0.2,
    releaseThreshold: 0.1,
    minSilence: SAMPLE_RATE / 10,
    minSpeech: SAMPLE_RATE / 10,
    maxSpeech: Number.POSITIVE_INFINITY,
  },
  // With more around it, a lone soft word is misheard more often.
  padding: 0.15 * SAMPLE_RATE,
  mergeGap: 0,
  minSegment: 0,
  maxSegment: Number.POSITIVE_INFINITY,
  splitSearchWindow: CUT_SEARCH_WINDOW,
  perSegment: false,
}

/** What one call of the decoder hears. */
export interface Piece {
  /** Played one after the other; none for a stretch without speech. */
  spans: Span[]
  /** Where somebody speaks in them. */
  speech: Span[]
  /** The stretch of the file that is done when this piece is. */
  covers: Span
}

/** Divides the range into pieces as they are asked for, so that a file of any length takes the same memory. */
export async function* planPieces(audio: Audio, range: Span, { voice: chosen }: Options): AsyncGenerator<Piece> {
  const voice = chosen ?? { ...ANY_SPEECH, sileroPath: shippedVoiceModel() }
  const toHear = (speech: readonly Span[]) => (voice.perSegment ? [...speech] : withPauses(speech))
  let speech: Span[] = []
  let covered = range.start
  const take = (count: number, end: number): Piece => {
    const taken = speech.slice(0, count)
    speech = speech.slice(count)
    const covers = { start: covered, end: Math.max(covered, end) }
    covered = covers.end
    return { spans: toHear(taken), speech: taken, covers }
  }

  const detector = voice.sileroPath ? new SileroDetector(voice.sileroPath) : energyDetector
  const limited = { ...voice, maxSegment: Math.min(voice.maxSegment, WINDOW) }
  try {
    for await (const { regions, position } of findSpeechRegions(audio, range, detector, limited)) {
      for (const region of regions) {
        const last = speech.at(-1)
        if (last && (voice.perSegment || region.start - last.end > LONG_PAUSE)) yield take(speech.length, region.start)
        while (speech.length > 0 && totalLength(toHear([...speech, region])) > WINDOW) {
          const count = countToLongestPause([...speech, region])
          yield take(count, (speech[count] ?? region).start)
        }
        speech.push(region)
      }
      if (position - covered > MAX_SEARCH) yield take(speech.length, position)
    }
    yield take(speech.length, range.end)
  } finally {
    detector.free()
  }
}

/** Each stretch with the pause after it, unless that is a long one. */
function withPauses(speech: readonly Span[]): Span[] {
  return speech.map(({ start, end }, index) => {
    const next = speech[index + 1]?.start ?? Number.POSITIVE_INFINITY
    return { start, end: next - end <= HEARD_PAUSE ? next : end }
  })
}

/** How many stretches to take, of which the last one doesn't fit in: the cut lies in the longest of the late pauses. */
function countToLongestPause(speech: readonly Span[]): number {
  const latest = (speech.at(-2) as Span).end - CUT_SEARCH_WINDOW
  let best = { count: speech.length - 1, pause: -1 }
  for (let count = 1; count < speech.length; count++) {
    const [before, after] = speech.slice(count - 1, count + 1) as [Span, Span]
    const pause = after.start - before.end
    if (before.end >= latest && pause >= best.pause) best = { count, pause }
  }
  return best.count
}
