import { lstat, readdir, statfs } from 'node:fs/promises'
import { join } from 'node:path'

const RESERVED_BYTES = 50 * 2 ** 20

/** What this account may still write there. Some network drives don't say: then there is no end. */
export async function freeBytes(folder: string): Promise<number> {
  return statfs(folder).then(
    ({ bavail, bsize }) => bavail * bsize,
    () => Number.POSITIVE_INFINITY,
  )
}

/** What a download leaves free for everything else, or half of what there is when less than twice as much is free. */
export const reservedBytes = async (folder: string) => Math.min(RESERVED_BYTES, (await freeBytes(folder)) / 2)

/** What a file, or all files in a folder, hold. Links are not followed, and what isn't there holds nothing. */
export async function usedBytes(path: string): Promise<number> {
  const found = await lstat(path).catch(() => undefined)
  if (!found?.isDirectory()) return found?.size ?? 0
  const sizes = await Promise.all((await readdir(path)).map((name) => usedBytes(join(path, name))))
  return sizes.reduce((sum, size) => sum + size, 0)
}
