import { expect, test, vi } from 'vitest'
import { Backlog } from './backlog'

test('warns before the limit, then drops the oldest audio and never a command', async () => {
  const send = vi.fn()
  const backlog = new Backlog({ maxSeconds: 2.5, warningSeconds: 1.75 }, send)
  const second = (mark: number) => new Float32Array(16_000).fill(mark)
  for (const work of [second(1), { cmd: 'flush' }, second(2), second(3), second(4)]) backlog.add(work)
  backlog.close()

  const left = []
  for (let work = await backlog.next(); work !== undefined; work = await backlog.next()) {
    left.push(work instanceof Float32Array ? `${work.length} of ${work[0]}` : work)
  }
  expect(left).toEqual([8000, 8000, { cmd: 'flush' }, 8000, '8000 of 2', '16000 of 3', '16000 of 4'])
  expect(send.mock.calls.flat()).toMatchObject([
    { backlog_sec: 2, dropped_audio: false },
    { backlog_sec: 3, dropped_audio: true },
  ])
})
