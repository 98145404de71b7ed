import { onceLibraryIsFree } from '@main/core/database/query-helpers'
import { KeyedLock } from '@main/core/keyed-lock'
import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import { observeEvent } from '@main/core/observe-event'
import { spaceAction } from '@main/library/space.action'
import { I18nKey } from '@shared/i18n/keys'
import { isDiskFull, tryGetErrorMessage } from '@shared/log/errors'
import { WaitsFor, WatchConfigPauseReason, WatchConfigStatus } from '@shared/types/record-status'
import {
  FileSystemErrorType,
  type PreResumeCheckResult,
  type ScannedFile,
  type StartupPendingConfig,
  type WatchConfig,
} from '@shared/types/watch'
import { withTimeout } from '@shared/utils/with-timeout'
import { fileSystemValidator, type Validation } from './checks/file-system-validator'
import type { HeldUp } from './checks/held-up'
import { failInterruptedTasks, recoverInterruptedTasks } from './checks/recovery'
import { clearAllTimers } from './intake/file-state'
import { scanForNewFiles } from './intake/folder-scan'
import { type FolderWatcher, openFolderWatcher } from './intake/folder-watcher'
import { fileIntake } from './intake/intake'
import { applySelection, type Selection } from './intake/selection'
import { holdTasks } from './runs/held-tasks'
import { forgetOld } from './runs/kept-recordings'
import { taskHandler } from './runs/task-handler'
import { watchTaskProcessor } from './runs/task-processor'
import { transcriptionQueue } from './runs/transcription-queue'
import { failMissingFiles, goOnWithTasks, goOnWithWaiting, hasShortage, noteFolderShortage } from './runs/waiting-tasks'
import { watchConfigDb } from './tables/watch-config-db'

/** Between two looks at whether the folders are still there. */
const LOOK_INTERVAL_MS = 30_000
/** Reading the beginning of a file can take for ever on a disk that is being unplugged. */
const LAST_FILES_TIMEOUT_MS = 2000
const { Active, Paused } = WatchConfigStatus
const { Error: Broken } = WatchConfigPauseReason

/** Watches the folders of the current space, each by one watcher, and keeps the queue of their files running. */
export class WatchService {
  /** Settles when the last run's tasks are settled and the queue is open. Nothing while the service is stopped. */
  private running?: Promise<void>
  private spaceId?: number
  private lookTimer?: NodeJS.Timeout
  private readonly watchers = new Map<number, FolderWatcher>()
  /** What came to folders while nobody watched them, for the user to choose from. */
  private readonly offeredFiles = new Map<number, ScannedFile[]>()
  /** Start-up, pages and the looks at the folders can all want the same one at once. */
  private readonly folderLock = new KeyedLock<number>()
  private readonly beingLookedAt = new Set<number>()

  /** May be called again at any time: a folder that is watched is left as it is. */
  start(spaceId: number): Promise<void> {
    return observeOperation({
      event: 'watch.service.start',
      context: { spaceId },
      handler: async (operation) => {
        this.running ??= this.begin()
        await this.running
        this.spaceId = spaceId
        const configs = watchConfigDb.findBySpaceId(spaceId)
        await Promise.all(configs.map(({ id }) => this.folderLock.run(id, () => this.enter(id))))
        const context = { watcherCount: this.watchers.size, totalPendingConfigs: this.offeredFiles.size }
        operation.end({ status: 'success', message: 'Watch service started', context })
      },
    })
  }

  /** For the end of the application. Runs are not waited for. */
  stop(): Promise<void> {
    return observeOperation({
      event: 'watch.service.stop',
      context: { watcherCount: this.watchers.size },
      handler: async () => {
        if (!this.running) return
        this.running = undefined
        clearInterval(this.lookTimer)
        transcriptionQueue.stop()
        watchTaskProcessor.interruptAll()
        await takeInLastFiles([...this.watchers.keys()])
        clearAllTimers()
        fileIntake.clearAllBatches()
        const watchers = [...this.watchers.values()]
        this.watchers.clear()
        await Promise.all(watchers.map((watcher) => watcher.close()))
      },
    })
  }

