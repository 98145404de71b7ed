/*
 * Joins the stores of watched folders, spaces, models and media into the one object the page
 * renders from and calls into. Lists come from store subscriptions, while a folder's status is
 * read afresh from the store whenever an action has to decide on it. Adding and editing both pass
 * through `openForm`, which reloads the models first. Pausing, resuming and removing end in a
 * notification or in `showFailure`.
 */
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { usePageActiveEffect } from '@renderer/components/layout/page-activity'
import { i18nT } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import { useConfigStore } from '@renderer/store/config.store'
import { useMediaStore } from '@renderer/store/media.store'
import { useSpaceStore } from '@renderer/store/space.store'
import { useWatchStore, useWatchStoreActions } from '@renderer/store/watch.store'
import { sendError, sendSuccess, sendWarning } from '@renderer/utils/notification'
import { showFailure } from '@renderer/utils/show-failure'
import { I18nKey } from '@shared/i18n/keys'
import { WatchConfigStatus, WatchTaskStatus } from '@shared/types/record-status'
import { MOST_WATCH_CONFIGS } from '@shared/types/watch'
import { useMemo } from 'react'
import { confirmFolderRemoval } from './removal'
import { isTaskRunning } from './status-config'
import { watchCurrentSpace } from './watch-current-space'

const { watch } = I18nKey

/**
 * Reads the store at the time of the call, not the rendered `configs`, so the answer still holds
 * after an `await`. An id that is not in the list counts as not active.
 */
const isActive = (configId: number) =>
  useWatchStore.getState().configs.find(({ id }) => id === configId)?.status === WatchConfigStatus.Active

export function useWatchPageController() {
  const confirm = useConfirm()
  const configs = useWatchStore((store) => store.configs)
  const workspaceActiveTasks = useWatchStore((store) => store.activeTasks)
  const workspaceTasks = useWatchStore((store) => store.tasks)
  const spaceId = useSpaceStore((store) => store.currentSpaceId)
  const { openConfigModal, pauseConfig, resumeConfig, deleteConfig, openHistory, closeHistory } = useWatchStoreActions()

  // For a space whose folders could not be watched before. The log has the reason.
  usePageActiveEffect(() => void watchCurrentSpace().catch(() => {}), [spaceId])

  usePageActiveEffect(() => {
    openHistory()
    return closeHistory
  }, [])

  // Running tasks are counted in the active list, finished ones in the other: two completed tasks
  // and one failed in `workspaceTasks` give completed 2 and failed 1.
  const workspaceStats = useMemo(() => {
    const countOf = (wanted: WatchTaskStatus) => workspaceTasks.filter(({ status }) => status === wanted).length
    return {
      active: workspaceActiveTasks.filter(({ status }) => isTaskRunning(status)).length,
      completed: countOf(WatchTaskStatus.Completed),
      failed: countOf(WatchTaskStatus.Failed),
    }
  }, [workspaceActiveTasks, workspaceTasks])

  /** The form picks its model once, so the list must be fresh: the disk of the models may have come after the start. */
  async function openForm(...subject: Parameters<typeof openConfigModal>): Promise<void> {
    // A failed reload is swallowed, so the form still opens with the models known so far.
    await useConfigStore
      .getState()
      .actions.reloadDownloadedModels()
      .catch(() => {})
    openConfigModal(...subject)
  }

  async function handleAddWatch(): Promise<void> {
    // Checked before the folder dialog, so nobody picks a folder only to be turned down.
    if (configs.length >= MOST_WATCH_CONFIGS) return void sendWarning(watch.tooManyConfigs)
    try {
      const paths = await ipcAction.file.selectFiles({ directory: true, canCreateFolder: true })
      // A cancelled choice opens nothing, and only the first path is used. `null` stands where
      // editing passes the id of a folder.
      if (paths?.[0]) await openForm(null, paths[0])
    } catch {
      sendError(I18nKey.error.pleaseTryAgain)
    }
  }

  async function pause(configId: number): Promise<void> {
    const count = workspaceActiveTasks.filter(({ watchConfigId }) => watchConfigId === configId).length
    let withTasks = false
    // The checkbox writes into `withTasks`, which is read only once the question is answered. It
    // stays false if the box is never touched or no question is asked.
    const option = {
      label: watch.pauseWithTasks,
      onChange: (isChecked: boolean) => {
        withTasks = isChecked
      },
    }
    const body = i18nT(watch.pauseConfirmRunningTasksDesc, { count })
    const actionButton = I18nKey.common.pause
    // With no active task the right side is not evaluated, so the folder is paused without a
    // question. With three, the user is asked, and a refusal changes nothing.
    if (count > 0 && !(await confirm({ title: watch.pauseConfirmTitle, body, option, actionButton }))) return
    await pauseConfig(configId, withTasks)
    sendSuccess(watch.paused, { title: i18nT(watch.title) })
  }

  /** The folder stays paused while the user has yet to choose among its new files. */
  async function resume(configId: number): Promise<void> {
    // A failure can come back as a result of type `error`, shown here, or as a rejection, which
    // `handleToggleConfig` catches.
    const result = await resumeConfig(configId)
    if (result.type === 'error') sendError(result.message)
    else if (isActive(configId)) sendSuccess(watch.active, { title: i18nT(watch.title) })
  }

  async function remove(configId: number): Promise<void> {
    // Without an agreement nothing is deleted. Otherwise its `keepsLastWords` goes to the deletion
    // and also decides whether the media list is refreshed after a success.
    const agreement = await confirmFolderRemoval(confirm, configId)
    if (!agreement) return
    const result = await deleteConfig(configId, agreement.keepsLastWords)
    if (result.type === 'error') sendError(result.message)
    else if (agreement.keepsLastWords) await useMediaStore.getState().actions.refreshListAfter(0)
  }

  return {
    configs,
    workspaceActiveTasks,
    workspaceTasks,
    workspaceStats,
    handleAddWatch,
    // The direction is chosen at the click from the current status: an active folder is paused,
    // any other resumed.
    handleToggleConfig: (configId: number) => (isActive(configId) ? pause : resume)(configId).catch(showFailure),
    handleEditConfig: (configId: number) => openForm(configId),
    handleDeleteConfig: (configId: number) => remove(configId).catch(showFailure),
  }
}
