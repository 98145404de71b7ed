import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import { useLinkTranscriptionStore } from '@renderer/store/link.store'
import { useLinkTranscriptionHistoryStore } from '@renderer/store/link-history.store'
import { useSpaceStore } from '@renderer/store/space.store'
import { tryGetErrorMessage } from '@shared/log/errors'

/** Shows the links of the current space, at the start and after a change of space. */
export async function reloadLinks(): Promise<void> {
  const { getCurrentSpaceId } = useSpaceStore.getState().actions
  const spaceId = getCurrentSpaceId()
  const { clearSelection, clearActiveTasks, restoreManualInputTasks } = useLinkTranscriptionStore.getState().actions
  clearSelection()
  clearActiveTasks()
  try {
    // What was at work when the application ended goes on now, whichever space it belongs to.
    await ipcAction.linkTranscription.markInterruptedTasksAsError()
  } catch (error) {
    OBS_LOGGER.warn({
      event: 'global_work.space.switch.link_transcription.reconcile_failed',
      context: { spaceId },
      extra: { error: tryGetErrorMessage(error) },
    })
  }
  if (getCurrentSpaceId() !== spaceId) return
  await useLinkTranscriptionHistoryStore.getState().actions.loadList()
  if (getCurrentSpaceId() === spaceId) await restoreManualInputTasks()
}
