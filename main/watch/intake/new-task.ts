import { basename } from 'node:path'
import { sendMessageToMainWindow } from '@main/core/events/open-windows'
import { observeOperation } from '@main/core/observe'
import { type FoundFile, formerContentOf, isFormerContent, isSameContent, readMarks } from '@main/core/same-file'
import { transcriptionQueue } from '@main/watch/runs/transcription-queue'
import { announceTask } from '@main/watch/tables/announce'
import { inSharedWrite } from '@main/watch/tables/shared-write'
import { watchConfigDb } from '@main/watch/tables/watch-config-db'
import { type KnownFile, watchTaskDb } from '@main/watch/tables/watch-task-db'
import { IpcMainSendType } from '@shared/types/ipc'
import { WatchTaskStatus } from '@shared/types/record-status'
import type { WatchTask } from '@shared/types/watch'
import { fieldsOf, fillContents, findMoved, findOriginal, findTaskOf, wasNeverHeard } from './known-files'

interface ReadFile extends FoundFile {
  /** The task that it has already. */
  ownId?: number
  movedFrom?: KnownFile
  /** Its content as earlier versions would have kept it, where a task of theirs may be about a copy. */
  formerContent: string
}

/** Reading a file takes longer than storing its task. */
const READ_AT_ONCE = 50

/** Nothing for a file that has gone, or into which nobody has written yet. */
async function read(configId: number, path: string): Promise<ReadFile | undefined> {
  const marks = await readMarks(path)
  if (!marks?.bytes) return undefined
  const file = { path, ...marks }
  await fillContents(file, configId)
  const own = await findTaskOf(file, watchTaskDb.findByFilePath(path))
  const copies = watchTaskDb.findByFileNameAndSize(basename(path), file.bytes, configId)
  const isOfFormer = copies.some(({ fileHash }) => isFormerContent(fileHash))
  const formerContent = isOfFormer ? await formerContentOf(path, file.bytes) : ''
  return { ...file, ownId: own?.id, movedFrom: own ? undefined : await findMoved(file, configId), formerContent }
}

/**
 * Makes the tasks of files, and puts them into the queue in this order. A copy of an earlier file of the same folder
 * gets one that waits for the user instead, and one that was renamed keeps its own. Nothing happens to a file that has
 * its task already.
 */
export async function createTasksForFiles(configId: number, paths: readonly string[]): Promise<void> {
  for (let start = 0; start < paths.length; start += READ_AT_ONCE) {
    const found = await Promise.all(paths.slice(start, start + READ_AT_ONCE).map((path) => read(configId, path)))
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
  // Another report of the same file may have made its task since.
  const own = known.find(({ id, fileHash }) => id === file.ownId || isSameContent(fileHash, file.content ?? ''))
  if (own && wasNeverHeard(own)) return watchTaskDb.resetToPending(own.id)
  const isHeard = own?.status === WatchTaskStatus.Completed && !own.waitsFor
  if (own && (isHeard || own.status === WatchTaskStatus.Skipped)) keepKnowing(own, file)
  if (own) return own.status === WatchTaskStatus.Pending ? watchTaskDb.findById(own.id) : undefined
  const moved = file.movedFrom && moveTask(file.movedFrom, file)
  if (moved) return moved
  const fields = { watchConfigId, ...fieldsOf(file) }
  // It was overwritten while it waited, and what was in it is gone.
  const overwritten = known.find(({ status }) => status === WatchTaskStatus.Pending)
  if (overwritten) return watchTaskDb.update(overwritten.id, fields)
  const original = findOriginal(file, [file.content ?? '', file.formerContent], watchConfigId)
  if (!original) return watchTaskDb.create(fields)
  return watchTaskDb.create({ ...fields, status: WatchTaskStatus.Duplicate, duplicateTaskId: original.id })
}

/** By what its file has become: the next change is compared with that. */
export const keepKnowing = ({ id, updatedAt }: KnownFile, file: FoundFile) =>
  watchTaskDb.update(id, { ...fieldsOf(file), updatedAt })

/** Whoever comes second finds the task moved already. */
export function moveTask(known: KnownFile, file: FoundFile): WatchTask | undefined {
  const task = watchTaskDb.findById(known.id)
  if (!task || task.deleted || task.filePath !== known.filePath) return undefined
  const moved = watchTaskDb.update(known.id, fieldsOf({ ...file, content: file.content || known.fileHash }))
  return wasNeverHeard(known) ? watchTaskDb.resetToPending(known.id) : moved
}
