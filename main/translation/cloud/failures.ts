/*
 * Turns whatever a translation request throws into a `StructuredTranslationError`. The thrown
 * value and its causes become one text; the HTTP status at its start, or else the words in it,
 * give the message key; the key leads to kind and code, and these with a short hint make the
 * fingerprint. An error that already has this form passes unchanged, so several layers may each
 * call `throwWithI18nKey`, though each call logs it.
 */
import { OBS_LOGGER } from '@main/core/logger'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import {
  isRealtimeTranslationErrorKind,
  type TranslationErrorKind,
  type TranslationFailureFields,
} from '@shared/translation/live'

const { errors, status } = I18nKey.translation

/** What a service's words mean, in the order in which they are looked for. */
const FAILURES: { key: string; kind: TranslationErrorKind; code: string; signs: string[] }[] = [
  { key: errors.timeout, kind: 'timeout', code: 'timeout', signs: ['timeout', 'timed out'] },
  {
    key: errors.networkError,
    kind: 'network',
    code: 'network-error',
    signs: ['network', 'fetch failed', 'socket', 'other side closed', 'enotfound', 'econnrefused', 'ehostunreach'],
  },
  // A spent quota is often told as something forbidden.
  { key: errors.quotaExceeded, kind: 'quota', code: 'quota-exceeded', signs: ['quota', 'rate limit'] },
  {
    key: errors.invalidApiKey,
    kind: 'auth',
    code: 'invalid-api-key',
    signs: ['api key', 'apikey', 'invalid key', 'unauthorized', 'forbidden'],
  },
  {
    key: errors.unsupportedLanguage,
    kind: 'unsupported-language',
    code: 'unsupported-language',
    signs: ['not supported', 'unsupported'],
  },
  {
    key: errors.textTooLong,
    kind: 'text-too-long',
    code: 'text-too-long',
    signs: ['text too long', 'payload too large'],
  },
  {
    key: errors.serviceUnavailable,
    kind: 'service-unavailable',
    code: 'service-unavailable',
    signs: ['service unavailable'],
  },
]

/** A status says more than the words beside it, in which any digits may stand. 456 is DeepL's own. */
const STATUS_KEYS: Record<number, string> = {
  401: errors.invalidApiKey,
  403: errors.invalidApiKey,
  413: errors.textTooLong,
  429: errors.quotaExceeded,
  456: errors.quotaExceeded,
  503: errors.serviceUnavailable,
}

/**
 * Stands in for a key that has no entry in `FAILURES`, as well as for a text without any known
 * sign.
 */
const UNKNOWN = { key: status.error, kind: 'unknown', code: 'unknown' } as const
const HINT_LENGTH = 80

/** A failure that a person can understand; `message` is a translation key. */
export class StructuredTranslationError extends Error {
  override readonly name = 'StructuredTranslationError'

  /**
   * `kind` is any string and not just a known one, because a kind that the thrown object carries
   * is taken over as it is.
   */
  constructor(
    key: string,
    readonly details: string,
    readonly kind: string,
    readonly fingerprint: string,
  ) {
    // The key becomes the message, so `keyOfFailure` recognises it if it is read from the error
    // again.
    super(key)
  }
}

/** Node says only "fetch failed" and keeps the reason in `cause`. */
function describe(thrown: unknown): string {
  const message = tryGetErrorMessage(thrown)
  const cause = thrown instanceof Error ? thrown.cause : undefined
  if (!(cause instanceof Error)) return message
  // An `AggregateError` holds one error for each attempt, for example for each address of a host.
  // The first speaks for all; if there is none, the cause itself is described.
  const [first] = cause instanceof AggregateError ? cause.errors : []
  const reason = describe(first ?? cause)
  return !reason || message.includes(reason) ? message : `${message}: ${reason}`
}

/** Whoever gave no key is not told that it is wrong. */
export function mapErrorToI18nKey(thrown: unknown, hasKey = true): string {
  const key = keyOfFailure(thrown)
  // An `undefined` passed on by a caller counts as having a key, through the default value.
  return key === errors.invalidApiKey && !hasKey ? errors.serviceUnavailable : key
}

function keyOfFailure(thrown: unknown): string {
  const message = describe(thrown)
  // Code further down may throw a translation key as its message. It is kept only if it is the
  // whole text.
  if (/^translation\.[\w.-]+$/.test(message)) return message
  const text = message.toLowerCase()
  // Only a status at the very beginning counts: "HTTP 456 id 401403" gives 456. Without one this
  // is `NaN`, which finds no entry below, so the words decide.
  const status = Number(/^http (\d{3})\b/.exec(text)?.[1])
  const isQuota = status === 403 && text.includes('quota')
  if (STATUS_KEYS[status]) return isQuota ? errors.quotaExceeded : STATUS_KEYS[status]
  // The order of the list settles a text with several signs: "socket timeout" is a timeout,
  // because that entry stands before the network one.
  return FAILURES.find(({ signs }) => signs.some((sign) => text.includes(sign)))?.key ?? UNKNOWN.key
}

