/*
 * Drives a link task through transcription, cancelling, retrying, skipping and export. Starting
 * and retrying change the list before the main process answers, so the view reacts at once, and
 * both keep the earlier copy to put fields back when the request fails. The cancelling and
 * skipping actions wait for the main process first and then reload the task from it. Every action
 * runs inside `runLinkOperation`, which logs it and passes errors on. An attempt id ties a
 * transcription to its later events and shows whether a newer start has replaced it.
 */
import { ipcAction } from '@renderer/ipc/action'
import {
  resolveTranscribeAnalyticsMeta,
  trackAnalyticsEvent,
  ANALYTICS_EVENT as USAGE,
} from '@renderer/services/analytics'
import {
  createTranscriptionAttemptId,
  isLinkTranscriptionStartTranscriptionImmediateError,
  isLinkTranscriptionTaskRunning,
  LINK_TRANSCRIPTION_START_TRANSCRIPTION_ERROR_MESSAGE,
  type LinkCancelResult,
  type LinkExportMode,
  type LinkExportResult,
  type LinkTranscriptionTask,
} from '@shared/link/task'
import { ERROR_MESSAGE_KEY_MAP, LinkTranscriptionErrorType } from '@shared/link/task-error'
import { tryGetErrorMessage } from '@shared/log/errors'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import type { TranscribeParams } from '@shared/types/whisper'
import { useSpaceStore } from '../space.store'
import { runLinkOperation } from './operation'
import type { TaskChanges, TaskList } from './task-list'

/**
 * Clears the attempt id along with setting the error, so the task no longer counts as belonging to
 * the refused attempt.
 */
const START_FAILED: TaskChanges = {
  status: Status.Error,
  transcriptionAttemptId: undefined,
  error: {
    type: LinkTranscriptionErrorType.Unknown,
    message: ERROR_MESSAGE_KEY_MAP[LinkTranscriptionErrorType.Unknown],
    stage: 'transcription',
  },
}

/** Whether there is a step to take the task back by. */
const isAtWork = (task: LinkTranscriptionTask): boolean =>
  task.status !== Status.Recognizing && (isLinkTranscriptionTaskRunning(task) || task.queueState !== undefined)

