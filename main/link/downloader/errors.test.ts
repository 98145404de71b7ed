/*
 * Checks how the downloader's output becomes an error type, then a text for the user, and how such
 * an error survives being stored and read back. The tables pin down which rule wins when a message
 * could fit several, so a change to one pattern shows up as a changed row.
 */
import { I18nKey } from '@shared/i18n/keys'
import {
  createTaskError,
  parseStoredTaskError,
  restoreTaskError,
  serializeTaskErrorMessage,
  LinkTranscriptionErrorType as Type,
} from '@shared/link/task-error'
import { WaitsFor } from '@shared/types/record-status'
import { expect, test } from 'vitest'
import { isConnectionFailure, parseErrorType, resolveYtDlpErrorMessageKey } from './errors'

const keys = I18nKey.linkTranscription.errorMessages

// The exit code matters when there is no output: 2 may be tried again, 7 is unknown. The third row
// names both a format and the network, and the format wins. The geography row makes sure that a
// part of a title is not taken for a region lock.
test.each([
  ['ERROR: Unsupported URL: http://site.test/', 1, Type.UnsupportedPlatform],
  ['Sign in to confirm you’re not a bot', 1, Type.BrowserSessionUnavailable],
  ['Requested format is not available; network', 1, Type.FormatNotAvailable],
  ['HTTP Error 429: Too Many Requests', 1, Type.NetworkError],
  ['HTTP Error 408: Request', 1, Type.DownloadTimeout],
  ['HTTP Error 403: Forbidden', 1, Type.Unknown],
  ['Got error: 24210 bytes read, 2691 more expected. Giving up after 10 retries', 1, Type.NetworkError],
  ['ERROR: [youtube] a1: Not available in your region', 1, Type.GeoRestricted],
  ['ERROR: [generic] geography-2: HTTP Error 404: Not Found', 1, Type.Unknown],
  ['', 2, Type.DownloadRetryable],
  ['', 7, Type.Unknown],
])('"%s" with exit code %i is of the kind %s', (output, code, kind) => {
  expect(parseErrorType(output, code)).toBe(kind)
})

// The type is Unknown in each row, so the details alone decide the text. Several rows hold
// misleading words in a path or title, such as login.mp3 or "not enough space" before a 404. The
// second row spreads the cookie message over two lines, where it must not match.
test.each([
  ['Could not copy Chrome cookie database', keys.browserSessionCookieLocked],
  ['Could not copy it\nfrom the cookie database', keys.unknown],
  ["[Errno 13] Permission denied: '/h/Cookies.binarycookies'", keys.browserSessionUnavailable],
  ["[Errno 13] Permission denied: '/music/talk.mp3'", keys.permissionDenied],
  ['[Errno 28] No space left on device', keys.insufficientSpace],
  ['[Errno 122] Disk quota exceeded', keys.insufficientSpace],
  ['Merged file is empty', keys.configError],
  ['Unable to download webpage: HTTP Error 404: Not Found', keys.notFound],
  ['HTTP Error 403: Forbidden', keys.accessDenied],
  ['ERROR: [generic] not enough space: HTTP Error 404: Not Found', keys.notFound],
  ['HTTP Error 503: Service Unavailable', keys.siteBusy],
  ['Output file #0 does not contain any stream', keys.audioNotAvailable],
  ['/music/login.mp3: Invalid data found when processing input', keys.audioNotAvailable],
  [undefined, keys.unknown],
])('for "%s" the text is %s', (details, key) => {
  expect(resolveYtDlpErrorMessageKey(details, Type.Unknown)).toBe(key)
})

// A status such as 500 means that the site did answer, so it does not count as out of reach.
test.each([
  ['<urlopen error [Errno -3] Temporary failure in name resolution>', true],
  ['[Errno 111] Connection refused', true],
  ['The read operation timed out', true],
  ['HTTP Error 500: Internal Server Error', false],
  ['Unsupported URL: http://site.test/', false],
])('whether a site may be out of reach: "%s", %s', (details, isOutOfReach) => {
  // Built the way a failed download is, because the check takes a finished task error and not the
  // raw output.
  const error = createTaskError({ type: parseErrorType(details, 1), stage: 'download', details })
  expect(isConnectionFailure(error)).toBe(isOutOfReach)
  if (isOutOfReach) expect(error.message).toBe(keys.networkError)
})

// The same row is read twice. Waiting for a connection replaces the stored message with the
// current key; with null, the stored message comes back unchanged, even though it is an old name.
test('what a stored task waits for decides what is read, whatever its message was called', () => {
  const row = { errorType: 'network-error', errorMessage: 'linkTranscription.renamed', waitsFor: WaitsFor.Connection }
  expect(restoreTaskError(row, 'download')).toMatchObject({ message: keys.siteUnreachable, stage: 'download' })
  expect(restoreTaskError({ ...row, waitsFor: null }, 'download')).toMatchObject({ message: row.errorMessage })
})

// The message, stage and details return from the stored text, but the type does not.
test('an error comes back from the history without its suggestion', () => {
  const error = createTaskError({ type: Type.Unknown, stage: 'download', details: 'x' })
  expect(error).toEqual({ type: 'unknown', stage: 'download', message: keys.unknown, details: 'x' })
  expect(parseStoredTaskError(serializeTaskErrorMessage(error))).toEqual({
    message: keys.unknown,
    stage: 'download',
    details: 'x',
  })
  // A bare key is read as a message, while any plain sentence that is no key ends up in the
  // details.
  expect(parseStoredTaskError(keys.unknown)).toEqual({ message: keys.unknown })
  expect(parseStoredTaskError('The disk is full.')).toEqual({ details: 'The disk is full.' })
})
