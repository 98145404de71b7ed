import { cp, mkdir, rename, rm } from 'node:fs/promises'
import { dirname } from 'node:path'
import { writeAside } from '@main/core/files'
import { errorCode } from '@shared/log/errors'

/** Moves a file or folder, also to another volume. A file at the new path is replaced. */
export async function moveFile(oldPath: string, newPath: string): Promise<void> {
  await mkdir(dirname(newPath), { recursive: true })
  try {
    await rename(oldPath, newPath)
  } catch (error) {
    if (errorCode(error) !== 'EXDEV') throw error
    await writeAside(newPath, (aside) => cp(oldPath, aside, { recursive: true }))
    await rm(oldPath, { recursive: true })
  }
}