/** What is done with a task once it has been read or downloaded. */
export function runActions(list: TaskList) {
  /** Shows a task as the main process has it; the answer may come after the user has left its space. */
  async function reloadTask(taskId: string): Promise<void> {
    const task = await ipcAction.linkTranscription.getTask(taskId)
    // A task no longer in the list is not added again, since `takeTask` would append an unknown
    // one.
    if (task && list.getTask(taskId)) list.takeTask(task)
  }

  // `before` is the copy from ahead of the start. It still holds the old values, because
  // `updateTask` replaces task objects and does not change them in place.
  async function undoRefusedStart(before: LinkTranscriptionTask, message: string): Promise<void> {
    const { status, error, downloadProgress, transcriptionProgress, retranscriptionState, transcriptId } = before
    const { transcriptionAttemptId, pendingInitialTranscriptionConfig, skipTranscription } = before
    // Another start came first, and its events were not accepted meanwhile.
    if (message === LINK_TRANSCRIPTION_START_TRANSCRIPTION_ERROR_MESSAGE.ALREADY_RUNNING) {
      // The old copy would be out of date here, as the other run has moved on, so the state is
      // fetched from the main process.
      return reloadTask(before.id)
    }
    // Without an earlier transcript there is no finished result to return to, so the task shows
    // the error. With one, the fields below are put back and the transcript stays in view.
    if (!transcriptId) return void list.updateTask(before.id, START_FAILED)
    const progress = { downloadProgress, transcriptionProgress, retranscriptionState, transcriptionAttemptId }
    const plan = { pendingInitialTranscriptionConfig, skipTranscription }
    // Fields that were undefined before are passed as undefined on purpose: the update spreads
    // them over the task and so clears what the start had set.
    list.updateTask(before.id, { status, error, transcriptId, ...progress, ...plan })
  }

  return {
    /**
     * Answers when the run has ended. It fails only when the run was refused: what goes wrong later is told by events,
     * which carry the attempt's id.
     */
    startTranscription: (taskId: string, params?: TranscribeParams): Promise<void> =>
      runLinkOperation(
        {
          event: 'task.transcription.start',
          worked: 'Link transcription started',
          failed: 'Failed to start link transcription',
          context: { taskId },
        },
        async (operation) => {
          // Must be read before the update below, which overwrites the fields that a refused start
          // has to restore.
          const before = list.getTask(taskId)
          // Created here and not by the main process, so the list holds the id before the first
          // event of this run can arrive.
          const transcriptionAttemptId = createTranscriptionAttemptId()
          // A task that has a transcript stays Completed and only its `retranscriptionState` says
          // running. For example, a first run goes to Transcribing at 0 percent, while a second
          // run keeps Completed, also at 0 percent.
          list.updateTask(taskId, {
            status: before?.transcriptId ? Status.Completed : Status.Transcribing,
            ...(before?.transcriptId && { retranscriptionState: { status: 'running' } }),
            transcriptionProgress: { percentage: 0, stage: 'preparing' },
            transcriptionAttemptId,
            pendingInitialTranscriptionConfig: false,
            skipTranscription: false,
            error: undefined,
            downloadProgress: undefined,
          })
          try {
            // Resolves at the end of the run, so the analytics event below is sent only after a
            // run that did not throw.
            await ipcAction.linkTranscription.startTranscription(taskId, params, transcriptionAttemptId)
            const { engine, model, paramsVersion: params_version } = resolveTranscribeAnalyticsMeta(params)
            const run = { task_id: taskId, engine, model, params_version }
            trackAnalyticsEvent(USAGE.LINK_TRANSCRIPTION_TRANSCRIPTION_STARTED, run)
          } catch (thrown) {
            // Separates a refused start, which is undone and thrown to the caller, from a run that
            // began and failed later, which the caller does not see as an error.
            const isImmediateStartFailure = isLinkTranscriptionStartTranscriptionImmediateError(thrown)
            operation.addExtra({ isImmediateStartFailure })
            if (isImmediateStartFailure) {
              if (before) await undoRefusedStart(before, tryGetErrorMessage(thrown))
              throw thrown
            }
            // A newer start may have stored its own id during the wait. Clearing that one would
            // detach the list from the run now going on.
            const isStillThisAttempt = list.getTask(taskId)?.transcriptionAttemptId === transcriptionAttemptId
            if (isStillThisAttempt) list.updateTask(taskId, { transcriptionAttemptId: undefined })
            const extra = { error: tryGetErrorMessage(thrown) }
            // Ends the operation as failed without throwing. `runLinkOperation` finds the status
            // set and does not log a success over it.
            operation.end({ status: 'fail', message: 'Failed to start link transcription', extra })
          }
        },
      ),

    cancelTask: (taskId: string): Promise<void> =>
      runLinkOperation(
        {
          event: 'task.cancel',
          worked: 'Link transcription task cancelled',
          failed: 'Failed to cancel link transcription task',
          context: { taskId },
        },
        async () => {
          await ipcAction.linkTranscription.cancelTask(taskId)
          trackAnalyticsEvent(USAGE.LINK_TRANSCRIPTION_DOWNLOAD_CANCELED, { task_id: taskId })
          // Comes after the cancellation, so that the list receives the state the main process
          // settled on.
          await reloadTask(taskId)
        },
      ),

    /** Takes the task back a step, where it waits for the user. */
    cancelCurrentOperation: (taskId: string): Promise<LinkCancelResult> =>
      runLinkOperation(
        {
          event: 'task.cancel-current-operation',
          worked: 'Link transcription current operation cancelled',
          failed: 'Failed to cancel current link transcription operation',
          context: { taskId },
        },
        async (operation) => {
          const before = list.getTask(taskId)
          // A task being recognized does not count as at work, while one waiting in the queue
          // does. In the other cases no request is sent and the answer is a "noop".
          if (!before || !isAtWork(before)) {
            operation.end({
              status: 'success',
              message: 'No cancellable current operation for link transcription task',
            })
            // The status is null when the list does not hold the task.
            return { outcome: 'noop', status: before?.status ?? null }
          }
          const result = await ipcAction.linkTranscription.cancelCurrentOperation(taskId)
          // The main process may find nothing to cancel by the time it is asked, so the event is
          // tied to its outcome and not to the request.
          if (result.outcome === 'cancelled') {
            trackAnalyticsEvent(USAGE.LINK_TRANSCRIPTION_DOWNLOAD_CANCELED, { task_id: taskId })
          }
          await reloadTask(taskId)
          operation.addExtra({ ...result })
          return result
        },
      ),

    /** The main process decides by the task's state what there is to do again. */
    retryDownload: (taskId: string): Promise<void> =>
      runLinkOperation(
        {
          event: 'task.download.retry',
          worked: 'Link transcription download retried',
          failed: 'Failed to retry link transcription download',
          context: { taskId },
        },
        async () => {
          // Kept so that the catch block can put back the status and the error message the user
          // saw before the retry.
          const before = list.getTask(taskId)
          const fresh = { error: undefined, downloadProgress: undefined, transcriptionProgress: undefined }
          if (before) list.updateTask(taskId, { ...fresh, status: Status.Recognizing })
          const { getCurrentSpaceId } = useSpaceStore.getState().actions
          // Captured before the requests. A task that arrives after a change of space is not put
          // into the other space's list.
          const spaceId = getCurrentSpaceId()
          try {
            await ipcAction.linkTranscription.retryDownload(taskId)
            trackAnalyticsEvent(USAGE.LINK_TRANSCRIPTION_DOWNLOAD_RETRIED, { task_id: taskId })
            const task = await ipcAction.linkTranscription.getTask(taskId)
            if (task && getCurrentSpaceId() === spaceId) list.takeTask(task)
          } catch (error) {
            // Skipped when the task was not in the list at the start or has left it since, as
            // there is no row to correct.
            if (before && list.getTask(taskId)) list.updateTask(taskId, { status: before.status, error: before.error })
            throw error
          }
        },
      ),

    /** Keeps the downloaded file, without a transcript. */
    skipTranscription: (taskId: string): Promise<void> =>
      runLinkOperation(
        {
          event: 'task.skip-transcription',
          worked: 'Link transcription skipped',
          failed: 'Failed to skip link transcription',
          context: { taskId },
        },
        async () => {
          await ipcAction.linkTranscription.skipTranscription(taskId)
          trackAnalyticsEvent(USAGE.LINK_TRANSCRIPTION_TRANSCRIPTION_SKIPPED, { task_id: taskId })
          await reloadTask(taskId)
        },
      ),

    /** A "conflict" means that this transcript is a note already, and that nothing was written. */
    exportTranscriptionToNote: (taskId: string, mode?: LinkExportMode): Promise<LinkExportResult> =>
      runLinkOperation(
        {
          event: 'task.export-to-note',
          worked: 'Link transcription exported to note',
          failed: 'Failed to export link transcription to note',
          context: { taskId, mode: mode ?? 'default' },
        },
        async (operation) => {
          // Read at the moment of the call, so the note goes to the space that is open then.
          const spaceId = useSpaceStore.getState().actions.getCurrentSpaceId()
          const result = await ipcAction.linkTranscription.exportTranscriptionToNote(taskId, spaceId, mode)
          operation.addExtra({ ...result })
          return result
        },
      ),
  }
}
