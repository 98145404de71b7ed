import { basename } from 'node:path'
import { sendMessageToMainWindow } from '@main/core/events/open-windows'
import { observeOperation } from '@main/core/observe'
import { transcriptionQueue } from '@main/watch/runs/transcription-queue'
import { announceTask } from '@main/watch/tables/announce'
import { inSharedWrite } from '@main/watch/tables/shared-write'
import { watchConfigDb } from '@main/watch/tables/watch-config-db'
import { type KnownFile, watchTaskDb } from '@main/watch/tables/watch-task-db'
import { IpcMainSendType } from '@shared/types/ipc'
import { WatchTaskStatus } from '@shared/types/record-status'
import type { WatchTask } from '@shared/types/watch'
import {
  type FoundFile,
  fieldsOf,
  fillMissingHashes,
  findFile,
  findMoved,
  findOriginal,
  isAbout,
  wasNeverHeard,
} from './known-files'

interface ReadFile extends FoundFile {
  name: string
  movedFrom?: KnownFile
}

/** Reading a file's beginning takes longer than storing its task. */
const READ_AT_ONCE = 50

/** Nothing for a file that has gone, or into which nobody has written yet. */
async function read(configId: number, path: string, name: string): Promise<ReadFile | undefined> {
  const file = await findFile(path, true)
  if (!file?.size) return undefined
  const found = { ...file, name }
  await fillMissingHashes(found, configId)
  return { ...found, movedFrom: await findMoved(found, configId) }
}

/**
 * Makes the tasks of files, and puts them into the queue in this order. A copy of an earlier file of the same folder
 * gets one that waits for the user instead, and one that was renamed keeps its own. Nothing happens to a file that has
 * its task already.
 */
export async function createTasksForFiles(configId: number, files: readonly { path: string; name: string }[]) {
  for (let start = 0; start < files.length; start += READ_AT_ONCE) {
    const batch = files.slice(start, start + READ_AT_ONCE)
    const found = await Promise.all(batch.map(({ path, name }) => read(configId, path, name)))
    await Promise.all(found.map((file) => file && settle(configId, file)))
  }
}

function settle(configId: number, file: ReadFile): Promise<void> {
  return observeOperation({
    event: 'watch.task.create',
    context: { configId, filePath: file.path },
    handler: async (operation) => {
      // Copies that arrive together must see each other, so from here on nothing waits.
      const task = await inSharedWrite(() => decide(configId, file))
      if (!task) return operation.end({ status: 'cancel', message: 'Task already exists, or its folder has gone' })

      const original = task.duplicateTaskId ? watchTaskDb.findBrief(task.duplicateTaskId) : undefined
      if (task.status === WatchTaskStatus.Pending) transcriptionQueue.enqueue(task.id)
      else if (original && !file.movedFrom)
        sendMessageToMainWindow(IpcMainSendType.WatchTaskDuplicate, { task, original })
      else announceTask(IpcMainSendType.WatchTaskUpdated, task.id)
      operation.end({ status: 'success', message: `The task is ${task.status}` })
    },
  })
}

function decide(watchConfigId: number, file: ReadFile): WatchTask | undefined {
  if (!watchConfigDb.findById(watchConfigId)) return undefined
  const known = watchTaskDb.findByFilePath(file.path)
  const own = known.find((task) => isAbout(file, task))
  if (own && wasNeverHeard(own)) return watchTaskDb.resetToPending(own.id)
  if (own) return own.status === WatchTaskStatus.Pending ? watchTaskDb.findById(own.id) : undefined
  const moved = file.movedFrom && moveTask(file.movedFrom, file.path)
  if (moved) return moved
  const fields = { watchConfigId, ...fieldsOf(file) }
  // It was overwritten while it waited, and what was in it is gone.
  const overwritten = known.find(({ status }) => status === WatchTaskStatus.Pending)
  if (overwritten) return watchTaskDb.update(overwritten.id, fields)
  const original = findOriginal(file.name, file, watchConfigId)
  if (!original) return watchTaskDb.create(fields)
  return watchTaskDb.create({ ...fields, status: WatchTaskStatus.Duplicate, duplicateTaskId: original.id })
}

/** Whoever comes second finds the task moved already. */
export function moveTask(known: KnownFile, filePath: string): WatchTask | undefined {
  const task = watchTaskDb.findById(known.id)
  if (!task || task.deleted || task.filePath !== known.filePath) return undefined
  const moved = watchTaskDb.update(known.id, { filePath, fileName: basename(filePath) })
  return wasNeverHeard(known) ? watchTaskDb.resetToPending(known.id) : moved
}
