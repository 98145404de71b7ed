/*
 * Checks the source files of one folder's pending tasks in turn, and takes each refused task off
 * the queue before its row is marked failed.
 */
import { transcriptionQueue } from '@main/watch/runs/transcription-queue'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { WatchTaskStatus } from '@shared/types/record-status'
import type { PreResumeCheckResult } from '@shared/types/watch'
import { fileSystemValidator } from './file-system-validator'

/** Fails the folder's waiting tasks whose file cannot be used any more, and answers them. */
export async function failMissingFiles(configId: number): Promise<PreResumeCheckResult['deletedTasks']> {
  const failed: PreResumeCheckResult['deletedTasks'] = []
  for (const { id, fileName, filePath } of watchTaskDb.findPending(configId)) {
    // Any fault counts, not just absence: a file of zero bytes or without read permission fails
    // its task too.
    const source = await fileSystemValidator.validateSourceFile(filePath)
    if (source.valid) continue
    transcriptionQueue.removeFromQueue(id)
    // The message is a translation key, and the row stays in the table.
    watchTaskDb.update(id, { status: WatchTaskStatus.Failed, errorMessage: source.error.message })
    failed.push({ id, fileName })
  }
  return failed
}
