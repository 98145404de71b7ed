import { basename } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { sendMessageToMainWindow } from '@main/core/events/open-windows'
import { OBS_LOGGER } from '@main/core/logger'
import { readFileState } from '@main/core/same-file'
import { HeldUp } from '@main/watch/checks/held-up'
import { transcriptionQueue } from '@main/watch/runs/transcription-queue'
import { announceFailure } from '@main/watch/tables/announce'
import { inSharedWrite } from '@main/watch/tables/shared-write'
import { watchConfigDb } from '@main/watch/tables/watch-config-db'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { isDiskFull, isLibraryHeld, tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType } from '@shared/types/ipc'
import { WaitsFor, WatchConfigStatus, WatchTaskStatus } from '@shared/types/record-status'
import type { WatchConfig } from '@shared/types/watch'
import { isCaptionFile, isMedia, isUnfinished } from './file-kinds'
import { waitForFileStable } from './file-state'
import { isHiddenPath } from './hidden-mark'
import { createTasksForFiles } from './new-task'

const WatchEventThrottleDelay = 500
const WatchEventBatchSize = 50
const LAST_FILES_MS = 1000
const TRY_AGAIN_MS = 5000

interface Batch {
  paths: Set<string>
  timer: NodeJS.Timeout
}

/** Turns what the watchers report into tasks. Nothing here fails: one odd file must not stop a folder. */
export class FileIntake {
  private readonly batches = new Map<number, Batch>()
  /** Files on their way to a task, with the number of their last report. */
  private readonly underWay = new Map<string, { configId: number; report: number }>()

  /** Files often come in bursts, and are reported again while they are written. */
  queueFileForProcessing(filePath: string, configId: number): void {
    let batch = this.batches.get(configId)
    if (!batch) {
      batch = { paths: new Set(), timer: setTimeout(() => this.flushEventQueue(configId), WatchEventThrottleDelay) }
      this.batches.set(configId, batch)
    }
    batch.paths.add(filePath)
    if (batch.paths.size >= WatchEventBatchSize) this.flushEventQueue(configId)
  }

  flushEventQueue(configId: number): void {
    const paths = this.clearEventThrottleState(configId)
    for (const path of paths) void this.onFileAdded(path, configId)
  }

  /** Answers the paths that nobody will take in now. */
  clearEventThrottleState(configId: number): string[] {
    const batch = this.batches.get(configId)
    clearTimeout(batch?.timer)
    this.batches.delete(configId)
    return [...(batch?.paths ?? [])]
  }

  clearAllBatches(): void {
    for (const configId of [...this.batches.keys()]) this.clearEventThrottleState(configId)
  }

  isUnderWay(filePath: string): boolean {
    return this.underWay.has(filePath) || [...this.batches.values()].some(({ paths }) => paths.has(filePath))
  }

  /**
   * For the end of the watching. The user has had these files taken in already, so they must not be asked about them
   * later. Should one still be growing, its run notices. Nobody waits long for it, so of thousands the last are offered.
   */
  async takeInAtOnce(configId: number): Promise<void> {
    const startedAt = Date.now()
    const reported = this.clearEventThrottleState(configId)
    const waiting = [...this.underWay].flatMap(([path, file]) => (file.configId === configId ? path : []))
    const config = findActive(configId)
    if (!config) return
    const paths = [...new Set([...reported, ...waiting])]
    while (paths.length > 0 && Date.now() - startedAt < LAST_FILES_MS) {
      const media: string[] = []
      for (const path of paths.splice(0, WatchEventBatchSize)) {
        if (!isMedia(path)) continue
        if (!config.recursiveIncludeHidden && (await isHiddenPath(config.folderPath, path))) continue
        media.push(path)
      }
      await createTasksForFiles(configId, media)
    }
  }

  async onFileAdded(filePath: string, configId: number): Promise<void> {
    const leftOut = { configId, filePath, fileName: basename(filePath) }
    if (isMedia(filePath)) {
      await this.takeIn(filePath, configId, () =>
        sendMessageToMainWindow(IpcMainSendType.WatchFileHiddenFiltered, leftOut),
      )
    } else if (!isCaptionFile(filePath) && !isUnfinished(filePath)) {
      sendMessageToMainWindow(IpcMainSendType.WatchFileUnsupported, leftOut)
    }
  }

  /** Comes at almost every write, so it tells nobody about files that are left out. */
  async onFileChanged(filePath: string, configId: number): Promise<void> {
    if (isMedia(filePath)) await this.takeIn(filePath, configId)
  }

  /** A waiting task fails with its file. What runs or has ended goes its way. */
  async onFileRemoved(filePath: string): Promise<void> {
    const findWaiting = () =>
      watchTaskDb.findByFilePath(filePath).find(({ status }) => status === WatchTaskStatus.Pending)
    if (!findWaiting()) return
    // By now it may be back, or the task at work.
    if ((await readFileState(filePath).catch(() => true)) !== undefined) return
    // Whole folders go at once.
    await inSharedWrite(() => {
      const task = findWaiting()
      if (!task) return
      transcriptionQueue.removeFromQueue(task.id)
      announceFailure(task.id, new HeldUp(WaitsFor.File))
    })
  }

  private async takeIn(filePath: string, configId: number, onHidden?: () => void): Promise<void> {
    const report = (this.underWay.get(filePath)?.report ?? 0) + 1
    this.underWay.set(filePath, { configId, report })
    try {
      const config = findActive(configId)
      if (!config) return
      if (!config.recursiveIncludeHidden && (await isHiddenPath(config.folderPath, filePath))) return onHidden?.()
      if ((await waitForFileStable(filePath)) !== 'still' || !findActive(configId)) return
      await createTasksForFiles(configId, [filePath])
    } catch (error) {
      OBS_LOGGER.error({
        event: 'watch.file.added',
        message: 'Failed to add file to queue',
        context: { configId, filePath },
        extra: { error: tryGetErrorMessage(error) },
      })
      // Nobody reports the file again, and a full disk passes, as does another program's hold on the library.
      if (!isDiskFull(error) && !isLibraryHeld(error)) return
      await sleep(TRY_AGAIN_MS, undefined, { ref: false })
      if (this.underWay.get(filePath)?.report === report) return this.takeIn(filePath, configId, onHidden)
    } finally {
      // A later report of the same file has ended this wait, and goes on with its own.
      if (this.underWay.get(filePath)?.report === report) this.underWay.delete(filePath)
    }
  }
}

export const fileIntake = new FileIntake()

function findActive(configId: number): WatchConfig | undefined {
  const config = watchConfigDb.findById(configId)
  return config && !config.deleted && config.status === WatchConfigStatus.Active ? config : undefined
}
