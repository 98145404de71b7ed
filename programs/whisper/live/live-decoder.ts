import { type MessagePort, Worker } from 'node:worker_threads'
import { tryGetErrorMessage } from '@shared/log/errors'
import { joinTexts } from '@shared/utils/join-texts'
import pLimit from 'p-limit'
import { quietestPoint, SAMPLE_RATE, samplesIn } from '../../common/samples'
import { ChineseScript } from '../chinese-script'
import type { Pointer } from '../library/bindings'
import { CLEAR, Decoder, MIXED, TELLING } from '../library/decoder'
import { BEAM_SEARCH, type DecodeParams } from '../library/structs'
import type { Care } from './live-listener'

/** The library refuses less than a second. */
const SHORTEST = 1.1 * SAMPLE_RATE
/** Half of the encoder's window is enough for most lines, and takes half the time. Less costs words. */
const HALF_WINDOW = { audio_ctx: 768, samples: 15 * SAMPLE_RATE }
/** A decode that repeats itself must end. Many scripts take several tokens for a character. */
const TOKENS_PER_SECOND = { en: 8, other: 24 }

/** The beam finds sentences that a greedy search drops; higher temperatures end a repetition. Both take time. */
const CARE: Record<Care, DecodeParams> = {
  line: { strategy: BEAM_SEARCH, beam_size: 5, temperature_inc: 0.2 },
  'late line': { temperature_inc: 0 },
  preview: { temperature_inc: 0 },
}

/** What a hasty search makes of singing, of a crowd or of noise: "ni ni ni ni ni". */
const ENDLESS = /(.{2,80}?)\1{4}/

export interface LiveDecodeParams extends DecodeParams {
  language: string
}

interface Job {
  model: Pointer
  samples: Float32Array
  params: DecodeParams
  /** Shared memory, which turns from 0 to 1 when nobody wants the text any more. */
  interrupted: Int32Array
  /** The answer says which language was spoken. */
  followsSpeaker: boolean
}

/** Without a text, it was interrupted. */
type Answer = Heard | { failure: string }

interface Heard {
  text?: string
  /** That of the text. */
  language: string
  spoken?: { language: string; probability: number }
}

/** Decodes on a lasting thread. It runs this same script, which then calls `serveLiveDecodes`. */
export class LiveDecoder {
  private readonly worker = new Worker(process.argv[1] as string)
  private readonly ended: Promise<Answer>
  private readonly inTurn = pLimit(1)
  private readonly interrupted = new Int32Array(new SharedArrayBuffer(Int32Array.BYTES_PER_ELEMENT))
  private language: string
  private readonly script = new ChineseScript()
  /** One decode of everything would force a single language on all of it. */
  isMixed = false

  constructor(
    private readonly model: Pointer,
    private readonly params: LiveDecodeParams,
  ) {
    this.language = params.language
    this.ended = new Promise((resolve) => {
      const fail = (failure: string) => resolve({ failure })
      this.worker.on('error', (error) => fail(error.message)).on('exit', () => fail('the decoder ended early'))
    })
  }

  /**
   * Answers nothing when it was interrupted. The language is detected until enough speech told it, then kept until
   * somebody clearly speaks another one: the model would translate that, or make up words.
   */
  async decode(heard: Float32Array, care: Care): Promise<string | undefined> {
    const isLine = care !== 'preview'
    const length = Math.max(heard.length, SHORTEST)
    const rate = this.language === 'en' ? TOKENS_PER_SECOND.en : TOKENS_PER_SECOND.other
    const { text, language, spoken } = await this.run(heard, {
      no_context: true,
      no_timestamps: true,
      single_segment: true,
      ...CARE[care],
      max_tokens: 8 + Math.ceil((rate * length) / SAMPLE_RATE),
      audio_ctx: length <= HALF_WINDOW.samples ? HALF_WINDOW.audio_ctx : 0,
    })
    if (text && care !== 'line' && ENDLESS.test(text)) return isLine ? this.decode(heard, 'line') : ''
    const isTelling = heard.length >= (isLine ? TELLING / 2 : TELLING)
    if (!text || !isTelling || this.params.language !== 'auto') return text
    if (this.language === 'auto') this.language = language
    if (!spoken || spoken.language === this.language) return text
    if (spoken.probability < CLEAR) return care === 'line' && heard.length >= MIXED ? this.decodeInHalves(heard) : text
    this.language = spoken.language
    this.isMixed = true
    return this.decode(heard, care)
  }

  private async decodeInHalves(heard: Float32Array): Promise<string | undefined> {
    const quarter = heard.length >> 2
    const cut = quarter + quietestPoint(heard.subarray(quarter, 3 * quarter), samplesIn(150))
    const first = await this.decode(heard.subarray(0, cut), 'line')
    const second = await this.decode(heard.subarray(cut), 'line')
    return first === undefined || second === undefined ? undefined : joinTexts(first, second)
  }

  /** For speech of any length that was decoded before: it takes the care for which live text has no time. */
  async decodeAnew(heard: Float32Array): Promise<string> {
    return (await this.run(heard, { strategy: BEAM_SEARCH })).text ?? ''
  }

  /** Ends the decode in progress. */
  interrupt(): void {
    Atomics.store(this.interrupted, 0, 1)
  }

  forgetLanguage(): void {
    this.language = this.params.language
    this.isMixed = false
  }

  async close(): Promise<void> {
    this.worker.postMessage(null)
    await this.ended
  }

  private async run(heard: Float32Array, how: DecodeParams): Promise<Heard> {
    const samples = new Float32Array(Math.max(heard.length, SHORTEST))
    samples.set(heard)
    const params = { ...this.params, language: this.language, ...how }
    const followsSpeaker = this.params.language === 'auto' && this.language !== 'auto'
    const { model, interrupted } = this
    const answer = await this.inTurn(() => this.ask({ model, samples, params, interrupted, followsSpeaker }))
    if ('failure' in answer) throw new Error(answer.failure)
    if (!answer.text) return answer
    await this.script.learn(answer.text, answer.language)
    return { ...answer, text: this.script.write([answer.text], answer.language).join('') }
  }

  private ask(job: Job): Promise<Answer> {
    Atomics.store(this.interrupted, 0, 0)
    const answered = new Promise<Answer>((resolve) => this.worker.once('message', resolve))
    this.worker.postMessage(job, [job.samples.buffer as ArrayBuffer])
    return Promise.race([answered, this.ended])
  }
}

export function serveLiveDecodes(port: MessagePort): void {
  let decoder: Decoder | undefined
  const decode = ({ model, samples, params, interrupted, followsSpeaker }: Job): Answer => {
    const isInterrupted = () => Atomics.load(interrupted, 0) === 1
    decoder ??= new Decoder(model)
    const words: string[] = []
    try {
      decoder.decode(samples, params, {
        shouldContinue: () => true,
        shouldAbort: isInterrupted,
        onSegment: ({ tokens }) => words.push(...tokens.map(({ text }) => text)),
        onProgress() {},
      })
    } catch (error) {
      if (!isInterrupted()) throw error
      return { language: decoder.language }
    }
    const text = words.join('').replace(/\s+/g, ' ').trim()
    return { text, language: decoder.language, spoken: followsSpeaker ? decoder.recognizeLanguages()[0] : undefined }
  }
  port.on('message', (job: Job | null) => {
    if (!job) {
      decoder?.free()
      return port.close()
    }
    try {
      port.postMessage(decode(job))
    } catch (error) {
      port.postMessage({ failure: tryGetErrorMessage(error) })
    }
  })
}
