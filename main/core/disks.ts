import { readdir, realpath, stat } from 'node:fs/promises'
import { dirname } from 'node:path'
import { tryGetErrorMessage } from '@shared/log/errors'
import { configStore } from './config-store'
import { isInside } from './files'
import { OBS_LOGGER } from './logger'

// Where a disk was, an empty folder can remain that looks as good as any. What is written there is hidden once the disk
// is back, and keeps some from coming back at all. So we remember on which folders disks have their tops.

/** Since the start. */
const seen = new Set<string>()
const remembered = () => configStore.getValue('watchedDisks') ?? []

/** A link to it may lie on yet another disk. */
async function isTop(path: string): Promise<boolean> {
  return (await stat(path)).dev !== (await stat(dirname(await realpath(path)))).dev
}

/** For a folder that is in use, and there. */
export async function noteDiskOf(path: string): Promise<void> {
  let top = path
  while (!(await isTop(top))) {
    if (top === dirname(top)) return
    top = dirname(top)
  }
  seen.add(top)
  if (!remembered().includes(top)) keep([...remembered(), top])
}

export async function isDiskAway(path: string): Promise<boolean> {
  for (const top of new Set([...seen, ...remembered()])) {
    if (!isInside(top, path) || (await isTop(top).catch(() => false))) continue
    // Long ago it may have been one. Whoever puts files there since wants the folder itself.
    if (seen.has(top) || (await readdir(top).catch(() => [])).length === 0) return true
  }
  return false
}

/** For a folder that is no longer used. */
export function forgetDisk(top: string): void {
  seen.delete(top)
  if (remembered().includes(top)) keep(remembered().filter((disk) => disk !== top))
}

function keep(disks: string[]): void {
  try {
    configStore.setValue('watchedDisks', disks)
  } catch (error) {
    OBS_LOGGER.warn({ event: 'disks', message: 'Cannot keep the disks', extra: { error: tryGetErrorMessage(error) } })
  }
}
