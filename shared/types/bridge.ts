import type { PageConfig } from './config'
import type { EventArguments, EventChannel, SendEvent } from './events'
import type { PageShell } from './page-shell'

type Request = (path: string, ...args: unknown[]) => Promise<unknown>

export interface ApiProxy {
  action: Request
  database: Request
  sync: Request
  config: () => Promise<PageConfig>
}

/** What the bridge script puts on every page before the page's own scripts run. */
export interface BridgeGlobals {
  api: ApiProxy
  /** Listeners get the event's arguments and nothing before them. */
  shellBridge: Pick<PageShell, 'invoke'> & {
    send: SendEvent
    /** Answers the function that ends the subscription. */
    on<Name extends EventChannel>(channel: Name, listener: (...payload: EventArguments<Name>) => void): () => void
  }
  utils: { webUtils: Pick<PageShell, 'getPathForFile'> }
  __QM_E2E__: boolean
  __QM_PROCESS_ARCH__: string
}

declare global {
  interface Window extends BridgeGlobals {}
}
