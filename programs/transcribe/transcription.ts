import { lengthOf, SAMPLE_RATE } from '../common/samples'
import { ChineseScript } from '../whisper/chinese-script'
import type { Pointer } from '../whisper/library/bindings'
import type { DecodedSegment } from '../whisper/library/decoder'
import { totalLength } from './audio'
import type { DecoderThread } from './decoder-thread'
import { breakLines } from './lines'
import type { Options } from './options'
import type { Piece } from './pieces'
import { Timeline } from './timeline'

/** A lone word, said before a long pause, is too little to tell a language by. */
const ENOUGH_FOR_LANGUAGE = 10 * SAMPLE_RATE

interface Listener {
  /** Called in the order of the file, however many decoders work on it. */
  onSegment(segment: DecodedSegment): void
  /** Called when most of the speech so far was in another language than the log says. */
  onLanguage(language: string): void
  /** How many samples of the file are done. */
  onProgress(samples: number): void
}

interface Task {
  piece: Piece
  /** Segments that wait for an earlier piece to finish. */
  held: DecodedSegment[]
  isDone: boolean
}

/** Deals the pieces of one file to the decoders, and puts what they hear back in order. */
export class Transcription {
  /** That of whoever spoke last. "auto" until the first speech has been heard. */
  private language: string
  /** What the log has for the language. The library writes down the first one that it finds. */
  private logged?: string
  /** How many samples were spoken in each language. */
  private readonly spoken = new Map<string, number>()
  /** Started and not yet passed on, oldest first. */
  private readonly tasks: Task[] = []
  private passedSamples = 0
  private readonly script: ChineseScript

  constructor(
    private readonly model: Pointer,
    private readonly options: Options,
    private readonly listener: Listener,
  ) {
    const { languageBefore, range, decode, simplified } = options
    this.language = languageBefore ?? decode.language
    this.logged = languageBefore
    this.script = new ChineseScript({ simplified, prompt: decode.initial_prompt })
    if (languageBefore) this.spoken.set(languageBefore, range.offset)
  }

  /** That of most of the speech. "auto" when there was nothing to detect it from. */
  get mainLanguage(): string {
    const [main] = [...this.spoken].sort(([, one], [, other]) => other - one)
    return main?.[0] ?? this.language
  }

  /** Settles only when no decoder is at work any more; the first failure calls `abort` to hurry the others. */
  async run(pieces: AsyncGenerator<Piece>, threads: readonly DecoderThread[], abort: () => void): Promise<void> {
    const busy = new Map<DecoderThread, Promise<void>>()
    let failure: unknown
    let wake = () => {}
    const fail = (error: unknown) => {
      failure ??= error
      abort()
    }
    // The language is detected once, so the other decoders wait for it.
    const mustWait = () => busy.size >= (this.language === 'auto' ? 1 : threads.length)
    try {
      const first = this.language === 'auto' ? await this.findLanguage(pieces, threads[0] as DecoderThread) : []
      for await (const piece of inOrder(first, pieces)) {
        while (mustWait()) await new Promise<void>((resolve) => (wake = resolve))
        if (failure || (this.options.decode.detect_language && this.language !== 'auto')) break
        const thread = threads.find((candidate) => !busy.has(candidate)) as DecoderThread
        const work = this.decode(piece, thread, () => wake())
          .catch(fail)
          .finally(() => {
            busy.delete(thread)
            wake()
          })
        busy.set(thread, work)
      }
    } catch (error) {
      fail(error)
    }
    await Promise.all(busy.values())
    if (failure) throw failure
  }

  /** Answers the pieces that it took. If there is only one with speech, its language is found while it is decoded. */
  private async findLanguage(pieces: AsyncGenerator<Piece>, thread: DecoderThread): Promise<Piece[]> {
    const taken: Piece[] = []
    const speech = () => taken.flatMap(({ spans }) => spans)
    while (totalLength(speech()) < ENOUGH_FOR_LANGUAGE) {
      const { value: piece, done } = await pieces.next()
      if (done) break
      taken.push(piece)
      // Nobody says more for a long time.
      if (piece.spans.length === 0 && speech().length > 0) break
    }
    if (taken.filter(({ spans }) => spans.length > 0).length > 1) {
      const params = { ...this.options.decode, detect_language: true }
      await thread.decode({ model: this.model, spans: speech(), speech: [], params }, (event) => {
        if (event.type === 'language') this.noteLanguage(event.language)
      })
    }
    return taken
  }

  private noteLanguage(language: string): void {
    this.language = language
    this.logged ??= language
  }

  private async decode(piece: Piece, thread: DecoderThread, onLanguage: () => void): Promise<void> {
    const task: Task = { piece, held: [], isDone: false }
    this.tasks.push(task)
    // No piece goes on from the text of another: what the model once invented, it would repeat from then on.
    const params = { ...this.options.decode, language: this.language, no_context: true }
    const timeline = new Timeline(piece, this.options.voice?.maxSegment)
    const { speech } = timeline
    const followsSpeaker = this.options.decode.language === 'auto'
    const mainLanguage = followsSpeaker ? this.mainLanguage : undefined
    await thread.decode({ model: this.model, spans: piece.spans, speech, params, mainLanguage }, (event) => {
      if (event.type === 'segment')
        for (const line of breakLines(event.segment, this.options.lines)) task.held.push(...timeline.place(line))
      if (event.type === 'language') {
        this.noteLanguage(event.language)
        onLanguage()
      }
    })
    for (const segment of task.held) {
      const { language } = segment
      this.language = language
      this.spoken.set(language, (this.spoken.get(language) ?? 0) + lengthOf(segment))
      await this.script.learn(textOf(segment), language)
    }
    if (followsSpeaker && task.held.length > 0 && this.logged !== this.mainLanguage) {
      this.logged = this.mainLanguage
      this.listener.onLanguage(this.logged)
    }
    task.isDone = true
    this.passOn()
  }

  private inOneScript({ tokens, language, ...span }: DecodedSegment): DecodedSegment {
    const texts = this.script.write(
      tokens.map(({ text }) => text),
      language,
    )
    return { ...span, language, tokens: tokens.map((token, index) => ({ ...token, text: texts[index] as string })) }
  }

  private passOn(): void {
    for (let task = this.tasks[0]; task; task = this.tasks[0]) {
      // A decoder tells its rows all at once, just before it is done.
      if (!task.isDone) break
      for (const segment of task.held) this.listener.onSegment(this.inOneScript(segment))
      this.passedSamples += lengthOf(task.piece.covers)
      this.tasks.shift()
    }
    this.listener.onProgress(this.passedSamples)
  }
}

const textOf = ({ tokens }: DecodedSegment) => tokens.map(({ text }) => text).join('')

async function* inOrder(first: readonly Piece[], rest: AsyncGenerator<Piece>): AsyncGenerator<Piece> {
  yield* first
  yield* rest
}
