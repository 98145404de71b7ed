import { readdir, rmdir, unlink } from 'node:fs/promises'
import { join } from 'node:path'
import { errorCode } from '@shared/log/errors'
import { type Held, hold } from './open-folder'

const whenGone = (error: unknown): true => {
  if (errorCode(error) === 'ENOENT') return true
  throw error
}

/** Removes a file or a link. Node's own `rm` would empty a folder that has just taken its place. */
export async function removeFile(path: string): Promise<void> {
  await unlink(path).catch(whenGone)
}

/**
 * Removes a file, a link or a folder with all that is in it, and nothing that lies elsewhere. Answers false when
 * `mayEmpty` refuses the very folder that would be emptied.
 */
export function removeTree(path: string, mayEmpty = async (_folder: Held) => true): Promise<boolean> {
  const remove = async (entry: Held) => {
    const isFolder = entry.found.isDirectory()
    if (isFolder && !(await mayEmpty(entry))) return false
    if (isFolder) for (const name of await readdir(entry.place)) await removeTree(join(entry.place, name))
    await (isFolder ? rmdir(path) : unlink(path))
    return true
  }
  return hold(path, remove, { endsAtLink: true }).catch(whenGone)
}
