import { cp, mkdir, rename } from 'node:fs/promises'
import { dirname } from 'node:path'
import { isOutOfReach, writeAside } from '@main/core/files'
import { removeTree } from '@main/core/remove'
import { errorCode } from '@shared/log/errors'

/** Moves a file or folder, also to another volume. A file at the new path is replaced. */
export async function moveFile(oldPath: string, newPath: string): Promise<void> {
  await mkdir(dirname(newPath), { recursive: true })
  try {
    await rename(oldPath, newPath)
  } catch (error) {
    if (errorCode(error) !== 'EXDEV') throw error
    await writeAside(newPath, (aside) => cp(oldPath, aside, { recursive: true }))
    await removeTree(oldPath, isOutOfReach)
  }
}
