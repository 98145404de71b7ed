/*
 * Pins down how segments become a text, an excerpt, a count of words and a length, at the borders
 * where each rule changes.
 */
import { expect, test } from 'vitest'
import {
  buildTranscriptExcerpt,
  buildTranscriptText,
  countTranscriptWords,
  getTranscriptDurationFromSegments,
} from './transcript-text'

test.each([
  ['你好世界', 4],
  ['你好 世界', 2],
  ['two  words', 2],
  ['你好 two words', 3],
  ['one', 1],
  ['  ', 0],
])('"%s" has %i words', (text, words) => expect(countTranscriptWords(text)).toBe(words))

test('a transcript is its lines, its excerpt their beginning, and it lasts until the last one', () => {
  const segments = [
    { text: ' one ', start: 0, stop: 300 },
    { text: ' ', start: 300, stop: 400 },
    { text: 'two', start: 400, stop: 650 },
  ]
  expect(buildTranscriptText(segments)).toBe('one\ntwo')
  // Stops are hundredths of a second: 650 is 6.5 seconds, rounded to 7. Without segments the
  // length is 0.
  expect([getTranscriptDurationFromSegments(segments), getTranscriptDurationFromSegments([])]).toEqual([7, 0])
  expect(buildTranscriptExcerpt('a'.repeat(200))).toHaveLength(200)
  expect(buildTranscriptExcerpt('a'.repeat(201))).toBe(`${'a'.repeat(200)}...`)
})
