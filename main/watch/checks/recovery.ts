import { observeOperation } from '@main/core/observe'
import { hasGotFurther, ownerOf } from '@main/engines/half-heard'
import { transcriptionQueue } from '@main/watch/runs/transcription-queue'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { I18nKey } from '@shared/i18n/keys'
import { WaitsFor, WatchTaskStatus } from '@shared/types/record-status'
import { HeldUp } from './held-up'

/**
 * Settles the tasks that claim to run, though the process that ran them has gone. Each is tried once more, since it may
 * be the very file that ends the application, and as often as it gets further.
 */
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
      const errorMessage = I18nKey.watch.fsErrors.processingInterrupted
      for (const { id, updatedAt: completedAt } of running) {
        const crashes = hasGotFurther(ownerOf('watch', id)) ? 0 : (watchTaskDb.findById(id)?.crashes ?? 0) + 1
        if (crashes > 1) watchTaskDb.update(id, { status: WatchTaskStatus.Failed, errorMessage, completedAt, crashes })
        else watchTaskDb.putBack(id, { crashes })
      }
      const context = { cancelled: stopping.length, interrupted: running.length }
      operation.end({ status: 'success', message: 'Interrupted tasks recovered', context })
    },
  })
}

/** For a start on a full disk, which refuses the above. They fail for that once there is room, and so go on by themselves. */
export async function failInterruptedTasks(): Promise<void> {
  const { message, waitsFor } = new HeldUp(WaitsFor.Room)
  for (const { id } of watchTaskDb.findProcessing()) await transcriptionQueue.noteFailure(id, message, waitsFor)
}
