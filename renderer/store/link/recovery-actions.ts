/*
 * Brings link tasks into the active list by asking the main process for them and handing each
 * answer to `list.takeTask`. Two actions do this for a single task. The restore action works on
 * the loaded history: it first adopts the tasks that are open or running, then retries the records
 * still waiting for the user. It checks the current space after its requests, so that answers for
 * a space the user has left do not enter the list.
 */
import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import { goesOnByItself, type LinkTask, MANUAL_PENDING_STATUSES } from '@shared/link/task'
import { tryGetErrorMessage } from '@shared/log/errors'
import { useLinkTranscriptionHistoryStore } from '../link-history.store'
import { useSpaceStore } from '../space.store'
import { runLinkOperation } from './operation'
import type { TaskList } from './task-list'

export interface LinkTaskRestoreSummary {
  scanned: number
  restored: number
  skippedActive: number
  failed: number
}

/** Brings tasks back: from the history, and after the page or the space has changed. */
export function recoveryActions(list: TaskList) {
  const retryHistoryTask = (taskId: string): Promise<LinkTask> =>
    runLinkOperation(
      {
        event: 'task.retry-history',
        worked: 'Link transcription history task retried',
        failed: 'Failed to retry link transcription history task',
        context: { taskId },
      },
      async () => {
        const task = await ipcAction.linkTranscription.retryHistoryTask(taskId)
        // Replaces the copy in the list, or appends the task when the list has none.
        list.takeTask(task)
        return task
      },
    )

  /** Makes a task ready for another transcription. */
  const prepareTranscription = (taskId: string): Promise<LinkTask> =>
    runLinkOperation(
      {
        event: 'task.prepare-transcription',
        worked: 'Link transcription task prepared for transcription',
        failed: 'Failed to prepare link transcription task',
        context: { taskId },
      },
      async () => {
        const task = await ipcAction.linkTranscription.prepareTranscription(taskId)
        list.takeTask(task)
        return task
      },
    )

  /** Takes over what the main process is working on, also for a task that is completed and transcribed anew. */
  async function adoptRunningTasks(ids: string[], isCurrent: () => boolean): Promise<void> {
    // An empty history needs no request, and an empty answer is treated as no tasks below.
    const held = ids.length > 0 ? await ipcAction.linkTranscription.getTasks(ids) : []
    if (!isCurrent()) return
    for (const task of held ?? []) {
      // A completed task without a pending configuration is taken only if `goesOnByItself` accepts
      // it, so ordinary finished history stays out of the active list.
      const isOpen = task.pendingInitialTranscriptionConfig || MANUAL_PENDING_STATUSES.includes(task.status)
      if (isOpen || goesOnByItself(task)) list.takeTask(task)
    }
  }

  return {
    retryHistoryTask,
    prepareTranscription,

    /**
     * Shows the open tasks of the space whose history was just loaded: those at work, and those that wait for the user.
     * Stops when the user goes to another space.
     */
    restoreManualInputTasks: (): Promise<LinkTaskRestoreSummary> =>
      runLinkOperation(
        {
          event: 'task.restore-manual-input',
          worked: 'Manual-input tasks restoration completed',
          failed: 'Failed to restore manual-input tasks',
        },
        async (operation) => {
          const { getCurrentSpaceId } = useSpaceStore.getState().actions
          const spaceId = getCurrentSpaceId()
          // Compares with the space id captured at the start, so it can be asked again after every
          // wait.
          const isCurrent = () => getCurrentSpaceId() === spaceId
          const { tasks } = useLinkTranscriptionHistoryStore.getState()
          await adoptRunningTasks(
            tasks.map(({ id }) => id),
            isCurrent,
          )

          // Computed after the adoption, so tasks that it put into the list are left out here and
          // not retried a second time.
          const pending = tasks.filter(
            ({ id, status }) => MANUAL_PENDING_STATUSES.includes(status) && !list.getTask(id),
          )
          // `scanned` is fixed before the loop. With three pending tasks and a change of space
          // after the first one is restored, the summary is scanned 3, restored 1, and 0 for the
          // others.
          const summary: LinkTaskRestoreSummary = { scanned: pending.length, restored: 0, skippedActive: 0, failed: 0 }
          for (const { id } of pending) {
            if (!isCurrent()) break
            // Asked again for each task, because an event or another action may have added it
            // while an earlier retry was awaited.
            if (list.getTask(id)) {
              summary.skippedActive++
              continue
            }
            try {
              const task = await ipcAction.linkTranscription.retryHistoryTask(id)
              // The space may have changed during the request. The answer is then dropped and the
              // remaining tasks are not retried.
              if (!isCurrent()) break
              list.takeTask(task)
              summary.restored++
            } catch (error) {
              // One failing task is counted and logged, and the loop goes on. The operation as a
              // whole still ends as a success.
              summary.failed++
              OBS_LOGGER.warn({
                event: 'link-transcription.task.restore-manual-input.failed',
                context: { taskId: id },
                extra: { error: tryGetErrorMessage(error) },
              })
            }
          }
          operation.addExtra({ ...summary })
          return summary
        },
      ),
  }
}
