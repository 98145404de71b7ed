import { OBS_LOGGER } from '@main/core/logger'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { ProxyConfig } from '@shared/types/download-config'
import type { Dispatcher } from 'undici'
import { shouldBypass } from './bypass'
import { createProxyAgent, loadUndici } from './proxy-utils'

export const DEFAULT_PROXY_CONFIG: ProxyConfig = { enabled: false, host: '', port: 0, protocol: 'http', username: '' }

/** Carries the user's proxy to every request of the main process. Pages need none: they reach no foreign address. */
export class ProxyRoutingService {
  private proxyConfig = DEFAULT_PROXY_CONFIG
  private agent?: Promise<Dispatcher>
  private savedFetch?: typeof fetch

  /** Requests that are under way keep the proxy that they began with. */
  updateConfig(proxy?: Partial<ProxyConfig>): void {
    this.proxyConfig = { ...DEFAULT_PROXY_CONFIG, ...proxy }
    this.agent
      ?.then((agent) => agent.close())
      .catch((error) => {
        const message = 'Failed to close proxy dispatcher'
        OBS_LOGGER.warn({
          event: 'proxy.dispatcher.close-failed',
          message,
          extra: { error: tryGetErrorMessage(error) },
        })
      })
    this.agent = undefined
  }

  shouldProxy(url: string | URL): boolean {
    return this.proxyConfig.enabled && !shouldBypass(url)
  }

  /** For clients that take a dispatcher. None means that the address is reached directly. */
  async getUndiciDispatcher(url: string | URL): Promise<Dispatcher | undefined> {
    if (!this.shouldProxy(url)) return undefined
    this.agent ??= createProxyAgent(this.proxyConfig, 'PROXY_ROUTING')
    return this.agent
  }

  installGlobalFetch(): void {
    if (this.savedFetch) return
    this.savedFetch = globalThis.fetch
    globalThis.fetch = (input, options) => this.fetch(input, options)
  }

  async fetch(...[input, options]: Parameters<typeof fetch>): Promise<Response> {
    const send = this.savedFetch ?? globalThis.fetch
    if (!this.proxyConfig.enabled) return send(input, options)
    const { getGlobalDispatcher } = await loadUndici()
    // Decided for each connection, since a redirect may lead into the local network or out of it.
    const dispatch: Dispatcher['dispatch'] = (request, handler) => {
      this.getUndiciDispatcher(String(request.origin))
        .then((agent) => (agent ?? getGlobalDispatcher()).dispatch(request, handler))
        .catch((error) => handler.onError?.(error))
      return true
    }
    return send(input, { dispatcher: { dispatch }, ...options } as RequestInit)
  }
}

export const proxyRoutingService = new ProxyRoutingService()
