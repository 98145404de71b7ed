import { sendMessageToMainWindow } from '@main/core/events/open-windows'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { type WaitsFor, WatchTaskStatus } from '@shared/types/record-status'
import { watchTaskDb } from './watch-task-db'

export type TaskChannel =
  | Channel.WatchTaskCreated
  | Channel.WatchTaskUpdated
  | Channel.WatchTaskProgress
  | Channel.WatchTaskCompleted
  | Channel.WatchTaskFailed

export interface Failure {
  /** A translation key, or an English text. */
  message: string
  waitsFor?: WaitsFor | null
}

/** Sends the task as it is stored now. Nothing is said about one that was removed. */
export function announceTask(channel: TaskChannel, taskId: number): void {
  const task = watchTaskDb.findBrief(taskId)
  if (task && !task.deleted) sendMessageToMainWindow(channel, task)
}

/** With `waitsFor`, the task goes on by itself once that is there. */
export function announceFailure(taskId: number, { message, waitsFor = null }: Failure): void {
  const completedAt = new Date().toISOString()
  watchTaskDb.update(taskId, { status: WatchTaskStatus.Failed, errorMessage: message, waitsFor, completedAt })
  announceTask(Channel.WatchTaskUpdated, taskId)
  announceTask(Channel.WatchTaskFailed, taskId)
}
