import { fileSystemValidator } from '@main/watch/checks/file-system-validator'
import { SHARED_FAULTS } from '@main/watch/intake/known-files'
import { announceFailure, announceTask } from '@main/watch/tables/announce'
import { watchConfigDb } from '@main/watch/tables/watch-config-db'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType } from '@shared/types/ipc'
import type { WatchConfig } from '@shared/types/watch'
import { watchTaskProcessor } from './task-processor'
import { transcriptionQueue } from './transcription-queue'

interface FolderKeeper {
  /** Answers true for a folder that is gone. The task then waits for it with all others. */
  pauseIfBroken(config: WatchConfig): Promise<boolean>
  /** Keeps the other tasks from failing one by one. */
  pauseFor(config: WatchConfig, cause: string): Promise<void>
}

/** What the queue does with a task once it has a slot: the folder, the file and the export folder are checked first. */
export function taskHandler(folders: FolderKeeper) {
  return async (taskId: number): Promise<void> => {
    const task = transcriptionQueue.findDue(taskId)
    if (!task) return
    const config = watchConfigDb.findById(task.watchConfigId)
    if (!config) throw new Error('Watch config not found')
    if (await folders.pauseIfBroken(config)) return
    const result = await fileSystemValidator.validateBeforeProcessing(task, config)
    // It may have been stopped while a slow disk was asked.
    if (!transcriptionQueue.findDue(taskId)) return
    if (!result.valid) return announceFailure(taskId, result.error.message)
    try {
      await watchTaskProcessor.processTask(task, config)
    } catch (error) {
      // A disk that is pulled out in the middle makes all kinds of errors.
      if (!(await folders.pauseIfBroken(config))) {
        const cause = tryGetErrorMessage(error)
        if (SHARED_FAULTS.includes(cause)) await folders.pauseFor(config, cause)
        throw error
      }
      watchTaskDb.putBack(taskId)
      announceTask(IpcMainSendType.WatchTaskUpdated, taskId)
    }
  }
}
