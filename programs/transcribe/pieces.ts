import { lengthOf, SAMPLE_RATE, type Span } from '../common/samples'
import { energyDetector, FRAME_SAMPLES, SileroDetector } from '../whisper/voice/detectors'
import { type Audio, totalLength } from './audio'
import type { Options, VoiceOptions } from './options'
import { findSpeechRegions } from './speech-regions'

/** Every cut costs accuracy and part of a window; every second of a piece costs 0.25 MB. */
const MAX_UNCUT = 320 * SAMPLE_RATE
const MAX_PIECE = 200 * SAMPLE_RATE
/** Whisper hears 30 s at once, however little it is given. */
const WINDOW = 30 * SAMPLE_RATE
const CUT_SEARCH_WINDOW = 10 * SAMPLE_RATE
/** After this much audio a piece leaves with whatever speech it has, so that progress moves through long silence. */
const MAX_SEARCH = 900 * SAMPLE_RATE
/** About -70 dB. Whisper invents words for audio that is as good as empty. */
const SILENCE_LOUDNESS = 0.0003

/**
 * Without voice detection, only empty audio is left out: at the edges of a piece, and where it would fill a window.
 * The model would take its language from such a window, and repeat what it invented there over the speech that follows.
 */
const ANY_SOUND: VoiceOptions = {
  rules: {
    threshold: SILENCE_LOUDNESS,
    releaseThreshold: SILENCE_LOUDNESS,
    minSilence: WINDOW,
    minSpeech: 0,
    maxSpeech: Number.POSITIVE_INFINITY,
  },
  padding: SAMPLE_RATE / 2,
  mergeGap: 0,
  minSegment: 0,
  maxSegment: Number.POSITIVE_INFINITY,
  splitSearchWindow: CUT_SEARCH_WINDOW,
  perSegment: true,
}

/** What one call of the decoder hears. */
export interface Piece {
  /** Played one after the other; none for a stretch without speech. */
  spans: Span[]
  /** The stretch of the file that is done when this piece is. */
  covers: Span
}

export function isSilent(samples: Float32Array): boolean {
  return energyDetector.score(samples).every((loudness) => loudness < SILENCE_LOUDNESS)
}

/** Where the sound first comes within 20 dB of its loudest, if that is late: the hum before it has no language. */
export function afterQuietOpening(samples: Float32Array): Span | undefined {
  const loudness = energyDetector.score(samples)
  const loudest = loudness.reduce((most, level) => Math.max(most, level), 0)
  const start = loudness.findIndex((level) => level >= loudest / 10) * FRAME_SAMPLES
  return start > WINDOW / 2 ? { start, end: start + WINDOW } : undefined
}

/** Divides the range into pieces as they are asked for, so that a file of any length takes the same memory. */
export async function* planPieces(audio: Audio, range: Span, options: Options): AsyncGenerator<Piece> {
  const limit = lengthOf(range) > MAX_UNCUT ? MAX_PIECE : MAX_UNCUT
  const share = Math.ceil(lengthOf(range) / options.processors) + CUT_SEARCH_WINDOW
  const maxLength = options.decode.detect_language && options.voice ? WINDOW : Math.min(Math.max(share, WINDOW), limit)
  if (options.voice) {
    yield* speechPieces(audio, range, options.voice, maxLength)
    return
  }
  for (const span of audio.cutAtPauses(range, maxLength, CUT_SEARCH_WINDOW)) {
    yield* speechPieces(audio, span, ANY_SOUND, maxLength)
  }
}

async function* speechPieces(audio: Audio, range: Span, voice: VoiceOptions, maxLength: number): AsyncGenerator<Piece> {
  let spans: Span[] = []
  let covered = range.start
  const take = (end: number): Piece => {
    const piece = { spans, covers: { start: covered, end: Math.max(covered, end) } }
    spans = []
    covered = piece.covers.end
    return piece
  }

  const detector = voice.sileroPath ? new SileroDetector(voice.sileroPath) : energyDetector
  const limited = { ...voice, maxSegment: Math.min(voice.maxSegment, maxLength) }
  try {
    for await (const { regions, position } of findSpeechRegions(audio, range, detector, limited)) {
      for (const region of regions) {
        const isFull = voice.perSegment || totalLength(spans) + lengthOf(region) > maxLength
        if (spans.length > 0 && isFull) yield take(region.start)
        spans.push(region)
      }
      if (position - covered > MAX_SEARCH) yield take(position)
    }
    yield take(range.end)
  } finally {
    detector.free()
  }
}