  /** What waits there goes on waiting until the space is entered again. */
  async leaveSpace(spaceId: number): Promise<void> {
    if (this.spaceId === spaceId) this.spaceId = undefined
    await takeInLastFiles(watchConfigDb.findActiveBySpaceId(spaceId).map(({ id }) => id))
    watchConfigDb.pauseActiveBySpaceId(spaceId, WatchConfigPauseReason.SpaceSwitch)
    for (const { id } of watchConfigDb.findBySpaceId(spaceId)) {
      await this.pauseWatcher(id)
      await holdTasks(id)
    }
  }

  /** Starts the folder's watcher, unless it has one or is paused, and then makes tasks of the chosen files. */
  addWatcher(config: WatchConfig, selection?: Selection): Promise<Validation> {
    return this.folderLock.run(config.id, () => this.watch(config, selection))
  }

  /** Starts anew, with the folder's settings as they are now. Its waiting tasks go on too. */
  resumeWatcher(config: WatchConfig, selection?: Selection): Promise<Validation> {
    return this.folderLock.run(config.id, async () => {
      await this.close(config.id)
      const result = await this.watch(config, selection)
      if (result.valid) await goOnWithTasks(config.id)
      return result
    })
  }

  /** Whoever calls this has set the folder's status. Tasks that wait or run go on. */
  pauseWatcher(configId: number): Promise<void> {
    return this.folderLock.run(configId, async () => {
      this.offeredFiles.delete(configId)
      fileIntake.clearEventThrottleState(configId)
      await this.close(configId)
    })
  }

  /** For folders that came to this space with a removed one. */
  async closePausedWatchers(spaceId: number): Promise<void> {
    const paused = watchConfigDb.findBySpaceId(spaceId).filter(({ status }) => status === Paused)
    await Promise.all(
      paused.map(async ({ id }) => {
        await this.pauseWatcher(id)
        if (!watchConfigDb.isAtWork(id)) await holdTasks(id)
      }),
    )
  }

  /** Another disk in its place is noticed here before its files are taken for those of the tasks. */
  async keepInPlace(configId: number): Promise<void> {
    if ((await this.watchers.get(configId)?.isInPlace()) === false) await this.renew(configId)
  }

  /** Tells the window too. Answers whether the folder is gone or locked, and its tasks have to wait for it. */
  async pauseIfBroken(config: WatchConfig): Promise<boolean> {
    const { valid } = await fileSystemValidator.checkConfigFolder(config)
    if (valid) return false
    this.giveUp(config.id)
    await this.pauseWatcher(config.id)
    return true
  }

  /** For what would fail all its tasks. They wait until there is room, or the model. */
  async pauseIfShared(config: WatchConfig, heldUp: HeldUp): Promise<void> {
    if (!noteFolderShortage(heldUp, config)) return
    fileSystemValidator.noteBroken(config.id)
    await this.pauseFor(config, heldUp.message)
  }

  /**
   * Folders and whole disks go and come back, and no system reports that reliably. The folder is watched again by itself
   * then, and what came meanwhile is offered.
   */
  async lookAfterFolders(): Promise<void> {
    if (this.spaceId === undefined) return
    const configs = watchConfigDb.findBySpaceId(this.spaceId)
    await Promise.all(configs.map((config) => this.lookAfter(config)))
  }

  getState() {
    const { running, watchers, offeredFiles } = this
    return { isRunning: running !== undefined, watchedFolders: watchers.size, waitingFolders: offeredFiles.size }
  }

  /** The folders as they are now: they can be edited while their files wait. */
  getStartupPendingConfigs(): StartupPendingConfig[] {
    return [...this.offeredFiles].flatMap(([id, newFiles]) => {
      const config = watchConfigDb.findById(id)
      return config ? [{ config, newFiles }] : []
    })
  }

