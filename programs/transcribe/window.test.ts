/*
 * Runs hearWindow against fake decoders to check that it hears again what a model passes over,
 * leaves pauses alone and settles on the right language. Most fakes get a subarray of one window
 * and work out from its byte offset which seconds they were given, so their answer can change from
 * one attempt to the next. The cases are written in seconds, while hearWindow counts in samples.
 */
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

/**
 * `passOver` gets the bounds of a stretch in seconds and tells how far the model listens (`until`)
 * and whether its sentences seem to last to the end (`drawnOut`). No main language is passed on,
 * so hearWindow does not ask this decoder to recognise one.
 */
function hear(passOver: (start: number, end: number) => { until?: number; drawnOut?: boolean }): string[] {
  const decoder = {
    language: 'en',
    decode(samples: Float32Array, _params: object, { onSegment }: DecodeListener) {
      const start = samples.byteOffset / samples.BYTES_PER_ELEMENT / SAMPLE_RATE
      const end = start + samples.length / SAMPLE_RATE
      const { until = end, drawnOut } = passOver(start, end)
      // A second of leeway on both sides, since a cut in the silence around 14 s may fall a little
      // before or after it.
      for (const one of SENTENCES.filter((sentence) => sentence.start >= start - 1 && sentence.end <= until + 1)) {
        const span = {
          start: (one.start - start) * SAMPLE_RATE,
          end: ((drawnOut ? end : one.end) - start) * SAMPLE_RATE,
        }
        // Four tokens a word make 8 for "It rained.", which account for 8 × 0.5 = 4 s of its 6 s.
        // The 2 s left are under the 4 s that count as passed over. Drawn out to 24 s, the same
        // tokens leave 20 s, and the window is heard again.
        const tokens = one.text
          .split(/(?= )/)
          .flatMap((text) => Array(4).fill({ ...span, id: 0, text, probability: 0.2 }))
        onSegment({ ...span, tokens, language: 'en' } satisfies DecodedSegment)
      }
    },
  }
  const samples = new Float32Array(24 * SAMPLE_RATE).fill(0.1)
  // inHalves looks for a quiet point in the middle third. For the whole window that is 8 to 16 s,
  // where the silence lies at 13.8 to 14.2 s.
  for (const { end } of SENTENCES) samples.fill(0, (end - 0.2) * SAMPLE_RATE, (end + 0.2) * SAMPLE_RATE)
  const listener = { shouldContinue: () => true, onProgress() {} }
  const speech = [{ start: 0, end: samples.length }]
  return hearWindow(decoder as unknown as Decoder, samples, speech, {}, listener).map(
    ({ tokens }) => SENTENCES.find(({ text }) => text.startsWith(tokens[0]?.text ?? '-'))?.text ?? '',
  )
}

// With a sentence each time, the model listens from 0 to 10 s and gets the first, from 6 to 16 s
// and gets the second, then from 14 s and gets the last.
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

// None of the 5 s between the spans is speech, so they do not count as missed. Each segment leaves
// 3 - 0.5 = 2.5 s unaccounted for, under the limit of 4 s.
test('a pause among the sentences is not heard again: the model would invent one there', () => {
  const at = (start: number, end: number) => ({ start: start * SAMPLE_RATE, end: end * SAMPLE_RATE })
  const speech = [at(0, 3), at(8, 11)]
  // The texts hold different digits, for withNews drops a segment without letters or digits, and
  // one that repeats the text before it.
  const heard = speech.map((span, id) => ({
    ...span,
    tokens: [{ ...span, id, text: ` ${id}`, probability: 1 }],
    language: 'en',
  }))
  const decode = vi.fn((_samples, _params, { onSegment }: DecodeListener) => heard.forEach(onSegment))
  const listener = { shouldContinue: () => true, onProgress() {} }
  hearWindow({ decode } as unknown as Decoder, new Float32Array(11 * SAMPLE_RATE), speech, {}, listener)
  expect(decode).toHaveBeenCalledTimes(1)
})

