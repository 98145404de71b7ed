/*
 * Runs the tap's worklet and the PCM encoder as plain functions, with no audio device.
 * createProcessor stubs the globals that a worklet finds in its own scope, imports the script and
 * drives the processor it registers by hand. The tests then check where blocks are cut, what a
 * pause throws away, and how a block turns into 16-bit samples.
 */
import { expect, test, vi } from 'vitest'
import { RealtimePcmEncoder } from './pcm-encoder'

interface Processor {
  port: { postMessage: (message: { type: string; samples: ArrayBuffer }) => void; onmessage: (command: object) => void }
  process(inputs: Float32Array[][], outputs: Float32Array[][]): boolean
}

async function createProcessor(processorOptions?: object) {
  // Filled by the stubbed registerProcessor while the import below runs, so it must not be read
  // earlier.
  let Registered!: new (options: object) => Processor
  vi.stubGlobal(
    'AudioWorkletProcessor',
    class {
      port = { postMessage() {} }
    },
  )
  // The rate that counts when no processorOptions are given: 100 ms are then 4800 frames.
  vi.stubGlobal('sampleRate', 48_000)
  vi.stubGlobal('registerProcessor', (_name: string, processor: typeof Registered) => {
    Registered = processor
  })
  // Without this the second test would get the cached module, which doesn't register again, and
  // Registered would stay empty.
  vi.resetModules()
  await import('../../../public/audio/realtime-pcm-tap.worklet.js')
  const processor = new Registered({ processorOptions })
  const chunks: Float32Array[] = []
  processor.port.postMessage = ({ samples }) => void chunks.push(new Float32Array(samples))
  /** Feeds one value for so many frames, in the browser's portions of 128. */
  const feed = (frames: number, ...channels: number[]) => {
    // The last portion may be shorter: 4800 frames are 37 portions of 128 and one of 64.
    for (let left = frames; left > 0; left -= 128) {
      processor.process([channels.map((value) => new Float32Array(Math.min(128, left)).fill(value))], [[]])
    }
  }
  return { chunks, feed, command: (type: string) => processor.port.onmessage({ data: { type } }) }
}

test('the tap cuts 100 ms after 100 ms, mixed down to one channel', async () => {
  const { chunks, feed } = await createProcessor()
  feed(4800, 1, 0)
  feed(4800, 0.5, -0.5)
  feed(4799, 1)
  // Channels are averaged: (1 + 0) / 2 = 0.5. The last 4799 frames are one short of a block, so no
  // third chunk comes.
  expect(chunks.map((chunk) => [chunk.length, chunk[0], chunk.at(-1)])).toEqual([
    [4800, 0.5, 0.5],
    [4800, 0, 0],
  ])
})

test('nothing from before or during a pause is ever sent', async () => {
  const { chunks, feed, command } = await createProcessor({ sampleRate: 16_000 })
  feed(1000, 0.25)
  command('pause')
  feed(5000, 0.5)
  command('unknown')
  command('resume')
  // At 16 kHz a block is 1600 frames. Had any of the 1000 frames before the pause been kept, 0.25
  // would show up in the chunk.
  feed(1600, 1)
  expect(chunks.map((chunk) => [...new Set(chunk)])).toEqual([[1]])
})

test.each([
  ['48 kHz', 48_000, new Float32Array(4800).fill(0.5), 16_384],
  ['44.1 kHz, too loud', 44_100, new Float32Array(4410).fill(1.5), 32_767],
  ['16 kHz, loudest below zero', 16_000, new Float32Array(1600).fill(-1), -32_768],
  ['not a number', 48_000, new Float32Array(4800).fill(Number.NaN), 0],
  ['nothing at all', 48_000, new Float32Array(0), 0],
  ['a single sample', 48_000, new Float32Array([-0.25]), -8192],
])('%s becomes 1600 samples of 16 bits', (_case, sourceSampleRate, block, value) => {
  const samples = new Int16Array(new RealtimePcmEncoder({ sourceSampleRate }).encode(block))
  expect([samples.length, samples[0], samples.at(-1)]).toEqual([1600, value, value])
})

test('a block keeps its first and its last sample', () => {
  const rising = Float32Array.from({ length: 4800 }, (_, index) => index / 4799)
  const resampled = new RealtimePcmEncoder({ sourceSampleRate: 48_000 }).resample(rising)
  // The ends are pinned, so the step is 4799 / 1599 and not 3. With a step of 3 the last sample
  // would come from index 4797 and miss the 1.
  expect([resampled[0], resampled[800], resampled.at(-1)]).toEqual([0, expect.closeTo(800 / 1599, 5), 1])
})
