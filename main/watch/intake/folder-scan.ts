import type { Dirent } from 'node:fs'
import { readdir } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { lookInTurn } from '@main/core/disk-turns'
import { forEachAtOnce } from '@main/core/for-each-at-once'
import { OBS_LOGGER } from '@main/core/logger'
import { isSureBirth } from '@main/core/recording-home'
import {
  contentOf,
  type FoundFile,
  findFile,
  findFiles,
  isSampled,
  isTouched,
  limitReading,
  MOST_READ,
  readMarks,
} from '@main/core/same-file'
import { announceFailure } from '@main/watch/tables/announce'
import { inSharedWrite } from '@main/watch/tables/shared-write'
import { type KnownFile, watchTaskDb } from '@main/watch/tables/watch-task-db'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { WatchTaskStatus } from '@shared/types/record-status'
import { BUSY_WATCH_TASK_STATUSES, type ScannedFile, type WatchConfig } from '@shared/types/watch'
import { isLeftOut, isMedia } from './file-kinds'
import { findMoved, findTaskOf } from './known-files'
import { keepKnowing, moveTask } from './new-task'

const WatchScanConcurrency = 8
/** "Part 2" comes before "Part 10". */
const byPath = new Intl.Collator(undefined, { numeric: true })

/** Stands for what is no letter in today's coding, as in names from old systems. Nothing finds the file by that. */
const NO_LETTER = '\uFFFD'

/** Once: the task stays in the list. */
async function tellOfName({ id: watchConfigId }: WatchConfig, filePath: string): Promise<void> {
  const isKnown = () => watchTaskDb.findByFilePath(filePath).length > 0
  if (isKnown() || (await findFile(filePath).catch(() => true)) || isKnown()) return
  const { id } = watchTaskDb.create({ watchConfigId, filePath, fileName: basename(filePath), fileHash: '' })
  announceFailure(id, { message: I18nKey.watch.fsErrors.fileNameUnreadable })
}

const isLostName = (path: string) => path.includes(NO_LETTER) && isMedia(path)

/** No watcher reports such a file: it is missed by its name. */
export async function lookForLostName(config: WatchConfig, path: string): Promise<void> {
  if (!isLostName(path) || isLeftOut(config, path)) return
  // It may have been deleted just now.
  if ((await list(dirname(path))).some(({ name }) => name === basename(path))) await tellOfName(config, path)
}

/** The media in a watched folder that nobody has decided about yet. A subfolder that cannot be read is passed over. */
export async function scanForNewFiles(config: WatchConfig): Promise<ScannedFile[]> {
  const found: ScannedFile[] = []
  const folders = [config.folderPath]
  const mayRead = limitReading()
  const declined = watchTaskDb.count({ watchConfigId: config.id, status: WatchTaskStatus.Skipped })
  const reading = { mayRead, areDeclinedRead: declined <= MOST_READ }
  for (const folder of folders) {
    const entries = (await list(folder)).map((entry) => ({ entry, path: join(folder, entry.name) }))
    const wanted = entries.filter(({ path }) => !isLeftOut(config, path))
    if (config.recursive) folders.push(...wanted.filter(({ entry }) => entry.isDirectory()).map(({ path }) => path))
    const media = wanted.filter(({ entry, path }) => entry.isFile() && isMedia(path))
    const paths = media.map(({ path }) => path)
    const known = watchTaskDb.findByFilePaths(paths)
    const files = await findFiles(paths)
    await forEachAtOnce(media, WatchScanConcurrency, async ({ entry: { name }, path }) => {
      const file = files.get(path)
      if (!file && isLostName(path)) await tellOfName(config, path)
      // Somebody is about to write into an empty one, and the watcher will tell.
      if (!file?.bytes) return
      if (await isNew(file, known.get(path) ?? [], config.id, reading)) found.push({ path, name, size: file.bytes })
    })
  }
  return found.sort((one, other) => byPath.compare(one.path, other.path))
}

interface Reading {
  mayRead: () => boolean
  areDeclinedRead: boolean
}

async function isNew(
  file: FoundFile,
  known: KnownFile[],
  configId: number,
  { mayRead, areDeclinedRead }: Reading,
): Promise<boolean> {
  const own = await findTaskOf(file, known, mayRead)
  if (!own) {
    const moved = await findMoved(file, configId)
    const marks = moved && (await readMarks(file.path))
    return !marks || !moveTask(moved, { ...file, ...marks })
  }
  // What lies there may be the next recording, which must not seem to be the one that is heard.
  if (BUSY_WATCH_TASK_STATUSES.includes(own.status)) return false
  const { bytes, madeAt: fileOrigin, changedAt: fileModifiedAt, touchedAt: fileTouchedAt } = file
  const hasNewDates =
    own.fileOrigin !== fileOrigin ||
    own.fileModifiedAt !== fileModifiedAt ||
    isTouched(file, { touchedAt: own.fileTouchedAt })
  const isDeclined = own.status === WatchTaskStatus.Skipped && areDeclinedRead
  // Only its content will tell it from that of another card, or from the next one of its name.
  const isRead = isSampled(own.fileHash)
  // What earlier versions kept does not know it again with another title.
  const isUnread = !isRead && (isDeclined || own.fileHash !== '' || !isSureBirth(fileOrigin)) && mayRead()
  // A source that is still to be deleted has to be the very file that was heard.
  const isRetitled = own.status === WatchTaskStatus.Completed && own.fileSize !== bytes && !own.waitsFor
  if (isRetitled || (isDeclined && (isUnread || (isRead && hasNewDates)))) {
    const marks = await readMarks(file.path)
    if (marks) await inSharedWrite(() => keepKnowing(own, { ...file, ...marks }))
  } else if (own.fileSize === bytes && !own.waitsFor && (hasNewDates || isUnread)) {
    // It need not be read again for another date.
    const fileHash = isUnread ? await contentOf(file.path, bytes) : own.fileHash
    const { updatedAt } = own
    watchTaskDb.update(own.id, { fileOrigin, fileModifiedAt, fileTouchedAt, fileHash, isCleared: false, updatedAt })
  }
  return false
}

async function list(currentDir: string): Promise<Dirent[]> {
  try {
    return await lookInTurn(currentDir, () => readdir(currentDir, { withFileTypes: true }))
  } catch (error) {
    OBS_LOGGER.warn({
      event: 'watch.scan.read-dir-failed',
      context: { currentDir },
      extra: { error: tryGetErrorMessage(error) },
    })
    return []
  }
}
