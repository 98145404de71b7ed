import { constants } from 'node:fs'
import { type FileHandle, mkdir, open, readlink, rm, symlink } from 'node:fs/promises'
import { basename, dirname, join, relative, sep } from 'node:path'
import { CONFIG } from './config'
import { asidePath, pathExists, writeAside } from './files'
import { isSharedFolder, linkToOpen } from './open-folder'
import { realLocation } from './real-location'

/** Where a file really lies, as the system spells it: a disk without capitals keeps the spelling of whoever came first. */
export async function placeOf(path: string): Promise<string> {
  if (!CONFIG.isLinux) return realLocation(path) ?? path
  const file = await open(path)
  return readlink(linkToOpen(file)).finally(() => file.close())
}

/**
 * Gives programs a path to the open file `name` that nobody else can change, and that ends in the same way. Where the
 * user's data lies on a disk without links, as on some network drives, they get `name` itself.
 */
export async function underOwnName<Result>(
  file: FileHandle,
  name: string,
  use: (path: string) => Promise<Result>,
): Promise<Result> {
  const { outputJsonDir } = CONFIG.whisperCpp
  await mkdir(outputJsonDir, { recursive: true })
  const path = asidePath(join(outputJsonDir, basename(name)))
  const isLinked = await symlink(linkToOpen(file), path).then(
    () => pathExists(path),
    () => false,
  )
  try {
    return await use(isLinked ? path : name)
  } finally {
    await rm(path, { force: true })
  }
}

/** As `writeAside`, for another program: on its command line, everybody can read where it writes. */
export function writeAsideByProgram<Result>(target: string, write: (aside: string) => Promise<Result>) {
  return writeAside(target, async (aside) => {
    if (!CONFIG.isLinux || !(await isSharedFolder(dirname(aside)))) return write(aside)
    const file = await open(aside, 'wx')
    return underOwnName(file, aside, write).finally(() => file.close())
  })
}

/** Opens what lies in `root`, at any depth. On Linux, no link below that is followed. Does not wait for a pipe's writer. */
export async function openInside(root: string, path: string): Promise<FileHandle> {
  const { O_RDONLY, O_NONBLOCK = 0, O_NOFOLLOW = 0 } = constants
  if (!CONFIG.isLinux) return open(path, O_RDONLY | O_NONBLOCK)
  let place = await open(root)
  for (const name of relative(root, path).split(sep).filter(Boolean)) {
    const folder = place
    place = await open(join(linkToOpen(folder), name), O_RDONLY | O_NONBLOCK | O_NOFOLLOW).finally(() => folder.close())
  }
  return place
}

/** For a look at a file in `root` and then its deletion: `use` gets a path to it that stays in one and the same folder. */
export async function inOneFolder<Result>(
  root: string,
  path: string,
  use: (path: string) => Promise<Result>,
): Promise<Result> {
  if (!CONFIG.isLinux) return use(path)
  const folder = await openInside(root, dirname(path))
  try {
    return await use(join(linkToOpen(folder), basename(path)))
  } finally {
    await folder.close()
  }
}
