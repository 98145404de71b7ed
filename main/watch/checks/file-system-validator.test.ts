import { mkdtempSync, realpathSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { FileSystemErrorType } from '@shared/types/watch'
import { expect, onTestFinished, test, vi } from 'vitest'
import { FileSystemValidator } from './file-system-validator'

vi.mock('@platform', () => import('@platform/testing'))
/** The disks that lie at these folders. */
const mounted = vi.hoisted(() => new Map<string, number>())
vi.mock('node:fs/promises', async (importOriginal) => {
  const original = await importOriginal<typeof import('node:fs/promises')>()
  const stat = async (path: string) => {
    const dev = mounted.get(realpathSync(path))
    return Object.assign(await original.stat(path), dev !== undefined && { dev })
  }
  return { ...original, stat }
})

test.each(['its own name', 'a link on another disk'])(
  'the empty folder that a pulled disk leaves is not taken for it under %s, nor after a restart',
  async (name) => {
    const [top, home] = ['watched-disk-', 'home-'].map((start) => mkdtempSync(join(tmpdir(), start))) as [
      string,
      string,
    ]
    onTestFinished(() => [top, home].forEach((path) => void rmSync(path, { recursive: true })))
    mounted.set(home, -2)
    symlinkSync(top, join(home, 'recordings'))
    const folder = name === 'its own name' ? top : join(home, 'recordings')
    const validator = new FileSystemValidator()
    expect(await validator.validateWatchFolder(folder)).toEqual({ valid: true })
    mounted.set(top, -1)
    expect(await validator.validateWatchFolder(folder)).toEqual({ valid: true })
    mounted.delete(top)
    const { FolderNotAccessible: type } = FileSystemErrorType
    expect(await validator.validateWatchFolder(folder)).toMatchObject({ valid: false, error: { type } })
    const restarted = new FileSystemValidator()
    expect(await restarted.validateWatchFolder(folder)).toMatchObject({ valid: false, error: { type } })

    writeFileSync(join(folder, 'talk.mp3'), 'The user no longer needs a disk for this.')
    expect(await restarted.validateWatchFolder(folder)).toEqual({ valid: true })
    rmSync(join(folder, 'talk.mp3'))
    validator.forgetDisk(folder)
    expect(await validator.validateWatchFolder(folder)).toEqual({ valid: true })
  },
)
