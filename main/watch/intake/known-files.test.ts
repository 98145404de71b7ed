/*
 * Checks when a file found under a known path still counts as the recording its stored task is
 * about. Each case derives the task through fieldsOf from the same base file and then overrides
 * values on one side, so what is not overridden matches, the path included.
 */
import type { KnownFile } from '@main/watch/tables/watch-task-db'
import { WatchTaskStatus } from '@shared/types/record-status'
import { expect, test, vi } from 'vitest'
import { fieldsOf, isAbout } from './known-files'

vi.mock('@platform', () => import('@platform/testing'))

/**
 * FAT dates begin in 1980, so two files that share this origin can still be different recordings.
 */
const WITHOUT_CLOCK = Date.UTC(1980)
const TODAY = Date.UTC(2026, 0, 2, 9)

test.each([
  ['a declined recording that has grown is the same', TODAY, TODAY, true],
  ['one of another card is not, though their recorder sets no date of birth', WITHOUT_CLOCK, WITHOUT_CLOCK, false],
  ['one that a recorder began at the same time the day before is not', TODAY, Date.UTC(2026, 0, 1, 9), false],
])('%s', (_rule, fileOrigin, earlierOrigin, isSame) => {
  const file = { path: '/card/REC0.wav', size: 9, hash: 'now', fileOrigin, fileModifiedAt: 2 }
  const earlier = fieldsOf({ ...file, size: 5, hash: 'then', fileOrigin: earlierOrigin })
  expect(isAbout(file, { ...earlier, status: WatchTaskStatus.Skipped } as KnownFile)).toBe(isSame)
})

test.each([
  ['an hour', 60, true],
  ['a day', 24 * 60, false],
])('a declined recording whose date has moved by %s counts as the same: %s', (_time, minutes, isSame) => {
  const file = { path: '/card/REC0.wav', size: 9, hash: 'now', fileOrigin: 1, fileModifiedAt: TODAY }
  // The rows differ only in this shift: 60 minutes are 3,600,000 ms, and 1,440 are 86,400,000.
  const earlier = fieldsOf({ ...file, hash: '', fileModifiedAt: TODAY - minutes * 60_000 })
  expect(isAbout(file, { ...earlier, status: WatchTaskStatus.Skipped } as KnownFile)).toBe(isSame)
})

test('what is being heard is told from the file of another card to which its disk gives the same number', () => {
  const file = { path: '/card/REC0.wav', size: 9, hash: 'then', fileOrigin: 64, fileModifiedAt: TODAY - 9e6 }
  const startedAt = new Date(TODAY).toISOString()
  const heard = { ...fieldsOf(file), startedAt, status: WatchTaskStatus.Transcribing } as KnownFile
  // Size and hash differ from the task both times, so the date decides: 5e6 ms is about 83 minutes
  // before the start, though later than the stored date, and 5000 is five seconds after it.
  const isHeard = (fileModifiedAt: number) => isAbout({ ...file, size: 12, hash: 'now', fileModifiedAt }, heard)
  expect([isHeard(TODAY - 5e6), isHeard(TODAY + 5000)]).toEqual([false, true])
})
