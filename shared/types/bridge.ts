import type { AppConfig } from './config'
import type { PageShell } from './page-shell'

type Request = (path: string, ...args: unknown[]) => Promise<unknown>

export interface ApiProxy {
  action: Request
  database: Request
  sync: Request
  config: () => Promise<AppConfig>
}

/** What the bridge script puts on every page before the page's own scripts run. */
export interface BridgeGlobals {
  api: ApiProxy
  /** Listeners get the event's arguments and nothing before them. */
  shellBridge: Pick<PageShell, 'on' | 'send' | 'invoke'>
  utils: { webUtils: Pick<PageShell, 'getPathForFile'> }
  __QM_E2E__: boolean
  __QM_PROCESS_ARCH__: string
}

declare global {
  interface Window extends BridgeGlobals {}
}
