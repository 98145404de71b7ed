export const PROXY_PROTOCOLS = ['http', 'https', 'socks5'] as const

export interface ProxyConfig {
  enabled: boolean
  host: string
  port: number
  protocol: (typeof PROXY_PROTOCOLS)[number]
  username: string
  /** In an update: absent keeps the saved password, empty removes it. Never present in what pages are given. */
  password?: string
}

/** What is downloaded once a link has been recognised. */
export enum LinkDefaultDownloadFormat {
  Manual = 'manual',
  High = 'high',
  Medium = 'medium',
  Low = 'low',
  AudioOnly = 'audio-only',
}

export const SESSION_BROWSERS = [
  'safari',
  'chrome',
  'edge',
  'brave',
  'firefox',
  'chromium',
  'vivaldi',
  'whale',
  'opera',
] as const

/** Whose cookies the downloader may use, and when. */
export interface LinkBrowserSession {
  mode: 'off' | 'retry-on-demand' | 'always'
  browser: (typeof SESSION_BROWSERS)[number]
  /** Empty for the browser's default profile. */
  profile: string
}

/** The settings of every download: models as well as links. */
export interface LinkDownloadConfig {
  downloadPath: string
  recognitionTimeoutSeconds: number
  timeoutSeconds: number
  concurrentRecognitions: number
  concurrentDownloads: number
  /** 0 means no limit. */
  downloadSpeedLimitMBps: number
  maxRetryAttempts: number
  userAgent: string
  continueDownloads: boolean
  defaultDownloadFormat: LinkDefaultDownloadFormat
  browserSession: LinkBrowserSession
  proxy: ProxyConfig
}

export type DownloadConfigUpdate = Partial<Omit<LinkDownloadConfig, 'proxy' | 'browserSession'>> & {
  proxy?: Partial<ProxyConfig>
  browserSession?: Partial<LinkBrowserSession>
}

export interface CredentialStorageState {
  isEncryptionAvailable: boolean
  persistence: 'secure' | 'memory'
}

export interface ProxyCredentialState {
  hasSavedPassword: boolean
  storage: CredentialStorageState
}

export function defaultDownloadConfig(downloadPath: string): LinkDownloadConfig {
  return {
    downloadPath,
    recognitionTimeoutSeconds: 60,
    timeoutSeconds: 300,
    concurrentRecognitions: 4,
    concurrentDownloads: 2,
    downloadSpeedLimitMBps: 0,
    maxRetryAttempts: 3,
    userAgent: '',
    continueDownloads: true,
    defaultDownloadFormat: LinkDefaultDownloadFormat.Manual,
    browserSession: { mode: 'off', browser: 'chrome', profile: '' },
    proxy: { enabled: false, host: '', port: 8080, protocol: 'http', username: '' },
  }
}

export function omitProxyPassword<Proxy extends Partial<ProxyConfig>>({ password, ...proxy }: Proxy) {
  return proxy
}

export function validateProxyConfig(proxy?: ProxyConfig): { valid: boolean; error?: string } {
  if (!proxy?.enabled) return { valid: true }
  if (!proxy.host || !proxy.port)
    return { valid: false, error: 'Proxy host and port are required when proxy is enabled' }
  if (PROXY_PROTOCOLS.includes(proxy.protocol)) return { valid: true }
  return { valid: false, error: `Unsupported proxy protocol: ${proxy.protocol}` }
}
