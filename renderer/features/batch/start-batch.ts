/*
 * Puts the configured files of a batch in line for transcription, then closes the batch and asks
 * for the task dialog. The main process takes all files in one call and answers which it accepted;
 * the accepted runs go to the task store and the others into a warning. The batch is read once at
 * the start. As the user may close it or open another while the work runs, later changes to the
 * state go through a setter bound to the batch id.
 */
import { i18nT } from '@renderer/components/text/use-i18n'
import { countQueued } from '@renderer/features/tasks/use-task'
import { assembleFileTranscribeRunHistoryParams } from '@renderer/features/transcribe/values/run-params'
import { ipcDB } from '@renderer/ipc/db'
import { ANALYTICS_EVENT, trackAnalyticsEvent } from '@renderer/services/analytics'
import { observeOperation } from '@renderer/services/log'
import { useMediaStore } from '@renderer/store/media.store'
import { useSpaceStore } from '@renderer/store/space.store'
import { useTaskStore } from '@renderer/store/tasks.store'
import { GlobalEvent, TaskRunningAction } from '@renderer/utils/global-event'
import { sendError, sendSuccess, sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { BATCH_MESSAGES, endAsFailed, type GetBatch, noBatch, type SetBatch, warnOfFailedFiles } from './batch-data'
import type { BatchTranscribeFile } from './batch-files'

/** Answers how many were put in line. Whatever else there is to do with a file comes after. */
async function queueFiles(files: BatchTranscribeFile[]): Promise<number> {
  // A name is trimmed first, so one made of spaces falls back to the file name just as an empty or
  // absent one does.
  const batch = files.map(({ filePath, fileName, duration, type, params }) => ({
    filePath,
    name: params.name?.trim() || fileName,
    fileDuration: duration,
    isVideo: type === 'video',
    params: assembleFileTranscribeRunHistoryParams(params),
  }))
  const spaceId = useSpaceStore.getState().actions.getCurrentSpaceId()
  // The answer splits the batch: runs are the accepted tasks, while busy and refused hold the
  // paths of files that were not queued.
  const { runs, busy, refused } = await ipcDB.media.addBatch(batch, spaceId)
  useTaskStore.getState().actions.addWaitingTasks(runs)
  for (const run of runs) countQueued(run, 'batch_transcription')
  if (busy.length > 0) sendWarning(I18nKey.error.taskAlreadyRunning)
  // As a set, it names a path once even if it should stand in both lists.
  const leftOut = new Set([...busy, ...refused])
  warnOfFailedFiles(files.filter(({ filePath }) => leftOut.has(filePath)))
  // Zero is an ordinary answer here, not an exception; the caller turns it into a failed start.
  return runs.length
}

/** The dialog stays open when nothing could be queued. Closing it meanwhile does not take the start back. */
export function startBatchTranscription(set: SetBatch, get: GetBatch): Promise<void> {
  const { files, batchId, currentConcurrentSetting } = get()
  // Does nothing once another batch id is in the state, so a late step of this start cannot close
  // or unlock a newer batch.
  const setOwn: SetBatch = (changes) => get().batchId === batchId && set(changes)
  return observeOperation({
    event: 'batch.transcribe.start',
    context: { fileCount: files.length },
    handler: async (operation) => {
      if (files.length === 0) {
        sendError(BATCH_MESSAGES.noTranscribableFiles)
        return operation.end({ status: 'cancel', message: 'No files to transcribe' })
      }
      // Every other status is left out, 'error' included, but does not stop the files that are
      // ready.
      const ready = files.filter(({ status }) => status === 'configured')
      const leftOut = files.length - ready.length
      if (leftOut > 0) sendWarning(i18nT(BATCH_MESSAGES.unconfiguredFiles, { count: leftOut }))
      if (ready.length === 0) return operation.end({ status: 'cancel', message: 'No submittable files' })

      set({ isLoading: true })
      try {
        const successCount = await queueFiles(ready)
        if (successCount === 0) {
          sendError(BATCH_MESSAGES.startFailed)
          return operation.end({ status: 'fail', message: 'All tasks failed to create' })
        }
        await useMediaStore.getState().actions.loadList()
        // The notes have just been drawn. Changing dialogs in the same turn would hold the window up.
        await new Promise((resolve) => setTimeout(resolve))
        sendSuccess(i18nT(BATCH_MESSAGES.batchTasksCreated, { count: successCount }), { variant: 'hud' })
        // Closes the batch before the task dialog is asked for, and only if it is still the one
        // that was started.
        setOwn(noBatch)
        await GlobalEvent.instance.emit(TaskRunningAction.SHOW_TASK_MODAL)
        // Failures are counted among the ready files only. With 5 files, 4 of them configured and
        // 3 queued, the figures are 4 in total, 1 skipped, 3 successful and 1 failed.
        const context = { successCount, failedCount: ready.length - successCount }
        trackAnalyticsEvent(ANALYTICS_EVENT.BATCH_TRANSCRIPTION_STARTED, {
          total_file_count: ready.length,
          skipped_file_count: leftOut,
          success_file_count: successCount,
          failed_file_count: context.failedCount,
          concurrent_setting: currentConcurrentSetting,
        })
        operation.end({ status: 'success', message: 'Batch transcription started', context })
      } catch (error) {
        endAsFailed(operation, 'Failed to start batch transcription', error)
        sendError(BATCH_MESSAGES.startFailed)
        throw error
      } finally {
        // Also reached by the early return above, so a dialog that stays open after a failed start
        // can be used again.
        setOwn({ isLoading: false })
      }
    },
  })
}
