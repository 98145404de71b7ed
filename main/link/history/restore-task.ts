import type { LinkHistoryTask } from '@shared/link/history'
import type { LinkTask } from '@shared/link/task'
import {
  createTaskError,
  type LinkErrorStage,
  type LinkTaskError,
  LinkTranscriptionErrorType,
  parseStoredTaskError,
} from '@shared/link/task-error'

/** Brings a task back as its row describes it. What the user had planned for it is not kept. */
export function restoreTask(row: LinkHistoryTask): LinkTask {
  return {
    id: row.id,
    url: row.url,
    status: row.status,
    retryAttempts: row.retryAttempts,
    skipTranscription: row.skipTranscription,
    pendingInitialTranscriptionConfig: false,
    createdAt: +row.createdAt,
    updatedAt: Date.now(),
    recognition: row.recognition ?? undefined,
    recognitionAt: row.recognitionAt ? +row.recognitionAt : undefined,
    selectedFormat: row.selectedFormat ?? undefined,
    downloadedFilePath: row.downloadedFilePath || undefined,
    transcriptId: row.transcriptId || undefined,
    error: row.errorType ? restoreError(row) : undefined,
  }
}

function restoreError(row: LinkHistoryTask): LinkTaskError {
  const { message, stage, details } = parseStoredTaskError(row.errorMessage ?? '')
  const type = Object.values(LinkTranscriptionErrorType).find((known) => known === row.errorType)
  const error = { type: type ?? LinkTranscriptionErrorType.Unknown, message, details }
  return createTaskError({ ...error, stage: stage ?? stageReached(row) })
}

/** An interrupted task does not know where it stopped. */
function stageReached({ downloadedFilePath, recognition }: LinkHistoryTask): LinkErrorStage {
  if (downloadedFilePath) return 'transcription'
  return recognition?.supported ? 'download' : 'recognition'
}
