/*
 * Checks the settings store through real files: `open` writes a config file if asked, starts a new
 * `ConfigStore` on the test's folder, and the assertions compare what the getters answer with what
 * `fileText` finds on disk. A second `open()` stands for a restart, because only the file carries
 * over between two stores.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { secrets } from '@platform'
import { WhisperGPUEngine } from '@shared/types/enums'
import { beforeEach, expect, test, vi } from 'vitest'
import { CONFIG } from './config'
import { ConfigStore } from './config-store'

vi.mock('@platform', () => import('@platform/testing'))

/**
 * Both token texts are distinctive, so that the encryption test can search the file for them.
 */
const AUTH = { token: 'access-1', refreshToken: 'refresh-1', tokenExpires: 5 }
let folder: string
const fileText = () => readFileSync(join(folder, 'config.json'), 'utf8')

/**
 * Without `content` the file stays as the last store left it; an empty string is still written, as
 * an empty file.
 */
function open(content?: string): ConfigStore {
  if (content !== undefined) writeFileSync(join(folder, 'config.json'), content)
  const store = new ConfigStore()
  store.init(folder)
  return store
}

beforeEach(() => {
  vi.restoreAllMocks()
  folder = mkdtempSync(join(CONFIG.dirs.appDir, 'config-'))
})

test('values survive a restart, and a removed key reads as its default', () => {
  const store = open()
  store.setValue('devtools', false)
  store.setValue('displayMediaId', 'screen:1')
  store.setModelSaveLocation('  /models ')
  expect(JSON.parse(fileText())).toEqual({ devtools: false, displayMediaId: 'screen:1', modelSaveLocation: '/models' })

  const restarted = open()
  expect(restarted.getModelSaveLocation()).toBe('/models')
  restarted.setValue('displayMediaId', null)
  // Blank text trims to nothing and becomes null, which deletes the key instead of storing an
  // empty path.
  restarted.setModelSaveLocation('   ')
  expect(JSON.parse(fileText())).toEqual({ devtools: false })
  expect(restarted.getValue('displayMediaId')).toBe('')
  expect(restarted.getModelSaveLocation()).toBe(CONFIG.dirs.modelLocation)
})

test('a file edited by hand is read with care', () => {
  // The engine `x` is no member of the enum, so the default answers; the empty theme passes its
  // check as a string, and only `getTheme` turns it into `light`.
  const store = open('\uFEFF{"trayEnabled":"true","theme":"","whisperGPUEngine":"x","features":{"extra":true}}')
  const { Vulkan } = WhisperGPUEngine
  expect([
    store.getTrayEnabled(),
    store.getTheme(),
    store.getValue('whisperGPUEngine'),
    store.isFeatureEnabled('dictation'),
  ]).toEqual([false, 'light', Vulkan, false])
  store.updateFeature('dictation', true)
  // The update merges into the flags already there, so `extra`, which the code does not know, is
  // kept.
  expect(open().getFeatureFlags()).toEqual({ dictation: true, extra: true })
})

test.each(['{"theme":"da', '[]', 'null', ''])('a damaged file (%s) is set aside whole', (content) => {
  const store = open(content)
  store.setTheme('dark')
  // The store is open already, so `init()` just returns its file object, which knows where the
  // copy lies.
  expect(readFileSync(store.init().damagedCopy!, 'utf8')).toBe(content)
  expect(open().getTheme()).toBe('dark')
})

test('a file that cannot be read is an error, not a fresh start', () => {
  mkdirSync(join(folder, 'config.json'))
  expect(() => open()).toThrow('EISDIR')
})

test.runIf(process.platform === 'linux')('a full disk changes neither the file nor the answers', () => {
  const store = open('{"theme":"dark"}')
  // The temporary file that a save goes through now leads to a device that is always full.
  symlinkSync('/dev/full', join(folder, 'config.json.tmp'))
  expect(() => store.setTheme('light')).toThrow('ENOSPC')
  expect([store.getTheme(), fileText(), readdirSync(folder)]).toEqual(['dark', '{"theme":"dark"}', ['config.json']])
})

test('the sign-in record never lies in the file in the clear', () => {
  expect(open(JSON.stringify({ auth: AUTH })).getValue('auth')).toEqual(AUTH)
  // The decoded text is searched too, since base64 alone would hide a plain record from the first
  // look.
  expect(fileText() + atob(JSON.parse(fileText()).auth)).not.toMatch(/access-1|refresh-1/)
  expect(open().getValue('auth')).toEqual(AUTH)

  vi.spyOn(secrets, 'isEncryptionAvailable').mockReturnValue(false)
  const store = open()
  store.setValue('auth', AUTH)
  // The record still answers from memory, while the key is gone from the file.
  expect([store.getValue('auth'), JSON.parse(fileText())]).toEqual([AUTH, {}])
})

test('a sign-in record that no longer decrypts counts as signed out', () => {
  expect(open('{"auth":"bm9uc2Vuc2U="}').getValue('auth')).toBeNull()
  expect(JSON.parse(fileText())).toEqual({})
})
