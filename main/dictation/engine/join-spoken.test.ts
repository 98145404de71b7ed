/*
 * Checks that a line starting with a small letter drops the full stop or dots before it, while a
 * question mark stays.
 */
import { expect, test } from 'vitest'
import { joinSpoken } from './join-spoken'

test.each([
  ['He knows every rock.', 'and every island.', 'He knows every rock and every island.'],
  ['Well...', 'maybe not.', 'Well maybe not.'],
  ['Is it late?', 'yes', 'Is it late? yes'],
  ['That is all.', 'Goodbye.', 'That is all. Goodbye.'],
  ['你好。', '再见。', '你好。再见。'],
  ['', 'hello', 'hello'],
])('"%s" and "%s" are one text', (text, next, joined) => {
  expect(joinSpoken(text, next)).toBe(joined)
})
