/*
 * Runs the queue against a migrated database and the shared limiter, with handlers that note which
 * tasks were started. Fake timers wind its delays on, so order and spacing are checked second by
 * second. Both tests also follow a failing run until its row is written and its slot is free
 * again.
 */
import { runMigrations } from '@main/core/database/migrate'
import { globalTranscriptionLimiter as limiter } from '@main/engines/transcription-limiter'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { I18nKey } from '@shared/i18n/keys'
import { WaitsFor, WatchTaskStatus } from '@shared/types/record-status'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { TASK_PROCESS_DELAY, TranscriptionQueue } from './transcription-queue'

vi.mock('@platform', () => import('@platform/testing'))
// Only the global timers can be wound on.
vi.mock('node:timers/promises', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  setTimeout: (delay: number) => new Promise((resolve) => setTimeout(resolve, delay)),
}))
beforeAll(async () => {
  await runMigrations()
  vi.useFakeTimers()
})
afterAll(() => void vi.useRealTimers())

const addTask = (fileName: string) =>
  watchTaskDb.create({ watchConfigId: 1, filePath: `/${fileName}`, fileName, fileHash: '' }).id
const second = () => vi.advanceTimersByTimeAsync(TASK_PROCESS_DELAY)

test('the more urgent task goes first, one starts a second, and any slot that is given back wakes the queue', async () => {
  const started: string[] = []
  const queue = new TranscriptionQueue()
  queue.setTaskHandler(async (id) => {
    started.push(watchTaskDb.findById(id)!.fileName)
    if (started.at(-1) === 'broken') throw new Error('no words')
  })
  // While this slot is held the queue finds no capacity, so nothing has started after the first
  // second.
  const dropped = limiter.acquireSlot('batch')
  const [first, broken, urgent, stopped] = ['first', 'broken', 'urgent', 'stopped'].map(addTask)
  // The second `first` is skipped as a duplicate. With `urgent` put in at priority 5, the line is
  // urgent, first, stopped, broken.
  for (const id of [first, stopped, broken, first]) queue.enqueue(id!)
  queue.enqueue(urgent!, 5)
  watchTaskDb.update(stopped!, { status: WatchTaskStatus.Cancelled })
  queue.start()
  await second()
  expect(started).toEqual([])

  limiter.releaseSlot(dropped)
  await second()
  expect(started).toEqual(['urgent'])
  await second()
  expect(started).toEqual(['urgent', 'first'])
  // `stopped` uses up this turn: it was cancelled while it waited, so its slot is given back and
  // `broken` comes a second later.
  await second()
  await second()
  expect(started).toEqual(['urgent', 'first', 'broken'])
  expect(watchTaskDb.findById(broken!)).toMatchObject({ status: WatchTaskStatus.Failed, errorMessage: 'no words' })
  expect(limiter.getStatus().active).toBe(0)
})

test.each([
  ['is on a full disk', 'SQLITE_FULL', I18nKey.error.diskFull],
  ['is held by another program', 'SQLITE_BUSY', I18nKey.error.libraryHeld],
])('while the library %s, the others stay in line, and the task goes on later', async (what, code, errorMessage) => {
  const refusal = Object.assign(new Error(what), { code })
  const started: number[] = []
  const queue = new TranscriptionQueue()
  queue.setTaskHandler(async (id) => {
    started.push(id)
    if (started.length === 1) throw refusal
  })
  const [first, next] = [`first, ${what}`, `next, ${what}`].map(addTask)
  // The spy may still be there from the case before, whose calls would spoil the count below.
  const write = vi.spyOn(watchTaskDb, 'update').mockClear()
  // The first attempt to store the failure is refused as well, which sends `noteFailure` into its
  // five-second wait.
  write.mockImplementationOnce(() => {
    throw refusal
  })
  for (const id of [first, next]) queue.enqueue(id!)
  queue.start()
  await second()
  await second()
  // One write was tried and refused. The slot is kept meanwhile, so `next` has not left the line.
  expect([started, write.mock.calls.length]).toEqual([[first], 1])
  await vi.advanceTimersByTimeAsync(5000)
  await second()
  expect(started).toEqual([first, next])
  expect(watchTaskDb.findById(first!)).toMatchObject({ errorMessage, waitsFor: WaitsFor.Room })
})
