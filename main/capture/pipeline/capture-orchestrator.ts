/*
 * Joins a capture session to a router and sees both through one run. `start` registers the waiting
 * consumers, attaches the router, starts the process and waits for the engine to be ready. `stop`,
 * `forceStop` and a failed start all finish in `cleanup`, which ends the consumers and drops the
 * session. After that the same object can start again with a new session and a new router.
 */
import { OBS_LOGGER } from '@main/core/logger'
import type { CaptureOptions } from '@shared/capture-engine/protocol'
import { awaitEnd, awaitNotice } from '../engine/await-notice'
import { CaptureSession } from '../engine/capture-session'
import { MicrophoneCommands } from '../engine/microphone-commands'
import { type AudioTeeConsumer, AudioTeeRouter } from './audio-tee-router'

const READY_MS = 20_000
/**
 * With 20 seconds to get ready, a slow start is logged at about 5, 10 and 15 seconds.
 */
const STILL_WAITING_MS = 5000
const STOP_MS = 5000
/**
 * The session itself turns to SIGKILL after 2 seconds, so this leaves it about one more to close.
 */
const KILLED_MS = 3000

/**
 * One channel of 16-bit samples at 16,000 a second makes 32,000 bytes a second.
 */
export const DEFAULT_OUTPUT_FORMAT = { sampleRate: 16_000, channels: 1, sampleFormat: 's16le' }

type ReadyPayload = Record<string, unknown>

function log(level: 'debug' | 'info' | 'warn', name: string, message: string, context: ReadyPayload = {}): void {
  OBS_LOGGER[level]({ event: `capture-orchestrator.${name}`, message, context })
}

/** Runs one capture for a live session, and hands its samples to the registered consumers. */
export class CaptureOrchestrator extends MicrophoneCommands {
  /**
   * True as soon as the process was started, before the engine is ready. A stop or a microphone
   * command during start-up therefore gets through.
   */
  isRunning = false
  captureSession: CaptureSession | undefined
  teeRouter?: AudioTeeRouter
  readyPayload?: ReadyPayload
  /** Registered while nothing runs. */
  private waiting: AudioTeeConsumer[] = []

  constructor(
    private readonly options: CaptureOptions,
    private readonly makeSession = (sessionOptions: CaptureOptions) => new CaptureSession(sessionOptions),
  ) {
    super()
  }

  registerConsumer(consumer: AudioTeeConsumer): void {
    if (this.teeRouter) this.teeRouter.register(consumer)
    else this.waiting.push(consumer)
  }

  unregisterConsumer(id: string): void {
    this.teeRouter?.unregister(id)
  }

  getConsumer(id: string): AudioTeeConsumer | undefined {
    return this.teeRouter?.getConsumer(id)
  }

  /** Resolves when the engine captures. A start that fails leaves nothing behind. */
  async start(): Promise<ReadyPayload> {
    if (this.isRunning) throw new Error('CaptureOrchestrator is already running')
    // The caller's options come last and win. An `outputFormat` that is present but undefined
    // would remove the default as well.
    const options: CaptureOptions = { outputFormat: DEFAULT_OUTPUT_FORMAT, ...this.options }
    log('info', 'starting', 'Starting capture session', { ...options })
    const session = this.makeSession(options)
    const router = new AudioTeeRouter()
    // The list is emptied here, so a later start needs its consumers registered anew.
    for (const consumer of this.waiting.splice(0)) router.register(consumer)
    // Before the process starts, so that no sample is missed.
    router.attachSession(session)
    this.captureSession = session
    this.teeRouter = router
    try {
      const ready = this.awaitReady(session)
      // Should `session.start` throw, nobody would await `ready` any more, and its later failure
      // would be an unhandled rejection. The `await` below still sees the error.
      ready.catch(() => {})
      session.start()
      this.isRunning = true
      this.readyPayload = await ready
      const context = { readyPayload: this.readyPayload, consumers: router.consumerCount }
      log('info', 'ready', 'Capture session is ready', context)
      return this.readyPayload
    } catch (error) {
      // The caller gets the error only after the process has ended or the wait for that has run
      // out.
      await this.killStale(session)
      this.cleanup()
      throw error
    }
  }

