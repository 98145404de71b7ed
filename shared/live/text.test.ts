/*
 * Feeds `trimLeadingCommitOverlap` a committed line and the next one, in English and Chinese, and
 * compares the remainder with what is expected.
 */
import { expect, test } from 'vitest'
import { trimLeadingCommitOverlap } from './text'

test.each([
  ['I think we should', 'should go home', 'go home'],
  ['Thank you.', 'thank you', ''],
  ['I am here', 'everything is fine', 'everything is fine'],
  ['我们去吃饭。', '饭后散步', '后散步'],
  ['我们一块儿去', '一块去吃饭', '吃饭'],
  ['我们一块去', '一块儿去吃饭', '吃饭'],
  ['', 'hello', 'hello'],
])('after "%s", heard on as "%s", comes "%s"', (last, current, added) => {
  expect(trimLeadingCommitOverlap(last, current)).toBe(added)
})
