/*
 * Exercises the limiter alone and through the action that pages use. Every test gets a new
 * limiter, so slot ids start at 1 and the expected numbers can be exact. The shared file limit
 * begins at one, which lets a single file slot block the next.
 */
import { IpcMainSendType } from '@shared/types/ipc'
import { Windows } from '@shared/types/windows'
import { beforeEach, expect, test, vi } from 'vitest'
import { openMemoryWindow, receivedOn } from '../../tests/support/memory-windows'
import { GlobalTranscriptionLimiter } from './transcription-limiter'
import { TranscriptionLimiterAction } from './transcription-limiter.action'

vi.mock('@platform', () => import('@platform/testing'))

let limiter: GlobalTranscriptionLimiter

beforeEach(() => {
  limiter = new GlobalTranscriptionLimiter()
  // The limit lives in the config store and not in the limiter, so a new limiter alone would not
  // reset it.
  limiter.setSharedFileLimit(1)
})

test('the file sources share their limit; others are bound only by the overall maximum', () => {
  // The watch slot uses up the limit of one, so batch and link get 0. The last source is not a
  // file source and gets slot 2.
  expect(['watch', 'batch', 'link', 'other'].map((source) => limiter.acquireSlot(source))).toEqual([1, 0, 0, 2])
  expect(limiter.getStatus()).toMatchObject({ active: 2, fileActive: 1, bySource: { batch: 0, watch: 1, link: 1 } })
  // Two slots are held already, so eight of these nine requests get ids 3 to 10 and the ninth gets
  // 0.
  const more = Array.from({ length: 9 }, () => limiter.acquireSlot('other'))
  expect([more.at(-2), more.at(-1), limiter.hasCapacity()]).toEqual([10, 0, false])
})

test.each([
  [0, 1],
  [undefined, 1],
  [2.7, 2],
  [50, 10],
])('a limit of %s allows %i files', (limit, fileMax) => {
  limiter.setSharedFileLimit(limit)
  expect(limiter.getStatus().fileMax).toBe(fileMax)
})

test('waiters are served in order, before newcomers, also by a raised limit; one that gave up takes nothing', async () => {
  const held = limiter.acquireSlot('batch')
  const controller = new AbortController()
  const gaveUp = limiter.waitForSlot('link', { signal: controller.signal })
  const [first, second] = [limiter.waitForSlot('link'), limiter.waitForSlot('watch')]
  controller.abort()
  await expect(gaveUp).rejects.toThrow('slot-wait-aborted')

  limiter.releaseSlot(held)
  // The second release finds no slot and must not wake anybody, or free a place twice.
  limiter.releaseSlot(held)
  // The first waiter took slot 2 during the release, before the batch request came. That it is 2
  // also shows that the aborted waiter used no id.
  expect([limiter.acquireSlot('batch'), await first]).toEqual([0, 2])
  limiter.setSharedFileLimit(2)
  expect(await second).toBe(3)
})

test('a page hears of slots that others free, and loses its own when it reloads', () => {
  const action = new TranscriptionLimiterAction(limiter)
  const window = openMemoryWindow(Windows.MainWindow)
  limiter.releaseSlot(limiter.acquireSlot('watch'))
  expect(receivedOn(window, IpcMainSendType.TranscriptionSlotAvailable)).toHaveLength(1)

  expect(action.acquireSlot('batch', window.sender)).toBe(2)
  window.sender.end('reloaded')
  // The reload freed slot 2. The new request gets 0 although there is room, because its sender is
  // gone.
  expect([action.getStatus().active, action.acquireSlot('batch', window.sender)]).toEqual([0, 0])
})

test('a page cannot give back the slot of a watched folder', () => {
  // The slot was taken from the limiter directly, so the action has no watch for it and leaves it
  // alone.
  new TranscriptionLimiterAction(limiter).releaseSlot(limiter.acquireSlot('watch'))
  expect(limiter.getStatus().active).toBe(1)
})
