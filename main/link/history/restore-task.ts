/*
 * Turns a stored row back into a task object. Nulls become undefined, stored dates become
 * milliseconds, and the error is rebuilt with the stage that the row's other fields show.
 */
import type { LinkTask } from '@shared/link/task'
import { type LinkErrorStage, restoreTaskError } from '@shared/link/task-error'
import type { LinkTaskRow } from './task-rows'

/** Fields about work under way, which no row has. */
type PassingField =
  | 'formatWarmupStatus'
  | 'downloadProgress'
  | 'queueState'
  | 'transcriptionProgress'
  | 'transcriptionAttemptId'
  | 'retranscriptionState'
/**
 * The mapped return type below requires each of these keys, even those optional in `LinkTask`. A
 * new task field must be restored here or listed as passing, or the code does not compile.
 */
type StoredField = Exclude<keyof LinkTask, PassingField>

/** Brings a task back as its row describes it, with what the user has decided for it. */
export function restoreTask(row: LinkTaskRow): { [Field in StoredField]: LinkTask[Field] } {
  // `updatedAt` is the moment of restoring, not the row's own. `||` also turns an empty path or
  // transcript id into undefined, which `??` would let through.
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
    error: restoreTaskError(row, stageReached(row)),
  }
}

/**
 * Looks for the furthest result first: with a file, only transcription can have failed. Without
 * one, a supported recognition means the download was next.
 */
function stageReached({ downloadedFilePath, recognition }: LinkTaskRow): LinkErrorStage {
  if (downloadedFilePath) return 'transcription'
  return recognition?.supported ? 'download' : 'recognition'
}
