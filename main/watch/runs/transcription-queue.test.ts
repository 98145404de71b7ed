import { runMigrations } from '@main/core/database/migrate'
import { globalTranscriptionLimiter as limiter } from '@main/engines/transcription-limiter'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { WatchTaskStatus } from '@shared/types/record-status'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { TASK_PROCESS_DELAY, TranscriptionQueue } from './transcription-queue'

vi.mock('@platform', () => import('@platform/testing'))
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
  const dropped = limiter.acquireSlot('batch')
  const [first, broken, urgent, stopped] = ['first', 'broken', 'urgent', 'stopped'].map(addTask)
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
  await second()
  await second()
  expect(started).toEqual(['urgent', 'first', 'broken'])
  expect(watchTaskDb.findById(broken!)).toMatchObject({ status: WatchTaskStatus.Failed, errorMessage: 'no words' })
  expect(limiter.getStatus().active).toBe(0)
})
