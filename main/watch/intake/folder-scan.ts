import type { Dirent } from 'node:fs'
import { readdir } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { forEachAtOnce } from '@main/core/for-each-at-once'
import { OBS_LOGGER } from '@main/core/logger'
import { announceFailure } from '@main/watch/tables/announce'
import { type KnownFile, watchTaskDb } from '@main/watch/tables/watch-task-db'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { ScannedFile, WatchConfig } from '@shared/types/watch'
import { isLeftOut, isMedia } from './file-kinds'
import { type FoundFile, findFile, findMoved, findTaskOf, isOfSameDate } from './known-files'
import { moveTask } from './new-task'

const WatchScanConcurrency = 8
/** "Part 2" comes before "Part 10". */
const byPath = new Intl.Collator(undefined, { numeric: true })

/** Stands for what is no letter in today's coding, as in names from old systems. Nothing finds the file by that. */
const NO_LETTER = '\uFFFD'

/** Once: the task stays in the list. */
function tellOfName(watchConfigId: number, filePath: string): void {
  const { id } = watchTaskDb.create({ watchConfigId, filePath, fileName: basename(filePath), fileHash: '' })
  announceFailure(id, { message: I18nKey.watch.fsErrors.fileNameUnreadable })
}

/** The media in a watched folder that nobody has decided about yet. A subfolder that cannot be read is passed over. */
export async function scanForNewFiles(config: WatchConfig): Promise<ScannedFile[]> {
  const found: ScannedFile[] = []
  const folders = [config.folderPath]
  for (const folder of folders) {
    const entries = (await list(folder)).map((entry) => ({ entry, path: join(folder, entry.name) }))
    const wanted = entries.filter(({ path }) => !isLeftOut(config, path))
    if (config.recursive) folders.push(...wanted.filter(({ entry }) => entry.isDirectory()).map(({ path }) => path))
    const media = wanted.filter(({ entry, path }) => entry.isFile() && isMedia(path))
    const known = watchTaskDb.findByFilePaths(media.map(({ path }) => path))
    await forEachAtOnce(media, WatchScanConcurrency, async ({ entry: { name }, path }) => {
      const file = await findFile(path).catch(() => undefined)
      if (!file && path.includes(NO_LETTER) && known.get(path)?.length === 0) tellOfName(config.id, path)
      // Somebody is about to write into an empty one, and the watcher will tell.
      if (!file?.size) return
      if (await isNew(file, known.get(path) ?? [], config.id)) found.push({ path, name, size: file.size })
    })
  }
  return found.sort((one, other) => byPath.compare(one.path, other.path))
}

async function isNew(file: FoundFile, known: KnownFile[], configId: number): Promise<boolean> {
  const own = await findTaskOf(file, known)
  if (!own) {
    const moved = await findMoved(file, configId)
    return !moved || !moveTask(moved, file.path)
  }
  if (own.fileSize === file.size && !isOfSameDate(file, own)) {
    // It was only touched, and need not be read again for that.
    const { fileOrigin, fileModifiedAt } = file
    watchTaskDb.update(own.id, { fileOrigin, fileModifiedAt, updatedAt: own.updatedAt })
  }
  return false
}

async function list(currentDir: string): Promise<Dirent[]> {
  try {
    return await readdir(currentDir, { withFileTypes: true })
  } catch (error) {
    OBS_LOGGER.warn({
      event: 'watch.scan.read-dir-failed',
      context: { currentDir },
      extra: { error: tryGetErrorMessage(error) },
    })
    return []
  }
}
