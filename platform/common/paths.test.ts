/*
 * Checks where user data and the user's folders live on each platform. The machine is passed in as
 * plain values, so every row runs on any system.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { systemPath } from './paths'

test.each([
  ['linux', '/home/a', {}, '/home/a/.config/quillmere'],
  ['linux', '/home/a', { XDG_CONFIG_HOME: '/conf' }, '/conf/quillmere'],
  ['darwin', '/Users/a', {}, '/Users/a/Library/Application Support/quillmere'],
  ['win32', 'C:\\Users\\a', { APPDATA: 'D:\\Roaming' }, 'D:\\Roaming\\quillmere'],
] as const)('on %s with home %s and %o, user data lives in %s', (platform, home, env, expected) => {
  // The Windows row expects backslashes even on Linux, as the separator follows the given
  // platform.
  expect(systemPath('userData', { platform, home, env })).toBe(expected)
})

test("the user's folders go by the names that a Linux desktop gave them", () => {
  const home = process.env.QM_APP_USER_DATA_DIR!
  // Throws if the folder exists, so the test needs a fresh home.
  mkdirSync(join(home, '.config'))
  writeFileSync(join(home, '.config', 'user-dirs.dirs'), '# written by the desktop\nXDG_MUSIC_DIR="$HOME/Musik"\n')
  expect(systemPath('music', { platform: 'linux', home, env: {} })).toBe(`${home}/Musik`)
  // The list does not name this folder, so the usual English name serves.
  expect(systemPath('documents', { platform: 'linux', home, env: {} })).toBe(`${home}/Documents`)
})
