/*
 * Checks how durations and stored times read, at the values where their form changes.
 */
import { afterEach, expect, test, vi } from 'vitest'
import {
  formatDataBaseDate,
  formatMessageTime,
  formatSecond,
  formatSegmentSecond,
  getDurationByMillis,
  shortClock,
} from './date'
import { generateFileName } from './file-name'

afterEach(() => void vi.useRealTimers().unstubAllEnvs())

test('durations drop their fractions and let hours grow', () => {
  // The arrow keeps map's index from arriving as the fallback, which would turn the "--" for 0
  // into 0.
  expect([0, 59.9, 3725.7, 360_000].map((s) => formatSecond(s))).toEqual(['--', '00:00:59', '01:02:05', '100:00:00'])
  // 12,345 hundredths are 123.45 seconds: two minutes, three seconds and four tenths, with the
  // rest cut off.
  expect([-1, 5, 12_345].map((time) => formatSegmentSecond(time))).toEqual(['00:00:00.0', '00:00:00.0', '00:02:03.4'])
  expect([59_999, 3_600_000].map(getDurationByMillis)).toEqual(['00:59', '01:00:00'])
  expect([59.9, 61, 725, 3661].map(shortClock)).toEqual(['0:59', '1:01', '12:05', '1:01:01'])
})

test('stored times are UTC and show in the zone of the computer', () => {
  // Tokyo is nine hours ahead of UTC, so the clock stands at 05:00 on January 3 there.
  vi.stubEnv('TZ', 'Asia/Tokyo').useFakeTimers({ now: Date.UTC(2025, 0, 2, 20) })
  expect(['2025-01-01 20:00:00', '2025-01-01T20:00:00.000Z', ''].map(formatDataBaseDate)).toEqual([
    '2025-01-02 05:00:00',
    '2025-01-02 05:00:00',
    '--',
  ])
  // The first time lies 23 hours and 59 minutes back, the second exactly 24 hours, where the date
  // takes over.
  expect(['2025-01-01 20:01', '2025-01-01 20:00'].map(formatMessageTime)).toEqual(['a day ago', '2025-01-02 05:00'])
  expect(generateFileName('Record-{date}').fileName).toBe('Record-2025-01-03 05-00-00.wav')
})
