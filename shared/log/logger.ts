/*
 * Builds log records, redacts them and hands them to an adapter. A level method from
 * `createLogger` passes its input through `buildBaseEvent`, which adds the time, the level and the
 * logger's context, and then through `sanitizeEvent`, before `adapter.write` gets it. A logger
 * holds only its adapter and context.
 */
import { sanitizeString, sanitizeValue } from './redaction'

const LOG_LEVELS = ['debug', 'info', 'warn', 'error'] as const
export type LogLevel = (typeof LOG_LEVELS)[number]
export type OperationStatus = 'success' | 'fail' | 'cancel'
export type Fields = Record<string, unknown>

/** `context` and `extra` are written whole, but for secrets: keep the user's words out of them. */
export interface LogInput {
  event: string
  message?: string
  traceId?: string
  spanId?: string
  status?: OperationStatus
  durationMs?: number
  context?: Fields
  extra?: unknown
}

/** One line of the log. */
export interface WideEvent extends LogInput {
  timestamp: string
  scope?: string
  level: LogLevel
  context: Fields
}

export interface LoggerContext {
  scope?: string
  env?: 'prod' | 'dev'
  appVersion?: string
  userId?: string
  sessionId?: string
  feature?: string
  traceId?: string
}

export interface LogAdapter {
  write(level: LogLevel, record: WideEvent): void
}

export type Logger = Record<LogLevel, (input: LogInput) => void> & { withContext(fields: LoggerContext): Logger }

export function createTraceId(): string {
  return crypto.randomUUID()
}

function buildBaseEvent(level: LogLevel, logger: LoggerContext, input: LogInput): WideEvent {
  const { scope, env, appVersion, userId, sessionId, feature } = logger
  // Warnings and errors get the logger's `env` and a trace id: the input's, else the logger's,
  // else a new one. At the other levels even a given trace id is dropped.
  const isProblem = level === 'warn' || level === 'error'
  return {
    timestamp: new Date().toISOString(),
    scope,
    level,
    event: input.event,
    message: input.message,
    traceId: isProblem ? (input.traceId ?? logger.traceId ?? createTraceId()) : undefined,
    spanId: input.spanId,
    status: input.status,
    durationMs: input.durationMs,
    context: { env: isProblem ? env : undefined, appVersion, userId, sessionId, feature, ...input.context },
    extra: input.extra,
  }
}

function sanitizeEvent(record: WideEvent, env: LoggerContext['env']): WideEvent {
  const message = record.message && sanitizeString(record.message)
  // In production a trace's message ends at its first line break; in development it stays whole.
  const keepsFirstLine = env === 'prod' && record.event.startsWith('trace.')
  return {
    ...record,
    message: keepsFirstLine ? message?.split('\n', 1)[0] : message,
    context: sanitizeValue(record.context) as Fields,
    extra: sanitizeValue(record.extra),
  }
}

export function createLogger(adapter: LogAdapter, context: LoggerContext): Logger {
  const writeEvent = (level: LogLevel) => (input: LogInput) =>
    adapter.write(level, sanitizeEvent(buildBaseEvent(level, context, input), context.env))
  return {
    debug: writeEvent('debug'),
    info: writeEvent('info'),
    warn: writeEvent('warn'),
    error: writeEvent('error'),
    // Returns a new logger on the same adapter and leaves this one unchanged. Given fields win,
    // even one that is explicitly undefined.
    withContext: (fields) => createLogger(adapter, { ...context, ...fields }),
  }
}
