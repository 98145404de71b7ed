/*
 * Carries out what a user asks of a single row: go to it, merge it with the next, or remove it.
 * The commands are plain async functions that read the stores at the moment of the call, so they
 * work outside of React. Edits go through the run editor, and scrolling is requested by global
 * events that the list side can answer.
 */
import { showConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { reportFailure } from '@renderer/features/notes/report-failure'
import { playbackController } from '@renderer/services/playback/playback-controller'
import { useMediaStore } from '@renderer/store/media.store'
import { usePlayStore } from '@renderer/store/play.store'
import { useTaskStore } from '@renderer/store/tasks.store'
import { GlobalEvent, TranscriptionEvent } from '@renderer/utils/global-event'
import { sendError, sendSuccess, sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { displayedSegments } from '@shared/types/records'
import type { Segment } from '@shared/types/segment'
import { currentRun, runEditor } from '../editing/run-editor'

export async function locateRow({ start }: Segment, index: number): Promise<void> {
  const { media } = useMediaStore.getState()
  if (!media) return
  // A start of 1250 is passed to the player as 12.5.
  playbackController.seek(media.id, start / 100, { origin: 'user' })
  // While playing, following is resumed before the scroll is requested, and each emit is awaited
  // to keep that order.
  if (usePlayStore.getState().isPlaying) await GlobalEvent.instance.emit(TranscriptionEvent.ResumeAutoFollow)
  await GlobalEvent.instance.emit(TranscriptionEvent.ScrollToIndex, index)
}

export async function mergeWithNextRow(index: number): Promise<void> {
  const run = currentRun()
  if (!run) return
  await runEditor
    .mergeRows(run, index)
    .catch((error) => reportFailure('transcript.mergeSegment', 'Failed to merge the rows', error))
}

export async function confirmAndRemoveRow(index: number): Promise<void> {
  // Taken before the question: another note may come on screen while it is open.
  const run = currentRun()
  // The main process refuses it as well, but only after the question.
  if (run && useTaskStore.getState().computed.runningTasksId.includes(run.id))
    return void sendWarning(I18nKey.warning.taskInRunning)
  const { cancel, confirm } = I18nKey.common
  const title = I18nKey.transcription.confirmRemoveSegment
  const question = { title, cancelButton: cancel, actionButton: confirm, actionButtonVariant: 'destructive' } as const
  if (!(await showConfirm(question))) return
  try {
    // Thrown inside the try so that a missing run ends in the same failure report as a failed
    // removal, not in silence after the user has confirmed.
    if (!run) throw new Error('There is no current run')
    const remaining = displayedSegments(await runEditor.removeRow(run, index)).length
    // The index is clamped to the new last row: removing row 4 of five leaves 4 rows, and min(4,
    // 3) scrolls to 3. With no rows left the clamp would give -1, so no scroll is requested.
    if (remaining > 0) await GlobalEvent.instance.emit(TranscriptionEvent.ScrollToIndex, Math.min(index, remaining - 1))
    sendSuccess(I18nKey.success.deleteSuccess, { variant: 'hud' })
  } catch (error) {
    reportFailure('transcript.removeSegment', 'Failed to delete the row', error, () =>
      sendError(I18nKey.error.somethingWentWrong),
    )
  }
}
