import { tryGetErrorMessage } from '@shared/log/errors'
import { DownloadErrorKind, DownloadResult, DownloadStatus } from '@shared/types/download'
import type { TransferResult, TransferSettings } from './types'

const DEFAULT_DOWNLOAD_TIMEOUT_SECONDS = 300

export const FINISHED: TransferResult = { result: DownloadResult.Finish, status: DownloadStatus.Completed }
export const CANCELLED: TransferResult = { result: DownloadResult.Cancel, status: DownloadStatus.Cancelled }

/** A failure whose kind is known where it is found. */
export class DownloadError extends Error {
  constructor(
    readonly kind: DownloadErrorKind,
    message: string,
    readonly httpStatus?: number,
  ) {
    super(message)
  }
}

export function resolveDownloadTimeoutMs(seconds: number | undefined): number {
  return Math.max(1000, Math.floor((seconds && seconds > 0 ? seconds : DEFAULT_DOWNLOAD_TIMEOUT_SECONDS) * 1000))
}

export function buildDownloadTimeoutDetails(url: string, timeoutMs: number, proxy: TransferSettings['proxy']): string {
  const route = proxy?.enabled ? `proxy enabled: ${proxy.protocol}://${proxy.host}:${proxy.port}` : 'direct connection'
  return `Request timed out after ${Math.max(1, Math.round(timeoutMs / 1000))}s while downloading ${url} (${route})`
}

export function kindOfStatus(status: number): DownloadErrorKind {
  if (status === 407) return DownloadErrorKind.ProxyError
  return status === 408 || status === 504 ? DownloadErrorKind.RequestTimeout : DownloadErrorKind.SourceUnavailable
}

/** Trouble on this computer, which no other attempt or source would cure. */
export function isLocalFailure(kind: DownloadErrorKind | undefined): boolean {
  return kind === DownloadErrorKind.DiskSpaceInsufficient || kind === DownloadErrorKind.PermissionDenied
}

/** No address can be looked up, or there is no way to any. */
const OFFLINE_CODES = ['EAI_AGAIN', 'ENETUNREACH', 'ENETDOWN']

/** Most refusals stay what they are; these pass. */
const PASSING_REFUSALS = [407, 408, 425, 429]

export function isRetryable({ errorKey, httpStatus = 0 }: TransferResult): boolean {
  const isRefused = httpStatus >= 400 && httpStatus < 500 && !PASSING_REFUSALS.includes(httpStatus)
  return errorKey !== DownloadErrorKind.IntegrityFailed && !isLocalFailure(errorKey) && !isRefused
}

type SystemError = Error & { code?: unknown; syscall?: string; port?: number; hostname?: string; errors?: unknown[] }

/** `fetch` says only "fetch failed" or "terminated"; the reason lies in its causes. */
export function rootCause(error: unknown): SystemError | undefined {
  if (!(error instanceof Error)) return undefined
  const outer: SystemError = error
  return rootCause(outer.cause ?? outer.errors?.[0]) ?? outer
}

function kindOfError(error: unknown, { proxy }: TransferSettings): DownloadErrorKind {
  if (error instanceof DownloadError) return error.kind
  const cause = rootCause(error)
  const code = String(cause?.code)
  const cameFromNetwork = error instanceof TypeError && error.cause !== undefined
  if (!cameFromNetwork) {
    if (code === 'ENOSPC' || code === 'EDQUOT') return DownloadErrorKind.DiskSpaceInsufficient
    const isRefused = code === 'EACCES' || code === 'EPERM' || code === 'EROFS'
    return isRefused ? DownloadErrorKind.PermissionDenied : DownloadErrorKind.Unknown
  }
  if (proxy?.enabled) {
    // A refused tunnel is reported as an aborted request.
    const proxyRefused = /^UND_ERR_(PRX|SOCKS|ABORTED)/.test(code)
    if (proxyRefused || cause?.port === proxy.port || cause?.hostname === proxy.host)
      return DownloadErrorKind.ProxyError
  }
  return /TIMEDOUT|TIMEOUT/.test(code) ? DownloadErrorKind.RequestTimeout : DownloadErrorKind.SourceUnavailable
}

/** Goes by status and code, never by the words of a message, which may come from a stranger's error page. */
export function failureOf(error: unknown, settings: TransferSettings, url = ''): TransferResult {
  const errorKey = kindOfError(error, settings)
  const cause = rootCause(error)
  const message = cause?.message || tryGetErrorMessage(error)
  const details =
    errorKey === DownloadErrorKind.RequestTimeout
      ? buildDownloadTimeoutDetails(url, resolveDownloadTimeoutMs(settings.timeoutSeconds), settings.proxy)
      : message
  const httpStatus = error instanceof DownloadError ? error.httpStatus : undefined
  const isOffline = OFFLINE_CODES.includes(String(cause?.code))
  return { result: DownloadResult.Failed, errorKey, error: message, details, httpStatus, isOffline }
}
