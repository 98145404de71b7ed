/*
 * Checks which states `Shortcuts` reports for given key events. A fake keyboard hands over the
 * listener that the constructor registers, so the tests play the user by calling it. The X server
 * can be an empty object because a lone modifier and Escape are bound without a grab.
 */
import type { XServer } from '@platform/linux/x11-server'
import type { ShortcutFileEntry } from '@shared/dictation/helper-protocol'
import { expect, test } from 'vitest'
import { ESCAPE } from './key-names'
import type { Keyboard } from './keyboard'
import { Shortcuts } from './shortcuts'

const CONTROL_RIGHT = 105
const TOGGLE = { id: 'toggle', key: 'ControlRight', longPress: 0, doubleClick: 0, enabled: true, interception: true }

async function bind(...entries: ShortcutFileEntry[]) {
  let onKey: Parameters<Keyboard['listen']>[0] = () => {}
  const keyboard = { listen: (listener: typeof onKey) => (onKey = listener), readMap: async () => [] }
  const told: string[] = []
  const shortcuts = new Shortcuts(keyboard as unknown as Keyboard, {} as XServer, (_id, _key, state) =>
    told.push(state),
  )
  await shortcuts.bind(entries)
  return { onKey, told }
}

test('two taps belong together by the times at which they were made, not by those at which they are read', async () => {
  const { onKey, told } = await bind({ ...TOGGLE, doubleClick: 400 })
  const tapAt = (at: number) => {
    onKey(CONTROL_RIGHT, true, at)
    onKey(CONTROL_RIGHT, false, at)
  }
  tapAt(1000)
  // 1000 after the first tap, beyond the 400 allowed, so no pair. The next tap, exactly 400 later,
  // still makes one, though all the calls run back to back.
  tapAt(2000)
  expect(told).toEqual([])
  tapAt(2400)
  expect(told).toEqual(['doubleClick'])
})

test('Escape also calls off what a held key dictates, and only that', async () => {
  const { onKey, told } = await bind({ ...TOGGLE, longPress: 1 }, { ...TOGGLE, id: 'cancel', key: 'Escape' })
  onKey(CONTROL_RIGHT, true, 0)
  onKey(ESCAPE, true, 0)
  onKey(ESCAPE, false, 0)
  onKey(CONTROL_RIGHT, false, 0)
  onKey(CONTROL_RIGHT, true, 0)
  // Polled because the long press is reported after the calls return. The first Escape, made
  // before any long press, left no `press` here.
  await expect.poll(() => told).toEqual(['down', 'up', 'down', 'longPress'])
  onKey(ESCAPE, true, 0)
  expect(told.at(-1)).toBe('press')
})
