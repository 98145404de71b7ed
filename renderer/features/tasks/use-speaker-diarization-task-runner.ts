/*
 * Works through the speaker diarization queue one task at a time. The store decides which task is
 * running; the hook watches it, sends that task to the main process and writes the outcome back,
 * which lets the next one begin.
 */
import { i18nT } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import { useMediaStore } from '@renderer/store/media.store'
import { type SpeakerDiarizationTask, useSpeakerDiarizationTaskStore } from '@renderer/store/speaker-diarization.store'
import { sendError, sendSuccess } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { useEffect } from 'react'

const TEXTS = I18nKey.settings.transcription

/** Carries out whichever task the queue marks as running. The main process can only stop one at a time. */
export function useSpeakerDiarizationTaskRunner(): void {
  useEffect(() => {
    const queue = useSpeakerDiarizationTaskStore
    let isMounted = true
    // Each change in the store calls startNext, progress included. Without this flag the same
    // running task would be sent off again and again.
    let isBusy = false

    async function carryOut({ id, runHistoryId, mediaId }: SpeakerDiarizationTask): Promise<void> {
      isBusy = true
      // A rejected call becomes an ordinary error outcome, so that the task is still marked as
      // failed and the queue moves on.
      const outcome = await ipcAction.speakerDiarization
        .run(runHistoryId, undefined)
        .catch((error) => ({ type: 'error', message: tryGetErrorMessage(error) }) as const)
      if (!isMounted) return
      const { finishTask, failTask } = queue.getState().actions
      // Read before finishTask or failTask changes the store, as the entry may be gone afterwards.
      const wasStopped = queue.getState().tasks[id]?.isStopping
      const title = i18nT(TEXTS.speakerDiarization)
      if (outcome.type === 'success') finishTask(id)
      else failTask(id)
      // The store's own notice from finishTask or failTask came while isBusy was still true and
      // started nothing. Hence the explicit call to startNext after the flag is cleared.
      isBusy = false
      startNext()

      if (outcome.type !== 'success') {
        if (wasStopped) sendSuccess(I18nKey.transcription.status.stopped, { title })
        else sendError(outcome.message, { title })
        return
      }
      // Comes after startNext, so the next task does not wait for the list to reload.
      await useMediaStore.getState().actions.refreshListAfter(mediaId)
      sendSuccess(`${title} (${outcome.value.speakerCount} ${i18nT(TEXTS.speakerDiarizationSpeakers)})`, { title })
    }

    function startNext(): void {
      const running = Object.values(queue.getState().tasks).find(({ status }) => status === 'running')
      if (running && !isBusy) void carryOut(running)
    }

    const unsubscribe = queue.subscribe(startNext)
    // The subscription only tells of later changes; a task already marked as running is picked up
    // here.
    startNext()
    return () => {
      isMounted = false
      unsubscribe()
    }
  }, [])
}
