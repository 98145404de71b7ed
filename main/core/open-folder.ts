import { type BigIntStats, constants, type Stats } from 'node:fs'
import { type FileHandle, lstat, mkdir, open, readdir, rm, rmdir, stat } from 'node:fs/promises'
import { join, relative, sep } from 'node:path'
import { errorCode } from '@shared/log/errors'

// Where other accounts may write too, they can rename what lies there between any two steps of ours, and put a link to
// one of the user's own files or folders in its place. What is open stays what it is. Only Linux has paths that lead there.

const isLinux = process.platform === 'linux'
const { O_RDONLY, O_DIRECTORY = 0, O_NOFOLLOW = 0 } = constants

export const linkToOpen = ({ fd }: FileHandle) => `/proc/${process.pid}/fd/${fd}`

/** Whether other accounts may put another file under the name of one. */
export async function isSharedFolder(folder: string): Promise<boolean> {
  const { uid, mode } = await stat(folder)
  return process.getuid !== undefined && (uid !== process.getuid() || (mode & 0o022) !== 0)
}

/** A link that somebody else has made leads wherever that account likes. Those of the administrator are fine. */
export const isForeignLink = (found: Stats | BigIntStats) =>
  found.isSymbolicLink() && process.getuid !== undefined && ![0, process.getuid()].includes(Number(found.uid))

/** Opens a file or a folder to read it, by no foreign link. */
export async function openOwn(path: string, flags = O_RDONLY): Promise<FileHandle> {
  const found = await lstat(path)
  const isOwnLink = found.isSymbolicLink() && !isForeignLink(found)
  return open(path, flags | (isOwnLink ? 0 : O_NOFOLLOW))
}

/** `use` gets a path to this very folder, whatever takes its place meanwhile. */
export async function insideFolder<Result>(path: string, use: (place: string) => Promise<Result>): Promise<Result> {
  if (!isLinux) return use(path)
  const folder = await openOwn(path, O_RDONLY | O_DIRECTORY)
  try {
    return await use(linkToOpen(folder))
  } finally {
    await folder.close()
  }
}

/** `insideFolder` for one at any depth in `root`, made where it is missing. No foreign link on the way is followed. */
export async function insideFolderBelow<Result>(
  root: string,
  path: string,
  use: (place: string) => Promise<Result>,
): Promise<Result> {
  await mkdir(root, { recursive: true })
  const [name, ...rest] = relative(root, path).split(sep)
  return insideFolder(root, (place) => {
    const next = name && join(place, name)
    return next ? insideFolderBelow(next, join(next, ...rest), use) : use(place)
  })
}

/** Removes a file, a link or a folder with all that is in it, and nothing that lies elsewhere. */
export async function removeTree(path: string): Promise<void> {
  if (!isLinux) return rm(path, { recursive: true, force: true })
  const folder = await open(path, O_RDONLY | O_DIRECTORY | O_NOFOLLOW).catch((error) => {
    if (['ENOENT', 'ENOTDIR', 'ELOOP'].includes(errorCode(error) ?? '')) return undefined
    throw error
  })
  if (!folder) return rm(path, { force: true })
  try {
    const place = linkToOpen(folder)
    for (const name of await readdir(place)) await removeTree(join(place, name))
  } finally {
    await folder.close()
  }
  await rmdir(path)
}
