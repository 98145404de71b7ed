/*
 * Checks where `breakLines` parts a segment and which times the lines get.
 */
import { expect, test } from 'vitest'
import { breakLines } from './lines'

// In the first case the first line has 7 characters, and the next word of 2 would make 9, above
// the limit of 8.
test.each([
  [8, '今天|天|气|很|好|，|我们|一起|去|公|园|吧|。', ['0-6今天天气很好，', '6-11我们一起去公园', '11-13吧。']],
  [12, ' We| re| con|sider| it', ['0-2 We re', '2-5 consider it']],
])('lines of at most %i characters part no word', (maxLength, text, expected) => {
  const tokens = text.split('|').map((part, at) => ({ id: 0, probability: 1, text: part, start: at, end: at + 1 }))
  const lines = breakLines({ start: 0, end: tokens.length, tokens, language: 'zh' }, { maxLength, keepsWords: true })
  const written = lines.map((line) => `${line.start}-${line.end}`.concat(...line.tokens.map((token) => token.text)))
  expect(written).toEqual(expected)
})

test('a line whose words were all given one time gets its share of the segment', () => {
  // The token times would give the bounds 0, 0, 9 and 21, which don't rise throughout. The lines
  // then share the 21 samples by their 6, 7 and 8 characters.
  const tokens = ['He was', ' not an', ' ill man'].map((text, at) => ({
    id: 0,
    probability: 1,
    text,
    start: at > 1 ? 9 : 0,
    end: 9,
  }))
  const lines = breakLines({ start: 0, end: 21, tokens, language: 'en' }, { maxLength: 7, keepsWords: true })
  expect(lines.map(({ start, end }) => [start, end])).toEqual([
    [0, 6],
    [6, 13],
    [13, 21],
  ])
})
