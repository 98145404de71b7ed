import { readdir, realpath, stat } from 'node:fs/promises'
import { dirname } from 'node:path'
import { app } from '@platform'
import { I18nKey } from '@shared/i18n/keys'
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

/** Folders that were picked while their disk was away. */
const wanted = new Set<string>()

app.on('paths-chosen', async (paths, how) => {
  if (how !== 'drop') for (const path of paths) if (await isDiskAway(path)) wanted.add(path)
})

/** For what the user has us write. Its disk may never come back, so whoever then picks the folder itself gets it. */
export async function isDiskMissing(path: string): Promise<boolean> {
  const around = [...wanted].filter((folder) => isInside(folder, path))
  if (await isDiskAway(path)) return around.length === 0
  for (const folder of around) wanted.delete(folder)
  return false
}

export async function assertDisk(path: string): Promise<void> {
  if (await isDiskMissing(path)) throw new Error(I18nKey.error.diskMissing)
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
