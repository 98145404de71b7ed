/*
 * Runs decoding in worker threads and holds both ends of their conversation. `DecoderThread` posts
 * a job and waits, while `serveDecodeJobs` in the thread answers with events and closes with one
 * `done` or `failed`. A `null` in place of a job ends the thread. The audio reader and the decoder
 * live in the thread and are kept from job to job.
 */
import { type MessagePort, Worker } from 'node:worker_threads'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { Span } from '../common/samples'
import type { Pointer } from '../whisper/library/bindings'
import { type DecodedSegment, Decoder } from '../whisper/library/decoder'
import type { DecodeParams } from '../whisper/library/structs'
import { Audio } from './audio'
import { hearWindow } from './window'

export interface ThreadSetup {
  audioPath: string
  /** Its first number turns 1 when the run has failed, and every decoder should give up. */
  abort: Int32Array
}

interface Job {
  model: Pointer
  spans: Span[]
  /** Where somebody speaks in what is heard, counted from its beginning. */
  speech: Span[]
  params: DecodeParams
  /** That of the recording so far. The language of the parameters is then at most that of whoever spoke before. */
  mainLanguage?: string
}

export type DecodeEvent = { type: 'language'; language: string } | { type: 'segment'; segment: DecodedSegment }

type Report = DecodeEvent | { type: 'done' } | { type: 'failed'; message: string }

/** A lasting thread with one decoder. It runs this same script, which then calls `serveDecodeJobs`. */
export class DecoderThread {
  private readonly worker: Worker
  private readonly ended: Promise<Error>

  constructor(setup: ThreadSetup) {
    this.worker = new Worker(process.argv[1] as string, { workerData: setup })
    // Settles once, with the thrown error or, failing that, with the one made on exit. It resolves
    // and never rejects, so a thread that dies between jobs causes no unhandled rejection.
    this.ended = new Promise((resolve) => {
      this.worker.on('error', resolve).on('exit', () => resolve(new Error('the decoder ended early')))
    })
  }

  /**
   * Takes one job at a time: a second call removes the listener of the first, which could then
   * settle only by the end of the thread.
   */
  async decode(job: Job, onEvent: (event: DecodeEvent) => void): Promise<void> {
    const answered = new Promise<Error | undefined>((resolve) => {
      this.worker.removeAllListeners('message').on('message', (report: Report) => {
        if (report.type === 'done') resolve(undefined)
        else if (report.type === 'failed') resolve(new Error(report.message))
        else onEvent(report)
      })
    })
    this.worker.postMessage(job)
    // Without the race, a thread that dies during a job would leave the caller waiting forever.
    const failure = await Promise.race([answered, this.ended])
    if (failure) throw failure
  }

  async close(): Promise<void> {
    this.worker.postMessage(null)
    // Here the end is what was asked for, so the error it resolves with is dropped.
    await this.ended
  }
}

export function serveDecodeJobs(port: MessagePort, { audioPath, abort }: ThreadSetup): void {
  const audio = new Audio(audioPath)
  const report = (message: Report) => port.postMessage(message)
  let decoder: Decoder | undefined

  const decode = ({ model, spans, speech, params, mainLanguage }: Job) => {
    if (spans.length === 0) return
    const samples = audio.read(spans)
    // Made for the first job that has something to hear. Later jobs use the same decoder, whatever
    // model they name.
    decoder ??= new Decoder(model)
    const current = decoder
    let isDetecting = params.language === 'auto'
    // Reports at most once for each job, and only if the language was to be detected. The first
    // progress call does it, or the call after decoding if there was no progress.
    const reportLanguage = () => {
      if (isDetecting) report({ type: 'language', language: current.language })
      isDetecting = false
    }
    const listener = { shouldContinue: () => Atomics.load(abort, 0) === 0, onProgress: reportLanguage }
    if (params.detect_language) current.decode(samples, params, { ...listener, onSegment() {} })
    else
      for (const segment of hearWindow(current, samples, speech, params, listener, mainLanguage))
        report({ type: 'segment', segment })
    reportLanguage()
  }

  port.on('message', (job: Job | null) => {
    if (!job) {
      decoder?.free()
      // An open port keeps the thread alive, and `close` waits for its exit.
      return port.close()
    }
    try {
      decode(job)
      report({ type: 'done' })
    } catch (error) {
      // A failed job becomes an answer, so the thread lives on and can take the next one.
      report({ type: 'failed', message: tryGetErrorMessage(error) })
    }
  })
}
