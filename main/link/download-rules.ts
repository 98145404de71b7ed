import { errorCode } from '@shared/log/errors'
import type { LinkDownloadConfig } from '@shared/types/download-config'
import { LinkTranscriptionTaskStatus } from '@shared/types/record-status'

const DOWNLOAD_CANCELLED_ERROR_CODE = 'QM_DOWNLOAD_CANCELLED'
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
  readonly code = DOWNLOAD_CANCELLED_ERROR_CODE

  constructor() {
    super('Download cancelled')
  }
}

/** Where each kind of cancel leaves a task. Cancelling only the download sends it back to the choice of format. */
const STATUS_AFTER_CANCEL = {
  task: LinkTranscriptionTaskStatus.Cancelled,
  currentOperation: LinkTranscriptionTaskStatus.PrepareDownload,
}

interface Task {
  status: LinkTranscriptionTaskStatus
}

export function ensureDownloadNotCancelled({ status }: Task): void {
  if (Object.values(STATUS_AFTER_CANCEL).includes(status)) throw new DownloadCancelledError()
}

export function isDownloadCancelled(
  { status }: Task,
  error: unknown,
  intent?: keyof typeof STATUS_AFTER_CANCEL,
): boolean {
  return errorCode(error) === DOWNLOAD_CANCELLED_ERROR_CODE || (!!intent && STATUS_AFTER_CANCEL[intent] === status)
}
