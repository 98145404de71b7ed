import { announceTask } from '@main/watch/tables/announce'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { IpcMainSendType } from '@shared/types/ipc'
import { WatchTaskStatus } from '@shared/types/record-status'
import type { WatchTaskBrief } from '@shared/types/watch'

/** "stopAndIgnore" also keeps the file from ever being taken in again. */
export type StopMode = 'stop' | 'stopAndIgnore'

export function finalizeStoppedTask(taskId: number, mode: StopMode): void {
  const task = watchTaskDb.findById(taskId)
  if (!task || task.deleted) return
  if (mode === 'stopAndIgnore') return void ignoreTaskFile(task)
  watchTaskDb.update(taskId, { status: WatchTaskStatus.Cancelled, completedAt: new Date().toISOString() })
  announceTask(IpcMainSendType.WatchTaskUpdated, taskId)
}

/** Puts a mark in the task's place, by which the file counts as seen for good. */
export function ignoreTaskFile({
  id,
  watchConfigId,
  filePath,
  fileName,
  fileSize,
  fileDuration,
}: WatchTaskBrief): void {
  const status = WatchTaskStatus.Skipped
  watchTaskDb.delete(id)
  watchTaskDb.create({ watchConfigId, filePath, fileName, fileSize, fileDuration, fileHash: '', status })
}
