import { readFileSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { CONFIG } from './config'
import { writeProbe } from './files'

vi.mock('@platform', () => import('@platform/testing'))

test('trying out a folder harms no file behind a planted link', async () => {
  const [mine, planted] = ['mine.txt', 'planted'].map((name) => join(CONFIG.dirs.appDir, name)) as [string, string]
  writeFileSync(mine, 'my words')
  symlinkSync(mine, planted)
  await expect(writeProbe(planted, 'ok')).rejects.toThrow('ELOOP')
  expect(readFileSync(mine, 'utf8')).toBe('my words')
})
