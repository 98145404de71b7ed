/*
 * Takes links from pasted text to a downloaded file: it creates tasks, has them recognized, looks
 * up formats, starts downloads and deletes tasks. The main process does the work, and the list
 * holds copies that are changed beside each request. Creation starts recognition without waiting
 * for it. Reading links again first resets the tasks in the list and restores the saved fields if
 * the request is refused. Deletion goes through the main process before the list and the history
 * follow.
 */
import { ipcAction } from '@renderer/ipc/action'
import { trackAnalyticsEvent, ANALYTICS_EVENT as USAGE } from '@renderer/services/analytics'
import { OBS_LOGGER } from '@renderer/services/log'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import type { LinkInitialTranscriptionPlan, LinkMediaFormat, LinkTranscriptionTask } from '@shared/link/task'
import { tryGetErrorMessage } from '@shared/log/errors'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { useLinkTranscriptionHistoryStore } from '../link-history.store'
import { useSpaceStore } from '../space.store'
import { runLinkOperation } from './operation'
import type { TaskList } from './task-list'

/**
 * Fetches the actions on each call, so a check made after a wait sees the space that is current
 * then.
 */
const spaces = () => useSpaceStore.getState().actions

/** What a recognition begins without, and gets back when it is refused. */
function recognitionFieldsOf(task: LinkTranscriptionTask) {
  // These names decide both what is saved and what `RECOGNIZING` must reset. Since that constant
  // has this function's return type, a field added here without a value there does not compile.
  const { status, error, recognition, recognitionAt, selectedFormat, retryAttempts } = task
  const { downloadProgress, transcriptionProgress, downloadedFilePath } = task
  const progress = { downloadProgress, transcriptionProgress, downloadedFilePath }
  return { status, error, recognition, recognitionAt, selectedFormat, retryAttempts, ...progress }
}

/**
 * The undefined entries are needed: `updateTask` spreads the changes over the task, so a field
 * left out would keep its old value, such as the error of the last attempt.
 */
const RECOGNIZING: ReturnType<typeof recognitionFieldsOf> = {
  status: Status.Recognizing,
  error: undefined,
  recognition: undefined,
  recognitionAt: undefined,
  selectedFormat: undefined,
  downloadProgress: undefined,
  transcriptionProgress: undefined,
  downloadedFilePath: undefined,
  retryAttempts: 0,
}