/**
 * A key without an entry, such as that of a missing API key, gets the kind and code `unknown`.
 */
const failureOf = (key: string) => FAILURES.find((failure) => failure.key === key) ?? UNKNOWN

/**
 * The word "proxy" in the details outranks the key. The code in the fingerprint still comes from
 * the key, hence `proxy:timeout:…`.
 */
export const resolveTranslationErrorKind = (details: string, key: string): TranslationErrorKind =>
  details.toLowerCase().includes('proxy') ? 'proxy' : failureOf(key).kind

/**
 * Each run of other characters becomes one dash, and dashes at the ends go. Colons and dots stay,
 * so an address remains readable: `Forbidden {"message": "Wrong auth key"}` becomes
 * `forbidden-message-:-wrong-auth-key`. If nothing is left, the result is `unknown`.
 */
export const sanitizeFingerprintSegment = (text: string) =>
  text
    .toLowerCase()
    .replace(/[^a-z0-9.:_-]+/g, '-')
    .replace(/-+/g, '-')
    .replace(/^-|-$/g, '') || 'unknown'

/** The address that failed, else the beginning of what was said. */
export function resolveFingerprintHint(details: string | undefined, kind: string): string {
  if (!details) return kind
  // A numeric address is looked for first, since the second pattern fits any word with a colon and
  // digits and could match something earlier in the text.
  const address = /\b(?:\d{1,3}\.){3}\d{1,3}:\d+\b/.exec(details) ?? /\b[a-z0-9.-]+:\d+\b/i.exec(details)
  if (address) return sanitizeFingerprintSegment(address[0])
  return sanitizeFingerprintSegment(details).slice(0, HINT_LENGTH)
}

export const buildTranslationErrorFingerprint = (key: string, details: string | undefined, kind: string) =>
  [kind, failureOf(key).code, resolveFingerprintHint(details, kind)].join(':')

/**
 * A blank string counts as missing; any other is returned untrimmed.
 */
const textOf = (value: unknown) => (typeof value === 'string' && value.trim() ? value : undefined)

export function toStructuredTranslationError(thrown: unknown, hasKey?: boolean): StructuredTranslationError {
  if (thrown instanceof StructuredTranslationError) return thrown
  // Anything can be thrown, so `null` is replaced before fields are read, and each field is
  // checked before use. Those that hold text take precedence over what is derived below, where
  // kind needs the details and the fingerprint needs both.
  const known = (thrown ?? {}) as Partial<Record<'details' | 'kind' | 'fingerprint', unknown>>
  const key = mapErrorToI18nKey(thrown, hasKey)
  const details = textOf(known.details) ?? describe(thrown)
  const kind = textOf(known.kind) ?? resolveTranslationErrorKind(details, key)
  const fingerprint = textOf(known.fingerprint) ?? buildTranslationErrorFingerprint(key, details, kind)
  return new StructuredTranslationError(key, details, kind, fingerprint)
}

/** An abort passes unchanged; everything else is logged and thrown in its structured form. */
export function throwWithI18nKey(thrown: unknown, hasKey?: boolean): never {
  if (isAbortError(thrown)) throw thrown
  const error = toStructuredTranslationError(thrown, hasKey)
  OBS_LOGGER.error({
    event: 'translation.request.failed',
    message: 'Translation failed',
    context: { i18nKey: error.message, kind: error.kind },
    extra: { details: error.details, fingerprint: error.fingerprint },
  })
  throw error
}

/** What an event tells of a failure. */
export function extractStructuredTranslationError(thrown: unknown): TranslationFailureFields {
  // Nothing is derived here, unlike in `toStructuredTranslationError`. Fields that the value lacks
  // are left out altogether and not set to `undefined`.
  const known = (thrown ?? {}) as Partial<Record<'details' | 'kind' | 'fingerprint', unknown>>
  const [errorDetails, errorFingerprint] = [textOf(known.details), textOf(known.fingerprint)]
  return {
    errorMessage: tryGetErrorMessage(thrown),
    ...(errorDetails && { errorDetails }),
    ...(isRealtimeTranslationErrorKind(known.kind) && { errorKind: known.kind }),
    ...(errorFingerprint && { errorFingerprint }),
  }
}

export function createTranslationAbortError(): Error {
  return Object.assign(new Error('translation request aborted'), { name: 'AbortError' })
}

/**
 * Goes by the name and not the class, so the `AbortError` that `fetch` throws is recognised as
 * well as the one created above.
 */
export const isAbortError = (thrown: unknown) => (thrown as Error | undefined)?.name === 'AbortError'

/**
 * Looks only at the moment of the call, so a later abort needs another check. No signal means not
 * aborted.
 */
export function throwIfAborted(signal?: AbortSignal): void {
  if (signal?.aborted) throw createTranslationAbortError()
}
