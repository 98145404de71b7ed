/*
 * Checks how `LiveDecoder` follows languages and repeats poor decodes, without a model or a
 * thread. A fake worker answers each job from its first sample and its parameters, so the expected
 * texts show which language and search the decoder asked for.
 */
import { EventEmitter } from 'node:events'
import { expect, test, vi } from 'vitest'
import { SAMPLE_RATE } from '../../common/samples'
import { LiveDecoder } from './live-decoder'

/** Writes the language that it was asked for, and which one is spoken: the samples are its number in this list. */
const SPOKEN = [
  { language: 'en', probability: 1 },
  { language: 'fr', probability: 0.9 },
  { language: 'fr', probability: 0.6 },
]

// Vitest hoists this above the imports, so `SPOKEN` may be read only once a message is posted.
vi.mock('node:worker_threads', () => ({
  Worker: class extends EventEmitter {
    postMessage({ samples, params }: { samples: Float32Array; params: { language: string; beam_size?: number } }) {
      const spoken = SPOKEN[samples[0] as number]
      // A number beyond the list stands for noise, which only a beam search gets through.
      const isStuck = !spoken && !params.beam_size
      const language = params.language === 'auto' ? spoken?.language : params.language
      queueMicrotask(() => this.emit('message', { text: isStuck ? 'la '.repeat(9) : language, language, spoken }))
    }
  },
}))

// With "auto", 2 is French at 0.6 and changes nothing, while 1 at 0.9 switches to French and
// decodes again.
test.each([
  ['auto', ['en', 'en', 'fr', 'en']],
  ['en', ['en', 'en', 'en', 'en']],
])('with the language "%s", text follows whoever clearly speaks another one', async (language, expected) => {
  const decoder = new LiveDecoder(0n, { language })
  const texts = []
  for (const spoken of [0, 2, 1, 0]) {
    texts.push(await decoder.decode(new Float32Array(3 * SAMPLE_RATE).fill(spoken), 'line'))
  }
  expect(texts).toEqual(expected)
})

test('a hasty search that repeats itself is no preview, and a line is searched again', async () => {
  const decoder = new LiveDecoder(0n, { language: 'en' })
  const noise = new Float32Array(3 * SAMPLE_RATE).fill(SPOKEN.length)
  expect([await decoder.decode(noise, 'preview'), await decoder.decode(noise, 'late line')]).toEqual(['', 'en'])
})

test('a line in two languages is heard in halves', async () => {
  const decoder = new LiveDecoder(0n, { language: 'auto' })
  await decoder.decode(new Float32Array(3 * SAMPLE_RATE), 'line')
  // The first 5 s are louder, so the quietest point between 2 s and 6 s lies in the last part,
  // which is clearly French.
  const line = new Float32Array(8 * SAMPLE_RATE).fill(2).fill(1, 5 * SAMPLE_RATE)
  expect(await decoder.decode(line, 'line')).toBe('en fr')
})
