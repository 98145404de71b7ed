import { I18nKey } from '@shared/i18n/keys'
import {
  createTaskError,
  ERROR_MESSAGE_KEY_MAP,
  type LinkTaskError,
  LinkTranscriptionErrorType as Type,
} from '@shared/link/task-error'
import { tellsOfFullDisk } from '@shared/log/errors'
import type { DownloaderEnd } from './run-downloader'

const LOG_TAIL_LENGTH = 1200

const YT_DLP_EXIT_CODES: Readonly<Record<number, Type>> = {
  1: Type.Unknown,
  2: Type.DownloadRetryable,
  3: Type.NetworkError,
  4: Type.UnsupportedPlatform,
  5: Type.NetworkError,
  6: Type.Unknown,
}

/** Nobody answered: there is no connection, no such host, or nobody at home. */
const UNREACHABLE =
  /getaddrinfo|name resolution|name or service not known|nodename nor servname|no address associated|(network is|host is) (unreachable|down)|no route to host|connection (refused|reset|aborted|timed out)|remote end closed connection|timed out/i
const SESSION_DEMAND = /sign in to confirm|not a bot|use --cookies-from-browser|use --cookies for the authentication/i
const FORMAT_NOT_AVAILABLE = /requested format is not available/i

/** The first that matches decides. */
const KINDS: [pattern: RegExp, kind: Type][] = [
  [/unsupported url|no video formats/i, Type.UnsupportedPlatform],
  [SESSION_DEMAND, Type.BrowserSessionUnavailable],
  [FORMAT_NOT_AVAILABLE, Type.FormatNotAvailable],
  [/private video|geo|region/i, Type.GeoRestricted],
  [/timeout|http error\s+408/i, Type.DownloadTimeout],
  [UNREACHABLE, Type.NetworkError],
  [/http error\s+(412|429|5\d\d)/i, Type.NetworkError],
  [/precondition failed|too many requests|service unavailable|bad gateway/i, Type.NetworkError],
  [/temporarily unavailable|network|connection|giving up after/i, Type.NetworkError],
]

/** A line begins with the link's own name, as in "ERROR: [generic] geography-2: ", which tells of no failure. */
const LINK_NAME = /^(?:ERROR|WARNING): \[[^\]]*\] [^:\n]*: /gm
const reasonsIn = (output = '') => output.replace(LINK_NAME, '')

/** What kind of failure the downloader's error output, or else its exit code, tells of. */
export function parseErrorType(output: string, exitCode?: number): Type {
  const reasons = reasonsIn(output)
  const known = KINDS.find(([pattern]) => pattern.test(reasons))?.[1]
  return known ?? YT_DLP_EXIT_CODES[exitCode ?? 0] ?? Type.Unknown
}

/** The site may be out of reach. Whether it is, only another question can tell. */
export const isConnectionFailure = ({ details }: LinkTaskError): boolean => UNREACHABLE.test(reasonsIn(details))

const hasNoRoom = (details: string) =>
  tellsOfFullDisk(details) || /insufficient space|disk full|not enough space/i.test(details)
export const isFullDisk = ({ details }: LinkTaskError): boolean => hasNoRoom(reasonsIn(details))

const keys = I18nKey.linkTranscription.errorMessages
const PERMISSION_FAILURE =
  /permission denied|access is denied|operation not permitted|read-only file system|eacces|eperm/i
const COOKIE_STORE = /\bcookies?(\.binarycookies|\s+database)|[\\/]cookies[\\/]/i
const NO_COOKIE_STORE = [
  /unsupported browser specified for cookies/i,
  /could not find .*\bcookies?\s+database/i,
  /\bcookies?\s+database.*(no such file or directory|not found)/i,
]
const UNUSABLE_FILE =
  /cannot open output file|failed to open|merged file (was not created|is empty)|no such file|file not found|invalid argument/i

/** The first that applies is shown. */
const MESSAGES: [applies: (details: string) => boolean, key: string][] = [
  [(details) => SESSION_DEMAND.test(details), keys.browserSessionUnavailable],
  [(details) => /could not copy .*\bcookies?\s+database/i.test(details), keys.browserSessionCookieLocked],
  [(details) => /failed to decrypt with dpapi/i.test(details), keys.browserSessionDecryptFailed],
  [(details) => NO_COOKIE_STORE.some((pattern) => pattern.test(details)), keys.browserSessionUnavailable],
  [(details) => PERMISSION_FAILURE.test(details) && COOKIE_STORE.test(details), keys.browserSessionUnavailable],
  [(details) => PERMISSION_FAILURE.test(details), keys.permissionDenied],
  [(details) => FORMAT_NOT_AVAILABLE.test(details), keys.formatNotAvailable],
  [hasNoRoom, keys.insufficientSpace],
  [(details) => /does not contain any stream/i.test(details), keys.audioNotAvailable],
  [(details) => UNUSABLE_FILE.test(details), keys.configError],
  [(details) => /http error\s+(404|410)/i.test(details), keys.notFound],
  [(details) => /http error\s+(401|403)/i.test(details), keys.accessDenied],
  [(details) => /http error\s+(429|5\d\d)/i.test(details), keys.siteBusy],
  // Some sites send a page in place of the recording.
  [(details) => /invalid data found when processing input/i.test(details), keys.audioNotAvailable],
]

/** The text to show for what the downloader or the converter said, else the one of the failure's kind. */
export function resolveYtDlpErrorMessageKey(details: string | undefined, fallback: Type): string {
  const reasons = reasonsIn(details)
  const known = MESSAGES.find(([applies]) => applies(reasons))?.[1]
  return known ?? ERROR_MESSAGE_KEY_MAP[fallback] ?? keys.unknown
}

/** Why a download has failed. */
export function toDownloadError({ stderr, exitCode }: Pick<DownloaderEnd, 'stderr' | 'exitCode'>): LinkTaskError {
  const details = getLogTail(stderr) ?? 'Download failed'
  const type = parseErrorType(details, exitCode)
  return createTaskError({ type, stage: 'download', details, message: resolveYtDlpErrorMessageKey(details, type) })
}

/** The end of an output, where the reason stands. An empty one counts as none. */
export function getLogTail(output: string): string | undefined {
  return output.trim().slice(-LOG_TAIL_LENGTH) || undefined
}
