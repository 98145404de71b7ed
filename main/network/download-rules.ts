import type { LinkDownloadConfig } from '@shared/types/download-config'

const DEFAULT_CONCURRENT_DOWNLOADS = 2
const DEFAULT_CONCURRENT_RECOGNITIONS = 4
const DEFAULT_FORMATS_TIMEOUT_SECONDS = 60

const LINK_TRANSCRIPTION_BROWSER_SESSION_RETRY_PATTERNS = [
  /http error\s*(403|412|429)/i,
  /\b(login required|sign in|age restricted|private video|precondition failed|challenge|captcha)\b/i,
  /\brequested format is not available\b/i,
]

/** The settings are stored as they were given; these are the values to work with. */
export function resolveDownloadLimits(config: LinkDownloadConfig) {
  const metadataTimeoutSeconds = Math.max(1, Math.trunc(config.recognitionTimeoutSeconds ?? 0))
  return {
    concurrentDownloads: Math.max(1, config.concurrentDownloads || DEFAULT_CONCURRENT_DOWNLOADS),
    concurrentRecognitions: Math.max(1, config.concurrentRecognitions || DEFAULT_CONCURRENT_RECOGNITIONS),
    metadataTimeoutSeconds,
    formatsTimeoutSeconds: Math.max(DEFAULT_FORMATS_TIMEOUT_SECONDS, metadataTimeoutSeconds),
  }
}

/** Whether a site's refusal is one that the user's browser cookies may cure. */
export function shouldRetryWithBrowserSession(error?: { message?: string; details?: string }): boolean {
  const text = [error?.message, error?.details].join('\n')
  return LINK_TRANSCRIPTION_BROWSER_SESSION_RETRY_PATTERNS.some((pattern) => pattern.test(text))
}

export class DownloadCancelledError extends Error {
  override name = 'DownloadCancelledError'

  constructor() {
    super('Download cancelled')
  }
}
