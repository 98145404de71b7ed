import { open, readlink } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { CONFIG } from './config'
import { realLocation } from './real-location'

/** Leads to an open file or folder, whatever others have put under its name by now. Only Linux knows such links. */
export const linkToOpen = ({ fd }: { fd: number }) => `/proc/${process.pid}/fd/${fd}`

/**
 * Whoever may write above a folder can put a link to another one in its place, between a look at a file and its
 * deletion. `use` gets a path on which both meet the same folder, and the place where that really lies.
 */
export async function inOneFolder<Result>(
  path: string,
  use: (path: string, folder: string) => Promise<Result>,
): Promise<Result> {
  if (!CONFIG.isLinux) return use(path, realLocation(dirname(path)) ?? dirname(path))
  const folder = await open(dirname(path))
  try {
    return await use(join(linkToOpen(folder), basename(path)), await readlink(linkToOpen(folder)))
  } finally {
    await folder.close()
  }
}
