import { expect, test } from 'vitest'
import { readTrigger, wishFor } from './triggers'

test.each([
  ['ControlRight', 'CTRL+ALT+d'],
  ['ctrl+Shift+K', 'CTRL+SHIFT+k'],
  ['alt+F5', 'ALT+F5'],
  ['alt+ ', 'CTRL+ALT+d'],
  ['F9', 'CTRL+ALT+d'],
])('the key %s is wished for as %s', (key, wish) => {
  expect(wishFor({ id: 'dictation.toggle', key })).toBe(wish)
})

test('Esc stays with the other programs', () => {
  expect(wishFor({ id: 'dictation.cancel', key: 'Escape' })).toBe('SHIFT+CTRL+ALT+d')
})

test.each([
  ['Press <Control><Alt>d', 'Ctrl+Alt+D'],
  ['Press <Super>F5', 'Super+F5'],
  ['Meta+D', 'Meta+D'],
  ['', ''],
])('the desktop says %j, and people read %j', (description, keys) => {
  expect(readTrigger(description)).toBe(keys)
})
