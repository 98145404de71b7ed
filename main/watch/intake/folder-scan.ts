import type { Dirent } from 'node:fs'
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { forEachAtOnce } from '@main/core/for-each-at-once'
import { OBS_LOGGER } from '@main/core/logger'
import { isYtDlpTemporaryOrIntermediateFile } from '@main/link/file-names'
import { type KnownFile, watchTaskDb } from '@main/watch/tables/watch-task-db'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { ScannedFile, WatchConfig } from '@shared/types/watch'
import { isLeftOut, isSupportedFile } from './file-kinds'
import { computePartialHash, marksOf, readFileState } from './file-state'
import { type FoundFile, findMoved, isOfSameDate, isSeen } from './known-files'
import { moveTask } from './new-task'

const WatchScanConcurrency = 8
/** "Part 2" comes before "Part 10". */
const byPath = new Intl.Collator(undefined, { numeric: true })

/** The media in a watched folder that nobody has decided about yet. A subfolder that cannot be read is passed over. */
export async function scanForNewFiles(config: WatchConfig): Promise<ScannedFile[]> {
  const found: ScannedFile[] = []
  const folders = [config.folderPath]
  for (const folder of folders) {
    const entries = (await list(folder)).map((entry) => ({ entry, path: join(folder, entry.name) }))
    const wanted = entries.filter(({ path }) => !isLeftOut(config, path))
    if (config.recursive) folders.push(...wanted.filter(({ entry }) => entry.isDirectory()).map(({ path }) => path))
    const media = wanted.filter(
      ({ entry, path }) => entry.isFile() && isSupportedFile(path) && !isYtDlpTemporaryOrIntermediateFile(path),
    )
    const known = watchTaskDb.findNewestByFilePaths(media.map(({ path }) => path))
    await forEachAtOnce(media, WatchScanConcurrency, async ({ entry: { name }, path }) => {
      const state = await readFileState(path).catch(() => undefined)
      // Somebody is about to write into an empty one, and the watcher will tell.
      if (!state?.size) return
      const file = { path, size: state.size, ...marksOf(state) }
      if (await isNew(file, known.get(path), config.id)) found.push({ path, name, size: state.size })
    })
  }
  return found.sort((one, other) => byPath.compare(one.path, other.path))
}

async function isNew(file: FoundFile, newest: KnownFile | undefined, configId: number): Promise<boolean> {
  const isComparable = newest?.fileHash && newest.fileSize === file.size
  if (isSeen(file, newest) && !(isComparable && !isOfSameDate(file, newest))) return false
  if (isComparable) {
    // Touched, or replaced by one of the same length: only its content tells.
    const hash = await computePartialHash(file.path)
    if (!isSeen({ ...file, hash }, newest)) return true
    const { fileOrigin, fileModifiedAt } = file
    watchTaskDb.update(newest.id, { fileOrigin, fileModifiedAt, updatedAt: newest.updatedAt })
    return false
  }
  const moved = await findMoved(file, configId)
  return !moved || !moveTask(moved, file.path)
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
