/*
 * Turns application events into Google Analytics requests. `trackEvent` checks whether tracking is
 * on, cleans the name and the parameters, builds one JSON body and posts it; when debugging, the
 * same body then goes to the validation path and complaints are logged. The session number and the
 * debug flag are fixed when the service is constructed, while the client id is kept in the config
 * store and outlasts the run. Refused and failed requests end in a log entry and do not reach the
 * caller.
 */
import { randomUUID } from 'node:crypto'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { OBS_LOGGER } from '@main/core/logger'
import { ANALYTICS_SURFACE, type AnalyticsEvent } from '@shared/analytics'
import { BUILD, toBool } from '@shared/build-settings'
import { tryGetErrorMessage } from '@shared/log/errors'
import { isRecord } from '@shared/utils/is-record'

const COLLECT_PATH = '/mp/collect'
const VALIDATION_PATH = '/debug/mp/collect'
const APP_INSTANCE_ID_KEY = 'gaClientId'
const MAX_NAME_LENGTH = 40
const MAX_STRING_VALUE_LENGTH = 100
const DEFAULT_ENGAGEMENT_TIME_MSEC = 1000
const MAX_DEBUG_VALIDATION_LOGS = 5
/**
 * Matched as parts of a lower-cased parameter name, so entries here must be lower case themselves.
 */
const SENSITIVE_PARAM_KEYWORDS = ['email', 'token', 'password', 'secret', 'phone', 'mobile', 'authorization']

/** The service takes lower snake case only, beginning with a letter. */
function normalizeAnalyticsName(name: string, fallback: string): string {
  // Every run of other characters, underscores included, becomes one underscore, so stripping a
  // single one at each end is enough. "3 Clicks!" becomes "3_clicks_", then "3_clicks", and with
  // the prefix "qm_3_clicks".
  const cleaned = name
    .trim()
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '')
  // An empty result stays empty instead of becoming a bare prefix, so that the fallback can take
  // over.
  const whole = /^[a-z]/.test(cleaned) ? cleaned : cleaned && `qm_${cleaned}`
  return (whole || fallback).slice(0, MAX_NAME_LENGTH)
}

/**
 * Booleans become 1 or 0. NaN, infinities, blank text, objects and null give undefined, which
 * `cleanParams` takes as the sign to drop the parameter; a plain 0 is kept.
 */
function cleanValue(value: unknown): string | number | undefined {
  if (typeof value === 'boolean') return Number(value)
  if (typeof value === 'number') return Number.isFinite(value) ? value : undefined
  return typeof value === 'string' ? value.trim().slice(0, MAX_STRING_VALUE_LENGTH) || undefined : undefined
}

function cleanParams(params: Record<string, unknown>): Record<string, string | number> {
  const cleaned = Object.entries(params).flatMap(([name, given]) => {
    // Tested on the name as given, before it is normalized and cut: "userEmail" contains "email"
    // and is dropped with its value.
    const isSensitive = SENSITIVE_PARAM_KEYWORDS.some((word) => name.toLowerCase().includes(word))
    const [sentName, value] = [normalizeAnalyticsName(name, ''), cleanValue(given)]
    return isSensitive || !sentName || value === undefined ? [] : [[sentName, value] as const]
  })
  return Object.fromEntries(cleaned)
}

/**
 * 1234.6 gives 1235. Zero, negative, non-finite and non-numeric durations give the default of
 * 1000.
 */
function engagementTime(duration: unknown): number {
  const isUsable = typeof duration === 'number' && Number.isFinite(duration) && duration > 0
  return isUsable ? Math.round(duration) : DEFAULT_ENGAGEMENT_TIME_MSEC
}

/** Counts how the application is used, in a build that was given an analytics property. An event is never sent twice. */
export class Ga4Service {
  private readonly sessionId = Math.floor(Date.now() / 1000)
  private readonly isDebugging = toBool(BUILD.gaDebug)
  private hasNotedDisabled = false

