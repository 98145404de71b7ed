export enum DownloadResult {
  Finish = 'DOWNLOAD_FINISHED',
  Cancel = 'DOWNLOAD_CANCELLED',
  Failed = 'DOWNLOAD_FAILED',
}

export enum DownloadStatus {
  Preparing = 'preparing',
  Downloading = 'downloading',
  Verifying = 'verifying',
  PostProcessing = 'postProcessing',
  Completed = 'completed',
  Failed = 'failed',
  Cancelled = 'cancelled',
}

export enum DownloadErrorKind {
  SourceUnavailable = 'source_unavailable',
  RequestTimeout = 'request_timeout',
  ProxyError = 'proxy_error',
  DiskSpaceInsufficient = 'disk_space_insufficient',
  PermissionDenied = 'permission_denied',
  IntegrityFailed = 'integrity_failed',
  Unknown = 'unknown',
}

export interface DownloadProgress {
  percentage: number
  /** Resumed bytes included. */
  downloadedBytes: number
  totalBytes?: number
  /** Bytes a second. */
  speed?: number
  /** Seconds, both. */
  elapsedTime: number
  estimatedTime?: number
}

export interface DownloadProgressEvent extends DownloadProgress {
  tag: string
  /** 0 when unknown. */
  totalBytes: number
  cancelId: number
}

export interface DownloadRequest {
  /** The only source, unless `sources` names some. */
  url: string
  /** The file to produce. */
  path: string
  tag: string
  cancelId: number
  sources?: string[]
  downloadFileName?: string
  finalFileName?: string
  sizeBytes?: number
  sha256?: string
}

export interface DownloadResponse {
  result: DownloadResult
  status?: DownloadStatus
  sourceUrl?: string
  sourceIndex?: number
  /** An archive was asked for, but the model came as single files and its folder is in place: nothing to unpack. */
  isUnpacked?: boolean
  /** A translation key. */
  errorKey?: string
  error?: string
  details?: string
}
