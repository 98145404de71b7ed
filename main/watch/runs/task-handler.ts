import { fileSystemValidator } from '@main/watch/checks/file-system-validator'
import { announceFailure } from '@main/watch/tables/announce'
import { watchConfigDb } from '@main/watch/tables/watch-config-db'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { WatchTaskStatus } from '@shared/types/record-status'
import { FileSystemErrorType, type WatchConfig, type WatchTask } from '@shared/types/watch'
import { watchTaskProcessor } from './task-processor'

function findPending(taskId: number): WatchTask | undefined {
  const task = watchTaskDb.findById(taskId)
  return task?.status === WatchTaskStatus.Pending && !task.deleted ? task : undefined
}

/** What the queue does with a task once it has a slot: the folder, the file and the export folder are checked first. */
export function taskHandler(onFolderGone: (config: WatchConfig) => Promise<void>) {
  return async (taskId: number): Promise<void> => {
    const task = findPending(taskId)
    if (!task) return
    const config = watchConfigDb.findById(task.watchConfigId)
    if (!config) throw new Error('Watch config not found')
    const result = await fileSystemValidator.validateBeforeProcessing(task, config)
    // It may have been stopped while a slow disk was asked.
    if (!findPending(taskId)) return
    if (result.valid) return watchTaskProcessor.processTask(task, config)
    announceFailure(taskId, result.error.message)
    if (result.error.type === FileSystemErrorType.FolderNotFound) await onFolderGone(config)
  }
}
