/*
 * Decides from a task's status and a few flags which ways of cancelling or repeating a link has,
 * what the user is asked first, and which text tells of a failed cancel. The functions keep no
 * state: they read a task or a small extract of it and answer with action objects, translation
 * keys or texts, while the caller does the asking and the work. The order of the checks carries
 * the rules, since an earlier match hides the later ones.
 */
import type { Translate } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import type { LinkQueueState, LinkTranscriptionTask } from '@shared/link/task'
import type { LinkErrorStage } from '@shared/link/task-error'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'

const { linkTranscription: TEXTS } = I18nKey

export interface LinkTaskCancelAction {
  /** "cancelOperation" takes the task back a step; "cancelTask" ends it. */
  type: 'cancelOperation' | 'cancelTask'
  labelKey: string
}

const CANCEL_TASK: LinkTaskCancelAction = { type: 'cancelTask', labelKey: TEXTS.cancelTask }
const CANCEL_DOWNLOAD: LinkTaskCancelAction = {
  type: 'cancelOperation',
  labelKey: TEXTS.confirmations.cancelDownload,
}
const CANCEL_TRANSCRIPTION: LinkTaskCancelAction = { type: 'cancelOperation', labelKey: TEXTS.cancelTranscription }

interface CancelState {
  status: Status
  isRetranscribing: boolean
  queueState?: LinkQueueState | undefined
}

/** Only for active tasks. All of them ask first. */
export function resolveCancelActions({ status, isRetranscribing, queueState }: CancelState): LinkTaskCancelAction[] {
  // Comes first because the status alone does not tell of a second transcription: a Completed task
  // with this flag would otherwise get an empty list.
  if (isRetranscribing) return [CANCEL_TRANSCRIPTION, CANCEL_TASK]
  // A task in PrepareDownload with the queue stage "download" gets both actions; without a queue
  // state it gets only "cancelTask".
  if (queueState?.stage === 'download' || status === Status.Downloading) return [CANCEL_DOWNLOAD, CANCEL_TASK]
  if (status === Status.Transcribing) return [CANCEL_TRANSCRIPTION, CANCEL_TASK]
  // PrepareTranscription, Completed, Cancelled and Error end here with an empty list, which the
  // cancel command takes as nothing left to cancel.
  return status === Status.Recognizing || status === Status.PrepareDownload ? [CANCEL_TASK] : []
}

export const cancelActionsOf = (task: LinkTranscriptionTask): LinkTaskCancelAction[] =>
  resolveCancelActions({
    status: task.status,
    isRetranscribing: task.retranscriptionState?.status === 'running',
    queueState: task.queueState,
  })

const asksForDeletion = (title: string, body: string) => ({ title, body, actionButtonVariant: 'destructive' }) as const

/** Says what will become of it. */
export function cancelQuestionOf(task: LinkTranscriptionTask, type: LinkTaskCancelAction['type']) {
  const { status, retranscriptionState, recognition } = task
  const { exitTitle, exitMessage, stopTranscriptionMessage, stopRetranscriptionMessage, stopRecordingMessage } =
    TEXTS.confirmations
  // A live task in Downloading is being recorded. Only "cancelOperation" gets the recording text;
  // "cancelTask" falls through to the questions below.
  const isRecording = recognition?.isLive && status === Status.Downloading
  if (isRecording && type === 'cancelOperation') return asksForDeletion(exitTitle, stopRecordingMessage)
  if (retranscriptionState?.status === 'running') return asksForDeletion(exitTitle, stopRetranscriptionMessage)
  return asksForDeletion(exitTitle, status === Status.Transcribing ? stopTranscriptionMessage : exitMessage)
}

export function deleteQuestionOf(count: number, t: Translate) {
  const { deleteTaskTitle, deleteTaskMessage, deleteTasksTitle, deleteTasksMessage } = TEXTS.confirmations
  // Only the plural title contains the count, so it is translated here, while the other texts
  // leave as keys. A count of 0 takes the plural too.
  const question =
    count === 1
      ? asksForDeletion(deleteTaskTitle, deleteTaskMessage)
      : asksForDeletion(t(deleteTasksTitle, { count }), deleteTasksMessage)
  return { ...question, actionButton: I18nKey.common.delete }
}

/**
 * Both step-back actions share the type "cancelOperation", so the label key is what tells them
 * apart. Any key but that of the download gives the transcription text.
 */
export function resolveCancelOperationErrorKey(labelKey: string): string {
  const { cancelDownloadFailed, cancelTranscriptionFailed } = TEXTS.operationErrors
  return labelKey === CANCEL_DOWNLOAD.labelKey ? cancelDownloadFailed : cancelTranscriptionFailed
}

interface RetryState {
  status: Status
  errorStage?: LinkErrorStage | undefined
  hasDownloadedFile: boolean
}

export function shouldShowReRecognizeAction({ status, errorStage, hasDownloadedFile }: RetryState): boolean {
  if (hasDownloadedFile) return false
  return status === Status.Cancelled || (status === Status.Error && errorStage === 'recognition')
}

/**
 * A "transcription" error stage is enough by itself, whereas a cancelled task also needs its file.
 * The label and the retry command both ask here, so the button does what it says.
 */
export function isTranscriptionRetry({ status, errorStage, hasDownloadedFile }: RetryState): boolean {
  return errorStage === 'transcription' || (status === Status.Cancelled && hasDownloadedFile)
}

export const retryLabelOf = (state: RetryState): string =>
  isTranscriptionRetry(state) ? TEXTS.retryTranscription : TEXTS.retry

export type RetryAction = 'retry' | 'retryHistory' | 'reRecognize' | 'reTranscribe' | 'downloadAgain'

const RE_TRANSCRIBE_STATUSES = [Status.Completed, Status.Cancelled, Status.PrepareTranscription]

/** At most one way to do it again is offered. */
export function resolveRetryAction(
  state: RetryState & { isHistoryTask: boolean; isRetranscribing: boolean; isFileGone?: boolean },
): RetryAction | undefined {
  // Precedes the rest because the state may still carry a path, and "reTranscribe" would then be
  // offered for a file that is gone.
  if (state.isFileGone) return 'downloadAgain'
  if (shouldShowReRecognizeAction(state)) return 'reRecognize'
  if (state.isRetranscribing) return undefined
  // Error is not in the list, so a failed task with a file goes on to a plain retry. A Cancelled
  // one with a file ends here; without a file it already got "reRecognize".
  if (state.hasDownloadedFile && RE_TRANSCRIBE_STATUSES.includes(state.status)) return 'reTranscribe'
  if (state.status !== Status.Error) return undefined
  return state.isHistoryTask ? 'retryHistory' : 'retry'
}
