import { observeOperation } from '@main/core/observe'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { I18nKey } from '@shared/i18n/keys'
import { WatchTaskStatus } from '@shared/types/record-status'
import { fileSystemValidator } from './file-system-validator'

/** Settles the tasks that claim to run, though the process that ran them has gone. The start goes on if this fails. */
export async function recoverInterruptedTasks(): Promise<void> {
  await observeOperation({
    event: 'watch.fs-validator',
    handler: async (operation) => {
      const stopping = watchTaskDb.findAllBrief({ status: WatchTaskStatus.Cancelling })
      const running = watchTaskDb.findProcessing()
      // Their last change is the nearest that anybody knows of their end.
      for (const { id, updatedAt: completedAt } of stopping) {
        watchTaskDb.update(id, { status: WatchTaskStatus.Cancelled, completedAt })
      }
      for (const { id, filePath, updatedAt: completedAt } of running) {
        const source = await fileSystemValidator.validateSourceFile(filePath)
        const errorMessage = source.valid ? I18nKey.watch.fsErrors.processingInterrupted : source.error.message
        watchTaskDb.update(id, { status: WatchTaskStatus.Failed, errorMessage, completedAt })
      }
      const context = { cancelled: stopping.length, failed: running.length }
      operation.end({ status: 'success', message: 'Interrupted tasks recovered', context })
    },
  }).catch(() => {})
}
