/*
 * Plays key presses into the opened shortcut dialog and checks what is lit, offered for saving,
 * bound and stored; the last tests call the helpers for names, layouts and zoom directly. Before
 * each test a fresh dialog is rendered with Fn as the stored shortcut. The flags isTaken and
 * isRefused steer the answers of the bridge double, and record() plays the one combination that
 * several tests share.
 */
import '@renderer/testing/texts'
import { initConfig } from '@renderer/config/config'
import { useShortcutStore } from '@renderer/store/dictation/shortcut.store'
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { sendError } from '@renderer/utils/notification'
import { ShortcutActionId, type ShortcutConfig, TriggerType } from '@shared/dictation/keys'
import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { beforeEach, expect, test, vi } from 'vitest'
import { convertBrowserCodeToStandard } from './key-names'
import { findKeyCode, getKeyboardLayout } from './keyboard-layouts'
import { KeyboardShortcut } from './keyboard-shortcut'
import { focusOnKeys } from './keyboard-view'

// Without a factory the module is mocked automatically, so sendError becomes a spy whose calls can
// be counted.
vi.mock('@renderer/utils/notification')

const id = ShortcutActionId.DICTATION_TOGGLE
const stored = () => useShortcutStore.getState().configs.get(id)
/**
 * Gives the codes in the order of the document, not in the order of pressing.
 */
const litKeys = () => [...document.querySelectorAll<HTMLElement>('[data-lit]')].map(({ dataset }) => dataset.code)
const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name })
const choose = (name: string) => userEvent.click(screen.getByRole('radio', { name }))

let bridge: BridgeDouble
let isTaken = false
let isRefused = false

beforeEach(async () => {
  vi.clearAllMocks()
  isTaken = isRefused = false
  // The handlers read the flags when they are called, so a test can change an answer after the
  // dialog has been rendered.
  bridge = installBridge({
    'shortcut.checkShortcutConflict': () => ({ hasConflict: isTaken, conflictInfo: '' }),
    'shortcut.rebindAllShortcuts': () => !isRefused,
  })
  await initConfig()
  const config = { id, triggerType: TriggerType.FN_KEY, keys: [] as string[], enabled: true } as ShortcutConfig
  useShortcutStore.setState({ configs: new Map([[id, config]]) })
  render(<KeyboardShortcut opened onClose={() => {}} shortcutId={id} />)
})

/**
 * The held flags matter: the recorder compares them with the keys it believes to be down.
 */
const press = (code: string, key: string, held = {}) => fireEvent.keyDown(document.body, { code, key, ...held })
const release = (code: string, key: string) => fireEvent.keyUp(document.body, { code, key })

async function record(): Promise<void> {
  await choose('Custom')
  await userEvent.click(button('Click to start recording'))
  // The desktop takes Alt and Space for itself, and the window never hears that they are released.
  press('AltLeft', 'Alt', { altKey: true })
  // Alt was pressed, but this event has no altKey. The recorder concludes that its release was
  // lost and starts anew, so Alt is missing from the result.
  press('ControlLeft', 'Control', { ctrlKey: true })
  press('ShiftLeft', 'Shift', { ctrlKey: true, shiftKey: true })
  press('Minus', '_', { ctrlKey: true, shiftKey: true })
  // Control was pressed first, but the row with Shift comes first in the picture. The third key is
  // recorded as "_", which is no label in the layout, so nothing lights up for it.
  expect(litKeys()).toEqual(['ShiftLeft', 'ControlLeft'])
  // Without Shift, the key has another name at its release.
  release('ShiftLeft', 'Shift')
  // Held keys are dropped by code, so "-" still releases the key that was recorded as "_".
  release('Minus', '-')
  release('ControlLeft', 'Control')
  // The recorder waits 150 ms after the last release before it finishes, so the text cannot be
  // expected at once.
  await waitFor(() => button('Ctrl + Shift + _'))
}

test('a recorded combination is checked and saved; one that is refused leaves the last one bound', async () => {
  // On this platform the preset for Fn is the right Control key.
  expect(litKeys()).toEqual(['ControlRight'])
  expect(button('Save Settings').disabled).toBe(true)
  await record()
  // The shortcut in use rests meanwhile.
  const bound = () => bridge.callsTo('shortcut.rebindAllShortcuts')
  // The first call binds an empty list while recording runs, the second puts Fn back afterwards.
  await waitFor(() => expect(bound()).toMatchObject([[[]], [[{ triggerType: 'fn', enabled: true }]]]))
  await screen.findByText('Shortcut is valid')
  await userEvent.click(button('Save Settings'))
  // Once saved, the shortcut equals the stored one, and there is nothing left to save.
  await waitFor(() => expect(button('Save Settings').disabled).toBe(true))
  expect(stored()).toMatchObject({ triggerType: 'custom', keys: ['Control', 'Shift', '_'], enabled: true })

  await choose('Alt (Right)')
  expect(litKeys()).toEqual(['AltRight'])
  // The bridge now refuses each binding, so saving fails and the editor writes the saved
  // combination back.
  isRefused = true
  await userEvent.click(button('Save Settings'))
  await waitFor(() => expect(sendError).toHaveBeenCalledOnce())
  expect(stored()).toMatchObject({ triggerType: 'custom', keys: ['Control', 'Shift', '_'] })
  // Returning to the saved kind brings its keys back without a new recording.
  await choose('Custom')
  expect(button('Ctrl + Shift + _')).toBeTruthy()
})

