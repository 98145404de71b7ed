import { createRendererLogAdapter } from '@renderer/services/log-adapter'
import type { Event as Report } from '@sentry/core'
import { createLogger } from '@shared/log/logger'

const logger = createLogger(createRendererLogAdapter(), { scope: 'WEB', env: 'prod', feature: 'sentry' })

/** The media player's own error events, which it has logged already. */
export function isPlyrCustomErrorSentryEvent(report: Report): boolean {
  const exception = report.exception?.values?.[0]
  const event = report.extra?.__serialized__ as { type?: string; detail?: { plyr?: unknown } } | undefined
  return (
    exception?.type === 'CustomEvent' &&
    exception.value === 'Event `CustomEvent` (type=error) captured as exception' &&
    event?.type === 'error' &&
    !!event.detail?.plyr
  )
}

function messageOf(report: Report): string {
  const { type, value } = report.exception?.values?.[0] ?? {}
  return report.message || (value ? [type, value].filter(Boolean).join(': ') : 'Unknown Sentry event')
}

/** Copies a problem into the log, unless it came from there. */
export function logSentryEventToFileLog(report: Report): void {
  try {
    const { level = 'error', tags = {}, extra = {}, request } = report
    const message = messageOf(report)
    const isLogged = tags.fun === 'warning' || tags.fun === 'error' || message.startsWith('[')
    if (isLogged || !['warning', 'error', 'fatal'].includes(level)) return
    logger[level === 'warning' ? 'warn' : 'error']({
      event: 'sentry.sync',
      message: `[SENTRY ${level.toUpperCase()}] ${message}`,
      context: { sentryLevel: level },
      extra: {
        tags,
        extra,
        exception: report.exception?.values?.[0],
        request: request && { url: request.url, method: request.method },
        eventId: report.event_id,
        timestamp: report.timestamp,
      },
    })
  } catch (error) {
    console.error('[SENTRY_HELPER]', error)
  }
}