  /** Nothing happens for a folder that no longer waits for a choice. */
  async confirmStartupConfig(configId: number, selectedFilePaths: readonly string[]): Promise<void> {
    const allScannedFiles = this.offeredFiles.get(configId)
    const config = watchConfigDb.findById(configId)
    if (allScannedFiles && config) await this.addWatcher(config, { selectedFilePaths, allScannedFiles })
  }

  /** Finds nothing in a folder that is gone: its files are not lost. */
  async preResumeCheck(config: WatchConfig): Promise<PreResumeCheckResult> {
    const folder = await fileSystemValidator.validateWatchFolder(config.folderPath)
    if (!folder.valid) return { newFiles: [], deletedTasks: [] }
    const newFiles = await scanForNewFiles(config)
    if (newFiles.length > 0) watchConfigDb.noteUndecided(config, true)
    return { newFiles, deletedTasks: await failMissingFiles(config.id) }
  }

  private async begin(): Promise<void> {
    transcriptionQueue.setTaskHandler(taskHandler(this))
    // The start goes on if this fails.
    const fault = await onceLibraryIsFree(recoverInterruptedTasks).catch((error: unknown) => error)
    transcriptionQueue.start()
    if (isDiskFull(fault)) void failInterruptedTasks().catch(() => {})
    this.lookTimer = setInterval(() => void this.lookAfterFolders(), LOOK_INTERVAL_MS)
    this.lookTimer.unref()
  }

  /** Half entered, as when another program holds the library just then, its waiting tasks would never go on. */
  private enter(id: number, wasLost?: boolean): Promise<void> {
    return this.takeUp(id, wasLost).catch(async (error) => {
      await this.close(id)
      // The next look tries again.
      fileSystemValidator.noteBroken(id)
      throw error
    })
  }

  /**
   * Watches the folder again, unless the user has paused it, and goes on with its tasks. One that was only paused because
   * it could not be used is tried again.
   */
  private async takeUp(id: number, wasLost = false): Promise<void> {
    const stored = watchConfigDb.findById(id)
    if (!stored || stored.deleted || this.watchers.has(id)) return
    const { status, pauseReason } = stored
    if (status === Paused && pauseReason !== Broken && !watchConfigDb.isAtWork(id)) return
    // Who has paused a folder, or left its disk in a drawer, need not hear at each start that it is not there.
    const isThere = status === Active || (await this.isUsable(stored))
    if (!isThere) return fileSystemValidator.noteBroken(id)

    if (status === Active || pauseReason === Broken) {
      // Without need it would change the folder's place in the list.
      const config = (status === Paused && watchConfigDb.updateStatus(id, Active, null)) || stored
      if (!(await this.open(config)).valid) return this.giveUp(id)
      await forgetOld(config)
      const newFiles = (await scanForNewFiles(config)).filter(({ path }) => !fileIntake.isUnderWay(path))
      if (newFiles.length > 0) {
        this.offeredFiles.set(id, newFiles)
        watchConfigDb.noteUndecided(config, true)
      }
    }
    await goOnWithTasks(id)
    fileSystemValidator.noteUsable(stored, wasLost)
  }

  /** The user's own pause stays one. */
  private giveUp(configId: number): void {
    if (watchConfigDb.findById(configId)?.status === Active) watchConfigDb.updateStatus(configId, Paused, Broken)
    this.offeredFiles.delete(configId)
    // Not waited for: one of them may be the caller.
    void holdTasks(configId)
  }

  /** Also for new settings, which may be what its tasks have waited for. */
  async lookAfter(config: WatchConfig): Promise<void> {
    const { id } = config
    // A disk that hangs answers none of the looks.
    if (this.beingLookedAt.has(id)) return
    this.beingLookedAt.add(id)
    try {
      const watcher = this.watchers.get(id)
      const isInOrder = watcher ? await watcher.isInPlace() : !fileSystemValidator.isKnownBroken(id)
      if (!isInOrder && (watcher || (await this.isUsable(config)))) await this.renew(id)
      else if (isInOrder && watchConfigDb.isAtWork(id)) await goOnWithWaiting(id)
    } finally {
      this.beingLookedAt.delete(id)
    }
  }

