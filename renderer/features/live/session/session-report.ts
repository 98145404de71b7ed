/*
 * Reports one live session to the log and to analytics, labelling both with the session's scope
 * and engine. `start` keeps the time from which `end` works out the duration, so it has to run
 * first for the duration to mean anything.
 */
import { ANALYTICS_EVENT, trackAnalyticsEvent } from '@renderer/services/analytics'
import { OBS_LOGGER } from '@renderer/services/log'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { LiveEngine } from './engines'
import type { PageSessionOptions } from './session-options'

const ANALYTICS_NAMES = { microphone: 'REALTIME_MICROPHONE', app: 'REALTIME_APP', global: 'GLOBAL_REALTIME' } as const

type Outcome = 'user_stop' | 'stream_closed' | 'stream_error' | 'save_failed' | 'stop_request_failed'

/** What the log and the usage events say of one session. */
export class SessionReport {
  private startedAt?: number

  constructor(
    private readonly options: Pick<PageSessionOptions, 'scope' | 'describeSource'>,
    private readonly engine: LiveEngine,
  ) {}

  /**
   * Scope 'microphone', an engine named 'whisper' and 'recorder-failed' give
   * 'microphone.whisper.recorder-failed'.
   */
  nameOf(name: string): string {
    return `${this.options.scope}.${this.engine.name}.${name}`
  }

  describe() {
    const { scope, describeSource } = this.options
    // The source's own details come last, so a key they share with the fields before them would
    // replace that field.
    return { source: scope, engine: this.engine.name, model: this.engine.model, ...describeSource?.() }
  }

  warn(name: string, message: string, error?: unknown): void {
    const extra = error === undefined ? undefined : { error: tryGetErrorMessage(error) }
    OBS_LOGGER.warn({ event: this.nameOf(name), message, extra })
  }

  start(): void {
    this.startedAt = Date.now()
    this.track('STARTED')
  }

  track(name: 'STARTED' | 'STOPPED' | 'COMPLETED' | 'FAILED', details = {}): void {
    // For scope 'app' and 'STARTED' the key is REALTIME_APP_SESSION_STARTED, so each scope needs
    // an event for all four names.
    const event = ANALYTICS_EVENT[`${ANALYTICS_NAMES[this.options.scope]}_SESSION_${name}`]
    trackAnalyticsEvent(event, { ...this.describe(), ...details })
  }

  end(end_reason: Outcome): void {
    const now = Date.now()
    const hasCompleted = end_reason === 'user_stop' || end_reason === 'stream_closed'
    // Without a start the duration is 0, since `now` then stands in for both ends.
    this.track(hasCompleted ? 'COMPLETED' : 'FAILED', { end_reason, duration_ms: now - (this.startedAt ?? now) })
  }
}
