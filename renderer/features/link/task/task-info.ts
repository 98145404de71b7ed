/*
 * Joins the two records a link can have, the active task and its row in the history, into one flat
 * view for display and commands. The selection hook finds both by the id of the selected task,
 * mergeTaskInfo combines them, and useSelectedLink returns the records together with the merged
 * info. The status, file path and other task fields come from one record as a whole, while
 * descriptive fields such as the thumbnail fall back to the history one by one.
 */
import { useI18n } from '@renderer/components/text/use-i18n'
import { useLinkTranscriptionStore } from '@renderer/store/link.store'
import { useLinkTranscriptionHistoryStore } from '@renderer/store/link-history.store'
import { I18nKey } from '@shared/i18n/keys'
import type { LinkHistoryTask } from '@shared/link/history'
import type { LinkTranscriptionTask } from '@shared/link/task'
import {
  ERROR_MESSAGE_KEY_MAP,
  type LinkTaskError,
  LinkTranscriptionErrorType,
  restoreTaskError,
} from '@shared/link/task-error'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { resolveTaskDisplayDuration, resolveTaskDisplayPlatform, resolveTaskDisplayTitle } from './display-values'
import { inferMediaType, inferMediaTypeFromFormats } from './formats'

type ActiveTask = LinkTranscriptionTask | null | undefined
type HistoryTask = LinkHistoryTask | null | undefined

/** What is shown in detail. A task chosen from the history may have come back to life: then it has both records. */
export function useLinkDetailSelection() {
  const selectedTask = useLinkTranscriptionStore((store) => store.selectedTask)
  const selectedSource = useLinkTranscriptionStore((store) => store.selectedSource)
  const activeTasks = useLinkTranscriptionStore((store) => store.activeTasks)
  // The selected task mainly lends its id; the current records are looked up in the stores with
  // it. The selected object itself serves only when a task chosen from the history has no row in
  // the list.
  const id = selectedTask?.id
  const storedTask = useLinkTranscriptionHistoryStore((store) => store.tasks.find((task) => task.id === id))
  return {
    /** Its row in the history, wherever it was chosen from. */
    storedTask,
    selectedHistoryTask: selectedSource === 'history' ? (storedTask ?? (selectedTask as LinkHistoryTask)) : null,
    selectedActiveTask: activeTasks.find((task) => task.id === id) ?? null,
  }
}

export type ShownError = Partial<Omit<LinkTaskError, 'type'>>

/** Whether the message says only that something went wrong. Then the details are what tells why. */
export const isUnexplained = ({ message, details }: ShownError): boolean =>
  Boolean(details) && message === ERROR_MESSAGE_KEY_MAP[LinkTranscriptionErrorType.Unknown]

function errorOf(historyTask: HistoryTask, activeTask: ActiveTask): ShownError {
  // An active task without an error gives an empty object and does not fall back to the history,
  // so a failure stored earlier is not shown over a task that is running again.
  if (activeTask) return activeTask.error ?? {}
  // One that has its file was only to be transcribed.
  const reached = historyTask?.downloadedFilePath ? 'transcription' : 'download'
  // The stage found above is passed on for restoring the stored error. With no row or no error,
  // the result is an empty object, so callers can read its fields without a check.
  return (historyTask && restoreTaskError(historyTask, reached)) ?? {}
}

/** One view of both records. The active one wins, also where it has nothing any more. */
export function mergeTaskInfo(historyTask: HistoryTask, activeTask: ActiveTask, untitled: string) {
  const { recognition } = activeTask ?? {}
  // Picks one whole record, with no mixing by field: if the active task has no downloadedFilePath,
  // the result is '' even when the history row has one. With neither record, taskId is undefined
  // and the status reads Recognizing.
  const current = activeTask ?? historyTask
  const format = current?.selectedFormat
  // The history's formats serve only while the active task has no recognition at all. They matter
  // just until a format is selected, as the media type is then inferred from that one.
  const formats = (recognition ?? historyTask?.recognition)?.formats
  const url = current?.url ?? ''
  const downloadedFilePath = current?.downloadedFilePath ?? ''
  return {
    taskId: current?.id,
    isHistoryTask: Boolean(historyTask && !activeTask),
    url,
    downloadedFilePath,
    transcriptId: current?.transcriptId ?? '',
    skipTranscription: current?.skipTranscription ?? false,
    status: current?.status ?? Status.Recognizing,
    createdAt: current ? new Date(current.createdAt) : null,
    error: errorOf(historyTask, activeTask),
    mediaType: format ? inferMediaType(format) : inferMediaTypeFromFormats(formats),
    thumbnail: recognition?.thumbnail ?? historyTask?.thumbnail,
    uploader: recognition?.uploader ?? historyTask?.uploader,
    title: resolveTaskDisplayTitle({
      recognitionTitle: recognition?.title,
      taskTitle: historyTask?.title,
      downloadedFilePath,
      fallbackTitle: untitled,
    }),
    duration: resolveTaskDisplayDuration({
      recognitionDuration: recognition?.duration,
      taskDuration: historyTask?.duration,
    }),
    platform: resolveTaskDisplayPlatform({
      recognitionPlatform: recognition?.platform,
      taskPlatform: historyTask?.platform,
      url,
    }),
    isRetranscribing: activeTask?.retranscriptionState?.status === 'running',
  }
}

/**
 * Derived from the merge, so a field added there reaches the commands and hooks that take this
 * type.
 */
export type LinkTaskInfo = ReturnType<typeof mergeTaskInfo>

/** The selected task, with both of its records. */
export function useSelectedLink() {
  const t = useI18n()
  const selection = useLinkDetailSelection()
  const { selectedHistoryTask, selectedActiveTask } = selection
  // The row is used even for a task chosen from the active list, so its stored title or thumbnail
  // can fill gaps. The link's address stands in for a missing title, and the translated "untitled"
  // for an empty address.
  const stored = selection.storedTask ?? selectedHistoryTask
  return {
    ...selection,
    info: mergeTaskInfo(stored, selectedActiveTask, (selectedActiveTask ?? stored)?.url || t(I18nKey.common.untitled)),
  }
}
