/*
 * Connects notes to the queue of speaker diarization tasks. One hook checks a request and adds it
 * to the store, one reads the status of a run, and one writes the engine's progress reports into
 * the same store, from where the status hook's readers get them.
 */
import { ipcAction } from '@renderer/ipc/action'
import { useListenIPC } from '@renderer/ipc/listen'
import {
  useSpeakerDiarizationTaskActionsSelector,
  useSpeakerDiarizationTaskStatusSelector,
  useSpeakerDiarizationTaskStore,
} from '@renderer/store/speaker-diarization.store'
import { sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { IpcMainSendType } from '@shared/types/ipc'
import type { Media } from '@shared/types/records'
import { useState } from 'react'

/** Starts telling the speakers of a note's current run apart. Without the model, it asks for the download dialog. */
export function useNoteSpeakerDiarization(media?: Pick<Media, 'id' | 'currentRunHistoryId'> | null) {
  const { enqueueTask } = useSpeakerDiarizationTaskActionsSelector()
  const [downloadDialogOpen, onDownloadDialogOpenChange] = useState(false)
  // True while the store holds a task for this media, whatever its status or run. The selector
  // returns a plain boolean, so progress news in the store does not redraw the note.
  const isBusy = useSpeakerDiarizationTaskStore(({ tasks }) =>
    Object.values(tasks).some(({ mediaId }) => mediaId === media?.id),
  )

  async function onSpeakerDiarization(): Promise<void> {
    // The checks go from cheap to costly: a note without a current run is turned away with a
    // warning before the main process is asked about the model.
    if (!media?.currentRunHistoryId) sendWarning(I18nKey.settings.transcription.speakerDiarizationNoTranscription)
    else if (!(await ipcAction.speakerDiarization.isAvailable())) onDownloadDialogOpenChange(true)
    else enqueueTask({ runHistoryId: media.currentRunHistoryId, mediaId: media.id })
  }

  return { onSpeakerDiarization, isBusy, downloadDialogOpen, onDownloadDialogOpenChange }
}

export function useNoteSpeakerDiarizationStatus(runId?: number | null) {
  const status = useSpeakerDiarizationTaskStatusSelector(runId)
  // A run without a reported progress reads as 0, so that callers can always calculate with a
  // number.
  return { ...status, progress: status.progress ?? 0 }
}

/** Mounted once in the main window. The engine reports a fraction, the queue keeps percent. */
export function useNoteSpeakerDiarizationProgressBinding(): void {
  const { updateProgressByRunHistoryId } = useSpeakerDiarizationTaskActionsSelector()
  // A report of 0.25 is stored as 25.
  const onProgress = (event: { runHistoryId: number; progress: number }) =>
    updateProgressByRunHistoryId(event.runHistoryId, event.progress * 100)
  useListenIPC(IpcMainSendType.SpeakerDiarizationProgress, onProgress, [], true)
}
