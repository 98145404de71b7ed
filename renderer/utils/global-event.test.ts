/*
 * Checks that an emit runs listeners in order and stops at a failure, and that removal works by
 * function. Each test makes its own bus, so no listener leaks into the next.
 */
import { setImmediate } from 'node:timers/promises'
import { expect, test, vi } from 'vitest'
import { GlobalEvent } from './global-event'

test('listeners run one after the other, and a failure ends the emit', async () => {
  const bus = new GlobalEvent<{ go: [word: string] }>()
  const order: string[] = []
  // Finishes in a later turn of the event loop; were it not awaited, "quick" would come first.
  bus.addListener('go', (word) => setImmediate().then(() => order.push(`slow ${word}`)))
  bus.addListener('go', () => order.push('quick'))
  bus.addListener('go', () => Promise.reject(new Error('broken')))
  bus.addListener('go', () => order.push('never'))
  await expect(bus.emit('go', 'one')).rejects.toThrow('broken')
  expect(order).toEqual(['slow one', 'quick'])
})

test('one removal ends every registration of a function', async () => {
  const bus = new GlobalEvent<{ a: []; b: [] }>()
  const listener = vi.fn()
  bus.addListener('a', listener)
  const remove = bus.addListeners({ a: listener, b: listener })
  await bus.emit('a')
  remove()
  await Promise.all([bus.emit('a'), bus.emit('b')])
  // The two calls come from the first emit, since the function was registered twice for "a".
  // Removal then clears both, including the one added separately.
  expect(listener).toHaveBeenCalledTimes(2)
})
