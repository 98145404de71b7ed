import { i18nT } from '@renderer/components/text/use-i18n'
import { type HandlerMap, useListenManyIPC } from '@renderer/ipc/listen'
import { ANALYTICS_EVENT, trackAnalyticsEvent } from '@renderer/services/analytics'
import type { TaskChanges } from '@renderer/store/link/task-list'
import { useLinkTranscriptionStore } from '@renderer/store/link.store'
import { useLinkTranscriptionHistoryStore } from '@renderer/store/link-history.store'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import type { LinkErrorStage, LinkTaskError } from '@shared/link/task-error'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'

const ERROR_DURATION_MS = 8000

const TITLES = I18nKey.linkTranscription.backgroundErrorTitles
const TITLE_OF_STAGE: Record<LinkErrorStage, string> = {
  recognition: TITLES.recognitionFailed,
  download: TITLES.downloadFailed,
  transcription: TITLES.transcriptionFailed,
}

const { getTask, updateTask, updateEach } = useLinkTranscriptionStore.getState().actions

/** An event of a task that another space shows changes nothing here. */
function update(taskId: string, changes: TaskChanges): void {
  if (getTask(taskId)) updateTask(taskId, changes)
}

/** Failures happen in the background, so they are told whatever page is shown; those of many links at once as one. */
function tellFailure(error?: LinkTaskError, title = TITLE_OF_STAGE[error?.stage ?? 'transcription']): void {
  if (!error?.message) return
  const id = `${title} ${error.message}`
  sendError(error.message, { id, title: i18nT(title), autoClose: ERROR_DURATION_MS })
}

/** Those whose end was counted. Reading a link again begins another count. */
const counted = new Set<string>()

function countEnd(taskId: string, event: string, end_reason?: string): void {
  if (counted.has(taskId)) return
  counted.add(taskId)
  const createdAt = getTask(taskId)?.createdAt
  const duration_ms = createdAt && Math.max(0, Date.now() - createdAt)
  trackAnalyticsEvent(event, { source: 'link_transcription', duration_ms, end_reason })
}

const countFailure = (taskId: string, reason: string) =>
  countEnd(taskId, ANALYTICS_EVENT.LINK_TRANSCRIPTION_TASK_FAILED, reason)

/**
 * Events of a run that was cancelled, or replaced by another, must not reach the task. A run that the main process began
 * by itself is followed from its first event on.
 */
function isStale(taskId: string, attemptId: string | undefined, mayBeNew: boolean): boolean {
  if (!attemptId) return false
  const followed = getTask(taskId)?.transcriptionAttemptId
  return followed ? followed !== attemptId : !mayBeNew
}

/** What belongs to a step that is over. */
const NO_RUN = {
  queueState: undefined,
  transcriptionProgress: undefined,
  transcriptionAttemptId: undefined,
  retranscriptionState: undefined,
} satisfies TaskChanges

/** When the first of a line starts, everybody behind it moves up. They are drawn together. */
const PLACES_PAUSE_MS = 50
const newPlaces = new Map<string, TaskChanges>()

function showPlacesSoon(taskId: string, queueState: TaskChanges['queueState']): void {
  if (newPlaces.size === 0) {
    setTimeout(() => {
      updateEach(newPlaces)
      newPlaces.clear()
    }, PLACES_PAUSE_MS)
  }
  newPlaces.set(taskId, { queueState })
}

