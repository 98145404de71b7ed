import { inTransaction } from '@main/core/database/db'
import { forEachAtOnce } from '@main/core/for-each-at-once'
import { fileSystemValidator } from '@main/watch/checks/file-system-validator'
import { announceTask } from '@main/watch/tables/announce'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { IpcMainSendType } from '@shared/types/ipc'
import { WatchTaskStatus } from '@shared/types/record-status'
import { FileSystemErrorType, type PreResumeCheckResult } from '@shared/types/watch'
import { transcriptionQueue } from './transcription-queue'

const FILES_AT_ONCE = 8

/**
 * Fails the folder's waiting tasks whose file cannot be used any more, and answers them. The lists show it; a notice for
 * each would be too many. With `onlyGone`, a file that is locked just now waits for its turn.
 */
export async function failMissingFiles(
  configId: number,
  onlyGone = false,
): Promise<PreResumeCheckResult['deletedTasks']> {
  const messages = new Map<number, string>()
  await forEachAtOnce(watchTaskDb.findPendingFiles(configId), FILES_AT_ONCE, async ({ id, filePath }) => {
    const source = await fileSystemValidator.validateSourceFile(filePath)
    if (source.valid || (onlyGone && source.error.type !== FileSystemErrorType.FileNotFound)) return
    messages.set(id, source.error.message)
  })
  const status = WatchTaskStatus.Failed
  const failed = inTransaction(() =>
    [...messages].flatMap(([id, errorMessage]) => watchTaskDb.update(id, { status, errorMessage }) ?? []),
  )
  void transcriptionQueue.recall([...messages.keys()])
  for (const { id } of failed) announceTask(IpcMainSendType.WatchTaskUpdated, id)
  return failed.map(({ id, fileName }) => ({ id, fileName }))
}
