import { REDACTED } from '@shared/log/redaction'
import {
  type CredentialStorageState,
  type DownloadConfigUpdate,
  defaultDownloadConfig,
  type LinkDownloadConfig,
  omitProxyPassword,
  type ProxyConfig,
} from '@shared/types/download-config'
import { isRecord } from '@shared/utils/is-record'
import type { SavedRecord } from '../persistence'

export const DEFAULT_PROXY_CONFIG: ProxyConfig = { ...defaultDownloadConfig('').proxy, port: 0, password: '' }
export const DEFAULT_DOWNLOAD_CONFIG: LinkDownloadConfig = { ...defaultDownloadConfig(''), proxy: DEFAULT_PROXY_CONFIG }

export const DEFAULT_PROXY_CREDENTIAL_STORAGE: CredentialStorageState = {
  persistence: 'memory',
  isEncryptionAvailable: false,
}

export const stripProxyPasswordForState = (proxy: ProxyConfig): ProxyConfig => ({ ...proxy, password: '' })

/** Without the field, the main process leaves the saved password alone. */
export function omitDownloadConfigProxyPassword(config: LinkDownloadConfig): LinkDownloadConfig {
  return { ...config, proxy: omitProxyPassword(config.proxy) }
}

export function sanitizeDownloadConfigForLogging(config: DownloadConfigUpdate): DownloadConfigUpdate {
  return config.proxy?.password ? { ...config, proxy: { ...config.proxy, password: REDACTED } } : config
}

/** The settings alone, out of a state that holds more, and never with the password. */
export function downloadConfigOf(state: LinkDownloadConfig): LinkDownloadConfig {
  const fields = Object.keys(DEFAULT_DOWNLOAD_CONFIG) as (keyof LinkDownloadConfig)[]
  const config = Object.fromEntries(fields.map((field) => [field, state[field]]))
  return { ...DEFAULT_DOWNLOAD_CONFIG, ...config, proxy: stripProxyPasswordForState(state.proxy) }
}

export function completeSavedDownloadConfig(saved: SavedRecord): SavedRecord {
  const fieldsOf = (value: unknown) => (isRecord(value) ? value : {})
  return {
    ...saved,
    proxy: { ...DEFAULT_PROXY_CONFIG, ...fieldsOf(saved.proxy), password: '' },
    browserSession: { ...DEFAULT_DOWNLOAD_CONFIG.browserSession, ...fieldsOf(saved.browserSession) },
  }
}

/**
 * The main process forgets these settings when it quits. So a value of its own counts only where it differs from the
 * launch default, which means that it was set in this run; everywhere else the saved value holds.
 */
export function reconcileDownloadConfig(saved: LinkDownloadConfig, inForce: LinkDownloadConfig): LinkDownloadConfig {
  const { downloadPath, browserSession, proxy, ...scalars } = inForce
  const setInThisRun = Object.entries(scalars).filter(
    ([field, value]) => value != null && value !== DEFAULT_DOWNLOAD_CONFIG[field as keyof typeof scalars],
  )
  return downloadConfigOf({
    ...saved,
    ...Object.fromEntries(setInThisRun),
    downloadPath: saved.downloadPath || downloadPath,
    proxy: { ...DEFAULT_PROXY_CONFIG, ...(proxy.host || proxy.username ? proxy : saved.proxy) },
  })
}
