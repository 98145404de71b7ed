import { announceTask } from '@main/watch/tables/announce'
import { type TaskRow, watchTaskDb } from '@main/watch/tables/watch-task-db'
import { IpcMainSendType } from '@shared/types/ipc'
import { WatchTaskStatus } from '@shared/types/record-status'
import { dropTaskAudio } from './source-audio'

/** "stopAndIgnore" also keeps the file from ever being taken in again. After "putOff" the task waits for another run. */
export type StopMode = 'stop' | 'stopAndIgnore' | 'putOff'

export function finalizeStoppedTask(taskId: number, mode: StopMode): void {
  const task = watchTaskDb.findById(taskId)
  if (!task || task.deleted) return
  if (mode === 'stopAndIgnore') {
    ignoreTaskFile(task)
    return void dropTaskAudio(taskId)
  }
  if (mode === 'putOff') watchTaskDb.putBack(taskId)
  else watchTaskDb.update(taskId, { status: WatchTaskStatus.Cancelled, completedAt: new Date().toISOString() })
  announceTask(IpcMainSendType.WatchTaskUpdated, taskId)
}

/** Puts a mark in the task's place, by which the file counts as seen for good. */
export function ignoreTaskFile(task: TaskRow): void {
  const { watchConfigId, filePath, fileName, fileHash, fileSize, fileDuration } = task
  const { fileOrigin, fileModifiedAt, fileTouchedAt, fileHome, isCleared } = task
  const marks = { fileHash, fileSize, fileOrigin, fileModifiedAt, fileTouchedAt, fileHome, isCleared }
  watchTaskDb.delete(task.id)
  watchTaskDb.create({ watchConfigId, filePath, fileName, fileDuration, ...marks, status: WatchTaskStatus.Skipped })
}
