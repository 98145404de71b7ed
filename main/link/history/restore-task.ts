import type { LinkTask } from '@shared/link/task'
import {
  createTaskError,
  type LinkErrorStage,
  type LinkTaskError,
  LinkTranscriptionErrorType,
  parseStoredTaskError,
} from '@shared/link/task-error'
import type { LinkTaskRow } from './task-rows'

/** Brings a task back as its row describes it, with what the user has decided for it. */
export function restoreTask(row: LinkTaskRow): LinkTask {
  return {
    id: row.id,
    url: row.url,
    status: row.status,
    retryAttempts: row.retryAttempts,
    skipTranscription: row.skipTranscription,
    pendingInitialTranscriptionConfig: row.pendingInitialTranscriptionConfig,
    initialTranscriptionPlan: row.initialTranscriptionPlan ?? undefined,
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

function restoreError(row: LinkTaskRow): LinkTaskError {
  const { message, stage, details } = parseStoredTaskError(row.errorMessage ?? '')
  const type = Object.values(LinkTranscriptionErrorType).find((known) => known === row.errorType)
  const error = { type: type ?? LinkTranscriptionErrorType.Unknown, message, details }
  return createTaskError({ ...error, stage: stage ?? stageReached(row) })
}

/** An interrupted task does not know where it stopped. */
function stageReached({ downloadedFilePath, recognition }: LinkTaskRow): LinkErrorStage {
  if (downloadedFilePath) return 'transcription'
  return recognition?.supported ? 'download' : 'recognition'
}
