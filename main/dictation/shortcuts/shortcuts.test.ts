/*
 * Checks the rebinding of shortcuts through the file it writes and the number of calls to the
 * helper, and the written form of a shortcut on several platforms. The first test uses the shared
 * instance, so its steps build on each other and must keep their order.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { CliAction } from '@main/dictation/cli/cli.action'
import { ShortcutActionId, ShortcutCategory, type ShortcutConfig, TriggerType } from '@shared/dictation/keys'
import { expect, test, vi } from 'vitest'
import { ShortcutAction, standardShortcutToString } from './shortcut.action'

vi.mock('@platform', () => import('@platform/testing'))

const toggle: ShortcutConfig = {
  id: ShortcutActionId.DICTATION_TOGGLE,
  name: '',
  description: '',
  triggerType: TriggerType.FN_KEY,
  keys: [],
  enabled: true,
  category: ShortcutCategory.DICTATION,
  priority: 1,
}
const readFile = (): object[] => JSON.parse(readFileSync(join(CONFIG.dirs.appDir, 'shortcut.json'), 'utf8')) as object[]

test('Escape is bound while the dictation key is, and a refused list is tried again', async () => {
  // Refuses the first list and accepts those after it.
  const bind = vi.spyOn(CliAction.shared, 'startShortcutMonitor').mockResolvedValueOnce(false).mockResolvedValue(true)
  const { shared } = ShortcutAction
  // An empty list on a fresh instance succeeds without a call.
  expect([await shared.rebindAllShortcuts([]), bind.mock.calls.length]).toEqual([true, 0])

  expect(await shared.rebindAllShortcuts([toggle])).toBe(false)
  // Two equal lists at once: the first retries the refused one, the second waits and is skipped,
  // which makes two calls in all.
  expect(await Promise.all([1, 2].map(() => shared.rebindAllShortcuts([toggle])))).toEqual([true, true])
  expect(bind).toHaveBeenCalledTimes(2)
  const unused = { longPress: 0, doubleClick: 0, enabled: true }
  expect(readFile()).toEqual([
    { id: 'dictation.toggle', key: 'ControlRight', ...unused, interception: true },
    { id: 'dictation.cancel', key: 'Escape', ...unused, interception: false },
  ])

  // The helper lets go of the key.
  expect(await shared.rebindAllShortcuts([{ ...toggle, enabled: false }])).toBe(true)
  // The disabled toggle stays in the file and Escape is gone; the third call is the one that frees
  // the key.
  expect([readFile().length, bind.mock.calls.length]).toEqual([1, 3])
})

test.each([
  [TriggerType.FN_KEY, [], 'darwin', 'Fn'],
  [TriggerType.RIGHT_CMD, [], 'linux', 'WinRight'],
  [TriggerType.CUSTOM, ['ctrl', 'A'], 'linux', 'ctrl+A'],
  [TriggerType.CUSTOM, [], 'win32', ''],
] as const)('%s %j on %s is written %j', (triggerType, keys, platform, text) => {
  // Copied because the table's tuples are read-only.
  expect(standardShortcutToString({ triggerType, keys: [...keys] }, platform)).toBe(text)
})
