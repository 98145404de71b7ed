import { stat } from 'node:fs/promises'
import { homedir } from 'node:os'
import { dirname, parse } from 'node:path'
import { sha256OfFile } from '@main/core/files'
import { isSureBirth } from '@main/core/recording-home'
import { findFiles, isAsDated, isSameContent } from '@main/core/same-file'
import { findWhereabouts, isInPlace, MAY_COME_BACK, marksOfTask } from '@main/watch/intake/known-files'
import { watchConfigDb } from '@main/watch/tables/watch-config-db'
import { type KnownFile, type TaskRow, watchTaskDb } from '@main/watch/tables/watch-task-db'
import { WaitsFor } from '@shared/types/record-status'
import type { WatchConfig } from '@shared/types/watch'

// A recording that was to stay (left out, failed, or heard before its folder's sources were to go) can come in as a new
// one: renamed, cut, in another format. It is then heard like any other, and may be all that is left.

/** Everywhere else, a trash takes the room of the disk itself, which on a card is that of the next recordings. */
async function hasHomeTrash(folder: string): Promise<boolean> {
  const [place, home] = await Promise.all([folder, homedir()].map((path) => stat(path).catch(() => undefined)))
  return !place || !home || place.dev === home.dev
}

async function findGone(kept: KnownFile[]): Promise<KnownFile[]> {
  const files = await findFiles(kept.map(({ filePath }) => filePath))
  const gone: KnownFile[] = []
  for (const known of kept) {
    const file = files.get(known.filePath)
    if (file && isAsDated(file, marksOfTask(known, file))) continue
    if (['gone', 'overwritten'].includes(await findWhereabouts(known))) gone.push(known)
  }
  return gone
}

/** A copy, one in another format in whichever subfolder, or what somebody has made of it where it lay. */
async function isMadeOf(known: KnownFile, { filePath, fileName, fileHash }: TaskRow): Promise<boolean> {
  if (known.filePath === filePath) return !MAY_COME_BACK.includes(await findWhereabouts(known))
  const isInOtherFormat = known.fileName !== fileName && fileName.startsWith(`${parse(known.fileName).name}.`)
  return isInOtherFormat || isSameContent(known.fileHash, fileHash)
}

/** It was on this disk before the folder was added, and was renamed, moved there or taken out of the trash since. */
function wasThereBefore({ fileOrigin, fileTouchedAt }: TaskRow, { createdAt }: WatchConfig): boolean {
  const addedAt = Date.parse(createdAt)
  return isSureBirth(fileOrigin ?? 0) && (fileOrigin ?? 0) < addedAt && (fileTouchedAt ?? 0) > addedAt
}

/** Whether a source may be one that was to stay. */
export async function mayBeKept(task: TaskRow, config: WatchConfig): Promise<boolean> {
  if (watchConfigDb.isUndecided(config.id) || wasThereBefore(task, config)) return true
  if (await hasHomeTrash(dirname(task.filePath))) return watchTaskDb.findKept(config, task, 1).length > 0
  const kept = watchTaskDb.findKept(config, task)
  for (const known of kept) if (await isMadeOf(known, task)) return true
  return (await findGone(kept)).length > 0
}

/**
 * For a folder that was just found, or goes on with nothing new in it. What has gone from a card since the last time was
 * deleted by its recorder or its user, and would send all that comes to the trash of that card. But what waits there already
 * may be all that is left of an old one.
 */
export async function forgetOld(config: WatchConfig): Promise<void> {
  const { id, folderPath, deleteSourceFile } = config
  const isOnCard = deleteSourceFile && !(await hasHomeTrash(folderPath))
  const gone = isOnCard ? await findGone(watchTaskDb.findKept(config)) : []
  if (gone.length === 0 && !watchConfigDb.isUndecided(id)) return
  for (const unsettled of watchTaskDb.findUnsettled(config)) {
    // One that its card can never read would keep all others from being forgotten for ever.
    const mayBeWorn = unsettled.waitsFor === WaitsFor.Folder
    if (mayBeWorn && !(await sha256OfFile(unsettled.filePath).catch(() => undefined))) continue
    if (await isInPlace(unsettled)) return
  }
  for (const { id: taskId, updatedAt } of gone) watchTaskDb.update(taskId, { isCleared: true, updatedAt })
  watchConfigDb.noteUndecided(config, false)
}
