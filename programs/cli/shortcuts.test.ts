import type { XServer } from '@platform/linux/x11-server'
import { expect, test } from 'vitest'
import type { Keyboard } from './keyboard'
import { Shortcuts } from './shortcuts'

const CONTROL_RIGHT = 105

test('two taps belong together by the times at which they were made, not by those at which they are read', async () => {
  let onKey: Parameters<Keyboard['listen']>[0] = () => {}
  const keyboard = { listen: (listener: typeof onKey) => (onKey = listener), readMap: async () => [] }
  const told: string[] = []
  const shortcuts = new Shortcuts(keyboard as unknown as Keyboard, {} as XServer, (_id, _key, state) =>
    told.push(state),
  )
  const entry = { id: 'toggle', key: 'ControlRight', longPress: 0, doubleClick: 400, enabled: true, interception: true }
  await shortcuts.bind([entry])
  const tapAt = (at: number) => {
    onKey(CONTROL_RIGHT, true, at)
    onKey(CONTROL_RIGHT, false, at)
  }
  tapAt(1000)
  tapAt(2000)
  expect(told).toEqual([])
  tapAt(2400)
  expect(told).toEqual(['doubleClick'])
})
