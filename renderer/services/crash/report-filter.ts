/*
 * Recognizes the media player's error events among crash reports, and mirrors a report into the
 * file log under the WEB scope.
 */
import { createRendererLogAdapter } from '@renderer/services/log-adapter'
import type { Event as Report } from '@sentry/core'
import { mirrorReport } from '@shared/log/crash-mirror'
import { createLogger } from '@shared/log/logger'

const logger = createLogger(createRendererLogAdapter(), { scope: 'WEB', env: 'prod', feature: 'sentry' })

/** The media player's own error events, which it has logged already. */
export function isPlyrCustomErrorSentryEvent(report: Report): boolean {
  const exception = report.exception?.values?.[0]
  // The client puts the content of a captured object that is no Error under this key. Without it
  // the report is not filtered out.
  const event = report.extra?.__serialized__ as { type?: string; detail?: { plyr?: unknown } } | undefined
  return (
    exception?.type === 'CustomEvent' &&
    exception.value === 'Event `CustomEvent` (type=error) captured as exception' &&
    event?.type === 'error' &&
    !!event.detail?.plyr
  )
}

export const logSentryEventToFileLog = (report: Report) => mirrorReport(logger, report)
