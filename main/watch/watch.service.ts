import { KeyedLock } from '@main/core/keyed-lock'
import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import { observeEvent } from '@main/core/observe-event'
import { spaceAction } from '@main/library/space.action'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { WatchConfigPauseReason, WatchConfigStatus } from '@shared/types/record-status'
import {
  FileSystemErrorType,
  type PreResumeCheckResult,
  type ScannedFile,
  type StartupPendingConfig,
  type WatchConfig,
} from '@shared/types/watch'
import { fileSystemValidator, type Validation } from './checks/file-system-validator'
import { failMissingFiles } from './checks/missing-files'
import { recoverInterruptedTasks } from './checks/recovery'
import { clearAllTimers } from './intake/file-state'
import { scanForNewFiles } from './intake/folder-scan'
import { type FolderWatcher, openFolderWatcher } from './intake/folder-watcher'
import { fileIntake } from './intake/intake'
import { applySelection, type Selection } from './intake/selection'
import { taskHandler } from './runs/task-handler'
import { watchTaskProcessor } from './runs/task-processor'
import { transcriptionQueue } from './runs/transcription-queue'
import { watchConfigDb } from './tables/watch-config-db'
import { watchTaskDb } from './tables/watch-task-db'

const NOTHING_OFFERED: Selection = { selectedFilePaths: [], allScannedFiles: [] }

/** Watches the folders of the current space, each by one watcher, and keeps the queue of their files running. */
export class WatchService {
  /** Settles when the last run's tasks are settled and the queue is open. Nothing while the service is stopped. */
  private running?: Promise<void>
  private readonly watchers = new Map<number, FolderWatcher>()
  /** What came to folders while nobody watched them. Their watchers start with the user's choice. */
  private readonly heldFiles = new Map<number, ScannedFile[]>()
  /** Start-up, pages and the health check can all want the same folder at once. */
  private readonly folderLock = new KeyedLock<number>()

  /** May be called again at any time: a folder that is watched, or waits for the user's choice, is left as it is. */
  start(spaceId: number): Promise<void> {
    return observeOperation({
      event: 'watch.service.start',
      context: { spaceId },
      handler: async (operation) => {
        this.running ??= this.begin()
        await this.running
        const configs = watchConfigDb.findActiveBySpaceId(spaceId)
        for (const { id } of configs) enqueuePendingTasks(id)
        await Promise.all(configs.map((config) => this.enterFolder(config)))
        const context = { watcherCount: this.watchers.size, totalPendingConfigs: this.heldFiles.size }
        operation.end({ status: 'success', message: 'Watch service started', context })
      },
    })
  }

