/*
 * Checks with tables of cases how stored settings become usable limits and which error texts call
 * for browser cookies.
 */
import { defaultDownloadConfig } from '@shared/types/download-config'
import { expect, test } from 'vitest'
import { resolveDownloadLimits, shouldRetryWithBrowserSession } from './download-rules'

// Zero counts as unset and gives the default of 2, while -3 is raised to 1. The formats time-out
// is never below 60, but follows a longer metadata time-out.
test.each([
  [0, [2, 1, 60]],
  [-3, [1, 1, 60]],
  [90, [90, 90, 90]],
])('a stored %i as limit and as time-out still lets downloads run', (stored, expected) => {
  const config = { ...defaultDownloadConfig(''), concurrentDownloads: stored, recognitionTimeoutSeconds: stored }
  const limits = resolveDownloadLimits(config)
  expect([limits.concurrentDownloads, limits.metadataTimeoutSeconds, limits.formatsTimeoutSeconds]).toEqual(expected)
})

// The fourth message contains "sign in" and "challenge" only inside longer words, which the
// patterns' word boundaries rule out.
test.each([
  [{ message: 'HTTP Error 403: Forbidden' }, true],
  [{ message: 'Download failed', details: 'Sign in to confirm your age' }, true],
  [{ message: 'HTTP Error 404: Not Found' }, false],
  [{ message: 'The design in this video is challenged' }, false],
  [undefined, false],
])('cookies may cure %j: %s', (error, mayCure) => {
  expect(shouldRetryWithBrowserSession(error)).toBe(mayCure)
})
