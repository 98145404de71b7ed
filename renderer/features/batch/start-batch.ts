import { i18nT } from '@renderer/components/text/use-i18n'
import { queueRun } from '@renderer/features/tasks/use-task'
import { assembleFileTranscribeRunHistoryParams } from '@renderer/features/transcribe/values/run-params'
import { ipcAction } from '@renderer/ipc/action'
import { ipcDB } from '@renderer/ipc/db'
import { ANALYTICS_EVENT, trackAnalyticsEvent } from '@renderer/services/analytics'
import { OBS_LOGGER, observeOperation } from '@renderer/services/log'
import { registerQuitStep } from '@renderer/services/pending-saves'
import { useMediaStore } from '@renderer/store/media.store'
import { useSpaceStore } from '@renderer/store/space.store'
import { GlobalEvent, TaskRunningAction } from '@renderer/utils/global-event'
import { sendError, sendSuccess, sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { AudioFileType } from '@shared/types/enums'
import { BATCH_MESSAGES, endAsFailed, type GetBatch, noBatch, type SetBatch, warnOfFailedFiles } from './batch-data'
import type { BatchTranscribeFile } from './batch-files'

/** A file that the space knows already gets a new run of its note, and the title if one was typed. */
async function queueFile(file: BatchTranscribeFile, spaceId: number) {
  const { filePath, duration: fileDuration, type, params } = file
  const name = params.name?.trim() || file.fileName
  try {
    if (!(await ipcAction.file.exists(filePath))) throw new Error(`File not exists: ${filePath}`)
    const fields = { name, filePath, fileDuration, spaceId, fileType: AudioFileType.File, isVideo: type === 'video' }
    // Two hundred files are in line within seconds, where nothing that happens later can lose them.
    const known = await ipcDB.media.findByFilePath(filePath, spaceId)
    if (known && name !== file.fileName) await ipcDB.media.updateName(known.id, name)
    const media = known ?? (await ipcDB.media.addOne({ ...fields, isConvertedByRun: true }))
    return (await queueRun(media.id, assembleFileTranscribeRunHistoryParams(params), 'batch_transcription'))
      ? 'queued'
      : 'busy'
  } catch (error) {
    OBS_LOGGER.error({
      event: 'batch.transcribe.createTask',
      message: 'Failed to create task for file',
      context: { filePath, name },
      extra: { error: tryGetErrorMessage(error) },
    })
    return 'failed'
  }
}

/** One after the other, so that they wait in the list's order. Answers how many were queued. */
async function queueFiles(files: BatchTranscribeFile[], set: SetBatch): Promise<number> {
  const { getCurrentSpaceId, getDefaultSpace } = useSpaceStore.getState().actions
  const chosenId = getCurrentSpaceId()
  // The user may delete the space meanwhile. What it held goes to the default one.
  const isThere = () => useSpaceStore.getState().spaces.some(({ id }) => id === chosenId)
  const outcomes: Awaited<ReturnType<typeof queueFile>>[] = []
  for (const file of files) {
    set({ startProgress: { number: outcomes.length + 1, total: files.length } })
    outcomes.push(await queueFile(file, isThere() ? chosenId : (getDefaultSpace()?.id ?? chosenId)))
  }
  if (outcomes.includes('busy')) sendWarning(I18nKey.error.taskAlreadyRunning)
  const refused = files.filter((_, index) => outcomes[index] !== 'queued')
  warnOfFailedFiles(refused)
  return files.length - refused.length
}

/** Whoever quits right after the start finds all files in line the next time. */
let queueing: Promise<unknown> = Promise.resolve()
registerQuitStep(() => queueing)

/** The dialog stays open when nothing could be queued. Closing it meanwhile does not take the start back. */
export function startBatchTranscription(set: SetBatch, get: GetBatch): Promise<void> {
  const { files, batchId, currentConcurrentSetting } = get()
  const setOwn: SetBatch = (changes) => get().batchId === batchId && set(changes)
  return observeOperation({
    event: 'batch.transcribe.start',
    context: { fileCount: files.length },
    handler: async (operation) => {
      if (files.length === 0) {
        sendError(BATCH_MESSAGES.noTranscribableFiles)
        return operation.end({ status: 'cancel', message: 'No files to transcribe' })
      }
      const ready = files.filter(({ status }) => status === 'configured')
      const leftOut = files.length - ready.length
      if (leftOut > 0) sendWarning(i18nT(BATCH_MESSAGES.unconfiguredFiles, { count: leftOut }))
      if (ready.length === 0) return operation.end({ status: 'cancel', message: 'No submittable files' })

      set({ isLoading: true })
      try {
        const queued = queueFiles(ready, setOwn)
        queueing = Promise.allSettled([queueing, queued])
        const successCount = await queued
        if (successCount === 0) {
          sendError(BATCH_MESSAGES.startFailed)
          return operation.end({ status: 'fail', message: 'All tasks failed to create' })
        }
        await useMediaStore.getState().actions.loadList()
        // The notes have just been drawn. Changing dialogs in the same turn would hold the window up.
        await new Promise((resolve) => setTimeout(resolve))
        sendSuccess(i18nT(BATCH_MESSAGES.batchTasksCreated, { count: successCount }), { variant: 'hud' })
        setOwn(noBatch)
        await GlobalEvent.instance.emit(TaskRunningAction.SHOW_TASK_MODAL)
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
        setOwn({ isLoading: false, startProgress: null })
      }
    },
  })
}
