import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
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

test('the empty folder that a pulled disk leaves is not taken for it, nor after a restart', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'watched-disk-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const validator = new FileSystemValidator()
  expect(await validator.validateWatchFolder(folder)).toEqual({ valid: true })
  mounted.add(folder)
  expect(await validator.validateWatchFolder(folder)).toEqual({ valid: true })
  mounted.delete(folder)
  const { FolderNotAccessible: type } = FileSystemErrorType
  expect(await validator.validateWatchFolder(folder)).toMatchObject({ valid: false, error: { type } })
  const restarted = new FileSystemValidator()
  expect(await restarted.validateWatchFolder(folder)).toMatchObject({ valid: false, error: { type } })

  writeFileSync(join(folder, 'talk.mp3'), 'The user no longer needs a disk for this.')
  expect(await restarted.validateWatchFolder(folder)).toEqual({ valid: true })
  rmSync(join(folder, 'talk.mp3'))
  validator.forgetDisk(folder)
  expect(await validator.validateWatchFolder(folder)).toEqual({ valid: true })
})
