/*
 * Runs the queue of model downloads, which lives in the download store rather than here. A new
 * download event puts a task on the waiting list, and startWaiting moves tasks from there to
 * runDownloadTask while the limit from the settings leaves room. Progress events take a separate
 * path, from IPC into the ProgressFeed. The hook opens all of this on mount and undoes the
 * subscriptions on unmount.
 */
import { listenManyIPC } from '@renderer/ipc/listen'
import { OBS_LOGGER } from '@renderer/services/log'
import type { DownloadTask } from '@renderer/store/download/task'
import { getDownloadStoreState, isDownloadRunning, isDownloadWaiting } from '@renderer/store/download.store'
import { useDownloadConfigStore } from '@renderer/store/download-settings.store'
import { DownloadEvent, GlobalEvent } from '@renderer/utils/global-event'
import type { DownloadProgressEvent } from '@shared/types/download'
import { IpcMainSendType } from '@shared/types/ipc'
import { useEffect } from 'react'
import { clearPendingQueueTag } from './pending-tags'
import { ProgressFeed } from './progress-feed'
import { runDownloadTask } from './run-task'

function openDownloadCenter(): () => void {
  const { addWaiting, removeWaiting } = getDownloadStoreState().actions
  const feed = new ProgressFeed()

  function startWaiting(): void {
    // Both stores are read anew on each turn, since starting a task changes the lists. With a
    // limit of 2 and one task running, one more starts.
    while (getDownloadStoreState().running.length < useDownloadConfigStore.getState().concurrentDownloads) {
      const [task] = getDownloadStoreState().waiting
      if (!task) return
      removeWaiting([task.tag])
      // Success, failure and cancellation all pass through finally, so a freed slot is filled each
      // time.
      void runDownloadTask(task, () => feed.flushOne(task.tag)).finally(() => {
        clearPendingQueueTag(task.tag)
        startWaiting()
      })
    }
  }

  function queue(task: DownloadTask): void {
    const { tag } = task
    // A tag that has ended is in neither list, which is what lets a retry through.
    if (isDownloadRunning(tag) || isDownloadWaiting(tag)) {
      OBS_LOGGER.debug({ event: 'download.center.dedupe', message: 'Skip duplicated download task', context: { tag } })
      return
    }
    addWaiting(task)
    startWaiting()
  }

  const channel = IpcMainSendType.DownloadProgress
  const stopProgress = listenManyIPC({ [channel]: (event: DownloadProgressEvent) => feed.receive(event) }, [channel])
  const stopTasks = GlobalEvent.instance.addListener(DownloadEvent.NEW_DOWNLOAD, queue)
  // What an earlier page has left. Right after the start of the computer, there may be no connection yet.
  if (navigator.onLine) startWaiting()
  window.addEventListener('online', startWaiting)
  // Only a raised limit opens slots. After a lowered one, running downloads go on and the loop
  // starts nothing until enough have ended.
  const stopLimit = useDownloadConfigStore.subscribe((now, before) => {
    if (now.concurrentDownloads > before.concurrentDownloads) startWaiting()
  })
  return () => {
    stopLimit()
    window.removeEventListener('online', startWaiting)
    stopTasks()
    stopProgress()
    feed.stop()
  }
}

/** The one queue of model downloads. The main window mounts it once, for as long as it lives. */
export function useDownloadCenter(): void {
  useEffect(openDownloadCenter, [])
}
