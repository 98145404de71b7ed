import { execFileSync } from 'node:child_process'
import { chmodSync, lchownSync, mkdirSync, readdirSync, renameSync, symlinkSync, writeFileSync } from 'node:fs'
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { CONFIG } from './config'
import { hold, readText, removeTree } from './open-folder'

vi.mock('@platform', () => import('@platform/testing'))
vi.mock('node:fs/promises', { spy: true })

test.runIf(CONFIG.isLinux)(
  'a folder that turns into a link while it is removed costs nothing behind that link',
  async () => {
    const [model, papers] = ['model', 'papers'].map((name) => join(CONFIG.dirs.appDir, name)) as [string, string]
    for (const folder of [model, papers]) {
      mkdirSync(folder)
      writeFileSync(join(folder, 'a.txt'), 'a')
    }
    vi.mocked(readdir).mockImplementationOnce(async () => {
      renameSync(model, `${model}-away`)
      symlinkSync(papers, model)
      return ['a.txt'] as never
    })
    await expect(removeTree(model)).rejects.toThrow('ENOTDIR')
    expect([readdirSync(papers), readdirSync(`${model}-away`)]).toEqual([['a.txt'], []])
  },
)

test.runIf(CONFIG.isLinux && process.getuid?.() === 0)(
  'a link of others is followed on the way that the user has chosen, but not at its end; no pipe is waited for',
  async () => {
    const top = join(CONFIG.dirs.appDir, 'top')
    mkdirSync(join(top, 'notes/today'), { recursive: true })
    writeFileSync(join(top, 'notes/today/a.txt'), 'words')
    symlinkSync('notes', join(top, 'own'))
    symlinkSync(join(top, 'own'), join(top, 'foreign'))
    lchownSync(join(top, 'foreign'), 4321, 4321)
    expect(await readText(join(top, 'own/today/a.txt'))).toBe('words')
    const path = join(top, 'foreign/today/a.txt')
    expect(await readText(path)).toBe('words')
    await expect(hold(path, async () => {}, { isGuarded: true })).rejects.toThrow('pathNotAllowed')
    await expect(hold(join(top, 'foreign'), async () => {})).rejects.toThrow('pathNotAllowed')
    await hold(top, async ({ place }) => {
      await expect(readText(join(place, 'foreign/today/a.txt'))).rejects.toThrow('pathNotAllowed')
    })

    execFileSync('mkfifo', [join(top, 'pipe')])
    await expect(readText(join(top, 'pipe'))).rejects.toThrow('not a file')
  },
)

test.runIf(CONFIG.isLinux && process.getuid?.() === 0).each([
  ['a folder of ours', 0o755, 0, false],
  ['one in which all may write', 0o777, 0, true],
  ['one in which each may change only what is their own', 0o1777, 0, false],
  ["somebody else's", 0o755, 4321, true],
])('others may replace a file in %s, or not', async (name, mode, owner, isOpen) => {
  const folder = join(CONFIG.dirs.appDir, name)
  mkdirSync(folder)
  writeFileSync(join(folder, 'a.txt'), '')
  chmodSync(folder, mode)
  lchownSync(folder, owner, owner)
  expect(await hold(join(folder, 'a.txt'), async ({ isOpenToOthers }) => isOpenToOthers)).toBe(isOpen)
})
