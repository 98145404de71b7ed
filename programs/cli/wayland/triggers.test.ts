/*
 * Checks how a chosen key becomes a wish in the portal's words and in GNOME's, and how the
 * desktop's answer is made readable.
 */
import { expect, test } from 'vitest'
import { readTrigger, toAccelerator, wishFor } from './triggers'

// A combination needs a modifier and exactly one letter, digit or F key. The others fall back to
// CTRL+ALT+v, as does the space in "alt+ ".
test.each([
  ['ControlRight', 'CTRL+ALT+v'],
  ['ctrl+Shift+K', 'CTRL+SHIFT+k'],
  ['alt+F5', 'ALT+F5'],
  ['alt+ ', 'CTRL+ALT+v'],
  ['F9', 'CTRL+ALT+v'],
])('the key %s is wished for as %s', (key, wish) => {
  expect(wishFor({ id: 'dictation.toggle', key })).toBe(wish)
})

test('GNOME has other words for the same keys', () => {
  expect(toAccelerator('SHIFT+CTRL+ALT+v')).toBe('<Shift><Control><Alt>v')
})

test('Esc stays with the other programs', () => {
  expect(wishFor({ id: 'dictation.cancel', key: 'Escape' })).toBe('SHIFT+CTRL+ALT+v')
})

test.each([
  ['Press <Control><Alt>d', 'Ctrl+Alt+D'],
  ['Press <Super>F5', 'Super+F5'],
  ['Meta+D', 'Meta+D'],
  ['', ''],
])('the desktop says %j, and people read %j', (description, keys) => {
  expect(readTrigger(description)).toBe(keys)
})
