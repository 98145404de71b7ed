import { readlinkSync, realpathSync } from 'node:fs'
import { basename, dirname, isAbsolute, join, relative, sep } from 'node:path'
import { isInside } from './files'

const MOST_LINKS = 40

/**
 * Where the operating system would end up when it opens or creates `path`, with every link followed.
 * The path need not exist. Undefined for a circle of links.
 */
export function realLocation(path: string, linksFollowed = 0): string | undefined {
  if (linksFollowed > MOST_LINKS) return undefined
  try {
    return realpathSync.native(path)
  } catch {
    const parent = dirname(path)
    if (parent === path) return path
    const folder = realLocation(parent, linksFollowed)
    if (folder === undefined) return undefined
    const entry = join(folder, basename(path))
    // Writing through a dangling link creates its target, so the target is what counts.
    const target = linkTarget(entry)
    if (target === undefined) return entry
    return realLocation(isAbsolute(target) ? target : folder + sep + target, linksFollowed + 1)
  }
}

function linkTarget(path: string): string | undefined {
  try {
    return readlinkSync(path)
  } catch {
    return undefined
  }
}

/** `path` by the real place of the `folder` around it: whatever leads to a folder is the choice of the user who named it. */
export function belowChosen(folder: string, path: string): string {
  const place = isInside(folder, path) ? realLocation(folder) : undefined
  return place ? join(place, relative(folder, path)) : path
}
