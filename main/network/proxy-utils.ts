import { isIPv6 } from 'node:net'
import { OBS_LOGGER } from '@main/core/logger'
import { type ProxyConfig, validateProxyConfig } from '@shared/types/download-config'
import type { Dispatcher } from 'undici'

/** Loaded on first use, for its size. It is a CommonJS package: once bundled, it has only a default export. */
export const loadUndici = async () => (await import('undici')).default

const addressOf = ({ host, port }: ProxyConfig) => `${isIPv6(host) ? `[${host}]` : host}:${port}`

/** All that a log may say of a proxy. */
const describe = (context: string, { protocol, host, port }: ProxyConfig) => ({ context, protocol, host, port })

export function formatProxyUrl(proxy: ProxyConfig): string {
  const user = encodeURIComponent(proxy.username.trim())
  const password = proxy.password ? `:${encodeURIComponent(proxy.password)}` : ''
  return `${proxy.protocol}://${user && `${user}${password}@`}${addressOf(proxy)}`
}

export function createProxyUrl(proxy: ProxyConfig | undefined, context: string): string | undefined {
  if (!proxy?.enabled) return undefined
  OBS_LOGGER.debug({ event: 'proxy.url', message: 'Proxy URL created', context: describe(context, proxy) })
  return formatProxyUrl(proxy)
}

/** A dispatcher that sends everything through this proxy. A proxy that cannot be used fails; it is never left out. */
export async function createProxyAgent(proxy: ProxyConfig, context: string): Promise<Dispatcher> {
  const { error } = validateProxyConfig(proxy)
  if (error) {
    OBS_LOGGER.warn({ event: 'proxy.agent', message: error, context: describe(context, proxy) })
    throw new Error(error)
  }
  const { ProxyAgent, Socks5ProxyAgent } = await loadUndici()
  const uri = `${proxy.protocol}://${addressOf(proxy)}`
  const [username, password] = [proxy.username.trim(), proxy.password ?? '']
  OBS_LOGGER.debug({ event: 'proxy.agent', message: 'Proxy agent created', context: describe(context, proxy) })
  if (proxy.protocol === 'socks5') return new Socks5ProxyAgent(uri, username ? { username, password } : {})
  const token = `Basic ${Buffer.from(`${username}:${password}`).toString('base64')}`
  return new ProxyAgent({ uri, ...(username && { token }) })
}
