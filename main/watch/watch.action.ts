import type { ActionResult } from '@shared/types/ipc'
import type {
  NewWatchConfig,
  PathConflict,
  PreResumeCheckResult,
  ScannedFile,
  SpaceSwitchPrecheck,
  StartupPendingConfig,
  WatchConfig,
  WatchConfigChange,
  WatchCopyToMediaSummary,
  WatchExportResult,
  WatchExportToNoteMode,
  WatchExportToNoteResult,
  WatchLosses,
  WatchLossQuery,
  WatchTask,
  WatchTaskAction,
  WatchTaskBriefList,
  WatchTaskFilter,
} from '@shared/types/watch'
import { RUNNING_WATCH_TASK_STATUSES } from '@shared/types/watch'
import { answer } from './actions/answer'
import * as configs from './actions/configs'
import { deleteConfig, findLosses } from './actions/removal'
import * as spaces from './actions/spaces'
import * as tasks from './actions/tasks'
import { copyTasksToMedia, exportTaskToNote, findMediaId } from './actions/to-library'
import { checkConflict } from './checks/path-conflict'
import { watchConfigDb } from './tables/watch-config-db'
import { watchTaskDb } from './tables/watch-task-db'
import { watchService } from './watch.service'

/** Watched folders as pages reach them. */
export class WatchAction {
  async configCreate(config: NewWatchConfig): Promise<ActionResult<WatchConfig>> {
    return answer('watch.config.create', { folderPath: config.folderPath }, () => configs.createConfig(config))
  }

  async checkPathConflict(folder: {
    folderPath: string
    recursive: boolean
    excludeConfigId?: number
  }): Promise<PathConflict> {
    return checkConflict(folder.folderPath, folder.recursive, folder.excludeConfigId)
  }

  async configUpdate(change: WatchConfigChange): Promise<ActionResult<WatchConfig>> {
    return answer('watch.config.update', { configId: change.id }, () => configs.updateConfig(change))
  }

  /** The media that came while the folder was not watched. Waiting tasks whose file has gone fail by this. */
  async configPreResumeCheck(configId: number): Promise<PreResumeCheckResult> {
    return watchService.preResumeCheck(configs.readConfig(configId))
  }

  /** The same, for the media that a new folder holds already. */
  async configPostCreateCheck(configId: number): Promise<PreResumeCheckResult> {
    return this.configPreResumeCheck(configId)
  }

  async configPause(configId: number, withTasks = false): Promise<WatchConfig | undefined> {
    return configs.pauseConfig(configId, withTasks)
  }

  async configResume(
    configId: number,
    selectedFilePaths?: string[],
    allScannedFiles?: ScannedFile[],
  ): Promise<ActionResult<WatchConfig>> {
    return answer('watch.config.resume', { configId }, () =>
      configs.resumeConfig(configId, selectedFilePaths, allScannedFiles),
    )
  }

  async configProcessExistingFiles(
    configId: number,
    selectedFilePaths?: string[],
    allScannedFiles?: ScannedFile[],
  ): Promise<ActionResult<void>> {
    return answer('watch.config.process-existing-files', { configId }, () =>
      configs.processExistingFiles(configId, selectedFilePaths, allScannedFiles),
    )
  }

  /** What the user is to be told before a folder or a task is removed. */
  async getLosses(query: WatchLossQuery): Promise<WatchLosses> {
    return findLosses(query)
  }

  /** Transcripts that nobody could make again become notes first, if the user wants that. */
  async configDelete(configId: number, keepsLastWords = false): Promise<ActionResult<void>> {
    return answer('watch.config.delete', { configId, keepsLastWords }, () => deleteConfig(configId, keepsLastWords))
  }

  /** Without a space, those of all spaces. */
  async configList(spaceId?: number): Promise<WatchConfig[]> {
    return spaceId === undefined ? watchConfigDb.findAll() : watchConfigDb.findBySpaceId(spaceId)
  }

  async configGet(configId: number): Promise<WatchConfig | undefined> {
    return watchConfigDb.findById(configId)
  }

  /** Answers the folders that it has paused because they cannot be used any more. */
  async checkAndPauseUnhealthyConfigs(spaceId?: number): Promise<number[]> {
    return configs.pauseUnhealthyConfigs(spaceId)
  }