// Of these keys only F5 is accepted alone. Escape also shows that the recorder takes the key
// before the dialog could close on it.
test.each([
  ['Escape', 'Escape', /^Conflicts with other application/],
  ['ControlLeft', 'Control', /cannot use modifier keys alone$/],
  ['KeyK', 'k', /^You could no longer type/],
  ['Space', ' ', /^You could no longer type/],
  ['Enter', 'Enter', /^You could no longer type/],
  ['F5', 'F5', /^Shortcut is valid/],
])('%s alone as the shortcut', async (code, key, text) => {
  await choose('Custom')
  await userEvent.click(button('Click to start recording'))
  press(code, key)
  release(code, key)
  await screen.findByText(text)
  expect(button('Save Settings').disabled).toBe(code !== 'F5')
})

test('a combination that another program holds, or that cannot be checked, is not saved', async () => {
  isTaken = true
  await record()
  await screen.findByText('Conflicts with system shortcut')
  // The check gets the names as they are stored, without left or right.
  expect(bridge.callsTo('shortcut.checkShortcutConflict').at(-1)).toMatchObject([{ keys: ['Control', 'Shift', '_'] }])
  expect(button('Save Settings').disabled).toBe(true)
  // Without handlers the next check fails, and a failed check has to block saving just as a
  // conflict does.
  installBridge()
  await choose('Win (Right)')
  await screen.findByText('Failed to check shortcut conflict')
  expect(button('Save Settings').disabled).toBe(true)
})

// Letters follow the typed character, so a Cyrillic layout gives "Ф"; digits follow the place, so
// "7" stays "7" on a layout that types "&" there.
test.each([
  ['MetaRight', 'Meta', 'WinRight', 'CmdRight'],
  ['AltLeft', 'Alt', 'AltLeft', 'OptionLeft'],
  ['KeyA', 'ф', 'Ф', 'Ф'],
  ['Digit7', '&', '7', '7'],
  ['Space', ' ', ' ', ' '],
])('%s with "%s" is named %s, on macOS %s', (code, key, pcName, macName) => {
  expect(convertBrowserCodeToStandard({ code, key }, 'win32')).toBe(pcName)
  expect(convertBrowserCodeToStandard({ code, key }, 'darwin')).toBe(macName)
})

// The names without a place come last: ArrowUp is drawn only in the macOS layout, and Delete in
// neither.
test('names lead to the keys of the picture', () => {
  const names = ['Control', 'WinRight', 'OptionRight', 'K', '7', '-', ' ', 'Escape', 'ArrowUp', 'Delete']
  const places = ['ControlLeft', 'MetaRight', 'AltRight', 'KeyK', 'Digit7', 'Minus', 'Space', 'Escape']
  const find = (platform: 'win32' | 'darwin') => names.map((name) => findKeyCode(getKeyboardLayout(platform), name))
  expect(find('win32')).toEqual([...places, undefined, undefined])
  expect(find('darwin')).toEqual([...places, 'ArrowUp', undefined])
})

// The lone key at 450, 255 has its centre at 470, 270. The middle ends at 400 and 240, so it moves
// by 400 - 470 - 50 = -120 and 240 - 270 - 30 = -60. The pair 40 apart is centred and capped at
// scale 1.5, while 201 is just beyond the limit of 200.
test('the picture zooms to a key near its edge and to keys side by side', () => {
  const key = (left: number, top: number) => ({ left, top, width: 40, height: 30 })
  const focus = (...keys: ReturnType<typeof key>[]) => focusOnKeys({ width: 500, height: 300 }, keys)
  const whole = { scale: 1, x: 0, y: 0 }
  expect(focus(key(230, 135))).toEqual(whole)
  expect(focus(key(450, 255))).toEqual({ scale: 1.4, x: -120, y: -60 })
  expect(focus(key(100, 100), key(140, 100))).toEqual({ scale: 1.5, x: 110, y: 35 })
  expect(focus(key(0, 100), key(201, 100))).toEqual(whole)
})
