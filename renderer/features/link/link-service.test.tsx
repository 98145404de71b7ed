/*
 * Checks the link service's refusals of bad links and settings, its naming of platforms, and its
 * figures for progress, length and size. A bridge installed by the first test records calls, which
 * shows that refused links send nothing. The other tests call functions with fixed values and
 * install no bridge.
 */
import { installBridge } from '@renderer/testing/bridge'
import { aLink } from '@renderer/testing/links'
import type { DownloadConfigUpdate } from '@shared/types/download-config'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { expect, test } from 'vitest'
import {
  analyzeLinkType,
  formatFileSize,
  generateTaskSummary,
  getSessionProgress,
  linkService,
  validateDownloadConfig,
} from './link-service'

// The blank entry in the last row is dropped before counting, so the `ftp` link stands at position
// 2 and not 3.
test.each([
  [[], 'No URLs provided'],
  [[' '], 'No valid URLs provided'],
  [['', 'https://a.example', 'ftp://b.example'], 'Invalid URL at position 2: ftp://b.example'],
])('links %j are refused before anything is sent', async (links, message) => {
  const bridge = installBridge()
  await expect(linkService.createTask(links)).rejects.toThrow(message)
  expect(bridge.callsTo('linkTranscription.createTask')).toEqual([])
})

test.each<[DownloadConfigUpdate, boolean]>([
  [{ maxRetryAttempts: 6 }, false],
  [{ maxRetryAttempts: 0, downloadSpeedLimitMBps: 1024 }, true],
  [{ timeoutSeconds: 0 }, false],
  [{ proxy: { enabled: true, host: 'proxy', port: 70_000 } }, false],
  [{ proxy: { enabled: false } }, true],
  [{ browserSession: { mode: 'always' } }, false],
  [{ browserSession: { mode: 'always', browser: 'whale' } }, true],
])('the settings %j are sound: %s', (config, isSound) => {
  const check = () => validateDownloadConfig(config)
  if (isSound) check()
  else expect(check).toThrow()
})

// The Dropbox link carries `x.com` only in its query, which must not decide the platform.
test.each([
  ['https://m.youtube.com/watch?v=1', 'YouTube'],
  ['https://youtu.be/1', 'YouTube'],
  ['https://x.com/a', 'Twitter/X'],
  ['https://www.dropbox.com/a.mp4?from=x.com', 'Unknown'],
  ['no link', 'Unknown'],
])('%s belongs to %s', (link, platform) => expect(analyzeLinkType(link).platform).toBe(platform))

test('a session is as far as its tasks, and a summary names minutes beyond the hour', () => {
  const half = aLink('a', {
    status: Status.Downloading,
    downloadProgress: { percentage: 50, downloadedBytes: 1, elapsedTime: 1 },
  })
  expect(getSessionProgress({ tasks: [half] })).toBe(45)
  expect(getSessionProgress({ tasks: [aLink('b', { status: Status.Completed }), aLink('c')] })).toBe(55)
  // 3725 seconds are 62 minutes and 5 seconds, hence 62:05 and not 1:02:05.
  const recognition = { supported: true, title: 'Talk', duration: 3725 }
  expect(generateTaskSummary(aLink('a', { recognition }))).toBe('Unknown - Talk (62:05)')
  // 1536 / 1024 is 1.5. One byte short of 1024 * 1024 still counts in KB, and its 1023.999 is
  // rounded to 1024.
  expect([0, 1023, 1536, 1_048_575].map(formatFileSize)).toEqual(['0 Bytes', '1023 Bytes', '1.5 KB', '1024 KB'])
})
