/*
 * Carries out what the user asks of one link: remove, cancel, retry, download again, recognize
 * again or transcribe again. Removing and cancelling are confirmed first; the work then runs
 * inside attempt, which turns a thrown error into a notification. Store actions do the work, and
 * refreshTask follows where the history's record has to catch up. Transcribing does not start
 * here: openParams hands over to the caller, where the settings are chosen.
 */
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useLinkTranscriptionActionsSelector } from '@renderer/store/link.store'
import { useLinkTranscriptionHistoryActionsSelector } from '@renderer/store/link-history.store'
import { sendError, sendInfo } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import type { LinkTranscriptionTask } from '@shared/link/task'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { canRetryTask } from '../link-service'
import { checkLinkDownloadedFileExists, isDownloadedFileMissingError, tellThatFileIsMissing } from './media-file'
import {
  cancelActionsOf,
  cancelQuestionOf,
  deleteQuestionOf,
  isTranscriptionRetry,
  type LinkTaskCancelAction,
  resolveCancelOperationErrorKey,
} from './rules'
import type { LinkTaskInfo } from './task-info'

const { operationErrors, operationFeedback } = I18nKey.linkTranscription

type OpenParams = (taskId: string, options: { allowSkipTranscription?: boolean }) => void

/** What is offered for one link. Each command asks where something may be lost, and tells of its own failure. */
export function useTaskCommands(openParams: OpenParams) {
  const t = useI18n()
  const confirm = useConfirm()
  const actions = useLinkTranscriptionActionsSelector()
  const { refreshTask } = useLinkTranscriptionHistoryActionsSelector()

  // The answer tells whether the work ran through without throwing; remove passes it on, while the
  // other commands ignore it.
  async function attempt(work: () => Promise<unknown>, failureText: string): Promise<boolean> {
    try {
      await work()
      return true
    } catch (error) {
      // A missing file has its own message, which says more than the general failure text of the
      // command.
      if (isDownloadedFileMissingError(error)) tellThatFileIsMissing()
      else sendError(failureText)
      return false
    }
  }

  /** Answers false for one that the main process still holds: that only comes back as it ended. */
  const revive = async (taskId: string) => !canRetryTask(await actions.retryHistoryTask(taskId))

  return {
    /** Answers whether the task is gone. */
    async remove(taskId: string): Promise<boolean> {
      if (!(await confirm(deleteQuestionOf(1, t)))) return false
      return attempt(() => actions.deleteTask(taskId), operationErrors.deleteTaskFailed)
    },

    async cancel(asked: LinkTranscriptionTask, type: LinkTaskCancelAction['type']): Promise<void> {
      const { id } = asked
      if (!(await confirm(cancelQuestionOf(asked, type)))) return
      // The task may have moved on while the question was open.
      const task = actions.getTask(id)
      // Checked against the task as it is now. If a download finished meanwhile and the task is in
      // PrepareTranscription, the list is empty and the command ends without a word.
      const action = task && cancelActionsOf(task).find((one) => one.type === type)
      if (!action) return
      if (type === 'cancelTask') {
        await attempt(async () => {
          await actions.cancelTask(id)
          await refreshTask(id)
        }, operationErrors.terminateTaskFailed)
        return
      }
      await attempt(async () => {
        const { reason } = await actions.cancelCurrentOperation(id)
        // The download was finished before the cancel reached it, so the user is told that nothing
        // was stopped. A live recording gets no such notice.
        const isTooLate = reason === 'downloadCompleted' && !asked.recognition?.isLive
        if (isTooLate) sendInfo(operationFeedback.downloadAlreadyCompletedCannotCancel)
        await refreshTask(id)
      }, resolveCancelOperationErrorKey(action.labelKey))
    },

    /** Once more from where it failed. What has been downloaded is only transcribed again, once the user says how. */
    async retry({ taskId, isHistoryTask, status, error, downloadedFilePath }: LinkTaskInfo): Promise<void> {
      if (!taskId) return
      // Uses the rule behind the button's label. A path is only a record of the file, so whether
      // it still exists is tested below.
      const isTranscription = isTranscriptionRetry({
        status,
        errorStage: error.stage,
        hasDownloadedFile: downloadedFilePath !== '',
      })
      await attempt(async () => {
        // If the file is gone, this falls through and the link is downloaded again.
        if (isTranscription && (await checkLinkDownloadedFileExists(downloadedFilePath))) return openParams(taskId, {})
        // Reviving is tried only for a history task whose download is to be repeated. If it
        // answers false, the task is back but still needs the retry below.
        const isRevived = isHistoryTask && !isTranscription && (await revive(taskId))
        if (!isRevived) await actions.retryDownload(taskId)
        // Read anew from the store, since retrying may have changed the status. A task that is
        // ready for transcription goes straight to the settings.
        if (actions.getTask(taskId)?.status === Status.PrepareTranscription) return openParams(taskId, {})
        await refreshTask(taskId)
      }, operationErrors.retryTaskFailed)
    },

    /** For a task whose file has gone. */
    async downloadAgain({ taskId }: LinkTaskInfo): Promise<void> {
      if (!taskId) return
      await attempt(async () => {
        await actions.retryDownload(taskId)
        await refreshTask(taskId)
      }, operationErrors.retryTaskFailed)
    },

    async reRecognize({ taskId, isHistoryTask }: LinkTaskInfo): Promise<void> {
      if (!taskId) return
      await attempt(async () => {
        // A revived task needs no second request; otherwise, and for an active task, recognition
        // is asked for explicitly.
        const isRevived = isHistoryTask && (await revive(taskId))
        if (!isRevived) await actions.recognizeTask(taskId)
      }, operationErrors.reRecognizeFailed)
    },

    async reTranscribe({ taskId, downloadedFilePath }: LinkTaskInfo): Promise<void> {
      if (!taskId) return
      await attempt(async () => {
        // Tested before the settings open, so that nobody fills them in for a file that is gone.
        // An empty path counts as missing too.
        if (!(await checkLinkDownloadedFileExists(downloadedFilePath))) return tellThatFileIsMissing()
        // Skipping is ruled out here, as the command exists to make a transcript.
        openParams(taskId, { allowSkipTranscription: false })
      }, operationErrors.reTranscribeFailed)
    },
  }
}
