import koffi from 'koffi'
import { SAMPLE_RATE, type Span } from '../../common/samples'
import { type Pointer, whisper } from './bindings'
import { type DecodeParams, GREEDY } from './structs'

/** Speech that tells its language reliably. */
export const TELLING = 3 * SAMPLE_RATE
/** So much speech that sounds like two languages holds both, and the model would write down only one. */
export const MIXED = 6 * SAMPLE_RATE
/** The probability of another language. Names and numbers alone reach 0.6 in a wrong one. */
export const CLEAR = 0.8

/** The library counts time in hundredths of a second. */
const SAMPLES_PER_TICK = SAMPLE_RATE / 100

export interface Token extends Span {
  id: number
  text: string
  probability: number
}

export interface DecodedSegment extends Span {
  tokens: Token[]
  language: string
}

/** A language that the model takes speech for. */
interface Guess {
  language: string
  probability: number
}

export interface DecodeListener {
  /** Asked before each window of 30 s; false ends the decode early. */
  shouldContinue(): boolean
  /** Asked after each token; true makes the decode fail. */
  shouldAbort?(): boolean
  onSegment(segment: DecodedSegment): void
  onProgress(percent: number): void
}

/**
 * One decoding state of a model. It blocks its thread, and should stay on one:
 * the library's thread pool belongs to the calling thread.
 */
export class Decoder {
  private readonly state: Pointer
  private readonly endOfText: number
  /** A token may hold half a character, whose rest comes with the next one. */
  private utf8 = new TextDecoder()

  constructor(private readonly model: Pointer) {
    const state = whisper().createState(model)
    if (!state) throw new Error('failed to allocate the decoder')
    this.state = state
    this.endOfText = whisper().endOfText(model)
  }

  /** The language of the decode in progress or of the last one. */
  get language(): string {
    return whisper().languageCode(whisper().stateLanguage(this.state))
  }

  decode(samples: Float32Array, chosen: DecodeParams, listener: DecodeListener): void {
    this.utf8 = new TextDecoder()
    const onSegments = (count: number) => {
      const total = whisper().segmentCount(this.state)
      for (let index = total - count; index < total; index++) listener.onSegment(this.readSegment(index))
    }
    const callbacks = {
      new_segment_callback: countCallback(onSegments),
      progress_callback: countCallback(listener.onProgress),
      encoder_begin_callback: koffi.register(listener.shouldContinue, 'ContinueCallback *'),
      ...(listener.shouldAbort && { abort_callback: koffi.register(listener.shouldAbort, 'AbortCallback *') }),
    }
    const params = {
      ...whisper().decodeDefaults(chosen.strategy ?? GREEDY),
      ...Object.fromEntries(Object.entries(chosen).filter(([, value]) => value !== undefined)),
      ...callbacks,
    }
    try {
      const code = whisper().decode(this.model, this.state, params, samples, samples.length)
      if (code !== 0) throw new Error(`failed to process audio (code ${code})`)
    } finally {
      for (const callback of Object.values(callbacks)) koffi.unregister(callback)
    }
  }

  /**
   * The languages that the sound which was decoded last may be in, whatever it was taken for, the likeliest first. This
   * costs far less than `language: 'auto'`, which hears the sound twice. Only a multilingual model can tell.
   */
  recognizeLanguages(among?: readonly string[]): Guess[] {
    const start = Int32Array.of(whisper().startToken(this.model))
    if (whisper().continueText(this.model, this.state, start, 1, 0, 1) !== 0) return []
    const first = BigInt(Float32Array.BYTES_PER_ELEMENT * whisper().languageToken(this.model, 0))
    const address = whisper().nextTokenScores(this.state) + first
    const odds = koffi.decode(address, 'float', whisper().lastLanguage() + 1).map(Math.exp) as Float32Array
    const guesses = Array.from(odds, (probability, id) => ({ language: whisper().languageCode(id), probability }))
    const asked = guesses.filter(({ language }) => !among || among.includes(language))
    const sum = asked.reduce((total, { probability }) => total + probability, 0)
    return asked
      .map(({ language, probability }) => ({ language, probability: probability / sum }))
      .sort((one, other) => other.probability - one.probability)
  }

  free(): void {
    whisper().freeState(this.state)
  }

  private readSegment(index: number): DecodedSegment {
    const tokens: Token[] = []
    for (let position = 0, count = whisper().tokenCount(this.state, index); position < count; position++) {
      const { id, p, t0, t1 } = whisper().token(this.state, index, position)
      if (id >= this.endOfText) continue
      const text = this.utf8.decode(this.bytesOf(id), { stream: true })
      if (text) tokens.push({ id, text, probability: p, ...spanOfTicks(t0, t1) })
    }
    return {
      ...spanOfTicks(whisper().segmentStart(this.state, index), whisper().segmentEnd(this.state, index)),
      tokens,
      language: this.language,
    }
  }

  private bytesOf(token: number): Uint8Array {
    const bytes: number[] = []
    for (let address = whisper().tokenText(this.model, token); koffi.decode.uint8(address) !== 0; address++) {
      bytes.push(koffi.decode.uint8(address))
    }
    return Uint8Array.from(bytes)
  }
}

function countCallback(onCount: (count: number) => void): Pointer {
  return koffi.register((_model: Pointer, _state: Pointer, count: number) => onCount(count), 'CountCallback *')
}

function spanOfTicks(start: number, end: number): Span {
  return { start: start * SAMPLES_PER_TICK, end: end * SAMPLES_PER_TICK }
}
