import { OBS_LOGGER } from '@main/core/logger'
import { onStandstill, unlessStill } from '@main/core/standstill'
import type { RealtimeOverloadPayload } from '@shared/live/stream-group'
import type { CreateSpeechEngine, SpeechEngine, SpeechEngineEvents } from './speech-engine'
import { UnwrittenSound } from './unwritten-sound'

const PATIENCE_MS = 30_000
/** Whoever speaks is told that the text will be late. */
const LATE_SEC = 30
/** So many engines may fail on the same sound, one after the other. */
const MOST_FAILURES = 3

/** The places in its text are milliseconds of all the sound that was taken. */
export interface RecognizerEvents extends Omit<SpeechEngineEvents, 'heard'> {
  /** No engine could go on. Nothing more is heard, and what is no text yet will be none. */
  failed(error: Error): void
}

interface RecognizerLimits {
  /** How much sound may wait for an engine that reads none. Without it, everything is kept. */
  mostWaitingSec?: number
  /** How long an engine may stand still while somebody waits for its text, or much sound for it. */
  patienceMs?: number
}

/**
 * Listens with one engine, whichever it is. Sound is 16 kHz mono, in signed 16-bit samples. What is no text yet is kept:
 * when an engine fails, another one hears that and goes on.
 */
export class Recognizer {
  private engine?: SpeechEngine
  private readonly sound = new UnwrittenSound()
  /** Where the sound of the present engine begins. */
  private begunMs = 0
  /** From its start until it is known to have gone. */
  private isListening = false
  private sending = Promise.resolve()
  private isSending = false
  private broken?: SpeechEngine
  /** Settles when another engine listens in the place of the broken one. Rejects when none can. */
  private replacing = Promise.resolve()
  /** Since sound last became text. */
  private failures = 0
  /** Words that are no text yet. */
  private isGuessing = false
  /** The engine has heard all since the last pause. */
  private hasHeardAll = true
  private isDisposed = false
  /** While much sound waits. */
  private stopWatching?: () => void
  private overload?: 'late' | 'dropping'

  constructor(
    private readonly createEngine: CreateSpeechEngine,
    private readonly events: RecognizerEvents,
    private readonly limits: RecognizerLimits = {},
  ) {}

  get args(): string[] | undefined {
    return this.engine?.args
  }

  /** Resolves when the engine takes sound. After `dispose` it rejects. */
  start(): Promise<void> {
    return this.startEngine(false)
  }

  /** Answers false when too much waits already: this sound is never heard. */
  write(pcm: Uint8Array): boolean {
    const { mostWaitingSec: maxBacklogSec = Number.POSITIVE_INFINITY } = this.limits
    const backlogSec = this.sound.waitingMs / 1000
    const droppedAudio = backlogSec >= maxBacklogSec
    if (droppedAudio || (backlogSec >= LATE_SEC && !this.overload)) {
      this.tellOverload({ type: 'overload_warning', backlogSec, thresholdSec: LATE_SEC, maxBacklogSec, droppedAudio })
    }
    if (backlogSec >= LATE_SEC && this.isListening) this.stopWatching ??= this.watch()
    if (droppedAudio) return false
    this.sound.add(pcm)
    this.send()
    return true
  }

  /** Settles when all that was heard before is text. Rejects when no engine could make text of it. */
  async pause(): Promise<void> {
    for (;;) {
      await this.replacing
      const { engine } = this
      if (!engine) return
      try {
        return await this.complete(engine)
      } catch (error) {
        if (this.isDisposed) throw error
        this.fail(engine, error as Error)
      }
    }
  }

  resume(): void {
    this.hasHeardAll = true
    this.engine?.resume?.()
  }

  /** A better text of what was heard between the last two pauses, from an engine that can do better in hindsight. */
  async revise(): Promise<string> {
    return (this.hasHeardAll && (await this.engine?.revise?.())) || ''
  }

  /** Ends the engine, whatever it is doing. It tells nothing afterwards. */
  async dispose(): Promise<void> {
    this.isDisposed = true
    this.endWatch()
    await this.engine?.end()
    await this.replacing.catch(() => {})
  }

  private async startEngine(isLate: boolean): Promise<void> {
    const { begunMs, events } = this
    const { log, stage } = events
    const engine = this.createEngine(
      {
        text: ({ span, ...data }) => {
          this.isGuessing = !data.isNew && data.text !== ''
          const moved = span && { startMs: begunMs + span.startMs, endMs: begunMs + span.endMs }
          events.text(moved ? { ...data, span: moved } : data)
        },
        heard: (place) => {
          this.failures = 0
          this.sound.forget(begunMs + place)
        },
        log,
        stage,
        overload: (payload) => this.tellOverload(payload),
      },
      isLate,
    )
    this.engine = engine
    await engine.start()
    void engine.ended.then((error) => this.fail(engine, error))
    this.isListening = true
    this.send()
  }

  private send(): void {
    if (this.engine && this.isListening && !this.isSending) this.sending = this.sendWaiting(this.engine)
  }

  private async sendWaiting(engine: SpeechEngine): Promise<void> {
    this.isSending = true
    while (this.isListening) {
      const pcm = this.sound.next()
      if (!pcm) {
        this.endWatch()
        break
      }
      if (!(await engine.hear(pcm))) this.isListening = false
    }
    this.isSending = false
  }

  /** An engine that reads nothing may only be slow. */
  private watch(): () => void {
    const { engine } = this
    const giveUp = () => engine && this.fail(engine, new Error('The engine stood still'))
    return onStandstill(() => engine?.pid, this.limits.patienceMs ?? PATIENCE_MS, giveUp)
  }

  private endWatch(): void {
    this.stopWatching?.()
    this.stopWatching = undefined
  }

  private async complete(engine: SpeechEngine): Promise<void> {
    const { endMs } = this.sound
    const completing = this.sending.then(() => engine.complete())
    await unlessStill(() => engine.pid, this.limits.patienceMs ?? PATIENCE_MS, completing)
    this.sound.forget(endMs)
    // An engine that died had taken something for words.
    if (this.isGuessing) this.events.text({ text: '', isNew: false })
    this.isGuessing = false
  }

  private fail(engine: SpeechEngine, error: Error): void {
    if (engine !== this.engine || engine === this.broken || this.isDisposed) return
    this.broken = engine
    this.isListening = false
    this.endWatch()
    this.replacing = this.replace(engine, error)
    this.replacing.catch(() => {})
  }

  /** An engine that dies takes the line in progress with it. */
  private async replace(broken: SpeechEngine, error: Error): Promise<void> {
    OBS_LOGGER.error({ event: 'recognizer.failed', message: `An engine failed: ${error.message}` })
    // Two may be more than the memory holds.
    await Promise.all([broken.end(true), this.sending])
    if (this.isDisposed) return
    if (++this.failures === MOST_FAILURES) {
      this.events.log('What the engine had not written yet is lost.\n')
      this.events.failed(error)
      throw error
    }
    this.hasHeardAll = false
    this.begunMs = this.sound.startAgain()
    await this.startEngine(true).catch((failure) => this.engine && this.replace(this.engine, failure))
  }

  private tellOverload(payload: RealtimeOverloadPayload): void {
    const overload = payload.droppedAudio ? 'dropping' : 'late'
    if (overload === this.overload) return
    this.overload = overload
    this.events.overload(payload)
  }
}
