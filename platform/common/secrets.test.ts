/*
 * Checks that secrets can be read back with and without a desktop store, and that damaged text or
 * a lost key fails loudly. Each new KeyedSecrets on the same folder plays a restart of the
 * application.
 */
import { mkdtempSync, rmSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { AppEmitter } from './app-events'
import { KeyedSecrets, type StoreEntry } from './secrets'

const newFolder = () => mkdtempSync(join(process.env.QM_APP_USER_DATA_DIR!, 'run-'))
const noStore = (): StoreEntry => {
  throw new Error('no secret service')
}

test('without a secret store, a private key file serves, and the log says so once', () => {
  const folder = newFolder()
  const heard = vi.fn()
  const secrets = new KeyedSecrets(() => folder, noStore, new AppEmitter().on('log', heard))
  const [first, second] = [secrets.encryptString('sk-geheim ü'), secrets.encryptString('sk-geheim ü')]

  // A fresh random nonce makes equal texts encrypt differently.
  expect(first.equals(second) || first.includes('geheim')).toBe(false)
  expect(new KeyedSecrets(() => folder, noStore, new AppEmitter()).decryptString(first)).toBe('sk-geheim ü')
  expect(statSync(join(folder, 'secret.key')).mode & 0o777).toBe(0o600)
  expect(heard).toHaveBeenCalledOnce()

  // One byte for the place and twelve for the nonce come first, so index 15 lies in the encrypted
  // text. A single flipped bit must fail the authentication.
  second[15]! ^= 1
  expect(() => secrets.decryptString(second)).toThrow()
  // The key file is read at each decryption, so its loss shows at once.
  rmSync(join(folder, 'secret.key'))
  expect(() => secrets.decryptString(first)).toThrow()
})

test('secrets stay readable when the store comes and goes', () => {
  const folder = newFolder()
  // Lives outside the store objects, so the key outlasts each run.
  let stored: string | null = null
  const store = () => ({ getPassword: () => stored, setPassword: (key: string) => (stored = key) })
  const run = (open: () => StoreEntry) => new KeyedSecrets(() => folder, open, new AppEmitter())

  const [byStore, byFile] = [run(store).encryptString('one'), run(noStore).encryptString('two')]
  expect(() => run(noStore).decryptString(byStore)).toThrow()
  // The first byte of each secret says where its key lives, so one run reads both kinds.
  expect([byStore, byFile].map((secret) => run(store).decryptString(secret))).toEqual(['one', 'two'])
})
