import { sendMessageToMainWindow } from '@main/core/events/open-windows'
import { observeOperation } from '@main/core/observe'
import { transcriptionQueue } from '@main/watch/runs/transcription-queue'
import { inSharedWrite } from '@main/watch/tables/shared-write'
import { watchConfigDb } from '@main/watch/tables/watch-config-db'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { IpcMainSendType } from '@shared/types/ipc'
import { WatchTaskStatus } from '@shared/types/record-status'
import type { ScannedFile, WatchTask } from '@shared/types/watch'
import { computePartialHash } from './file-state'
import { fillMissingHashes, findOriginal, findReturned, isSeen } from './known-files'

/**
 * Makes the task of a file, and puts it into the queue. A copy of an earlier file of the same folder gets one that
 * waits for the user instead. Nothing happens to a file that has its task already.
 */
export function createTaskForFile(configId: number, file: ScannedFile): Promise<void> {
  return observeOperation({
    event: 'watch.task.create',
    context: { configId, filePath: file.path },
    handler: async (operation) => {
      const fileHash = await computePartialHash(file.path)
      await fillMissingHashes(file, configId)
      // Copies that arrive together must see each other, so from here on nothing waits.
      const task = await inSharedWrite(() => decide(configId, file, fileHash))
      if (!task) return operation.end({ status: 'cancel', message: 'Task already exists, or its folder has gone' })

      const original = task.duplicateTaskId ? watchTaskDb.findById(task.duplicateTaskId) : undefined
      if (original) sendMessageToMainWindow(IpcMainSendType.WatchTaskDuplicate, { task, original })
      else transcriptionQueue.enqueue(task.id)
      operation.end({ status: 'success', message: original ? 'Duplicate task' : 'Task created' })
    },
  })
}

function decide(watchConfigId: number, { path, name, size }: ScannedFile, fileHash: string): WatchTask | undefined {
  if (!watchConfigDb.findById(watchConfigId)) return undefined
  const found = { path, size, hash: fileHash }
  const newest = watchTaskDb.findByFilePath(path)
  const returned = findReturned(found, newest)
  if (returned) return watchTaskDb.resetToPending(returned.id)
  if (isSeen(found, newest)) return undefined
  const fields = { watchConfigId, filePath: path, fileName: name, fileSize: size, fileHash }
  const original = findOriginal(name, found, watchConfigId)
  if (!original) return watchTaskDb.create(fields)
  return watchTaskDb.create({ ...fields, status: WatchTaskStatus.Duplicate, duplicateTaskId: original.id })
}
