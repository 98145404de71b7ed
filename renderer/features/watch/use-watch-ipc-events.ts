import { dialogIsFree } from '@renderer/components/dialog/question'
import { i18nT } from '@renderer/components/text/use-i18n'
import { ROUTER_PATH } from '@renderer/config/router-path'
import { ipcAction } from '@renderer/ipc/action'
import { useListenManyIPC } from '@renderer/ipc/listen'
import { ANALYTICS_EVENT, describeTranscription, trackAnalyticsEvent } from '@renderer/services/analytics'
import { useWatchStore } from '@renderer/store/watch.store'
import { type NotificationOptions, sendError, sendSuccess, sendWarning } from '@renderer/utils/notification'
import { useListenWindowFocus } from '@renderer/utils/use-listen-window-focus'
import { normalizeIpcErrorMessage, resolveIpcErrorMessage } from '@shared/i18n/ipc-message'
import { I18nKey } from '@shared/i18n/keys'
import { IpcMainSendType } from '@shared/types/ipc'
import type { WatchTaskBrief } from '@shared/types/watch'
import { useEffect } from 'react'
import { useLocation } from 'wouter'
import { noteListening } from './watch-current-space'

const { watch } = I18nKey

interface Reminder {
  title: string
  body: string
  /** Where the words differ outside the window. */
  systemBody?: string
  send: (message: string, options: NotificationOptions) => unknown
  options?: NotificationOptions
}

const findConfig = (configId: number) => useWatchStore.getState().configs.find(({ id }) => id === configId)

/** Milliseconds, up to now for a task that has not ended. */
function durationOf({ startedAt, completedAt }: WatchTaskBrief): number | undefined {
  const duration = (completedAt ? Date.parse(completedAt) : Date.now()) - Date.parse(startedAt ?? '')
  return Number.isNaN(duration) ? undefined : Math.max(0, duration)
}

function trackEnd(event: string, task: WatchTaskBrief, reason?: { end_reason: string }): void {
  const params = describeTranscription(findConfig(task.watchConfigId)?.whisperParams)
  trackAnalyticsEvent(event, { source: 'watch_folder', ...params, duration_ms: durationOf(task), ...reason })
}

const BURST_MS = 1000
const remindedAt = new Map<string, number>()

/** Whether the one before came a moment ago. */
function isInBurst(id: string): boolean {
  const before = remindedAt.get(id) ?? Number.NEGATIVE_INFINITY
  remindedAt.set(id, performance.now())
  return performance.now() - before < BURST_MS
}

/** Takes the news of the watched folders into the store, and tells the user what they would not see otherwise. */
export function useWatchIpcEvents(): void {
  const [location, navigate] = useLocation()
  const { mainIsFocus } = useListenWindowFocus()
  const {
    onTaskCreated,
    onTaskUpdated,
    onTaskDuplicate,
    onFolderError,
    onFolderRecovered,
    checkStartupPendingConfigs,
  } = useWatchStore.getState().actions

  /** The page of the watched folders shows it all by itself. What has an id can come by the hundred. */
  function remind(configId: number, { title, body, systemBody = body, send, options }: Reminder): void {
    if (mainIsFocus && location === ROUTER_PATH.Watch) return
    if (mainIsFocus) return void send(body, { title, ...options })
    // The folder decides whether anything may show outside the window.
    if (!findConfig(configId)?.systemNotification || (options?.id && isInBurst(options.id))) return
    // A desktop without notifications is no reason to complain: the bridge logs it.
    ipcAction.utils.systemNotification({ title, body: systemBody }).catch(() => {})
  }

  useListenManyIPC(
    () => ({
      [IpcMainSendType.WatchTaskCreated]: onTaskCreated,
      [IpcMainSendType.WatchTaskUpdated]: onTaskUpdated,
      [IpcMainSendType.WatchTaskProgress]: onTaskUpdated,
      [IpcMainSendType.WatchTaskCompleted](task) {
        onTaskUpdated(task)
        trackEnd(ANALYTICS_EVENT.WATCH_TASK_COMPLETED, task)
        const body = i18nT(watch.taskCompletedBody, { fileName: task.fileName })
        remind(task.watchConfigId, { title: i18nT(watch.taskCompletedTitle), body, send: sendSuccess })
      },
      [IpcMainSendType.WatchTaskFailed](task) {
        onTaskUpdated(task)
        // Any other text could hold the names of the user's files.
        trackEnd(ANALYTICS_EVENT.WATCH_TASK_FAILED, task, {
          end_reason: normalizeIpcErrorMessage(task.errorMessage, 'unknown'),
        })
        const body = i18nT(watch.taskFailedBody, { fileName: task.fileName })
        const options = { id: IpcMainSendType.WatchTaskFailed }
        remind(task.watchConfigId, { title: i18nT(watch.taskFailedTitle), body, send: sendError, options })
      },
      [IpcMainSendType.WatchTaskDuplicate]({ task }) {
        onTaskDuplicate(task)
        remind(task.watchConfigId, {
          title: i18nT(watch.duplicateDetectedToastTitle),
          body: i18nT(watch.duplicateDetectedToast),
          systemBody: i18nT(watch.duplicateDetectedSystemBody),
          send: sendWarning,
          options: {
            id: IpcMainSendType.WatchTaskDuplicate,
            action: { label: i18nT(watch.duplicateDetectedAction), onClick: () => navigate(ROUTER_PATH.Watch) },
          },
        })
      },
      [IpcMainSendType.WatchFolderError](event) {
        onFolderError(event)
        sendError(resolveIpcErrorMessage(event.errorMessage, i18nT), { title: i18nT(watch.title) })
      },
      [IpcMainSendType.WatchFolderRecovered](event) {
        void onFolderRecovered(event)
          .then(dialogIsFree)
          .then(() => checkStartupPendingConfigs(event.configId))
          // The bridge logs it. The next start asks.
          .catch(() => {})
        remind(event.configId, { title: i18nT(watch.title), body: i18nT(watch.folderRecovered), send: sendSuccess })
      },
      // These can come by the hundred, so each replaces the one before it.
      [IpcMainSendType.WatchFileUnsupported]: ({ fileName }) =>
        sendError(i18nT(watch.unsupportedFileFormatDesc, { fileName }), {
          id: IpcMainSendType.WatchFileUnsupported,
          title: i18nT(watch.unsupportedFileFormat),
        }),
      [IpcMainSendType.WatchFileHiddenFiltered]: () =>
        sendWarning(watch.hiddenFileFilteredDesc, {
          id: IpcMainSendType.WatchFileHiddenFiltered,
          title: i18nT(watch.hiddenFileFiltered),
        }),
    }),
    [],
    // Once for every percent of every file.
    [IpcMainSendType.WatchTaskProgress],
  )
  useEffect(noteListening, [])
}