  /** Completes when the event was sent, dropped or lost. Only a name that is no text fails. */
  async trackEvent({ event, params = {}, surface = ANALYTICS_SURFACE.APP_DESKTOP }: AnalyticsEvent): Promise<void> {
    if (!this.shouldTrack()) return this.noteDisabled()
    // Stands outside the `try`, which is why a name that is no text rejects while later failures
    // are only logged.
    const name = normalizeAnalyticsName(event, 'qm_event')
    try {
      const body = JSON.stringify({
        client_id: this.getClientId(),
        non_personalized_ads: true,
        events: [{ name, params: this.buildParams(params, surface) }],
      })
      // Validation runs only after the event itself was accepted, since `post` answers undefined
      // for a refusal.
      if (!(await this.post(COLLECT_PATH, body, name)) || !this.isDebugging) return
      const answer = await this.post(VALIDATION_PATH, body, name)
      // An answer that is not JSON counts as one without messages.
      if (answer) this.noteValidation(name, await answer.json().catch(() => undefined))
    } catch (error) {
      OBS_LOGGER.warn({
        event: 'analytics.ga4.exception',
        message: 'GA4 event request threw exception',
        context: { eventName: name, error: this.withoutSecret(tryGetErrorMessage(error)) },
      })
    }
  }

  private shouldTrack(): boolean {
    return process.env.QM_E2E !== '1' && CONFIG.analytics.ga.enabled
  }

  private noteDisabled(): void {
    if (this.hasNotedDisabled) return
    this.hasNotedDisabled = true
    OBS_LOGGER.info({
      event: 'analytics.ga4.disabled',
      message: 'GA4 analytics disabled or incomplete config',
      context: {
        enabled: toBool(BUILD.gaEnabled),
        hasMeasurementId: Boolean(BUILD.gaMeasurementId),
        hasApiSecret: Boolean(BUILD.gaApiSecret),
      },
    })
  }

  /** Stands for this installation and for nobody by name. */
  private getClientId(): string {
    // Reached only when tracking is on, so no id is created while it is off.
    const known = configStore.getValue(APP_INSTANCE_ID_KEY)
    if (known) return known
    const created = randomUUID()
    configStore.setValue(APP_INSTANCE_ID_KEY, created)
    return created
  }

  /**
   * The caller's parameters are spread last and win over the built-in ones of the same name. All
   * of them pass through `cleanParams` together.
   */
  private buildParams(params: Record<string, unknown>, surface: string) {
    return cleanParams({
      surface,
      app_env: BUILD.appEnv || BUILD.flavour,
      app_version: CONFIG.version,
      os_type: CONFIG.osType,
      os_arch: CONFIG.osArch,
      platform: CONFIG.platform,
      session_id: this.sessionId,
      engagement_time_msec: engagementTime(params.duration_ms),
      ...(this.isDebugging && { debug_mode: 1 }),
      ...params,
    })
  }

  private async post(path: string, body: string, eventName: string): Promise<Response | undefined> {
    // The path begins with a slash and so replaces any path that `gaUrl` has.
    const url = new URL(path, BUILD.gaUrl)
    url.searchParams.set('measurement_id', BUILD.gaMeasurementId)
    url.searchParams.set('api_secret', BUILD.gaApiSecret)
    const headers = { 'Content-Type': 'application/json' }
    // A redirect makes `fetch` reject, so the body is not passed on to another address;
    // `trackEvent` logs the failure.
    const answer = await fetch(url, { method: 'POST', headers, body, redirect: 'error' })
    if (answer.ok) return answer
    const isValidation = path === VALIDATION_PATH
    OBS_LOGGER.warn({
      event: 'analytics.ga4.request-failed',
      message: isValidation ? 'Failed to validate GA4 event' : 'Failed to send GA4 event',
      context: { eventName, status: answer.status, target: isValidation ? 'debug_validate' : 'collect' },
    })
    return undefined
  }

  private noteValidation(eventName: string, answer: unknown): void {
    // An answer of any other shape is treated as an empty list, and entries that are not records
    // are left out of the count.
    const listed = isRecord(answer) && Array.isArray(answer.validationMessages) ? answer.validationMessages : []
    const messages = listed.filter(isRecord)
    if (messages.length === 0) return
    OBS_LOGGER.warn({
      event: 'analytics.ga4.validation-messages',
      context: { eventName, messageCount: messages.length, messages: messages.slice(0, MAX_DEBUG_VALIDATION_LOGS) },
    })
  }

  /** Some failures quote the address, which holds the secret. */
  private withoutSecret(text: string): string {
    return text.replaceAll(BUILD.gaApiSecret, '…')
  }
}

export const ga4Service = new Ga4Service()
