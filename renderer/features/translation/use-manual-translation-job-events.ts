/*
 * Passes each update of a manual translation job to the translation store and brings stored
 * results on screen. When the update was persisted for the run being shown, that run is read again
 * from the database. For another run, the media list is refreshed once its job has stopped
 * running.
 */
import { ipcDB } from '@renderer/ipc/db'
import { useListenIPC } from '@renderer/ipc/listen'
import { OBS_LOGGER } from '@renderer/services/log'
import { useMediaStore } from '@renderer/store/media.store'
import { useTranslationStore } from '@renderer/store/translation.store'
import { tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType } from '@shared/types/ipc'
import { useRef } from 'react'

const PAUSE_MS = 500

const shownRunId = () => useMediaStore.getState().media?.currentRunHistory?.id

const warnOfFailure = (thrown: unknown) =>
  OBS_LOGGER.warn({
    event: 'translation.manual-job.refresh-run-history-failed',
    message: 'The stored translation could not be read',
    extra: { error: tryGetErrorMessage(thrown) },
  })

/** Follows the translation of notes, and shows the lines that were stored for the one on screen. */
export function useManualTranslationJobEvents(): void {
  // A ref keeps these flags across renders without causing one. They let one read run at a time
  // and remember that more has come.
  const reading = useRef({ isBusy: false, isOutdated: false })

  /** Reading ten hours again for every batch would stall the scrolling: what comes meanwhile is read in one go. */
  async function refreshShownRun(runHistoryId: number): Promise<void> {
    if (reading.current.isBusy) {
      reading.current.isOutdated = true
      return
    }
    reading.current = { isBusy: true, isOutdated: false }
    try {
      useMediaStore.getState().actions.adoptEditedRun(await ipcDB.runHistory.getOne(runHistoryId))
    } catch (error) {
      warnOfFailure(error)
    }
    // The busy flag stays set during the pause, so five updates within these 500 ms lead to one
    // further read, not five.
    await new Promise((resolve) => setTimeout(resolve, PAUSE_MS))
    const { isOutdated } = reading.current
    reading.current = { isBusy: false, isOutdated: false }
    // The user may have opened another run meanwhile, so the id is taken afresh, and with no run
    // on screen the chain ends.
    const runId = shownRunId()
    if (isOutdated && runId !== undefined) await refreshShownRun(runId)
  }

  useListenIPC(
    IpcMainSendType.TranslationManualJobUpdated,
    ({ job, didPersist }) => {
      useTranslationStore.getState().actions.applyManualJobUpdate(job)
      const { runHistoryId, mediaId } = job
      // Updates that stored nothing, or belong to no run, such as a test, need no read from the
      // database.
      if (!didPersist || runHistoryId === undefined || mediaId === undefined) return
      if (runHistoryId === shownRunId()) void refreshShownRun(runHistoryId)
      else if (job.status !== 'running') useMediaStore.getState().actions.refreshListAfter(mediaId).catch(warnOfFailure)
    },
    [],
    true,
  )
}
