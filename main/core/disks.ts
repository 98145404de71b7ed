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

/** Of the disks on which the path lies, those that are missing. */
async function findAway(path: string): Promise<string[]> {
  const away: string[] = []
  for (const top of new Set([...seen, ...remembered()])) {
    if (!isInside(top, path) || (await isTop(top).catch(() => false))) continue
    // Long ago it may have been one. Whoever puts files there since wants the folder itself.
    if (seen.has(top) || (await readdir(top).catch(() => [])).length === 0) away.push(top)
  }
  return away
}

export const isDiskAway = async (path: string) => (await findAway(path)).length > 0

// A disk may never come back. So whoever picks a folder in its place gets that, for all purposes and from then on. Of
// thousands of files, which lie in one folder, the first tells enough.
app.on('paths-chosen', async ([path = ''], how) => {
  if (how === 'drop') return
  forget(await findAway(path))
  // Its disk may be gone before anything is put there. What is to be saved is not there yet.
  await noteDiskOf(path).catch(() => {})
})

export async function assertDisk(path: string): Promise<void> {
  if (await isDiskAway(path)) throw new Error(I18nKey.error.diskMissing)
}

function forget(tops: string[]): void {
  for (const top of tops) seen.delete(top)
  if (remembered().some((disk) => tops.includes(disk))) keep(remembered().filter((disk) => !tops.includes(disk)))
}

function keep(disks: string[]): void {
  try {
    configStore.setValue('watchedDisks', disks)
  } catch (error) {
    OBS_LOGGER.warn({ event: 'disks', message: 'Cannot keep the disks', extra: { error: tryGetErrorMessage(error) } })
  }
}
