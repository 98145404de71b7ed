import { expect, test, vi } from 'vitest'
import { findRepeat } from './stretches'

vi.mock('@platform', () => import('@platform/testing'))

/** One packet a second. */
const sound = (text: string, from = 0) => Array.from(text, (sum, index) => ({ time: from + index, sum }))

test.each([
  ['abcdefghijklmnopqrst', 'hijklmnopqrstuvwxyz', { time: 107, goesOn: true }],
  // Its last packets may be damaged.
  ['abcdefghijklmnopqrXX', 'hijklmnopqrstuvwxyz', { time: 107, goesOn: true }],
  ['abcdefghijklmnopqXXX', 'hijklmnopqrstuvwxyz', undefined],
  ['abcdefghijklmnopqrst', 'cdefghijklmnop', { time: 102, goesOn: false }],
  ['abcdefghijklmnopqrst', 'ABCDEFGHIJKLMNOP', undefined],
  // Silence is alike everywhere, but what follows it is not.
  ['abcde---------------', '------------fghijkl', { time: 106, goesOn: true }],
])('after %s, %s repeats from %j', (earlier, later, repeat) => {
  expect(findRepeat(sound(earlier, 100), sound(later))).toEqual(repeat)
})
