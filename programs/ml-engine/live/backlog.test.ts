/*
 * Checks when a Backlog drops sound, warns and holds back its sender. Time is a fake performance
 * clock that moves only when a test advances it, so a decode lasts exactly as long as the test
 * says. A second of sound is 16000 samples.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Backlog } from './backlog'

beforeEach(() => void vi.useFakeTimers({ toFake: ['performance'] }))
afterEach(() => void vi.useRealTimers())

const second = (mark = 0) => new Float32Array(16_000).fill(mark)

test('warns before the limit, then drops the oldest audio and never a command, but only from a model that is too slow', async () => {
  const send = vi.fn()
  const backlog = new Backlog({ maxSeconds: 2.5, warningSeconds: 1.75 }, send)
  for (const work of [second(1), { cmd: 'flush' }, second(2), second(3)]) backlog.add(work)
  backlog.keepWithinLimits()
  // Twenty decodes of one second, each with a second arriving and none heard, put the model 20
  // seconds behind, which is when sound is dropped.
  for (let mark = 4; mark <= 23; mark++) {
    expect(backlog.samples).toBe((mark - 1) * 16_000)
    backlog.add(second(mark))
    vi.advanceTimersByTime(1000)
    backlog.keepWithinLimits()
  }
  backlog.close()

  const left = []
  for (let work = await backlog.next(); work !== undefined; work = await backlog.next()) {
    left.push(work instanceof Float32Array ? `${work.length} of ${work[0]}` : work)
  }
  // Of 23 seconds 2.5 stay: 20 whole pieces and half of the 21st become numbers, and the whole
  // ones are filtered out here.
  expect(left.filter((work) => work !== 16_000)).toEqual([
    { cmd: 'flush' },
    8000,
    '8000 of 21',
    '16000 of 22',
    '16000 of 23',
  ])
  expect(send.mock.calls.flat().at(0)).toMatchObject({ backlog_sec: 3, dropped_audio: false })
  expect(send.mock.calls.flat().at(-1)).toMatchObject({ backlog_sec: 23, dropped_audio: true })
})

// No case gets 20 seconds behind: the 25 seconds count as 10, the burst as less than none, and
// each long sentence loses 8, which the short one after it wins back.
test.each([
  ['the computer stood still', [{ seconds: 25, hears: 3 }]],
  ['it came all at once, or faster than anybody speaks', Array(60).fill({ seconds: 0.1, brings: 2, hears: 1 })],
  [
    'long sentences and short ones take turns',
    Array(60)
      .fill([
        { seconds: 9, hears: 1 },
        { seconds: 2, hears: 10 },
      ])
      .flat(),
  ],
])('a model that keeps pace hears everything: %s', async (_case, decodes) => {
  const send = vi.fn()
  const backlog = new Backlog({ maxSeconds: 2.5, warningSeconds: 0 }, send)
  for (let count = 0; count < 10; count++) backlog.add(second())
  backlog.keepWithinLimits()
  for (const { seconds, brings = seconds, hears } of decodes) {
    for (let count = 0; count < brings; count++) backlog.add(second())
    vi.advanceTimersByTime(1000 * seconds)
    for (let count = 0; count < hears; count++) await backlog.next()
    backlog.keepWithinLimits()
  }
  expect(send).not.toHaveBeenCalled()
})

test('a full backlog takes no more sound until some of it is heard', async () => {
  const backlog = new Backlog({ maxSeconds: 0, warningSeconds: 0 }, vi.fn())
  const half = new Float32Array(301 * 16_000)
  backlog.add(half)
  await backlog.hasRoom()
  backlog.add(half)
  const room = vi.fn()
  const waiting = backlog.hasRoom().then(room)
  // One turn is enough for a hasRoom that doesn't wait to call room.
  await Promise.resolve()
  expect(room).not.toHaveBeenCalled()
  await backlog.next()
  await waiting
})
