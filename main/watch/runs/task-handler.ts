import { fileSystemValidator } from '@main/watch/checks/file-system-validator'
import { HeldUp } from '@main/watch/checks/held-up'
import { announceTask } from '@main/watch/tables/announce'
import { watchConfigDb } from '@main/watch/tables/watch-config-db'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { isDiskFull } from '@shared/log/errors'
import { IpcMainSendType } from '@shared/types/ipc'
import { WaitsFor } from '@shared/types/record-status'
import type { WatchConfig } from '@shared/types/watch'
import { watchTaskProcessor } from './task-processor'
import { transcriptionQueue } from './transcription-queue'

interface FolderKeeper {
  /** Settles anew what waits for a folder in whose place another one lies. */
  keepInPlace(configId: number): Promise<void>
  /** Answers true for a folder that is gone. The task then waits for it with all others. */
  pauseIfBroken(config: WatchConfig): Promise<boolean>
  /** Keeps the other tasks from failing one by one for the same. */
  pauseIfShared(config: WatchConfig, heldUp: HeldUp): Promise<void>
}

/** What the queue does with a task once it has a slot: the folder, the file and the export folder are checked first. */
export function taskHandler(folders: FolderKeeper) {
  return async (taskId: number): Promise<void> => {
    const waiting = watchTaskDb.findBrief(taskId)
    const config = waiting && watchConfigDb.findById(waiting.watchConfigId)
    if (!config) throw new Error('Watch config not found')
    await folders.keepInPlace(config.id)
    const result = await fileSystemValidator.validateBeforeProcessing(waiting, config)
    // It may have been stopped while a slow disk was asked.
    const task = transcriptionQueue.findDue(taskId)
    if (!task) return
    try {
      if (!result.valid) {
        const { waitsFor, message } = result.error
        // A folder that has only stumbled is back below, and nobody would tell.
        throw new HeldUp(waitsFor === WaitsFor.Folder ? WaitsFor.File : waitsFor, message)
      }
      await watchTaskProcessor.processTask(task, config)
    } catch (error) {
      // A disk that is pulled out in the middle makes all kinds of errors.
      if (await folders.pauseIfBroken(config)) {
        watchTaskDb.putBack(taskId)
        return announceTask(IpcMainSendType.WatchTaskUpdated, taskId)
      }
      // The library has no room for the words, and would have none after another run either.
      const heldUp =
        !(error instanceof HeldUp) && isDiskFull(error) ? new HeldUp(WaitsFor.Room, undefined, { cause: error }) : error
      if (heldUp instanceof HeldUp) await folders.pauseIfShared(config, heldUp)
      throw heldUp
    }
  }
}
