import { existsSync, mkdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { CONFIG } from './config'
import { sweepAside, writeProbe } from './files'

vi.mock('@platform', () => import('@platform/testing'))

test('what others left in a shared folder is not emptied, where it could turn into a link', async () => {
  const folder = join(CONFIG.dirs.appDir, 'shared')
  const left = join(folder, '.partial-0123456789ab')
  mkdirSync(join(left, 'inner'), { recursive: true })
  const getuid = vi.spyOn(process as Required<typeof process>, 'getuid').mockReturnValue(4321)
  await sweepAside(folder)
  expect(existsSync(left)).toBe(true)
  getuid.mockRestore()
  await sweepAside(folder)
  expect(existsSync(left)).toBe(false)
})

test('trying out a folder harms no file behind a planted link', async () => {
  const [mine, planted] = ['mine.txt', 'planted'].map((name) => join(CONFIG.dirs.appDir, name)) as [string, string]
  writeFileSync(mine, 'my words')
  symlinkSync(mine, planted)
  await expect(writeProbe(planted, 'ok')).rejects.toThrow('ELOOP')
  expect(readFileSync(mine, 'utf8')).toBe('my words')
})
