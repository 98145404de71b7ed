/*
 * Finds out whether a proxy configuration works by sending requests through it.
 * `testProxyConnection` wraps `tryProxy` in an observed operation and turns whatever it throws
 * into a failed result, so callers read `success` instead of catching. The targets are tried in
 * order, and the first good answer ends the test.
 */
import { observeOperation } from '@main/core/observe'
import { linkConfigService } from '@main/network/link-config.service'
import { createProxyAgent, loadUndici } from '@main/network/proxy-utils'
import { BUILD } from '@shared/build-settings'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { type ProxyConfig, validateProxyConfig } from '@shared/types/download-config'
import { rootCause } from './failures'

/** Separated by commas, and tried in turn. */
const TARGETS = (BUILD.proxyTestUrls || 'https://www.google.com/,https://www.youtube.com/').split(/\s*,\s*/)
/**
 * Holds for each target, not for the whole test: two silent targets take up to 30 seconds.
 */
const TARGET_TIMEOUT_MS = 15_000
const USER_AGENT = 'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36'

const texts = I18nKey.linkTranscription.settings.proxyTest

/** `message` is a translation key; `error` is the detail, for the log. */
export interface ProxyTestResult {
  success: boolean
  message: string
  error?: string
}

const failed = (message: string, error: string): ProxyTestResult => ({ success: false, message, error })

export function testProxyConnection(proxy: ProxyConfig | undefined, targets = TARGETS): Promise<ProxyTestResult> {
  return observeOperation({
    event: 'download.proxy.test',
    context: { protocol: proxy?.protocol, host: proxy?.host, port: proxy?.port },
    handler: async (collector) => {
      // Only trouble outside the single requests lands here, such as an agent that cannot be
      // created. A failed request is caught inside the loop and counts as `failed`, not `crashed`.
      const result = await tryProxy(proxy, targets).catch((error) => failed(texts.crashed, tryGetErrorMessage(error)))
      const { success, message, error } = result
      collector.end({ status: success ? 'success' : 'fail', message, extra: { error } })
      return result
    },
  })
}

async function tryProxy(proxy: ProxyConfig | undefined, targets: string[]): Promise<ProxyTestResult> {
  if (!proxy?.enabled) return failed(texts.disabled, 'Proxy configuration is disabled')
  const { error: fault } = validateProxyConfig(proxy)
  if (fault) return failed(texts.invalid, fault)

  const { fetch } = await loadUndici()
  const dispatcher = await createProxyAgent(await linkConfigService.resolveRuntimeProxyConfig(proxy), 'PROXY_TEST')
  // Stays as it is only when the list of targets is empty; otherwise the last target's error
  // replaces it.
  let lastError = 'Unknown proxy connection error'
  try {
    for (const target of targets) {
      try {
        // Made anew for each target, because the time runs from its creation.
        const signal = AbortSignal.timeout(TARGET_TIMEOUT_MS)
        const headers = { 'User-Agent': USER_AGENT }
        const response = await fetch(target, { method: 'HEAD', headers, signal, dispatcher })
        // One reachable target is enough. After an HTTP 503 the next target is tried, and if that
        // times out, the time-out is what gets reported.
        if (response.ok) return { success: true, message: texts.working }
        lastError = `HTTP ${response.status}: ${response.statusText}`
      } catch (error) {
        lastError = rootCause(error)?.message || tryGetErrorMessage(error)
      }
    }
    return failed(texts.failed, lastError)
  } finally {
    // Runs after success as well, since the dispatcher was made for this test alone.
    await dispatcher.destroy()
  }
}
