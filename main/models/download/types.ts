import type { DownloadErrorKind, DownloadProgress, DownloadResponse } from '@shared/types/download'

/** What the downloader reads of the user's download settings. */
export interface TransferSettings {
  timeoutSeconds?: number
  continueDownloads: boolean
  maxRetryAttempts?: number
  userAgent?: string
  /** Asked anew for each piece that arrives; 0 means no limit. */
  speedLimitMBps?: () => number
  /** Only for naming failures: the application's `fetch` does the routing. */
  proxy?: { enabled: boolean; protocol: string; host: string; port: number }
}

/** What all files of one download share: one set of settings, one cancel, one progress. */
export interface TransferContext {
  settings: TransferSettings
  signal?: AbortSignal
  onProgress?: (progress: DownloadProgress) => void
  /** Takes a line for the log. */
  note?: (message: string) => void
}

export interface Transfer extends TransferContext {
  /** Tried in this order. */
  sources: string[]
  finalPath: string
  /** What a source declares replaces these two. */
  expectedSize?: number
  expectedHash?: string
  /** For program code: `expectedHash` holds, whatever the source declares. */
  isHashPinned?: boolean
}

export interface TransferResult extends Omit<DownloadResponse, 'errorKey'> {
  errorKey?: DownloadErrorKind
  httpStatus?: number
  /** This computer has no connection. */
  isOffline?: boolean
}
