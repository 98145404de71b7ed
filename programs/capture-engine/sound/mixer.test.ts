/*
 * Plays numbered or constant samples through sound queues into a mixer and checks the frames that
 * come out. Clock and timers are faked, so minutes of sound pass at once and a test decides when
 * the mixer gets its turn. Both channels hold the same value, so one value stands for a frame.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { Mixer } from './mixer'
import { SoundQueue } from './sound-queue'

const FORMAT = { rate: 8000, channels: 2 }
const CHUNK_MS = 20

beforeEach(() => vi.useFakeTimers({ toFake: ['performance', 'setInterval', 'clearInterval', 'setImmediate'] }))
afterEach(() => vi.useRealTimers())

/** Lets sources play for a while, each a constant value. Answers what the mix held at each time, one value a frame. */
function mix(seconds: number, sources: { value: number; speed?: number; isSilentAt?(ms: number): boolean }[]) {
  const frames: number[] = []
  const mixer = new Mixer(FORMAT, (samples) => {
    for (let at = 0; at < samples.length; at += FORMAT.channels) frames.push(samples[at]!)
  })
  const queues = sources.map(() => new SoundQueue(FORMAT))
  for (const queue of queues) mixer.add(queue)
  mixer.start()
  const sent = sources.map(() => 0)
  for (let ms = CHUNK_MS; ms <= seconds * 1000; ms += CHUNK_MS) {
    sources.forEach(({ value, speed = 1, isSilentAt }, index) => {
      // Counted from the start, so fractions are not lost. At speed 1.0005 a chunk is 160.08
      // frames: the first twelve have 160 each, the thirteenth 161.
      const due = Math.floor((ms / 1000) * FORMAT.rate * speed)
      const samples = new Int16Array((due - sent[index]!) * FORMAT.channels).fill(value)
      sent[index] = due
      // What falls into a silence is dropped, not sent later, as `sent` has moved on already.
      if (!isSilentAt?.(ms)) queues[index]!.push(Buffer.from(samples.buffer))
    })
    vi.advanceTimersByTime(CHUNK_MS)
  }
  // For the last tick, which mixes a moment after the timer.
  vi.advanceTimersByTime(1)
  mixer.pause()
  return frames
}

// Over 600 seconds the card gives 0.3 seconds, or 2400 frames, too much or too little.
test.each([1.0005, 0.9995])('a sound card that runs at %d of our speed leaves no gap', (speed) => {
  const frames = mix(600, [{ value: 1000, speed }])
  // The first 0.2 seconds are left out, as the mix may still be filling up.
  const settled = frames.slice(FORMAT.rate / 5)
  expect(settled.findIndex((value) => value !== 1000)).toBe(-1)
  // Nor does the mix fall behind the clock.
  expect(frames.length / FORMAT.rate).toBeGreaterThan(600 - 0.3)
})

test('sources add up, and one that falls silent holds up no other', () => {
  const frames = mix(4, [{ value: 20_000 }, { value: 20_000, isSilentAt: (ms) => ms > 1000 && ms <= 3000 }])
  const valueAt = (seconds: number) => frames[Math.round(seconds * FORMAT.rate)]
  // Together the two make 40,000, which is cut to the largest 16-bit value.
  expect([0.5, 2, 3.5].map(valueAt)).toEqual([32_767, 20_000, 32_767])
  expect(frames.slice(FORMAT.rate / 5).includes(0)).toBe(false)
  expect(frames.length / FORMAT.rate).toBeGreaterThan(3.8)
})

test.each([
  ['no time for a second', 1000, 0],
  ['nobody any time for long', 20_000, 600],
])(
  'what was said while the computer left %s, or just before a pause, is neither lost nor moved',
  (_case, stillMs, wakingMs) => {
    const frames: number[] = []
    const mixer = new Mixer(FORMAT, (samples) => frames.push(...samples.filter((_, index) => index % 2 === 0)))
    const queue = new SoundQueue(FORMAT)
    mixer.add(queue)
    let said = 0
    const say = () => {
      // Each chunk carries the next number, so a lost or misplaced one shows in the mix.
      const samples = new Int16Array((CHUNK_MS / 1000) * FORMAT.rate * FORMAT.channels).fill(++said)
      queue.push(Buffer.from(samples.buffer))
    }
    const sayForASecond = () => {
      for (let chunk = 0; chunk < 1000 / CHUNK_MS; chunk++) {
        say()
        vi.advanceTimersByTime(CHUNK_MS)
      }
    }
    mixer.start()
    sayForASecond()
    const now = performance.now.bind(performance)
    // The clock leaps ahead while no timer fires, as if the whole process had stood still.
    const clock = vi.spyOn(performance, 'now').mockImplementation(() => now() + stillMs)
    onTestFinished(() => clock.mockRestore())
    // The timer is served before the pipes are.
    vi.advanceTimersByTime(CHUNK_MS + wakingMs)
    // The sound comes ten times as fast as it was said.
    for (let late = (stillMs + wakingMs) / CHUNK_MS; late > 0; late -= 9) {
      // Ten chunks come per tick while one more falls due, so the backlog shrinks by nine: 50, 41,
      // 32, 23, 14, 5.
      for (let chunk = 0; chunk < Math.min(late, 10); chunk++) say()
      vi.advanceTimersByTime(CHUNK_MS)
    }
    sayForASecond()
    mixer.pause()
    const from = frames.indexOf(1)
    // From one frame to the next the number may stay or grow by one. A lost chunk would give 2, a
    // gap or a repeat something below zero.
    const jumps = frames.slice(from + 1).filter((value, index) => ![0, 1].includes(value - frames[from + index]!))
    expect([jumps, frames.at(-1)]).toEqual([[], said])

    // Nothing is kept of the pause itself, also when it comes to its end by a stop.
    const paused = frames.length
    sayForASecond()
    mixer.pause()
    expect([queue.holds(1), frames.length]).toEqual([false, paused])
    mixer.start()
    const resumed = frames.length
    sayForASecond()
    // A second is 50 chunks, so the first sound heard must be one of the last 50, said after the
    // mixer started again.
    expect(frames.slice(resumed).find((value) => value > 0)).toBeGreaterThan(said - 1000 / CHUNK_MS)
  },
)
