/*
 * Pins down the writers' exact output, reached through `CaptionFormatMapping` as callers would
 * reach them. One set of captions, built from segments, serves the text, JSON and Markdown tests;
 * the subtitle tests pass in their own awkward cues.
 */
import { expect, test } from 'vitest'
import { convertSegmentToCaption } from './caption'
import { CaptionFormatMapping } from './writers'

const { Text, Markdown, Sbv, Vtt, Ass, Srt } = CaptionFormatMapping
/**
 * Months count from 0, so 4 is May. The parts are local time, as is the header's date, so the
 * expected text holds in every time zone.
 */
const generatedAt = new Date(2024, 4, 1, 8, 5, 9)
/**
 * Segment times are tenfold milliseconds: 372,500 becomes 3,725,000 ms, or 01:02:05, and
 * 36,000,000 becomes 100 hours, which needs a third digit. The fourth translation has no segment
 * and must vanish.
 */
const captions = convertSegmentToCaption(
  [
    { start: 0, stop: 99.95, text: ' Héllo ', speaker: 'a' },
    { start: 372_500, stop: 36_000_000, text: '你好' },
    { start: Number.NaN, stop: Number.NaN, text: '  ' },
  ],
  [null, 'Hola ', '', 'beyond the last segment'],
)

test('plain text and JSON', () => {
  expect(Text(captions)).toBe('Héllo\n你好\nHola\n\n')
  expect(CaptionFormatMapping.JSON(captions.slice(1, 2))).toBe(
    '[\n    {\n        "start": 3725000,\n        "end": 360000000,\n        "text": "你好\\nHola "\n    }\n]',
  )
  expect([Text([]), CaptionFormatMapping.JSON([])]).toEqual(['', '[]'])
})

test('Markdown', () => {
  expect(Markdown(captions, { title: ' Talk ', fileName: ' talk.md ', generatedAt })).toBe(`# Talk

- Generated At: 2024-05-01 08:05:09
- File: talk.md

---

## 1. 00:00:00 - 00:00:00

Héllo

## 2. 01:02:05 - 100:00:00

你好${'  '}
Hola

## 3. -- - --`)
  expect(Markdown([], { title: ' ', fileName: ' ', generatedAt })).toBe(
    '# Transcription Export\n\n- Generated At: 2024-05-01 08:05:09\n\n---\n\n_No transcription content_',
  )
})

test.each([
  ['SBV', Sbv, '0:00:00.000,0:01:00.000\na --> <b> {c}\nd\n\n'],
  ['SRT', Srt, '1\n00:00:00,000 --> 00:01:00,000\na --> <b> {c}\nd\n\n'],
  ['WebVTT', Vtt, '00:00:00.000 --> 00:01:00.000\na --&gt; &lt;b&gt; {c}\nd\n\n'],
  ['ASS', Ass, '0:00:00.00,0:01:00.00,Default,,0,0,0,,a --> <b> \\{c\\}\\Nd\n'],
])('%s: rounding carries over, and no text breaks out of its cue', (_name, write, ending) => {
  // The start of -5 is clamped to 0, and 59,999.6 ms rounds up to a full minute. Only the tail is
  // compared, which leaves out file headers and cue numbers.
  expect(write([{ start: -5, end: 59_999.6, text: 'a --> <b> {c}\r\n\r\nd' }]).slice(-ending.length)).toBe(ending)
})

test('a backslash is shown in ASS and never read as a code', () => {
  // The invisible character parts the backslash from the n, so the pair no longer reads as a line
  // break.
  expect(Ass([{ start: 0, end: 1000, text: 'C:\\new' }])).toContain(',,C:\\\u2060new\n')
})
