/*
 * Builds the release name, and turns a Sentry report of level warning, error or fatal into one log
 * record.
 */
import type { Event as Report } from '@sentry/core'
import type { Logger } from './logger'

export const releaseName = (version: string) => `quillmere@${version.trim() || 'unknown'}`

function messageOf(report: Report): string {
  const { type, value } = report.exception?.values?.[0] ?? {}
  return report.message || (value ? [type, value].filter(Boolean).join(': ') : 'Unknown Sentry event')
}

/** Copies a crash report into the log, so that the log shows what was sent; unless it came from there. */
export function mirrorReport(logger: Logger, report: Report): void {
  try {
    const { level = 'error', tags = {}, extra = {}, request } = report
    const message = messageOf(report)
    // `createCompatLogger` tags its reports with `fun` after logging them, so copying those would
    // log one failure twice. A message that opens with a bracket is skipped too.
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
    // The error stops here, so that a failed copy does not disturb the caller, and goes to the
    // console because the logger itself may have failed.
    console.error('[SENTRY_HELPER] The report could not be written to the log:', error)
  }
}
