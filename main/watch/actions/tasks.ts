/*
 * Reads, lists, retries, stops, removes and exports single tasks of watched folders. `actOnTask`
 * loads the row with `readTask` and sends the action to the matching function. A task's state
 * lives both in its table row and in `transcriptionQueue`, so retrying and removing touch the two
 * together. Whether a task waits, is busy or has ended decides what is allowed, and most refusals
 * are thrown as translation keys.
 */
import { basename, dirname, join, resolve } from 'node:path'
import { pathAccess } from '@main/core/path-access'
import { readMarks } from '@main/core/same-file'
import { fileSystemValidator } from '@main/watch/checks/file-system-validator'
import { fieldsOf } from '@main/watch/intake/known-files'
import { isOwnMedia } from '@main/watch/intake/selection'
import { dropTaskAudio } from '@main/watch/runs/source-audio'
import { finalizeStoppedTask, ignoreTaskFile, type StopMode } from '@main/watch/runs/stopped-task'
import { exportFileName, exportToFile } from '@main/watch/runs/task-export'
import { watchTaskProcessor } from '@main/watch/runs/task-processor'
import { transcriptionQueue } from '@main/watch/runs/transcription-queue'
import { type TaskRow, watchTaskDb } from '@main/watch/tables/watch-task-db'
import { I18nKey } from '@shared/i18n/keys'
import { WatchTaskStatus } from '@shared/types/record-status'
import {
  ACTIVE_WATCH_TASK_STATUSES,
  BUSY_WATCH_TASK_STATUSES,
  FINISHED_WATCH_TASK_STATUSES,
  type WatchExportResult,
  type WatchTask,
  type WatchTaskAction,
  type WatchTaskBrief,
  type WatchTaskBriefList,
  type WatchTaskFilter,
} from '@shared/types/watch'
import { readConfig } from './configs'

const isBusy = ({ status }: WatchTaskBrief) => BUSY_WATCH_TASK_STATUSES.includes(status)

/**
 * A row marked as deleted counts as missing, so callers need not check for it.
 */
export function readTask(id: number): TaskRow {
  const task = watchTaskDb.findById(id)
  if (!task || task.deleted) throw new Error(I18nKey.watch.taskNotFound)
  return task
}

export function readCompletedTask(id: number): TaskRow {
  const task = readTask(id)
  if (task.status !== WatchTaskStatus.Completed) throw new Error(I18nKey.error.pleaseTryAgain)
  return task
}

/**
 * Both lists are present in the answer whatever the mode: with 'active', `finished` is empty and
 * its query is not run. `status` follows the spread and so overrides one in the query.
 */
export async function listTasks({ mode = 'both', ...query }: WatchTaskFilter): Promise<WatchTaskBriefList> {
  const list = async (name: string, status: readonly WatchTaskStatus[]) =>
    mode === 'both' || mode === name ? watchTaskDb.listBrief({ ...query, status }) : []
  return {
    active: await list('active', ACTIVE_WATCH_TASK_STATUSES),
    finished: await list('finished', FINISHED_WATCH_TASK_STATUSES),
  }
}

/** The file must be one that the task's folder could have taken in by itself. */
export async function updateTaskFilePath(taskId: number, filePath: string): Promise<WatchTask> {
  const task = readTask(taskId)
  if (!isOwnMedia(readConfig(task.watchConfigId), filePath)) throw new Error(I18nKey.error.pathNotAllowed)
  const marks = await readMarks(filePath)
  // Without marks the path and name change while the other fields of the old file stay. If the
  // update answers no row, the caller gets the task as it was before.
  return (
    watchTaskDb.update(
      taskId,
      marks ? fieldsOf({ path: filePath, ...marks }) : { filePath, fileName: basename(filePath) },
    ) ?? task
  )
}

/** Nothing happens to a task that runs. */
export async function retryTask(task: WatchTask): Promise<void> {
  if (isBusy(task)) return
  // One that waits may be about to run, as after a first click, and must not be heard once more.
  if (task.status !== WatchTaskStatus.Pending) await transcriptionQueue.waitForRun(task.id)
  // The row is reset before the task is queued, so that whoever takes it from the queue finds it
  // pending.
  watchTaskDb.resetToPending(task.id)
  transcriptionQueue.enqueue(task.id)
}

/** Completes when the task has stopped. */
export async function stopTask(task: WatchTask, mode: StopMode): Promise<void> {
  // A waiting task has no run to end, so it is taken from the queue and finalized here. A busy one
  // is left to the processor, and one that is neither is refused.
  if (task.status === WatchTaskStatus.Pending) {
    transcriptionQueue.removeFromQueue(task.id)
    finalizeStoppedTask(task.id, mode)
  } else if (!isBusy(task)) {
    throw new Error(I18nKey.watch.taskNotStoppable)
  } else if (!(await watchTaskProcessor.stopTask(task.id, mode))) {
    throw new Error(I18nKey.error.pleaseTryAgain)
  }
}

/** After a plain removal the file counts as new. */
export function removeTask(task: TaskRow, isIgnored = false): void {
  // Thrown before the queue or the table is touched, so a refused removal changes nothing.
  if (isBusy(task)) throw new Error(I18nKey.watch.taskRemoveBlockedByRunning)
  transcriptionQueue.removeFromQueue(task.id)
  if (isIgnored) ignoreTaskFile(task)
  else watchTaskDb.delete(task.id)
  // Not awaited: the removal returns while the audio may still be on its way out.
  void dropTaskAudio(task.id)
}

export async function actOnTask(taskId: number, action: WatchTaskAction): Promise<void> {
  const task = readTask(taskId)
  // 'retry' and 'continue' do the same. For stopping, the action itself is passed on as the mode.
  if (action === 'retry' || action === 'continue') await retryTask(task)
  else if (action === 'stop' || action === 'stopAndIgnore') await stopTask(task, action)
  else if (action === 'remove' || action === 'removeAndIgnore') removeTask(task, action === 'removeAndIgnore')
}

/** Beside the source, or where a note's export may go. */
export async function exportTask(
  taskId: number,
  format: string,
  outputPath: string,
  mayReplace: boolean,
): Promise<WatchExportResult> {
  const task = readCompletedTask(taskId)
  // Pages write "/" also on Windows.
  const folder = resolve(outputPath || dirname(task.filePath))
  // The source's own folder needs no permission. For another one the full path of the file to be
  // written is checked, not just the folder. With an empty `outputPath` and the source
  // /talks/a.mp3, the folder is /talks and the check is skipped.
  if (folder !== dirname(task.filePath)) pathAccess.assertWritable(join(folder, exportFileName(task, format)))
  const validation = await fileSystemValidator.validateExportDirectory(folder, true)
  if (!validation.valid) throw new Error(validation.error.message)
  return exportToFile(task, format, folder, mayReplace)
}
