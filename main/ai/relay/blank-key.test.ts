/*
 * Feeds keyBlanker a text in pieces of every size, from one character to the whole.
 */
import { expect, test } from 'vitest'
import { keyBlanker } from './blank-key'

test('a key is blanked however the pieces are cut, and nothing else is lost', () => {
  const text = 'sk-1 is not sk-12, and sk-12sk-12 ends in sk-1'
  for (let size = 1; size <= text.length; size++) {
    // A blanker keeps a rest between calls, so each size needs a new one. The last call releases
    // the held "sk-1".
    const blank = keyBlanker('sk-12')
    const pieces = text.match(new RegExp(`.{1,${size}}`, 'g')) ?? []
    const parts = [...pieces.map((piece) => blank(Buffer.from(piece))), blank()]
    expect(Buffer.concat(parts).toString()).toBe('sk-1 is not ***, and ****** ends in sk-1')
  }
})

// The blank contains this key, so the search must go on behind it: two keys become six asterisks.
test('a key of asterisks ends too', () => {
  expect(keyBlanker('**')(Buffer.from('a****b')).toString()).toBe('a******b')
})
