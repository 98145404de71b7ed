/*
 * Checks the rules that download settings, retries with cookies and cancels follow, by calling
 * them directly with small tables of input. No downloader or stored task is needed.
 */
import { defaultDownloadConfig } from '@shared/types/download-config'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { expect, test } from 'vitest'
import {
  DownloadCancelledError,
  ensureDownloadNotCancelled,
  isDownloadCancelled,
  resolveDownloadLimits,
  shouldRetryWithBrowserSession,
} from './download-rules'

// For 0, the limit falls back to its default of 2, while the time-out is raised to 1. For -3,
// which is not empty, both are raised to 1. The time-out for formats never goes below 60, but
// follows a longer one, such as 90.
test.each([
  [0, [2, 1, 60]],
  [-3, [1, 1, 60]],
  [90, [90, 90, 90]],
])('a stored %i as limit and as time-out still lets downloads run', (stored, expected) => {
  const config = { ...defaultDownloadConfig(''), concurrentDownloads: stored, recognitionTimeoutSeconds: stored }
  const limits = resolveDownloadLimits(config)
  expect([limits.concurrentDownloads, limits.metadataTimeoutSeconds, limits.formatsTimeoutSeconds]).toEqual(expected)
})

// The fourth text contains "sign in" and "challenge" only inside longer words, so it guards the
// word boundaries of the pattern.
test.each([
  [{ message: 'HTTP Error 403: Forbidden' }, true],
  [{ message: 'Download failed', details: 'Sign in to confirm your age' }, true],
  [{ message: 'HTTP Error 404: Not Found' }, false],
  [{ message: 'The design in this video is challenged' }, false],
  [undefined, false],
])('cookies may cure %j: %s', (error, mayCure) => {
  expect(shouldRetryWithBrowserSession(error)).toBe(mayCure)
})

test('a failure counts as a cancel only when the task stands where that cancel leaves it', () => {
  const failure = new Error('killed')
  const backAtFormats = { status: Status.PrepareDownload }
  expect(isDownloadCancelled(backAtFormats, failure, 'currentOperation')).toBe(true)
  expect(isDownloadCancelled(backAtFormats, failure, 'task')).toBe(false)
  // Without an intent, the status alone proves nothing; only the error's own code would.
  expect(isDownloadCancelled(backAtFormats, failure)).toBe(false)

  const downloading = { status: Status.Downloading }
  expect(isDownloadCancelled(downloading, new DownloadCancelledError())).toBe(true)
  expect(() => ensureDownloadNotCancelled(downloading)).not.toThrow()
  expect(() => ensureDownloadNotCancelled({ status: Status.Cancelled })).toThrow(DownloadCancelledError)
})