  async getStartupPendingConfigs(): Promise<StartupPendingConfig[]> {
    return watchService.getStartupPendingConfigs()
  }

  async confirmStartupConfig(configId: number, selectedFilePaths: string[]): Promise<void> {
    await watchService.confirmStartupConfig(configId, selectedFilePaths)
  }

  async skipStartupConfig(configId: number): Promise<void> {
    await watchService.confirmStartupConfig(configId, [])
  }

  /** May be called again at any time: a folder that is watched, or waits for the user's choice, is left as it is. */
  async initWatchForSpace(spaceId: number): Promise<void> {
    await spaces.enterSpace(spaceId)
  }

  /** In any space. */
  async hasRunningTasks(): Promise<boolean> {
    return (await this.getRunningTasksCount()) > 0
  }

  async getRunningTasksCount(): Promise<number> {
    return watchTaskDb.count({ status: RUNNING_WATCH_TASK_STATUSES })
  }

  async getSpaceSwitchPrecheck(spaceId: number): Promise<SpaceSwitchPrecheck> {
    return spaces.precheckSpaceSwitch(spaceId)
  }

  async switchSpaceWatchers(
    oldSpaceId: number | undefined,
    newSpaceId: number,
    options?: spaces.SpaceSwitch,
  ): Promise<void> {
    await spaces.switchSpace(oldSpaceId, newSpaceId, options)
  }

  async pauseSpaceWatchers(spaceId: number): Promise<void> {
    await spaces.leaveSpace(spaceId)
  }

  /** Takes back what `pauseSpaceWatchers` did. Folders that the user or an error has paused stay so. */
  async resumeSpaceWatchers(spaceId: number): Promise<void> {
    await spaces.enterSpace(spaceId)
  }

  async stopSpaceTasksForSwitch(spaceId: number): Promise<void> {
    await spaces.stopTasksOfSpace(spaceId)
  }

  async taskListBrief(filter?: WatchTaskFilter): Promise<WatchTaskBriefList> {
    return tasks.listTasks(filter ?? {})
  }

  async taskGet(taskId: number): Promise<WatchTask | null> {
    return watchTaskDb.findById(taskId) ?? null
  }

  async taskUpdateFilePath({ taskId, filePath }: { taskId: number; filePath: string }): Promise<WatchTask> {
    return tasks.updateTaskFilePath(taskId, filePath)
  }

  async taskAction({ taskId, action }: { taskId: number; action: WatchTaskAction }): Promise<ActionResult<void>> {
    return answer('watch.task.action', { taskId, action }, () => tasks.actOnTask(taskId, action))
  }

  async taskBatchRetry(taskIds: number[]): Promise<void> {
    for (const taskId of taskIds) await tasks.retryTask(tasks.readTask(taskId))
  }

  /** Ends at the first task that cannot be removed. */
  async taskBatchRemove(taskIds: number[]): Promise<ActionResult<void>> {
    return answer('watch.task.batch-remove', { count: taskIds.length }, () => {
      for (const taskId of taskIds) tasks.removeTask(tasks.readTask(taskId))
    })
  }

  async taskCheckMediaMatch(
    spaceId: number,
    { filePath }: { filePath: string },
  ): Promise<{ exists: false } | { exists: true; mediaId: number }> {
    const mediaId = findMediaId(filePath, spaceId)
    return mediaId === undefined ? { exists: false } : { exists: true, mediaId }
  }

  /** The mode "move" also deletes each task's files. */
  async taskCopyToMedia(copy: { taskIds: number[]; mode: string; spaceId: number }): Promise<WatchCopyToMediaSummary> {
    return copyTasksToMedia(copy.taskIds, copy.mode, copy.spaceId)
  }

  /** An empty folder means that of the source. Only with the user's consent may a file of that name be replaced. */
  async taskExport(
    taskId: number,
    format: string,
    outputPath: string,
    mayReplace = false,
  ): Promise<ActionResult<WatchExportResult>> {
    return answer('watch.task.export', { taskId, format, outputPath }, () =>
      tasks.exportTask(taskId, format, outputPath, mayReplace),
    )
  }

  async taskExportToNote(
    taskId: number,
    spaceId: number,
    mode?: WatchExportToNoteMode,
  ): Promise<WatchExportToNoteResult> {
    return exportTaskToNote(taskId, spaceId, mode ?? 'default')
  }
}

export const watchAction = new WatchAction()
