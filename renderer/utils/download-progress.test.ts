/*
 * Checks the progress texts at unit boundaries and with figures that have not arrived.
 */
import { expect, test } from 'vitest'
import { formatDownloadProgress, formatFileSize, formatSpeed, formatTime } from './download-progress'

test('sizes, speeds and times change their unit at the right place', () => {
  expect([0, 1023, 1024, 3_683_118].map(formatFileSize)).toEqual(['0 B', '1023 B', '1.0 KB', '3.5 MB'])
  // The unit is chosen before rounding, so one byte per second below a MB reads 1024.0 KB/s.
  expect([512, 1_048_575, 1_048_576].map(formatSpeed)).toEqual(['0.5 KB/s', '1024.0 KB/s', '1.00 MB/s'])
  // 119.6 rounds to 120 before it is split, hence "2m 0s". Hours are not split off.
  expect([59.4, 59.6, 119.6, 3600].map(formatTime)).toEqual(['59s', '1m 0s', '2m 0s', '60m 0s'])
})

test('what is not known yet is not made up', () => {
  expect(formatDownloadProgress({ percentage: 0, downloadedBytes: 1536, totalBytes: 0, speed: 0 })).toMatchObject({
    downloadedWithTotal: '1.5 KB',
    speed: '--',
    remainingTime: '--',
  })
})
