import { OBS_LOGGER } from '@main/core/logger'
import { ipc } from '@platform'
import { createStackParser, createTransport, parseEnvelope, Scope } from '@sentry/core'
import { nodeStackLineParser, ServerRuntimeClient } from '@sentry/core/server'
import { mirrorReport, releaseName } from '@shared/log/crash-mirror'
import { sanitizeString } from '@shared/log/redaction'
import { CRASH_REPORT_CHANNEL } from '@shared/types/ipc'

const logger = OBS_LOGGER.withContext({ feature: 'sentry' })

/** Connects to the crash service, for this process and for the pages, which have no address of their own. */
export function startCrashClient(dsn: string, version: string): Scope {
  const client = new ServerRuntimeClient({
    dsn,
    release: releaseName(version),
    environment: 'production',
    debug: false,
    integrations: [],
    stackParser: createStackParser(nodeStackLineParser()),
    beforeSend(report) {
      for (const exception of report.exception?.values ?? []) exception.value &&= sanitizeString(exception.value)
      mirrorReport(logger, report)
      return report
    },
    transport: (options) =>
      createTransport(options, async ({ body }) => {
        const { status, headers } = await fetch(options.url, { method: 'POST', body: Buffer.from(body) })
        const header = (name: string) => headers.get(name)
        return {
          statusCode: status,
          headers: { 'x-sentry-rate-limits': header('x-sentry-rate-limits'), 'retry-after': header('retry-after') },
        }
      }),
  })
  client.init()

  ipc.on(CRASH_REPORT_CHANNEL, (_sender, body) => {
    if (typeof body === 'string' || body instanceof Uint8Array) void client.sendEnvelope(parseEnvelope(body))
  })

  const scope = new Scope().setTags({ version, process: 'main' })
  scope.setClient(client)
  return scope
}
