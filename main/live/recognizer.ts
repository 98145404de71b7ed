import { OBS_LOGGER } from '@main/core/logger'
import { unlessStill } from '@main/core/standstill'
import type { RealtimeOverloadPayload } from '@shared/live/stream-group'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { CreateSpeechEngine, SpeechEngine, SpeechEngineEvents } from './speech-engine'
import { UnwrittenSound } from './unwritten-sound'

const PATIENCE_MS = 30_000
/** Whoever speaks is told that the text will be late. */
const LATE_SEC = 30

/** The places in its text are milliseconds of all the sound that was taken. */
export interface RecognizerEvents extends Omit<SpeechEngineEvents, 'heard'> {
  /** Its engine has gone, and hears nothing more. `finish` still brings the words that it owes. */
  failed(error: Error): void
}

interface RecognizerLimits {
  /** How much sound may wait for an engine that reads none. Without it, everything is kept. */
  mostWaitingSec?: number
  /** How long an engine may stand still while somebody waits for its text. */
  patienceMs?: number
}

/**
 * Listens with one engine, whichever it is. Sound is 16 kHz mono, in signed 16-bit samples. What is no text yet is kept,
 * and a second engine hears it when the first one has failed.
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
  private failure?: Error
  /** Settles when the engine that failed has gone: two may be more than the memory holds. */
  private clearing?: Promise<void>
  private isFinishing = false
  private isDisposed = false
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
  async start(): Promise<void> {
    const engine = await this.startEngine(false)
    void engine.ended.then((error) => this.fail(error))
  }

  /** Answers false when too much waits already: this sound is never heard. */
  write(pcm: Uint8Array): boolean {
    const { mostWaitingSec: maxBacklogSec = Number.POSITIVE_INFINITY } = this.limits
    const backlogSec = this.sound.waitingMs / 1000
    const droppedAudio = backlogSec >= maxBacklogSec
    if (droppedAudio || (backlogSec >= LATE_SEC && !this.overload)) {
      this.tellOverload({ type: 'overload_warning', backlogSec, thresholdSec: LATE_SEC, maxBacklogSec, droppedAudio })
    }
    if (droppedAudio) return false
    this.sound.add(pcm)
    this.send()
    return true
  }

  /** Settles when all that was heard before is text. */
  async pause(): Promise<void> {
    if (!this.engine) return
    try {
      await this.complete(this.engine)
    } catch (error) {
      this.fail(error as Error)
      throw error
    }
  }

  resume(): void {
    this.engine?.resume?.()
  }

  /** A better text of what was heard between the last two pauses, from an engine that can do better in hindsight. */
  async revise(): Promise<string> {
    return (await this.engine?.revise?.()) ?? ''
  }

  /** The last pause: no more sound will come. Fails when no engine could make text of all that was heard. */
  async finish(): Promise<void> {
    this.isFinishing = true
    if (!this.failure) await this.pause().catch(() => {})
    if (!this.failure) return
    try {
      await this.hearAgain()
    } catch (error) {
      this.events.log('What the engine had not written yet is lost.\n')
      const message = `No other engine heard the rest: ${tryGetErrorMessage(error)}`
      OBS_LOGGER.error({ event: 'recognizer.hear-again', message })
      throw this.failure
    }
  }

  /** Ends the engine, whatever it is doing. It tells nothing afterwards. */
  async dispose(): Promise<void> {
    this.isDisposed = true
    await Promise.all([this.clearing, this.engine?.end()])
  }

  private async startEngine(isLate: boolean): Promise<SpeechEngine> {
    const { begunMs, events } = this
    const { log, stage } = events
    const engine = this.createEngine(
      {
        text: ({ span, ...data }) => {
          const moved = span && { startMs: begunMs + span.startMs, endMs: begunMs + span.endMs }
          events.text(moved ? { ...data, span: moved } : data)
        },
        heard: (place) => this.sound.forget(begunMs + place),
        log,
        stage,
        overload: (payload) => this.tellOverload(payload),
      },
      isLate,
    )
    this.engine = engine
    await engine.start()
    this.isListening = true
    this.send()
    return engine
  }

  private send(): void {
    if (this.engine && this.isListening && !this.isSending) this.sending = this.sendWaiting(this.engine)
  }

  private async sendWaiting(engine: SpeechEngine): Promise<void> {
    this.isSending = true
    while (this.isListening) {
      const pcm = this.sound.next()
      if (!pcm) break
      if (!(await engine.hear(pcm))) this.isListening = false
    }
    this.isSending = false
  }

  private async complete(engine: SpeechEngine): Promise<void> {
    const { endMs } = this.sound
    const completing = this.sending.then(() => engine.complete())
    await unlessStill(() => engine.pid, this.limits.patienceMs ?? PATIENCE_MS, completing)
    this.sound.forget(endMs)
  }

  private fail(error: Error): void {
    if (this.failure || this.isDisposed) return
    OBS_LOGGER.error({ event: 'recognizer.failed', message: `An engine failed: ${error.message}` })
    this.failure = error
    this.isListening = false
    this.clearing = this.engine?.end(true)
    if (!this.isFinishing) this.events.failed(error)
  }

  /** An engine that dies takes the line in progress with it. */
  private async hearAgain(): Promise<void> {
    await Promise.all([this.clearing, this.sending])
    if (this.sound.isEmpty() || this.isDisposed) return
    this.begunMs = this.sound.startAgain()
    await this.complete(await this.startEngine(true))
  }

  private tellOverload(payload: RealtimeOverloadPayload): void {
    const overload = payload.droppedAudio ? 'dropping' : 'late'
    if (overload === this.overload) return
    this.overload = overload
    this.events.overload(payload)
  }
}
