/*
 * Checks which paths and links `utilsAction` hands to the system, where it refuses to unpack, and
 * how many power events it keeps. The shell and the power events come from the testing platform,
 * while the files are real ones in the cache folder.
 */
import { mkdir, symlink, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { power, shell } from '@platform/testing'
import { I18nKey } from '@shared/i18n/keys'
import { beforeAll, expect, test, vi } from 'vitest'
import { CONFIG } from './config'
import { utilsAction } from './utils.action'

vi.mock('@platform', () => import('@platform/testing'))

const inCache = (name: string) => join(CONFIG.dirs.cacheDir, name)

beforeAll(async () => {
  await mkdir(inCache('Tool.app'), { recursive: true })
  await Promise.all(['a.wav', 'run.desktop'].map((name) => writeFile(inCache(name), '')))
  // Its name ends like a recording, so only a look at the link's target can tell what it is.
  await symlink(inCache('run.desktop'), inCache('disguised.wav'))
})

test('opens media and web links, but nothing that could run', async () => {
  for (const name of ['run.desktop', 'Tool.app', 'disguised.wav']) {
    await expect(utilsAction.openPath(inCache(name))).rejects.toThrow(I18nKey.error.pathNotAllowed)
  }
  // The last one differs from the accepted link only by its leading blank.
  for (const link of ['file:///bin/sh', 'smb://host/x', ' https://a.test']) {
    await expect(utilsAction.openLink(link)).rejects.toThrow()
  }
  await utilsAction.openPath(inCache('a.wav'))
  await utilsAction.openLink('https://a.test')
  expect([shell.openPath.mock.calls, shell.openExternal.mock.calls]).toEqual([
    [[inCache('a.wav')]],
    [['https://a.test']],
  ])
})

test('a page cannot unpack over the programs', () =>
  expect(utilsAction.unpackZip(inCache('a.zip'), CONFIG.dirs.binDir)).rejects.toThrow(I18nKey.error.pathNotAllowed))

test('remembers the last fifty power events', () => {
  power.emit('lock-screen')
  for (let count = 0; count < 50; count++) power.emit('resume')
  // Of 51 events the oldest, `lock-screen`, has dropped out.
  expect(utilsAction.getRecentSystemPowerEvents(0).map(({ type }) => type)).toEqual(Array(50).fill('resume'))
  expect(utilsAction.getRecentSystemPowerEvents(Number.NaN)).toEqual([])
})
