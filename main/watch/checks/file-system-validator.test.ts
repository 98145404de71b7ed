import { mkdtempSync, rmdirSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { FileSystemErrorType } from '@shared/types/watch'
import { expect, onTestFinished, test, vi } from 'vitest'
import { FileSystemValidator } from './file-system-validator'

vi.mock('@platform', () => import('@platform/testing'))
const mounted = vi.hoisted(() => new Set<unknown>())
vi.mock('node:fs/promises', async (importOriginal) => {
  const original = await importOriginal<typeof import('node:fs/promises')>()
  const stat = async (path: string) => Object.assign(await original.stat(path), mounted.has(path) && { dev: -1 })
  return { ...original, stat }
})

test('the empty folder that a pulled disk leaves is not taken for it', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'watched-disk-'))
  onTestFinished(() => rmdirSync(folder))
  const validator = new FileSystemValidator()
  expect(await validator.validateWatchFolder(folder)).toEqual({ valid: true })
  mounted.add(folder)
  expect(await validator.validateWatchFolder(folder)).toEqual({ valid: true })
  mounted.delete(folder)
  const { FolderNotAccessible: type } = FileSystemErrorType
  expect(await validator.validateWatchFolder(folder)).toMatchObject({ valid: false, error: { type } })
})
