/*
 * Sorts whatever went wrong with the downloader into one error type, and wraps it in an error that
 * carries this type and the key of its text. `toYtDlpFailure` builds the message,
 * `detectYtDlpErrorType` judges it by status first and by words second.
 */
import { I18nKey } from '@shared/i18n/keys'
import { YtDlpErrorType as Type } from '@shared/link/downloader'
import { tryGetErrorMessage } from '@shared/log/errors'
import { detectNetworkErrorKind } from '@shared/utils/network-error'

/** The first that matches decides. */
const BY_MESSAGE: [pattern: RegExp, type: Type][] = [
  [/github api status/i, Type.ApiRateLimit],
  [/permission|access denied/i, Type.PermissionDenied],
  [/space|disk full/i, Type.InsufficientSpace],
  [/corrupt|invalid file|mismatch/i, Type.FileCorrupted],
]
/**
 * These words are broad, so they come after the network check. Their order counts too: "Failed to
 * download version" also contains "version", but is a failed download because that pattern stands
 * earlier. The `s` flag lets a match span line breaks.
 */
const BY_REMAINING_WORDS: [pattern: RegExp, type: Type][] = [
  [/timeout|timed out/i, Type.Timeout],
  [/download.*cancel|cancel.*download/is, Type.DownloadCancelled],
  [/download.*fail|fail.*download/is, Type.DownloadFailed],
  [/install.*fail|fail.*install/is, Type.InstallationFailed],
  [/fetch|version/i, Type.FetchVersionFailed],
]

export class YtDlpFailure extends Error {
  constructor(
    message: string,
    readonly type: Type,
    readonly httpStatus?: number,
  ) {
    super(message)
  }

  get key(): string {
    return I18nKey.linkTranscription.settings.engineErrors[this.type]
  }
}

export function detectYtDlpErrorType(failure: unknown, httpStatus = 0): Type {
  // A status outranks the message. 403 and 408 must be tested before the general range, which
  // would make both a network error.
  if (httpStatus === 403) return Type.ApiRateLimit
  if (httpStatus === 408) return Type.Timeout
  if (httpStatus >= 400) return Type.NetworkError
  const message = tryGetErrorMessage(failure)
  const found = (patterns: typeof BY_MESSAGE) => patterns.find(([pattern]) => pattern.test(message))?.[1]
  const networkKind = { proxy: Type.ProxyError, network: Type.NetworkError, none: undefined }
  return (
    found(BY_MESSAGE) ??
    networkKind[detectNetworkErrorKind(message) ?? 'none'] ??
    found(BY_REMAINING_WORDS) ??
    Type.UnknownError
  )
}

export function toYtDlpFailure(failure: unknown, httpStatus?: number): YtDlpFailure {
  // A failure that already has a type passes through unchanged, so wrapping twice neither loses
  // the type nor repeats the cause.
  if (failure instanceof YtDlpFailure) return failure
  // A failed request says why only in its cause.
  const cause = failure instanceof Error && failure.cause instanceof Error ? `: ${failure.cause.message}` : ''
  // The cause is joined on before the type is detected. "fetch failed" alone counts as a failed
  // version lookup, while the cause can name the refused connection behind it.
  const message = `${tryGetErrorMessage(failure)}${cause}`
  return new YtDlpFailure(message, detectYtDlpErrorType(message, httpStatus), httpStatus)
}
