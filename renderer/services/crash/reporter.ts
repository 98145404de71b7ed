/*
 * Starts the crash client for this window and returns its capture functions together with the
 * feedback form. Error reports first pass beforeSend, which can drop one by returning null, and
 * whatever the client then sends goes over the bridge instead of the network.
 */
import {
  captureEvent,
  captureException,
  captureFeedback,
  captureMessage,
  createTransport,
  type ErrorEvent,
  feedbackIntegration,
  init,
  setContext,
} from '@sentry/browser'
import { releaseName } from '@shared/log/crash-mirror'
import { CRASH_REPORT_CHANNEL } from '@shared/types/ipc'

/** The client insists on an address, but never uses it: reports go to the main process, which knows the real one. */
const UNUSED_DSN = 'https://window@reports.invalid/1'

export type Reporter = ReturnType<typeof startReporter>

export function startReporter(version: string, beforeSend: (report: ErrorEvent) => ErrorEvent | null) {
  const feedback = feedbackIntegration({
    autoInject: false,
    showBranding: false,
    colorScheme: 'light',
    enableScreenshot: false,
  })
  init({
    dsn: UNUSED_DSN,
    release: releaseName(version),
    environment: 'production',
    tracesSampleRate: 0,
    replaysSessionSampleRate: 0,
    replaysOnErrorSampleRate: 0,
    debug: false,
    initialScope: { tags: { version, process: 'renderer' } },
    integrations: [feedback],
    beforeSend,
    // No result of the bridge is checked here, so the client is told 200 for each envelope and
    // takes it as delivered.
    transport: (options) =>
      createTransport(options, async ({ body }) => {
        window.shellBridge.send(CRASH_REPORT_CHANNEL, body)
        return { statusCode: 200 }
      }),
  })
  return { feedback, captureEvent, captureException, captureFeedback, captureMessage, setContext }
}