// English is asked for, while the recording so far was in French. What seems a little French has
// 0.6 / 0.8 = 0.75 between those two, short of 0.8. After the quotation it is 0.53 / 0.54 = 0.98,
// and French is taken up again. Only 5 s of speech need 0.9, which 0.82 misses.
test.each([
  ['French after English', () => ({ fr: 0.9, en: 0.1 }), ['fr 0-24']],
  ['what only seems a little French', () => ({ fr: 0.6, it: 0.2, en: 0.2 }), ['en 0-24']],
  ['English in a large hall', () => ({ en: 0.78, cy: 0.13, fr: 0.09 }), ['en 0-24']],
  ['a sentence of English in a large hall', () => ({ vi: 0.82, en: 0.1, fr: 0.08 }), ['en 0-24'], 5],
  ['French in a large hall, after a quotation', () => ({ fr: 0.53, br: 0.28, oc: 0.18, en: 0.01 }), ['fr 0-24']],
  [
    'English, then French',
    (start: number, end: number) =>
      end - start === 24 ? { fr: 0.6, en: 0.4 } : { en: 0.1, fr: 0.1, [start > 0 ? 'fr' : 'en']: 0.9 },
    ['en 0-12', 'fr 12-24'],
  ],
])('%s is heard in its own language', (_case, odds: (start: number, end: number) => object, expected, spoken = 24) => {
  // recognizeLanguages judges the sound decoded last, so decode leaves its bounds here.
  let [start, end] = [0, 0]
  const decoder = {
    language: '',
    decode(samples: Float32Array, { language = '' }, { onProgress, onSegment }: DecodeListener) {
      start = samples.byteOffset / samples.BYTES_PER_ELEMENT / SAMPLE_RATE
      end = start + samples.length / SAMPLE_RATE
      this.language = language
      // 99 tokens account for 49.5 s, more than the window, so nothing seems passed over.
      const tokens = Array(99).fill({ start: 0, end: 1, id: 0, text: language, probability: 1 })
      // hearWindow takes no decision at 0 percent. The segment has to arrive before the 100,
      // because its end tells whether the model broke off early.
      onProgress(0)
      onSegment({ start: 0, end: samples.length, tokens, language })
      onProgress(100)
    },
    recognizeLanguages(among?: string[]) {
      const asked = Object.entries(odds(start, end)).filter(([language]) => !among || among.includes(language))
      const sum = asked.reduce((total, [, probability]) => total + probability, 0)
      return asked
        .map(([language, probability]) => ({ language, probability: probability / sum }))
        .sort((one, other) => other.probability - one.probability)
    },
  }
  const samples = new Float32Array(24 * SAMPLE_RATE).fill(0.1)
  samples.fill(0, 11.8 * SAMPLE_RATE, 12.2 * SAMPLE_RATE)
  const speech = [{ start: 0, end: spoken * SAMPLE_RATE }]
  const listener = { shouldContinue: () => true, onProgress() {} }
  const heard = hearWindow(decoder as unknown as Decoder, samples, speech, { language: 'en' }, listener, 'fr')
  // The cut may fall anywhere in the silence from 11.8 to 12.2 s; rounding makes it 12.
  const seconds = (at: number) => Math.round(at / SAMPLE_RATE)
  expect(heard.map((one) => `${one.language} ${seconds(one.start)}-${seconds(one.end)}`)).toEqual(expected)
})

// The English attempt ends at 12 s, at 50 percent, with French at 0.98. As 12 s of speech lie on
// either side, both are decoded separately. The whole window in French would come back as one
// French segment, without the English.
test('what was said before the speaker changed the language is kept, though the new one alone is recognised', () => {
  const at = (start: number, end: number) => ({ start: start * SAMPLE_RATE, end: end * SAMPLE_RATE })
  const decoder = {
    language: '',
    isFrench: false,
    // It breaks off where somebody goes on in French, and passes over English in French.
    decode(samples: Float32Array, { language = '' }, { onProgress, onSegment }: DecodeListener) {
      const start = samples.byteOffset / samples.BYTES_PER_ELEMENT / SAMPLE_RATE
      const end = start + samples.length / SAMPLE_RATE
      this.language = language
      this.isFrench = end > 12
      const heard = language === 'en' ? at(0, Math.min(end, 12) - start) : at(0, end - start)
      const tokens = Array(99).fill({ ...heard, id: 0, text: language, probability: 1 })
      onSegment({ ...heard, tokens, language })
      onProgress((100 * heard.end) / samples.length)
    },
    recognizeLanguages() {
      const both = [
        { language: 'en', probability: 0.02 },
        { language: 'fr', probability: 0.98 },
      ]
      // A second guess goes along even when English is certain, for hearWindow makes nothing of a
      // single one.
      return this.isFrench ? both.reverse() : [{ language: 'en', probability: 1 }, both[1]]
    },
  }
  const samples = new Float32Array(24 * SAMPLE_RATE)
  const listener = { shouldContinue: () => true, onProgress() {} }
  const heard = hearWindow(decoder as unknown as Decoder, samples, [at(0, 24)], { language: 'en' }, listener, 'en')
  expect(heard.map(({ start, end, language }) => ({ start, end, language }))).toEqual([
    { ...at(0, 12), language: 'en' },
    { ...at(12, 24), language: 'fr' },
  ])
})