const LINK_EVENTS: HandlerMap = {
  [Channel.LinkTranscriptionRecognitionStart]({ taskId }) {
    counted.delete(taskId)
    update(taskId, {
      ...NO_RUN,
      status: Status.Recognizing,
      error: undefined,
      formatWarmupStatus: undefined,
      downloadProgress: undefined,
    })
  },
  [Channel.LinkTranscriptionRecognitionComplete]: ({ taskId, recognition, ...found }) =>
    update(taskId, { ...NO_RUN, ...found, recognition, error: recognition.error }),
  [Channel.LinkTranscriptionRecognitionError]({ taskId, error }) {
    update(taskId, { ...NO_RUN, status: Status.Error, error })
    tellFailure(error)
    countFailure(taskId, error.type)
  },

  [Channel.LinkTranscriptionDownloadStart]: ({ taskId, retryAttempts = 0 }) =>
    update(taskId, {
      ...NO_RUN,
      status: Status.Downloading,
      retryAttempts,
      error: undefined,
      formatWarmupStatus: undefined,
    }),
  [Channel.LinkTranscriptionDownloadProgress]: ({ taskId, progress }) => update(taskId, { downloadProgress: progress }),
  [Channel.LinkTranscriptionDownloadComplete]: ({ taskId, filepath, retryAttempts = 0 }) =>
    update(taskId, {
      ...NO_RUN,
      status: Status.PrepareTranscription,
      downloadedFilePath: filepath,
      retryAttempts,
      error: undefined,
      formatWarmupStatus: undefined,
      downloadProgress: undefined,
    }),
  [Channel.LinkTranscriptionDownloadError]({ taskId, error, retryAttempts }) {
    update(taskId, { ...NO_RUN, status: Status.Error, error, retryAttempts, formatWarmupStatus: undefined })
    tellFailure(error)
    countFailure(taskId, error.type)
  },
  [Channel.LinkTranscriptionQueueStateUpdate]: ({ taskId, queueState }) => showPlacesSoon(taskId, queueState),

  [Channel.LinkTranscriptionTranscriptionProgress]({ taskId, progress, attemptId }) {
    if (!isStale(taskId, attemptId, false)) update(taskId, { transcriptionProgress: progress })
  },
  [Channel.LinkTranscriptionTaskStatusUpdate]({ taskId, status, attemptId, error, retryAttempts = 0, transcriptId }) {
    if (isStale(taskId, attemptId, status === Status.Transcribing || status === Status.Completed)) return
    update(taskId, {
      ...(status === Status.Transcribing ? attemptId && { transcriptionAttemptId: attemptId } : NO_RUN),
      ...(status !== Status.Recognizing && { formatWarmupStatus: undefined }),
      ...(status !== Status.Downloading && { downloadProgress: undefined }),
      ...(status === Status.Completed && transcriptId && { transcriptionPreviewRefreshToken: Date.now() }),
      error: status === Status.Error ? error : undefined,
      status,
      retryAttempts,
      transcriptId,
    })
    if (status === Status.Error) tellFailure(error)
    if (status !== Status.Completed && status !== Status.Cancelled && status !== Status.Error) return
    void useLinkTranscriptionHistoryStore.getState().actions.refreshTask(taskId)
    if (status === Status.Completed) countEnd(taskId, ANALYTICS_EVENT.LINK_TRANSCRIPTION_TASK_COMPLETED)
    else countFailure(taskId, status === Status.Cancelled ? 'cancelled' : (error?.type ?? 'task_error'))
  },

  /** Without a state, there is a new transcript, of which a status update tells next. */
  [Channel.LinkTranscriptionRetranscriptionStateUpdate]({ taskId, state, attemptId }) {
    const isRunning = state?.status === 'running'
    if (isStale(taskId, attemptId, isRunning)) return
    update(taskId, {
      retranscriptionState: state,
      ...(isRunning
        ? { downloadProgress: undefined, ...(attemptId && { transcriptionAttemptId: attemptId }) }
        : { transcriptionAttemptId: undefined, transcriptionProgress: undefined }),
    })
    if (state?.status === 'failed') tellFailure(state.error, TITLES.retranscriptionFailed)
  },
}

/** With a hundred links, these come by the thousand. */
const QUIET = [
  Channel.LinkTranscriptionDownloadProgress,
  Channel.LinkTranscriptionTranscriptionProgress,
  Channel.LinkTranscriptionQueueStateUpdate,
] as const

/** Keeps the links of the window as the main process has them, whatever page is shown. */
export function useLinkEvents(): void {
  useListenManyIPC(() => LINK_EVENTS, [], QUIET)
}
