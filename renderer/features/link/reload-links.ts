import { dialogIsFree } from '@renderer/components/dialog/question'
import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import { reasonToWait, SAVE_AGAIN_MS } from '@renderer/services/pending-saves'
import { useLinkTranscriptionStore } from '@renderer/store/link.store'
import { useLinkTranscriptionHistoryStore } from '@renderer/store/link-history.store'
import { useSpaceStore } from '@renderer/store/space.store'
import { tryGetErrorMessage } from '@shared/log/errors'

let timer: ReturnType<typeof setTimeout> | undefined

/** Shows the links of the current space, at the start and after a change of space. */
export function reloadLinks(): Promise<void> {
  const { clearSelection, clearActiveTasks } = useLinkTranscriptionStore.getState().actions
  clearSelection()
  clearActiveTasks()
  return goOnWithLinks()
}

/** What was at work when the application ended goes on now, whichever space it belongs to. */
async function goOnWithLinks(): Promise<void> {
  const { getCurrentSpaceId } = useSpaceStore.getState().actions
  const spaceId = getCurrentSpaceId()
  clearTimeout(timer)
  try {
    await ipcAction.linkTranscription.markInterruptedTasksAsError()
  } catch (error) {
    if (reasonToWait(error)) timer = setTimeout(() => goOnWithLinks().catch(() => {}), SAVE_AGAIN_MS)
    OBS_LOGGER.warn({
      event: 'global_work.space.switch.link_transcription.reconcile_failed',
      context: { spaceId },
      extra: { error: tryGetErrorMessage(error) },
    })
  }
  if (getCurrentSpaceId() !== spaceId) return
  await useLinkTranscriptionHistoryStore.getState().actions.loadList()
  // Some of them ask how they are to be transcribed.
  await dialogIsFree()
  if (getCurrentSpaceId() === spaceId) await useLinkTranscriptionStore.getState().actions.restoreManualInputTasks()
}
