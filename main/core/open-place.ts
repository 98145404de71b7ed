import { type FileHandle, mkdir, open, readlink, rm, stat, symlink } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { CONFIG } from './config'
import { asidePath, pathExists, writeAside } from './files'
import { realLocation } from './real-location'

// Where other accounts may write too, they can put a link to one of the user's files in the place of a file, or of a
// folder above it, between any two steps of ours. What is open stays what it is. Only Linux has paths that lead there.

export const linkToOpen = ({ fd }: FileHandle) => `/proc/${process.pid}/fd/${fd}`

/** Whether other accounts may put another file under the name of one. */
export async function isSharedFolder(folder: string): Promise<boolean> {
  const { uid, mode } = await stat(folder)
  return process.getuid !== undefined && (uid !== process.getuid() || (mode & 0o022) !== 0)
}

/** Where an open file really lies, as the system spells it. */
export const placeOfOpen = (file: FileHandle) => readlink(linkToOpen(file))

/** To be compared with `placeOfOpen`: a disk without capitals keeps the spelling of whoever came first. */
export async function placeOf(path: string): Promise<string> {
  if (!CONFIG.isLinux) return realLocation(path) ?? path
  const file = await open(path)
  return placeOfOpen(file).finally(() => file.close())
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

/** For a look at a file and then its deletion: `use` gets a path to it in one and the same folder, and that one's place. */
export async function inOneFolder<Result>(
  path: string,
  use: (path: string, folder: string) => Promise<Result>,
): Promise<Result> {
  if (!CONFIG.isLinux) return use(path, await placeOf(dirname(path)))
  const folder = await open(dirname(path))
  try {
    return await use(join(linkToOpen(folder), basename(path)), await placeOfOpen(folder))
  } finally {
    await folder.close()
  }
}