/** From a pasted link to its downloaded file. */
export function taskActions(list: TaskList) {
  async function recognize(taskIds: string[]): Promise<void> {
    // Saved per task, because each may have had a different status. Ids missing from the list are
    // passed over here but still sent to the main process.
    const before = taskIds.flatMap((id) => {
      const task = list.getTask(id)
      return task ? { id, fields: recognitionFieldsOf(task) } : []
    })
    // Has to follow the saving above, otherwise the reset values would be what a refusal restores.
    list.updateTask(taskIds, RECOGNIZING)
    try {
      // It answers when all of them have been read, and their failures arrive as events.
      await ipcAction.linkTranscription.recognizeTask(taskIds)
    } catch (thrown) {
      // A task that was deleted during the wait is left alone.
      for (const { id, fields } of before) if (list.getTask(id)) list.updateTask(id, fields)
      // The error ends here: the user gets a notification and the log an entry, and the returned
      // promise resolves.
      sendError(I18nKey.linkTranscription.operationErrors.reRecognizeFailed)
      OBS_LOGGER.error({
        event: 'link-transcription.task.recognize.failed',
        message: 'Failed to start link transcription recognition',
        extra: { taskIds, error: tryGetErrorMessage(thrown) },
      })
    }
  }

  return {
    /** Answers the ids of the new tasks, one for each distinct link. Their recognition goes on by itself. */
    createTask: (links: string[]): Promise<string[]> =>
      runLinkOperation(
        {
          event: 'task.create',
          worked: 'Link transcription tasks created',
          failed: 'Failed to create link transcription tasks',
        },
        async (operation) => {
          // Trims before comparing, so [' a ', 'a', ''] becomes ['a']. Order follows the first
          // appearance of each link.
          const urls = [...new Set(links.map((link) => link.trim()).filter(Boolean))]
          // Thrown inside the operation, so a paste with nothing but blanks is logged as a failure
          // and rejects for the caller, before any request is made.
          if (urls.length === 0) throw new Error('No valid URLs provided')
          // Taken once before the request, so the tasks are created in the space where the user
          // pasted the links, even if another is open when the answer comes.
          const spaceId = spaces().getCurrentSpaceId()
          const tasks = await ipcAction.linkTranscription.createTask({ urls, deduplicate: false }, spaceId)
          // The user may have gone to another space meanwhile. This one shows its tasks when they come back.
          if (spaces().getCurrentSpaceId() === spaceId) list.addTasks(tasks)
          const taskIds = tasks.map(({ id }) => id)
          // Not awaited, so the caller gets the ids without waiting until every link has been
          // read. The catch keeps a refusal from becoming an unhandled rejection.
          void ipcAction.linkTranscription.recognizeTask(taskIds).catch(() => {})
          const task_count = tasks.length
          trackAnalyticsEvent(USAGE.LINK_TRANSCRIPTION_TASK_CREATED, { url_count: urls.length, task_count })
          const trigger = 'auto_after_create'
          trackAnalyticsEvent(USAGE.LINK_TRANSCRIPTION_RECOGNITION_STARTED, { task_count, trigger })
          operation.addContext({ count: tasks.length, spaceId })
          operation.addExtra({ taskIds })
          return taskIds
        },
      ),

    /** Reads the links again. The tasks are as before when that is refused, and the user is told. */
    recognizeTask: (taskIds: string | string[]): Promise<void> =>
      runLinkOperation(
        {
          event: 'task.recognize',
          worked: 'Link transcription tasks recognition started',
          failed: 'Failed to recognize link transcription tasks',
          context: { count: [taskIds].flat().length },
        },
        async () => {
          // Not awaited either. The function changes the list before its first wait and handles
          // its own refusal, so this operation logs that the recognition was started, not how it
          // ended.
          void recognize([taskIds].flat())
          const task_count = [taskIds].flat().length
          trackAnalyticsEvent(USAGE.LINK_TRANSCRIPTION_RECOGNITION_STARTED, { task_count })
        },
      ),

    /** For a task that was to be downloaded without them. */
    findFormats: (taskId: string): Promise<LinkMediaFormat[]> =>
      runLinkOperation(
        {
          event: 'task.find-formats',
          worked: 'Link transcription formats found',
          failed: 'Failed to find link transcription formats',
          context: { taskId },
        },
        async () => {
          const formats = await ipcAction.linkTranscription.findFormats(taskId)
          // Read after the request, so the formats are merged into the recognition as it is now.
          // If the task or its recognition has gone, the formats are only returned.
          const recognition = list.getTask(taskId)?.recognition
          if (recognition) list.updateTask(taskId, { recognition: { ...recognition, formats } })
          return formats
        },
      ),

    /** Answers when the download has ended, or waits in the queue. It also fails with the download. */
    startDownload: (taskIds: string[], selectedFormat: LinkMediaFormat): Promise<void> =>
      runLinkOperation(
        {
          event: 'task.download.start',
          worked: 'Link transcription downloads started',
          failed: 'Failed to start link transcription downloads',
          context: { count: taskIds.length, selectedFormat },
        },
        async () => {
          // Set before the request, which may last as long as the download, so the list shows the
          // chosen format meanwhile.
          list.updateTask(taskIds, { selectedFormat })
          await ipcAction.linkTranscription.startDownload(taskIds, selectedFormat)
          trackAnalyticsEvent(USAGE.LINK_TRANSCRIPTION_DOWNLOAD_STARTED, {
            task_count: taskIds.length,
            format_ext: selectedFormat.ext,
            has_audio: selectedFormat.hasAudio,
            has_video: selectedFormat.hasVideo,
          })
        },
      ),

    async applyInitialTranscriptionPlans(plans: Record<string, LinkInitialTranscriptionPlan>): Promise<void> {
      // Each returned task replaces its copy in the list or is appended. There is no operation
      // around this one, so an error reaches the caller without being logged here.
      for (const task of await ipcAction.linkTranscription.applyInitialTranscriptionPlans(plans)) list.takeTask(task)
    },

    deleteTask: (taskIds: string | string[]): Promise<void> =>
      runLinkOperation(
        {
          event: 'task.delete',
          worked: 'Link transcription tasks deleted',
          failed: 'Failed to delete link transcription tasks',
          context: { count: [taskIds].flat().length },
        },
        async (operation) => {
          // Accepts one id or several; `flat` turns both into an array.
          const ids = [taskIds].flat()
          // Goes first: if it fails, the error leaves the function here and the tasks stay visible
          // in both the list and the history.
          await ipcAction.linkTranscription.deleteTask(ids)
          list.removeTasks(ids)
          useLinkTranscriptionHistoryStore.getState().actions.dropTasks(ids)
          operation.addExtra({ taskIds: ids })
        },
      ),
  }
}
