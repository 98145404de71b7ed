/*
 * Passes the notices of one capture session on to a set of consumers. Samples go to each consumer
 * in order of registration, and an end or an error is told to them all, after which the router
 * stops listening. Consumers stay registered until `dispose`, which ends them once more, so `end`
 * can follow an earlier `end` or `error`.
 */
import { OBS_LOGGER } from '@main/core/logger'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { CaptureNotice, CaptureSession } from '../engine/capture-session'

export interface AudioTeeConsumer {
  readonly id: string
  /** Gets the same buffer as all others. */
  write(chunk: Buffer): void
  end(): void
  error(error: Error): void
}

function log(level: 'debug' | 'info' | 'warn' | 'error', name: string, context: Record<string, unknown>): void {
  OBS_LOGGER[level]({ event: `audio-tee-router.${name}`, message: `Audio tee: ${name}`, context })
}

/** Hands the samples of one capture to everybody who wants them. None of them can hold up or break another. */
export class AudioTeeRouter {
  private readonly consumers = new Map<string, AudioTeeConsumer>()
  private session?: CaptureSession
  /**
   * Counts each buffer once, however many consumers get it: 3200 bytes for three consumers add
   * 3200.
   */
  private routed = 0

  get consumerCount(): number {
    return this.consumers.size
  }

  get bytesRouted(): number {
    return this.routed
  }

  register(consumer: AudioTeeConsumer): void {
    const { id } = consumer
    if (this.consumers.has(id)) {
      // The first consumer with an id stays, and the newcomer gets no samples.
      log('warn', 'duplicate-consumer', { id })
      return
    }
    this.consumers.set(id, consumer)
    log('debug', 'registered', { id, total: this.consumers.size })
  }

  unregister(id: string): void {
    this.consumers.delete(id)
  }

  getConsumer(id: string): AudioTeeConsumer | undefined {
    return this.consumers.get(id)
  }

  attachSession(session: CaptureSession): void {
    // A router listens to one session at a time. Without this, samples of the old session would
    // mix with those of the new one.
    this.detach()
    this.session = session
    session.on('sessionEvent', this.listen)
    log('debug', 'attached', { consumers: [...this.consumers.keys()] })
  }

  detach(): void {
    this.session?.off('sessionEvent', this.listen)
    this.session = undefined
  }

  dispose(): void {
    // The consumers must be told before the map is cleared, and the log line needs the count
    // before it is reset.
    this.endAll()
    this.consumers.clear()
    this.routed = 0
  }

  /**
   * An arrow function in a field, so that `off` receives the very function that `on` was given.
   */
  private readonly listen = (notice: CaptureNotice) => {
    if (notice.type === 'data') {
      this.routed += notice.buffer.length
      this.tellAll('consumer-write-error', (consumer) => consumer.write(notice.buffer))
    } else if (notice.type === 'ended') {
      this.endAll()
    } else if (notice.type === 'error') {
      const error = new Error(notice.payload.type)
      log('warn', 'error-all', { error: error.message })
      this.tellAll('consumer-error-error', (consumer) => consumer.error(error))
      this.detach()
    }
  }

  private endAll(): void {
    log('info', 'ending-all', { consumers: [...this.consumers.keys()], totalBytesRouted: this.routed })
    this.tellAll('consumer-end-error', (consumer) => consumer.end())
    this.detach()
  }

  private tellAll(failure: string, tell: (consumer: AudioTeeConsumer) => void): void {
    for (const consumer of this.consumers.values()) {
      // Caught for each consumer, so that one that throws neither stops the loop nor reaches the
      // session that emits.
      try {
        tell(consumer)
      } catch (error) {
        log('error', failure, { id: consumer.id, error: tryGetErrorMessage(error) })
      }
    }
  }
}