  /** For the end of the application. Nothing is waited for but the watchers. */
  stop(): Promise<void> {
    return observeOperation({
      event: 'watch.service.stop',
      context: { watcherCount: this.watchers.size },
      handler: async () => {
        if (!this.running) return
        this.running = undefined
        transcriptionQueue.stop()
        watchTaskProcessor.interruptAll()
        clearAllTimers()
        fileIntake.clearAllBatches()
        const watchers = [...this.watchers.values()]
        this.watchers.clear()
        await Promise.all(watchers.map((watcher) => watcher.close()))
      },
    })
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
      if (result.valid) enqueuePendingTasks(config.id)
      return result
    })
  }

  /** Whoever calls this has set the folder's status. Tasks that wait or run go on. */
  pauseWatcher(configId: number): Promise<void> {
    return this.folderLock.run(configId, async () => {
      this.heldFiles.delete(configId)
      fileIntake.clearEventThrottleState(configId)
      await this.close(configId)
    })
  }

  /** For folders that came to this space with a removed one. */
  async closePausedWatchers(spaceId: number): Promise<void> {
    const paused = watchConfigDb.findBySpaceId(spaceId).filter(({ status }) => status === WatchConfigStatus.Paused)
    await Promise.all(paused.map(({ id }) => this.pauseWatcher(id)))
  }

  /** Tells the window too. Answers whether the folder was paused. */
  async pauseIfBroken(config: WatchConfig): Promise<boolean> {
    const { valid } = await fileSystemValidator.checkConfigFolder(config)
    if (valid) return false
    watchConfigDb.updateStatus(config.id, WatchConfigStatus.Paused, WatchConfigPauseReason.Error)
    await this.pauseWatcher(config.id)
    return true
  }

  getState() {
    const { running, watchers, heldFiles } = this
    return { isRunning: running !== undefined, watchedFolders: watchers.size, waitingFolders: heldFiles.size }
  }

  /** The folders as they are now: they can be edited while they wait. */
  getStartupPendingConfigs(): StartupPendingConfig[] {
    return [...this.heldFiles].flatMap(([id, newFiles]) => {
      const config = watchConfigDb.findById(id)
      return config ? [{ config, newFiles }] : []
    })
  }

  /** Nothing happens for a folder that no longer waits for a choice. */
  async confirmStartupConfig(configId: number, selectedFilePaths: readonly string[]): Promise<void> {
    const allScannedFiles = this.heldFiles.get(configId)
    const config = watchConfigDb.findById(configId)
    if (allScannedFiles && config) await this.addWatcher(config, { selectedFilePaths, allScannedFiles })
  }

  async preResumeCheck(config: WatchConfig): Promise<PreResumeCheckResult> {
    return { newFiles: await scanForNewFiles(config), deletedTasks: await failMissingFiles(config.id) }
  }

  private async begin(): Promise<void> {
    transcriptionQueue.setTaskHandler(taskHandler(async (config) => void (await this.pauseIfBroken(config))))
    await recoverInterruptedTasks()
    transcriptionQueue.start()
  }

  private enterFolder({ id }: WatchConfig): Promise<unknown> {
    return this.folderLock.run(id, async () => {
      if (this.watchers.has(id) || this.heldFiles.has(id)) return
      const config = watchConfigDb.findById(id)
      if (config?.status !== WatchConfigStatus.Active) return
      const newFiles = await scanForNewFiles(config)
      if (newFiles.length > 0) this.heldFiles.set(id, newFiles)
      else await this.watch(config, NOTHING_OFFERED)
    })
  }

  private async watch(config: WatchConfig, selection?: Selection): Promise<Validation> {
    const isActive = config.status === WatchConfigStatus.Active
    if (isActive && !this.watchers.has(config.id)) {
      const opened = await this.open(config)
      if (!opened.valid) {
        this.heldFiles.delete(config.id)
        watchConfigDb.updateStatus(config.id, WatchConfigStatus.Paused, WatchConfigPauseReason.Error)
        return opened
      }
    }
    if (selection) {
      await applySelection(config, selection)
      if (isActive) void this.takeInArrivals(config)
    }
    // Not before: a choice that could not be applied can then be made again.
    this.heldFiles.delete(config.id)
    return { valid: true }
  }

  private async open(config: WatchConfig): Promise<Validation> {
    const folder = await fileSystemValidator.checkConfigFolder(config)
    if (!folder.valid) return folder
    try {
      this.watchers.set(config.id, await openFolderWatcher(config, (error) => void this.handleFailure(config, error)))
      return { valid: true }
    } catch (originalError) {
      const type = FileSystemErrorType.Unknown
      const error = { type, message: I18nKey.watch.fsErrors.unknown, path: config.folderPath, originalError }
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
    watchConfigDb.updateStatus(config.id, WatchConfigStatus.Paused, WatchConfigPauseReason.Error)
    fileSystemValidator.notifyFolderError(config, { type: FileSystemErrorType.Unknown, message: errorMessage })
    await this.pauseWatcher(config.id)
  }

  private async close(configId: number): Promise<void> {
    const watcher = this.watchers.get(configId)
    this.watchers.delete(configId)
    await watcher?.close()
  }
}

export const watchService = new WatchService()

spaceAction.onRemoved((heirId) => watchService.closePausedWatchers(heirId))

function enqueuePendingTasks(watchConfigId: number): void {
  for (const { id } of watchTaskDb.findPending(watchConfigId)) transcriptionQueue.enqueue(id)
}
