import { serializeErrorForLog } from '@shared/log/errors'
import { WideEventManager } from '@shared/log/observe'
import type { PageShell } from '@shared/types/page-shell'
import { createBridge, createBridgeLogger } from './create-bridge'

/** The host runs this script in a closure that holds the connection, before any script of the page. */
declare const pageShell: PageShell

WideEventManager.scope = 'PRELOAD'
const logger = createBridgeLogger(pageShell)

try {
  for (const [name, value] of Object.entries(createBridge(pageShell, logger))) {
    Object.defineProperty(globalThis, name, { value: Object.freeze(value), enumerable: true })
  }
} catch (error) {
  logger.error({
    event: 'preload.bootstrap',
    message: 'Failed to expose preload bridge',
    extra: { error: serializeErrorForLog(error) },
  })
}
