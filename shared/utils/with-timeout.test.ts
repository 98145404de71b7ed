/*
 * Covers the three ways the race can end; the limit of a minute only matters if the work fails to
 * settle.
 */
import { expect, test } from 'vitest'
import { withTimeout } from './with-timeout'

test('whichever comes first decides: the result, the failure or the limit', async () => {
  expect(await withTimeout(Promise.resolve(7), 60_000)).toEqual({ timedOut: false, result: 7 })
  await expect(withTimeout(Promise.reject(new Error('No')), 60_000)).rejects.toThrow('No')
  expect(await withTimeout(new Promise(() => {}), 1)).toEqual({ timedOut: true })
})