  private async isUsable(config: WatchConfig): Promise<boolean> {
    return (await fileSystemValidator.validateWatchFolder(config.folderPath)).valid && !(await hasShortage(config))
  }

  private renew(id: number): Promise<void> {
    return this.folderLock.run(id, async () => {
      const watcher = this.watchers.get(id)
      if (!this.running || (await watcher?.isInPlace())) return
      this.offeredFiles.delete(id)
      await this.close(id)
      await this.enter(id, watcher !== undefined)
    })
  }

  private async watch(config: WatchConfig, selection?: Selection): Promise<Validation> {
    const isOpening = config.status === Active && !this.watchers.has(config.id)
    if (isOpening) {
      const opened = await this.open(config)
      if (!opened.valid) {
        this.giveUp(config.id)
        return opened
      }
      fileSystemValidator.noteUsable(config)
    }
    if (selection) {
      await applySelection(config, selection)
      if (isOpening) void this.takeInArrivals(config)
    }
    // Not before: a choice that could not be applied can then be made again.
    this.offeredFiles.delete(config.id)
    return { valid: true }
  }

  private async open(config: WatchConfig): Promise<Validation> {
    const folder = await fileSystemValidator.checkConfigFolder(config)
    if (!folder.valid) return folder
    try {
      this.watchers.set(
        config.id,
        await openFolderWatcher(config, {
          onError: (error) => void this.handleFailure(config, error),
          onLost: () => void this.renew(config.id),
        }),
      )
      return { valid: true }
    } catch (originalError) {
      const type = FileSystemErrorType.Unknown
      const waitsFor = WaitsFor.Folder
      const error = { type, waitsFor, message: I18nKey.watch.fsErrors.unknown, path: config.folderPath, originalError }
      const context = { folderPath: config.folderPath }
      OBS_LOGGER.error({ event: 'watch.watcher.error', context, extra: { error: tryGetErrorMessage(originalError) } })
      fileSystemValidator.notifyFolderError(config, error)
      return { valid: false, error }
    }
  }

  /** Files that came after the list was made that the user has answered, and before the watcher was ready. */
  private takeInArrivals(config: WatchConfig): Promise<void> {
    return observeEvent({
      event: 'watch.folder.arrivals',
      context: { configId: config.id },
      handler: async () => {
        for (const { path } of await scanForNewFiles(config)) {
          if (!fileIntake.isUnderWay(path)) fileIntake.queueFileForProcessing(path, config.id)
        }
      },
    })
  }

  private async handleFailure(config: WatchConfig, error: unknown): Promise<void> {
    const errorMessage = tryGetErrorMessage(error) || I18nKey.watch.fsErrors.unknown
    const context = { configId: config.id, folderPath: config.folderPath }
    const message = 'Watcher runtime error'
    OBS_LOGGER.error({ event: 'watch.watcher.runtime-error', message, context, extra: { error: errorMessage } })
    await this.pauseFor(config, errorMessage)
  }

  private async pauseFor(config: WatchConfig, message: string): Promise<void> {
    this.giveUp(config.id)
    fileSystemValidator.notifyFolderError(config, { type: FileSystemErrorType.Unknown, message })
    await this.pauseWatcher(config.id)
  }

  private async close(configId: number): Promise<void> {
    const watcher = this.watchers.get(configId)
    this.watchers.delete(configId)
    await watcher?.close()
  }
}

async function takeInLastFiles(configIds: number[]): Promise<void> {
  const work = Promise.allSettled(configIds.map((id) => fileIntake.takeInAtOnce(id)))
  await withTimeout(work, LAST_FILES_TIMEOUT_MS)
}

export const watchService = new WatchService()

spaceAction.onRemoved((heirId) => watchService.closePausedWatchers(heirId))
