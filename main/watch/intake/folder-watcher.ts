import { existsSync } from 'node:fs'
import { realpath, stat } from 'node:fs/promises'
import { basename, join, relative } from 'node:path'
import { CONFIG } from '@main/core/config'
import { lookInTurn } from '@main/core/disk-turns'
import { isSureBirth } from '@main/core/recording-home'
import type { WatchConfig } from '@shared/types/watch'
import { withTimeout } from '@shared/utils/with-timeout'
import type { FSWatcher as FSWatcherType } from 'chokidar'
import { isLeftOut, isMedia } from './file-kinds'
import { lookForLostName } from './folder-scan'
import { fileIntake } from './intake'

/** A full folder, or a busy disk, takes longer: it counts from the last file that was looked at. */
const WATCHER_READY_TIMEOUT_MS = 10_000
/** In each subfolder. */
const SCANNED_AT_ONCE = 16
/** A busy computer hears of a change a while later. */
const JUST_NOW_MS = 10_000

export interface FolderWatcher {
  close(): Promise<void>
  /** False once it hears nothing more: the folder has gone, if only for a moment, or that of another disk is there. */
  isInPlace(): Promise<boolean>
}

interface WatcherEvents {
  onError(error: unknown): void
  /** For what can be noticed at once. An unplugged disk may show in `isInPlace` only. */
  onLost(): void
}

/** Another disk under the same name is another place. */
const identityOf = (folderPath: string) =>
  lookInTurn(folderPath, () => stat(folderPath)).then(
    ({ dev, ino, birthtimeMs }) => `${dev}:${ino}:${birthtimeMs}`,
    () => undefined,
  )

/** Whether a folder in its old place got another date or other rights a moment ago, as at the end of `cp -a`. */
async function wasJustMarked(folderPath: string): Promise<boolean> {
  const folder = await stat(folderPath).catch(() => undefined)
  if (!folder) return false
  // Where disks keep no time of birth, the folder of the next one can look the same, but for its dates.
  return isSureBirth(Math.floor(folder.birthtimeMs)) || Date.now() - folder.ctimeMs < JUST_NOW_MS
}

/**
 * Reports every file that comes, changes or goes from now on. It fails when the folder tells nothing for 10 seconds;
 * `onError` is for what fails later.
 */
export async function openFolderWatcher(
  config: WatchConfig,
  { onError, onLost }: WatcherEvents,
): Promise<FolderWatcher> {
  const { id, folderPath, recursive } = config
  const { FSWatcher } = await import('chokidar')
  // A watched folder that is itself a link would report nothing.
  const root = await realpath(folderPath)
  const identity = await identityOf(folderPath)
  let isLost = false
  const isInPlace = async () => {
    isLost ||= (await identityOf(folderPath)) !== identity
    return !isLost
  }
  const toOwnPath = (path: string) => (root === folderPath ? path : join(folderPath, relative(root, path)))

  /** Many files whose state is asked for at once are answered in one go too, for which everybody else waits. */
  class PatientWatcher extends FSWatcher {
    override createScanStream(...[path, options]: Parameters<FSWatcherType['createScanStream']>) {
      return super.createScanStream(path, { ...options, highWaterMark: SCANNED_AT_ONCE })
    }
  }
  let lookedAt = 0
  const watcher = new PatientWatcher({
    ignored(path) {
      lookedAt++
      return isLeftOut(config, toOwnPath(path))
    },
    ignoreInitial: true,
    followSymlinks: false,
    alwaysStat: true,
    // One locked subfolder, such as a disk's lost+found, must not stop the rest.
    ignorePermissionErrors: true,
    ...(recursive ? {} : { depth: 0 }),
  })
  watcher.add(root)
  // When the folder or its disk goes, all files seem to be removed, and changed when another one takes its place.
  const onReport = async (report: () => unknown) => {
    if (await isInPlace()) report()
    else onLost()
  }
  watcher.on('add', (path, stats) => {
    if (stats?.isFile()) void onReport(() => fileIntake.queueFileForProcessing(toOwnPath(path), id))
  })
  watcher.on('change', (path, stats) => {
    if (stats?.isFile()) void onReport(() => fileIntake.onFileChanged(toOwnPath(path), id))
  })
  watcher.on('unlink', (path) => void onReport(() => fileIntake.onFileRemoved(toOwnPath(path))))
  const lose = () => {
    if (!isLost) onLost()
    isLost = true
  }
  watcher.on('unlinkDir', (path) => path === root && lose())
  // Nothing else tells of a card that was changed for another one in the same slot while the computer slept.
  watcher.on('raw', async (event, name, details) => {
    const { watchedPath = root } = details as { watchedPath?: string }
    const path = toOwnPath(join(watchedPath, name ?? ''))
    void lookForLostName(config, path)
    // The watcher passes over a file that was overwritten and given its old date, as recorders without a clock have it.
    if (event === 'change' && isMedia(path) && !isLeftOut(config, path)) {
      void onReport(() => fileIntake.queueFileForProcessing(path, id))
    }
    const isAboutRoot = watchedPath === root && name === basename(root)
    // A subfolder may have the same name.
    if (!CONFIG.isLinux || event !== 'rename' || !isAboutRoot || existsSync(join(root, name))) return
    const isSame = (await identityOf(folderPath)) === identity && (await wasJustMarked(folderPath))
    if (!isSame) lose()
  })

  const isReady = new Promise<void>((resolve, reject) => {
    watcher.once('ready', resolve)
    watcher.once('error', reject)
  })
  try {
    for (let before = lookedAt; (await withTimeout(isReady, WATCHER_READY_TIMEOUT_MS)).timedOut; before = lookedAt) {
      if (lookedAt === before) throw new Error('Watcher ready timeout')
    }
  } catch (error) {
    await watcher.close()
    throw error
  }
  watcher.on('error', onError)
  return { close: () => watcher.close(), isInPlace }
}
