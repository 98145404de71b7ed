/** The program that fetches media from links, as the windows see it. */
export interface YtDlpStatus {
  /** There is a program, and it has told its version. */
  installed: boolean
  binaryPath: string
  installedVersion?: string
  latestVersion?: string
  updateAvailable: boolean
  /** Milliseconds since the epoch. */
  lastCheckedAt?: number
}

export interface YtDlpUpdateCheck extends YtDlpStatus {
  hasError: boolean
  /** A translation key. */
  errorKey?: string
  httpStatus?: number
}

export interface YtDlpInstallation {
  success: boolean
  installedPath: string
  installedVersion?: string
  /** A translation key. */
  errorMessage?: string
}

/** Why the newest release could not be found or installed. Each has a text in the settings' `engineErrors`. */
export enum YtDlpErrorType {
  FetchVersionFailed = 'fetchVersionFailed',
  DownloadFailed = 'downloadFailed',
  DownloadCancelled = 'downloadCancelled',
  InstallationFailed = 'installationFailed',
  PermissionDenied = 'permissionDenied',
  InsufficientSpace = 'insufficientSpace',
  ProxyError = 'proxyError',
  NetworkError = 'networkError',
  ApiRateLimit = 'apiRateLimit',
  FileCorrupted = 'fileCorrupted',
  Timeout = 'timeout',
  UnknownError = 'unknownError',
}

/** Sent when an installation has failed. `message` is a translation key. */
export interface YtDlpErrorEvent {
  message: string
  details?: string
  httpStatus?: number
}

/** Whether the system lets us read a browser's cookies. Only macOS asks the user for that. */
export enum BrowserSessionPermissionProbeStatus {
  Granted = 'granted',
  Denied = 'denied',
  Unknown = 'unknown',
}

export interface BrowserSessionProbeResult {
  status: BrowserSessionPermissionProbeStatus
  /** The file that decided. */
  checkedPath?: string
}
