import { expect, test, vi } from 'vitest'
import { SAMPLE_RATE } from '../common/samples'
import type { DecodedSegment, DecodeListener, Decoder } from '../whisper/library/decoder'
import { hearWindow } from './window'

// A model passes over speech when it likes to. This one hears whole sentences, but only some of them at a time.

const SENTENCES = [
  { start: 0, end: 6, text: 'It rained.' },
  { start: 6, end: 14, text: 'Nobody came.' },
  { start: 14, end: 24, text: 'We went home.' },
]

function hear(passOver: (start: number, end: number) => { until?: number; drawnOut?: boolean }): string[] {
  const decoder = {
    language: 'en',
    decode(samples: Float32Array, _params: object, { onSegment }: DecodeListener) {
      const start = samples.byteOffset / samples.BYTES_PER_ELEMENT / SAMPLE_RATE
      const end = start + samples.length / SAMPLE_RATE
      const { until = end, drawnOut } = passOver(start, end)
      for (const one of SENTENCES.filter((sentence) => sentence.start >= start - 1 && sentence.end <= until + 1)) {
        const span = {
          start: (one.start - start) * SAMPLE_RATE,
          end: ((drawnOut ? end : one.end) - start) * SAMPLE_RATE,
        }
        const tokens = one.text
          .split(/(?= )/)
          .flatMap((text) => Array(4).fill({ ...span, id: 0, text, probability: 0.2 }))
        onSegment({ ...span, tokens } satisfies DecodedSegment)
      }
    },
  }
  const samples = new Float32Array(24 * SAMPLE_RATE).fill(0.1)
  for (const { end } of SENTENCES) samples.fill(0, (end - 0.2) * SAMPLE_RATE, (end + 0.2) * SAMPLE_RATE)
  const listener = { shouldContinue: () => true, onProgress() {} }
  const speech = [{ start: 0, end: samples.length }]
  return hearWindow(decoder as unknown as Decoder, samples, speech, {}, listener).map(
    ({ tokens }) => SENTENCES.find(({ text }) => text.startsWith(tokens[0]?.text ?? '-'))?.text ?? '',
  )
}

test.each([
  ['everything at once', () => ({})],
  ['the first sentence, then the rest', (start: number) => (start === 0 ? { until: 6 } : {})],
  ['a sentence each time', (start: number) => ({ until: start + 10 })],
  [
    'one sentence that seems to last as long as all',
    (start: number, end: number) => (end - start === 24 ? { until: 6, drawnOut: true } : {}),
  ],
])('no sentence is lost when the model hears %s', (_case, passOver) => {
  expect(hear(passOver)).toEqual(SENTENCES.map(({ text }) => text))
})

test('a pause among the sentences is not heard again: the model would invent one there', () => {
  const at = (start: number, end: number) => ({ start: start * SAMPLE_RATE, end: end * SAMPLE_RATE })
  const speech = [at(0, 3), at(8, 11)]
  const heard = speech.map((span, id) => ({ ...span, tokens: [{ ...span, id, text: ` ${id}`, probability: 1 }] }))
  const decode = vi.fn((_samples, _params, { onSegment }: DecodeListener) => heard.forEach(onSegment))
  const listener = { shouldContinue: () => true, onProgress() {} }
  hearWindow({ decode } as unknown as Decoder, new Float32Array(11 * SAMPLE_RATE), speech, {}, listener)
  expect(decode).toHaveBeenCalledTimes(1)
})

test.each([
  [0.9, 'fr'],
  [0.6, 'en'],
])('speech that is French with a probability of %f, after English, is heard as "%s"', (probability, expected) => {
  const decode = (_samples: Float32Array, { language = '' }, { onProgress, onSegment }: DecodeListener) => {
    onProgress(0)
    onSegment({ start: 0, end: 1, tokens: [{ start: 0, end: 1, id: 0, text: language, probability: 1 }] })
    onProgress(100)
  }
  const decoder = {
    decode,
    language: 'en',
    recognizeLanguage: () => ({ language: 'fr', probability }),
  } as unknown as Decoder
  const [samples, speech] = [new Float32Array(3 * SAMPLE_RATE), [{ start: 0, end: 3 * SAMPLE_RATE }]]
  const listener = { shouldContinue: () => true, onProgress() {} }
  const heard = hearWindow(decoder, samples, speech, { language: 'en' }, listener, true)
  expect(heard.map(({ tokens }) => tokens[0]?.text)).toEqual([expected])
})
