/*
 * Checks what a page can open and unpack through `utilsAction`, and which power events it gets
 * back. The files are real ones in the cache folder, while the platform is a test double that
 * records its calls. The tests share that folder and the settings, and the model location that one
 * of them sets is not put back.
 */
import { mkdir, readdir, readFile, symlink, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { power, shell } from '@platform/testing'
import { I18nKey } from '@shared/i18n/keys'
import { beforeAll, expect, test, vi } from 'vitest'
import { writeZip } from '../../scripts/build/zip'
import { CONFIG } from '../core/config'
import { configStore } from '../core/config-store'
import { utilsAction } from './utils.action'

// Vitest lifts this call above the imports, so `utilsAction` gets the same doubles that the tests
// inspect.
vi.mock('@platform', () => import('@platform/testing'))

const inCache = (name: string) => join(CONFIG.dirs.cacheDir, name)

beforeAll(async () => {
  await mkdir(inCache('Tool.app'), { recursive: true })
  await Promise.all(['a.wav', 'run.desktop'].map((name) => writeFile(inCache(name), '')))
  // The name promises audio, but the link leads to a launcher, so a check of the name alone would
  // let it through.
  await symlink(inCache('run.desktop'), inCache('disguised.wav'))
})

test('opens media and web links, but nothing that could run', async () => {
  for (const name of ['run.desktop', 'Tool.app', 'disguised.wav']) {
    await expect(utilsAction.openPath(inCache(name))).rejects.toThrow(I18nKey.error.pathNotAllowed)
  }
  // The last address differs from the permitted one below by just its leading space, which the
  // anchored pattern refuses.
  for (const link of ['file:///bin/sh', 'smb://host/x', ' https://a.test']) {
    await expect(utilsAction.openLink(link)).rejects.toThrow()
  }
  await utilsAction.openPath(inCache('a.wav'))
  await utilsAction.openLink('https://a.test')
  // The complete lists of calls are compared, so a refused item that still reached the shell would
  // show up here.
  expect([shell.openPath.mock.calls, shell.openExternal.mock.calls]).toEqual([
    [[inCache('a.wav')]],
    [['https://a.test']],
  ])
})

test('a page cannot unpack over the programs', () =>
  expect(utilsAction.unpackZip(inCache('a.zip'), CONFIG.dirs.binDir)).rejects.toThrow(I18nKey.error.pathNotAllowed))

test('nor over the settings, by way of a model folder that lies around them', async () => {
  const around = dirname(CONFIG.dirs.appDir)
  configStore.setModelSaveLocation(around)
  await writeZip(inCache('b.zip'), [{ name: 'data/config.json', content: Buffer.from('{}'), mode: 0o100644 }])
  await expect(utilsAction.unpackZip(inCache('b.zip'), around)).rejects.toThrow(I18nKey.error.pathNotAllowed)
  // The archive holds `{}` as the configuration, so the name of the setting would be gone if the
  // entry had been written.
  expect(await readFile(configStore.init().path, 'utf8')).toContain('modelSaveLocation')
})

test('hidden files in an archive are left out', async () => {
  const entries = ['.profile', 'model/.DS_Store', 'model/a.onnx'].map((name) => ({
    name,
    content: Buffer.from('x'),
    mode: 0o100644,
  }))
  await writeZip(inCache('c.zip'), entries)
  await utilsAction.unpackZip(inCache('c.zip'), inCache('c'))
  expect(await readdir(inCache('c'), { recursive: true })).toEqual(['model', 'model/a.onnx'])
})

test('remembers the last fifty power events', () => {
  power.emit('lock-screen')
  // Together with the first event that makes 51, so `lock-screen` has to drop out.
  for (let count = 0; count < 50; count++) power.emit('resume')
  expect(utilsAction.getRecentSystemPowerEvents(0).map(({ type }) => type)).toEqual(Array(50).fill('resume'))
  expect(utilsAction.getRecentSystemPowerEvents(Number.NaN)).toEqual([])
})
