import { mkdir, open, readlink, symlink } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { CONFIG } from './config'
import { asidePath, pathExists, writeAside } from './files'
import { type Held, hold, holdFolder, linkToOpen } from './open-folder'
import { realLocation } from './real-location'
import { removeFile } from './remove'

/** Where a file really lies, as the system spells it: a disk without capitals keeps the spelling of whoever came first. */
export async function placeOf(path: string): Promise<string> {
  return CONFIG.isLinux ? hold(path, ({ place }) => readlink(place)) : (realLocation(path) ?? path)
}

/**
 * Gives programs a path to the file `name` that nobody else can change, and that ends in the same way; `place` leads to
 * the open file. Where the user's data lies on a disk without links, as on some network drives, they get `name` itself.
 */
export async function underOwnName<Result>(
  place: string,
  name: string,
  use: (path: string) => Promise<Result>,
): Promise<Result> {
  const { outputJsonDir } = CONFIG.whisperCpp
  await mkdir(outputJsonDir, { recursive: true })
  const path = asidePath(join(outputJsonDir, basename(name)))
  const isLinked = await symlink(place, path).then(
    () => pathExists(path),
    () => false,
  )
  try {
    return await use(isLinked ? path : name)
  } finally {
    await removeFile(path)
  }
}

/** The same for a file that others could replace. Of any other, programs get the path. */
export function lendFile<Result>(path: string, use: (path: string) => Promise<Result>): Promise<Result> {
  const lend = ({ place, isOpenToOthers }: Held) => (isOpenToOthers ? underOwnName(place, path, use) : use(path))
  return hold(path, lend, { isGuarded: true })
}

/**
 * As `writeAside`, for another program: on its command line, everybody can read where it writes. With `isNew`, a file of
 * that name stays: since somebody found none, others may have put a link to a private folder in the place of this one.
 */
export async function writeAsideByProgram<Result>(
  target: string,
  write: (aside: string) => Promise<Result>,
  { isNew = false } = {},
): Promise<Result> {
  if (!CONFIG.isLinux) return writeAside(target, write)
  await mkdir(dirname(target), { recursive: true })
  return holdFolder(dirname(target), async (place, isShared) => {
    if (!isShared) return writeAside(target, write)
    const path = join(place, basename(target))
    if (isNew && (await pathExists(path))) throw new Error(`Output file already exists: ${target}`)
    return writeAside(path, async (aside) => {
      const file = await open(aside, 'wx')
      return underOwnName(linkToOpen(file), aside, write).finally(() => file.close())
    })
  })
}
