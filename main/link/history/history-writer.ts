import { OBS_LOGGER } from '@main/core/logger'
import { goesOnByItself, type LinkTask } from '@shared/link/task'
import { serializeTaskErrorMessage } from '@shared/link/task-error'
import { tryGetErrorMessage } from '@shared/log/errors'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { insertTaskRows, type LinkTaskRow, updateTaskRow } from './task-rows'

// A change that cannot be written never holds up the work: it is logged, and the next one tries again.

function attempt(event: string, task: LinkTask, write: () => void): void {
  try {
    write()
  } catch (error) {
    const extra = { error: tryGetErrorMessage(error) }
    OBS_LOGGER.error({ event: `link-transcription.${event}-failed`, context: { taskId: task.id }, extra })
  }
}

/** Columns that no change of a task touches. */
type OwnColumn =
  'id' | 'url' | 'spaceId' | 'createdAt' | 'updatedAt' | 'videoId' | 'transcriptionParamsSnapshot' | 'crashes'

/** What a task and its row have in common. Whoever adds a column says here what it holds. */
function rowOf(task: LinkTask): Omit<LinkTaskRow, OwnColumn> & Partial<Pick<LinkTaskRow, 'crashes'>> {
  const { recognition, error } = task
  const isUnderway = goesOnByItself(task)
  return {
    status: task.status,
    retryAttempts: task.retryAttempts,
    completedAt: task.status === Status.Completed ? new Date() : null,
    errorType: error?.type ?? null,
    errorMessage: error ? serializeTaskErrorMessage(error) : null,
    waitsFor: error?.waitsFor ?? null,
    downloadedFilePath: task.downloadedFilePath ?? '',
    selectedFormat: task.selectedFormat ?? null,
    recognition: recognition ?? null,
    recognitionAt: task.recognitionAt ? new Date(task.recognitionAt) : null,
    title: recognition?.title ?? null,
    thumbnail: recognition?.thumbnail ?? null,
    uploader: recognition?.uploader ?? null,
    platform: recognition?.platform ?? null,
    duration: recognition?.duration || null,
    skipTranscription: task.skipTranscription,
    transcriptId: task.transcriptId ?? '',
    initialTranscriptionPlan: task.initialTranscriptionPlan ?? null,
    pendingInitialTranscriptionConfig: task.pendingInitialTranscriptionConfig,
    isUnderway,
    ...(!isUnderway && { crashes: 0 }),
  }
}

/** Fails where nothing can be written: a later change finds no row, and the transcript would go with the session. */
export function saveTasksToHistory(tasks: LinkTask[], spaceId?: number): void {
  insertTaskRows(tasks.map((task) => ({ ...rowOf(task), id: task.id, url: task.url, spaceId })))
}

export function updateTaskInHistory(task: LinkTask): void {
  attempt('update-task-in-history', task, () => updateTaskRow(task.id, rowOf(task)))
}
