import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Backlog } from './backlog'

beforeEach(() => void vi.useFakeTimers({ toFake: ['performance'] }))
afterEach(() => void vi.useRealTimers())

test('warns before the limit, then drops the oldest audio and never a command, but only when it falls behind further', async () => {
  const send = vi.fn()
  const backlog = new Backlog({ maxSeconds: 2.5, warningSeconds: 1.75 }, send)
  const second = (mark: number) => new Float32Array(16_000).fill(mark)
  for (const work of [second(1), { cmd: 'flush' }, second(2), second(3)]) backlog.add(work)
  backlog.keepWithinLimits()
  backlog.add(second(4))
  expect(backlog.samples).toBe(64_000)
  vi.advanceTimersByTime(1000)
  backlog.keepWithinLimits()
  backlog.close()

  const left = []
  for (let work = await backlog.next(); work !== undefined; work = await backlog.next()) {
    left.push(work instanceof Float32Array ? `${work.length} of ${work[0]}` : work)
  }
  expect(left).toEqual([16000, { cmd: 'flush' }, 8000, '8000 of 2', '16000 of 3', '16000 of 4'])
  expect(send.mock.calls.flat()).toMatchObject([
    { backlog_sec: 3, dropped_audio: false },
    { backlog_sec: 4, dropped_audio: true },
  ])
})

test('what was held back and comes at once is caught up with', () => {
  const send = vi.fn()
  const backlog = new Backlog({ maxSeconds: 2.5, warningSeconds: 0 }, send)
  for (const seconds of [3, 40]) {
    backlog.add(new Float32Array(seconds * 16_000))
    backlog.keepWithinLimits()
    vi.advanceTimersByTime(300)
  }
  expect([backlog.samples, send.mock.calls]).toEqual([43 * 16_000, []])
})

test('a full backlog takes no more sound until some of it is heard', async () => {
  const backlog = new Backlog({ maxSeconds: 0, warningSeconds: 0 }, vi.fn())
  const half = new Float32Array(301 * 16_000)
  backlog.add(half)
  await backlog.hasRoom()
  backlog.add(half)
  const room = vi.fn()
  const waiting = backlog.hasRoom().then(room)
  await Promise.resolve()
  expect(room).not.toHaveBeenCalled()
  await backlog.next()
  await waiting
})
