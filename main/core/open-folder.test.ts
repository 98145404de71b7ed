import { mkdirSync, readdirSync, renameSync, symlinkSync, writeFileSync } from 'node:fs'
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { CONFIG } from './config'
import { removeTree } from './open-folder'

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