  async stop(): Promise<void> {
    const session = this.captureSession
    if (!this.isRunning || !session) return
    // Read now, because `cleanup` sets the routed count to 0 and drops the router. Comparing the
    // two numbers shows whether bytes that were read did not reach the router.
    const context = { bytesRouted: this.teeRouter?.bytesRouted, bytesRead: session.bytesRead }
    log('info', 'stopping', 'Stopping capture session', context)
    if (!session.isEnded) session.stop()
    // The router stays attached during this wait, so the last samples still reach the consumers.
    if (!(await awaitEnd(session, STOP_MS))) {
      log('warn', 'stop-timeout', 'Capture stop timed out, forcing termination')
      session.kill()
    }
    this.cleanup()
  }

  /** Settles when all that was recorded before has been handed on. */
  async pause(): Promise<void> {
    const session = this.captureSession
    if (!this.isRunning || !session) return
    // Listens before the command is sent, so that a quick answer is not missed. An exit counts as
    // an answer too, since a dead engine will not report a pause.
    const paused = awaitNotice(session, STOP_MS, ({ type }) => type === 'paused' || type === 'exited' || undefined)
    session.pause()
    await paused
  }

  resume(): void {
    if (this.isRunning) this.captureSession?.resume()
  }

  async forceStop(): Promise<void> {
    // Does not wait. The session carries on with ending its process, while the consumers are ended
    // right away.
    this.captureSession?.kill()
    this.cleanup()
  }

  cleanup(): void {
    this.isRunning = false
    this.readyPayload = undefined
    // Ends the consumers, so it must happen before the router is dropped. Consumers registered
    // from then on wait for the next start.
    this.teeRouter?.dispose()
    this.teeRouter = undefined
    this.captureSession = undefined
    log('debug', 'cleaned-up', 'Capture session cleaned up')
  }

  protected onIdle(command: string): void {
    log('warn', 'mic-no-session', `${command}: capture session is not running`)
  }

  private async awaitReady(session: CaptureSession): Promise<ReadyPayload> {
    const startedAt = Date.now()
    // Counts notices of each kind, sample buffers included. A 0 in the timeout message means that
    // the engine said nothing at all.
    let eventCount = 0
    const timer = setInterval(() => {
      const elapsedSec = Math.round((Date.now() - startedAt) / 1000)
      const context = { elapsedSec, eventCount, options: this.options, processPid: session.pid }
      log('warn', 'ready-waiting', 'Still waiting for capture.ready', context)
    }, STILL_WAITING_MS)
    const onTimeout = () =>
      new Error(
        `capture.ready timed out after ${READY_MS}ms (received ${eventCount} events; check screen-capture permission or system audio configuration)`,
      )
    try {
      const payload = await awaitNotice(
        session,
        READY_MS,
        (notice) => {
          eventCount++
          // Throwing here makes the start fail at once, without waiting for the 20 seconds to
          // pass.
          if (notice.type === 'error') throw new Error(`capture startup error: ${JSON.stringify(notice.payload)}`)
          if (notice.type === 'exited') throw new Error(`capture startup error: exit code ${notice.code}`)
          return notice.type === 'ready' ? notice.payload : undefined
        },
        onTimeout,
      )
      return payload ?? {}
    } finally {
      // Needed on success and failure alike, or the warning would repeat for as long as the
      // application runs.
      clearInterval(timer)
    }
  }

  private async killStale(session: CaptureSession): Promise<void> {
    // A process that could not be started, or has exited already, leaves nothing to kill or to
    // wait for.
    if (session.isEnded) return
    const message = 'Capture startup failed before ready, force-killing stale process'
    log('warn', 'start-failed-force-kill', message, { pid: session.pid })
    session.kill()
    await awaitEnd(session, KILLED_MS)
  }
}
