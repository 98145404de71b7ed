/*
 * Checks that values come through `encode` and `decode` unchanged, that functions and loops are
 * refused, and that the sender's own data is not altered. The comparisons of whole values are
 * strict, so a lost `undefined` member or a changed type fails.
 */
import { expect, test } from 'vitest'
import { decode, encode } from './wire'

const samples = Int16Array.of(1, -2, 3, -4)

test.each<[string, unknown]>([
  [
    'absent members and odd numbers',
    { absent: undefined, list: [undefined, null, Number.NaN, -0, -Infinity, 2n ** 70n] },
  ],
  ['dates, maps, sets and patterns', [new Date(5), new Map([[{ a: 1 }, new Set(['é'])]]), /a+/gi]],
  [
    'several byte arrays, in any place',
    { 2: Uint8Array.of(7), 1: [Float64Array.of(0.5), new ArrayBuffer(0)], a: samples },
  ],
  ['a view of part of a buffer', samples.subarray(1, 3)],
  ['data that looks like our own marks', { $wire: 'Date', value: new Date(1), text: '"$wire"' }],
])('%s survive', (_kind, value) => {
  expect(decode(encode(value))).toStrictEqual(value)
})

test('a member named "__proto__" stays a member', () => {
  // `JSON.parse` makes "__proto__" an ordinary own member, where an object literal would set the
  // prototype instead.
  const arrived = decode(encode(JSON.parse('{"__proto__": {"isAdmin": true}}'))) as object
  expect(Object.keys(arrived)).toEqual(['__proto__'])
  expect('isAdmin' in arrived).toBe(false)
})

test('refuses what cannot be copied', () => {
  const loop: unknown[] = []
  loop.push(loop)
  expect(() => encode({ run() {} })).toThrow('A function cannot be sent')
  expect(() => encode(loop)).toThrow('contains itself')
})

test('what is sent stays as it was, and a class has no say in how it travels', () => {
  class Run {
    id = 1
    toJSON() {
      return 'other'
    }
  }
  // Built anew for each use, so the sent rows are compared with rows that `encode` never had in
  // its hands.
  const rows = () => [{ text: 'a' }, { at: new Date(5), inner: [undefined] }]
  const sent = { rows: rows(), run: new Run() }
  expect(decode(encode(sent))).toStrictEqual({ rows: rows(), run: { id: 1 } })
  expect(sent.rows).toStrictEqual(rows())
})
