import { createHash, randomBytes } from 'node:crypto'
import { constants } from 'node:fs'
import { access, lstat, mkdir, open, readdir, rename, stat, writeFile } from 'node:fs/promises'
import { basename, dirname, extname, isAbsolute, join, relative, sep } from 'node:path'
import { errorCode } from '@shared/log/errors'
import { type Held, isForeign } from './open-folder'
import { removeFile, removeTree } from './remove'

const ASIDE_PREFIX = '.partial-'
/** The whole form of our own names: a user's folder may begin in the same way. */
export const ASIDE_NAME = /^\.partial-[\da-f]{12}(\.[^.]*)?$/

export function pathExists(path: string): Promise<boolean> {
  return access(path).then(
    () => true,
    () => false,
  )
}

/** In bytes; 0 for a file that is not there. Fails where that cannot be told, as on a disk that has just gone. */
export async function sizeOfFile(path: string): Promise<number> {
  try {
    return (await stat(path)).size
  } catch (error) {
    if (errorCode(error) === 'ENOENT') return 0
    throw error
  }
}

/** Whether `path` is `folder` or lies below it, by their names alone: links are not followed. */
export function isInside(folder: string, path: string): boolean {
  const way = relative(folder, path)
  return way !== '..' && !way.startsWith(`..${sep}`) && !isAbsolute(way)
}

/** A hidden, unused name beside `target`. It keeps the extension, from which ffmpeg takes the format. */
export function asidePath(target: string): string {
  return join(dirname(target), `${ASIDE_PREFIX}${randomBytes(6).toString('hex')}${extname(basename(target))}`)
}

/** Names of what this process has aside. A network drive may date that before our start, by a clock of its own. */
const beingWritten = new Set<string>()

/** Who can't empty a private folder of the user's may still be able to give it the name of something of ours. */
export const isOutOfReach = async ({ isOpenToOthers }: Held) => !isOpenToOthers

/**
 * Removes what a killed run left aside in this folder. Where somebody may be writing, name the time (in milliseconds
 * since the epoch) since when nothing is a leftover.
 */
export async function sweepAside(folder: string, since = Number.POSITIVE_INFINITY): Promise<void> {
  const isLeftover = (name: string) => ASIDE_NAME.test(name) && !beingWritten.has(name)
  const names = (await readdir(folder).catch(() => [])).filter(isLeftover)
  // Where nobody else writes, the folder is one of our own, whatever rights it has: it lies in our closed data folder.
  const mayEmpty = since === Number.POSITIVE_INFINITY ? undefined : isOutOfReach
  const sweep = async (path: string) => {
    const found = await lstat(path)
    // In a shared folder, a colleague may be at work.
    if (!isForeign(found) && found.mtimeMs < since) await removeTree(path, mayEmpty)
  }
  await Promise.allSettled(names.map((name) => sweep(join(folder, name))))
}

/** Some disks give all that lies on them to one owner: cards, and network drives whose server knows us as somebody else. */
export async function keepsOwners(folder: string): Promise<boolean> {
  const path = asidePath(join(folder, 'probe'))
  const file = await open(path, 'wx')
  try {
    return (await file.stat()).uid === process.getuid?.()
  } finally {
    await file.close()
    await removeFile(path)
  }
}

/** Tries out a folder. A link that somebody planted under the name of the probe would lead to a file of the user's. */
export async function writeProbe(path: string, text: string): Promise<void> {
  const { O_WRONLY, O_CREAT, O_NOFOLLOW = 0, O_NONBLOCK = 0 } = constants
  try {
    await writeFile(path, text, { flag: O_WRONLY | O_CREAT | O_NOFOLLOW | O_NONBLOCK })
  } finally {
    await removeFile(path)
  }
}

/** A power cut can empty a file whose new name reached the disk before its content did. */
async function flush(path: string): Promise<void> {
  if ((await stat(path)).isDirectory()) {
    const entries = await readdir(path, { recursive: true, withFileTypes: true })
    for (const entry of entries) if (entry.isFile()) await flush(join(entry.parentPath, entry.name))
    return
  }
  // Windows flushes only what is open for writing; elsewhere the file may be read-only.
  const file = await open(path, process.platform === 'win32' ? 'r+' : 'r').catch((error) => {
    // There, a read-only file can't be flushed. It is whole all the same.
    if (process.platform === 'win32' && errorCode(error) === 'EPERM') return undefined
    throw error
  })
  await file?.sync().finally(() => file.close())
}

/** Lets `write` fill a file or folder beside `target`, which takes its place only when `write` has succeeded. */
export async function writeAside<Result>(target: string, write: (aside: string) => Promise<Result>): Promise<Result> {
  const aside = asidePath(target)
  await mkdir(dirname(target), { recursive: true })
  beingWritten.add(basename(aside))
  try {
    const result = await write(aside)
    await flush(aside)
    await rename(aside, target)
    return result
  } catch (error) {
    await removeTree(aside, isOutOfReach).catch(() => {})
    throw error
  } finally {
    beingWritten.delete(basename(aside))
  }
}

export function writeFileAtomic(target: string, content: string | Uint8Array, mode?: number): Promise<void> {
  return writeAside(target, (aside) => writeFile(aside, content, { mode }))
}

/** `bytes` counts from the beginning. Whoever opens a pipe would wait for its writer. */
export async function digestOfFile(path: string, algorithm: string, bytes = Number.POSITIVE_INFINITY): Promise<string> {
  const { O_RDONLY, O_NONBLOCK = 0 } = constants
  const file = await open(path, O_RDONLY | O_NONBLOCK)
  const hash = createHash(algorithm)
  for await (const chunk of file.createReadStream({ highWaterMark: 1024 * 1024, end: bytes - 1 })) hash.update(chunk)
  return hash.digest('hex')
}

export function sha256OfFile(path: string): Promise<string> {
  return digestOfFile(path, 'sha256')
}
