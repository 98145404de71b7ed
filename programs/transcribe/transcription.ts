import { lengthOf } from '../common/samples'
import type { Pointer } from '../whisper/library/bindings'
import type { DecodedSegment } from '../whisper/library/decoder'
import type { DecoderThread } from './decoder-thread'
import type { Options } from './options'
import type { Piece } from './pieces'
import { Timeline } from './timeline'

interface Listener {
  /** Called in the order of the file, however many decoders work on it. */
  onSegment(segment: DecodedSegment): void
  /** How many samples of the file are done. */
  onProgress(samples: number): void
}

interface Task {
  piece: Piece
  /** Segments that wait for an earlier piece to finish. */
  held: DecodedSegment[]
  percent: number
  isDone: boolean
}

/** Deals the pieces of one file to the decoders, and puts what they hear back in order. */
export class Transcription {
  /** "auto" until the first piece with sound has been heard. */
  language: string
  /** Started and not yet passed on, oldest first. */
  private readonly tasks: Task[] = []
  private passedSamples = 0
  private hasText = false
  private lastThread: DecoderThread | undefined

  constructor(
    private readonly model: Pointer,
    private readonly options: Options,
    private readonly listener: Listener,
  ) {
    this.language = options.decode.language
  }

  /** Settles only when no decoder is at work any more; the first failure calls `abort` to hurry the others. */
  async run(pieces: AsyncIterable<Piece>, threads: readonly DecoderThread[], abort: () => void): Promise<void> {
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
      for await (const piece of pieces) {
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

  private async decode(piece: Piece, thread: DecoderThread, onLanguage: () => void): Promise<void> {
    const task: Task = { piece, held: [], percent: 0, isDone: false }
    this.tasks.push(task)
    // A decoder that heard the piece before this one goes on from its own text; any other starts from the prompt.
    const follows = thread === this.lastThread && this.hasText
    this.lastThread = thread
    const params = {
      ...this.options.decode,
      language: this.language,
      no_context: !follows,
      initial_prompt: follows ? undefined : this.options.decode.initial_prompt,
    }
    const timeline = new Timeline(piece.spans, this.options.voice?.maxSegment)
    await thread.decode({ model: this.model, spans: piece.spans, params }, (event) => {
      if (event.type === 'segment') task.held.push(...timeline.place(event.segment))
      if (event.type === 'progress') task.percent = Math.min(event.percent, 100)
      if (event.type === 'language') {
        this.language = event.language
        onLanguage()
      }
      this.passOn()
    })
    Object.assign(task, { percent: 100, isDone: true })
    this.passOn()
  }

  private passOn(): void {
    for (let task = this.tasks[0]; task; task = this.tasks[0]) {
      this.hasText ||= task.held.length > 0
      for (const segment of task.held.splice(0)) this.listener.onSegment(segment)
      if (!task.isDone) break
      this.passedSamples += lengthOf(task.piece.covers)
      this.tasks.shift()
    }
    const partly = this.tasks.reduce((sum, { piece, percent }) => sum + (lengthOf(piece.covers) * percent) / 100, 0)
    this.listener.onProgress(this.passedSamples + partly)
  }
}
