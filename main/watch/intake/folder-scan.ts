import type { Dirent } from 'node:fs'
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { OBS_LOGGER } from '@main/core/logger'
import { isYtDlpTemporaryOrIntermediateFile } from '@main/link/file-names'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { ScannedFile, WatchConfig } from '@shared/types/watch'
import { isLeftOut, isSupportedFile } from './file-kinds'
import { readFileState } from './file-state'
import { isSeen, isSeenForSure } from './known-files'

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
    const inDoubt = media.filter(({ path }) => {
      const newest = known.get(path)
      return !newest || !isSeenForSure(newest)
    })
    await forEachConcurrent(inDoubt, WatchScanConcurrency, async ({ entry, path }) => {
      const state = await readFileState(path).catch(() => undefined)
      if (state && !isSeen({ path, size: state.size }, known.get(path))) {
        found.push({ path, name: entry.name, size: state.size })
      }
    })
  }
  return found.sort((one, other) => byPath.compare(one.path, other.path))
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

async function forEachConcurrent<Item>(items: Item[], width: number, work: (item: Item) => Promise<void>) {
  const rest = items.values()
  const worker = async () => {
    for (const item of rest) await work(item)
  }
  await Promise.all(Array.from({ length: width }, worker))
}
