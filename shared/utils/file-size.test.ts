/*
 * Checks how byte counts read where the unit changes, below zero, and past the largest unit there
 * is.
 */
import { expect, test } from 'vitest'
import { humanFileSize } from './file-size'

test.each<[Parameters<typeof humanFileSize>, string]>([
  [[1023], '1023 B'],
  [[1024 ** 2 - 1], '1.0 MiB'],
  [[-2048], '-2.0 KiB'],
  [[1000, true], '1.0 kB'],
  [[1536, false, 2], '1.50 KiB'],
  [[1024 ** 9], '1024.0 YiB'],
])('%o reads %s', (size, text) => {
  expect(humanFileSize(...size)).toBe(text)
})
