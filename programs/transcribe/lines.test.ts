import { expect, test } from 'vitest'
import { breakLines } from './lines'

test.each([
  [8, '今天|天|气|很|好|，|我们|一起|去|公|园|吧|。', ['0-6今天天气很好，', '6-11我们一起去公园', '11-13吧。']],
  [12, ' We| re| con|sider| it', ['0-2 We re', '2-5 consider it']],
])('lines of at most %i characters part no word', (maxLength, text, expected) => {
  const tokens = text.split('|').map((part, at) => ({ id: 0, probability: 1, text: part, start: at, end: at + 1 }))
  const lines = breakLines({ start: 0, end: tokens.length, tokens, language: 'zh' }, { maxLength, keepsWords: true })
  const written = lines.map((line) => `${line.start}-${line.end}`.concat(...line.tokens.map((token) => token.text)))
  expect(written).toEqual(expected)
})
