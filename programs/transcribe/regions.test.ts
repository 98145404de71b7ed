/*
 * Checks three steps on the way from voice scores to placed text. A tracker turns scores, one per
 * frame, into stretches of speech; a joiner pads and merges stretches into regions; a timeline
 * moves decoded tokens back to their times in the file. Each step gets hand-made input, and its
 * spans are compared as short strings of edges.
 */
import { describe, expect, test } from 'vitest'
import type { Span } from '../common/samples'
import { FRAME_SAMPLES } from '../whisper/voice/detectors'
import { SpeechTracker } from '../whisper/voice/speech-tracker'
import { RegionJoiner } from './speech-regions'
import { Timeline } from './timeline'

const SECOND = 16_000

/** Spans are written "1-5 7-9", in the given unit. */
const spans = (unit: number, text: string) =>
  [...text.matchAll(/(\d+)-(\d+)/g)].map(([, start, end]) => ({ start: Number(start) * unit, end: Number(end) * unit }))
/**
 * Dividing by the unit keeps fractions, so a cut in the middle of a frame shows as 4.5.
 */
const edgesOf = (unit: number, found: Span[]) =>
  found.map(({ start, end }) => `${start / unit}-${end / unit}`).join(' ')

const frames = (count: number) => count * FRAME_SAMPLES
/**
 * Two quiet frames end speech: in "099090099" the lone 0 at frame 3 is bridged, while those at 5
 * and 6 end the first stretch at 5.
 */
const rules = { threshold: 5, releaseThreshold: 3, minSilence: frames(2), minSpeech: frames(2), maxSpeech: frames(8) }

test.each([
  ['a long pause ends speech, a short one does not', '099090099', '1-5 7-9'],
  ['a middling score goes on with speech, but begins none', '44994400', '2-6'],
  ['a click is no speech', '00900', ''],
  ['long speech is cut at its last breath', '99990999990', '0-4.5 4.5-10'],
  ['or at the limit, and its short rest is kept', '99999999900', '0-8 8-9'],
])('%s', (_rule, scores, expected) => {
  const tracker = new SpeechTracker(rules)
  // Frames go in one at a time, so the tracker has to carry its state from call to call.
  const found = [...scores].flatMap((score) => tracker.push([Number(score)]))
  expect(edgesOf(FRAME_SAMPLES, [...found, ...tracker.finish()])).toEqual(expected)
})

// Padding by 2 gives 0-12, 18-32 and 34-50, clipped to the range. A gap of 9 would join all three,
// but 0-50 is longer than 35, so the last stays apart.
test.each([
  ['padded within the range', 0, 100, '0-12 18-32 34-50'],
  ['merged across a gap', 2, 100, '0-12 18-50'],
  ['but not beyond the longest speech', 9, 35, '0-32 34-50'],
])('regions are %s', (_rule, mergeGap, maxSpeech, expected) => {
  const joiner = new RegionJoiner({ start: 0, end: 50 }, { padding: 2, mergeGap, rules: { ...rules, maxSpeech } })
  expect(edgesOf(1, [...joiner.push(spans(1, '1-10 20-30 36-49')), ...joiner.finish()])).toEqual(expected)
})

describe('a segment heard in joined regions', () => {
  /** Each token takes one second. */
  function place(regions: string, maxSeconds: number, from: number, texts: string[]) {
    const at = (index: number) => (from + index) * SECOND
    const tokens = texts.map((text, index) => ({ id: 0, probability: 1, text, start: at(index), end: at(index + 1) }))
    const speech = spans(SECOND, regions)
    return new Timeline({ spans: speech, speech }, maxSeconds * SECOND)
      .place({ start: at(0), end: at(texts.length), tokens, language: 'en' })
      .map((part) => edgesOf(SECOND, [part]) + part.tokens.map(({ text }) => text).join(''))
  }
  const WORDS = [' a', ' b', ' c', ' d']

  // A pause of one second is still bridged, one of seven is not. From 1.75, the first token starts
  // only 0.25 s before the second region, so both go there and the first region gets none.
  test.each([
    ['stays whole across a breath', '10-12 13-15', 9, 0, WORDS, ['10-15 a b c d']],
    ['falls apart at a long pause', '10-12 60-62', 9, 0, WORDS, ['10-12 a b', '60-62 c d']],
    ['or when it is too long', '10-12 12-14', 3, 0, WORDS, ['10-12 a b', '12-14 c d']],
    ['never within a word', '0-2 9-11', 9, 0, [' a', ' b', 'c', 'd'], ['0-2 a', '9-11 bcd']],
    ['begins after the pause that it barely reaches into', '0-2 9-12', 9, 1.75, [' a', ' b'], ['9-10.75 a b']],
    [
      'begins with the speech that it nearly begins with, and leaves room for a next one',
      '2-5',
      9,
      0.5,
      [' a', ' b'],
      ['2-4.5 a b'],
    ],
    ['ends with the audio', '10-13', 9, 0, WORDS, ['10-13 a b c d']],
  ])('%s', (_rule, regions, maxSeconds, from, texts, expected) => {
    expect(place(regions, maxSeconds, from, texts)).toEqual(expected)
  })
})
