/*
 * Carries out the commands of a transcript row: copy, locate, merge and remove. They are plain
 * functions that read the stores when called, change rows through runEditor and reach the list by
 * global events. Failures are caught around the clipboard and the edits, and logged under one
 * naming scheme.
 */
import { showConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import { playbackController } from '@renderer/services/playback/playback-controller'
import { useMediaStore } from '@renderer/store/media.store'
import { usePlayStore } from '@renderer/store/play.store'
import { GlobalEvent, TranscriptionEvent } from '@renderer/utils/global-event'
import { sendError, sendSuccess } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { displayedSegments } from '@shared/types/records'
import type { Segment } from '@shared/types/segment'
import { currentRun, runEditor } from '../editing/run-editor'

/**
 * The operation becomes part of the event name: 'copy' is logged as 'transcript.copy'.
 */
export function logFailure(operation: string, error: unknown): void {
  const extra = { error: tryGetErrorMessage(error) }
  OBS_LOGGER.error({ event: `transcript.${operation}`, message: `Transcript operation failed: ${operation}`, extra })
}

/** Answers whether the text is on the clipboard. */
export async function copyText(text: string, { withCloseButton = true } = {}): Promise<boolean> {
  try {
    await ipcAction.utils.clipboard(text)
    sendSuccess(I18nKey.success.copySuccess, { variant: 'hud', withCloseButton })
    return true
  } catch (error) {
    // The user gets no notice here; the false result leaves that to the caller.
    logFailure('copy', error)
    return false
  }
}

export async function locateRow({ start }: Segment, index: number): Promise<void> {
  const { media } = useMediaStore.getState()
  if (!media) return
  // Segment times are a hundred times finer than the player's: a start of 250 seeks to 2.5.
  playbackController.seek(media.id, start / 100, { origin: 'user' })
  // Following is resumed only during playback, and is awaited so that the scroll to the row comes
  // after it.
  if (usePlayStore.getState().isPlaying) await GlobalEvent.instance.emit(TranscriptionEvent.ResumeAutoFollow)
  await GlobalEvent.instance.emit(TranscriptionEvent.ScrollToIndex, index)
}

export async function mergeWithNextRow(index: number): Promise<void> {
  const run = currentRun()
  // Without a current run nothing happens. A failed merge is logged and not thrown, so the
  // caller's promise still resolves.
  if (run) await runEditor.mergeRows(run, index).catch((error) => logFailure('mergeSegment', error))
}

export async function confirmAndRemoveRow(index: number): Promise<void> {
  // Taken before the question: another note may come on screen while it is open.
  const run = currentRun()
  const { cancel, confirm } = I18nKey.common
  const title = I18nKey.transcription.confirmRemoveSegment
  if (!(await showConfirm({ title, cancelButton: cancel, actionButton: confirm }))) return
  try {
    // Thrown inside the try, so a missing run ends in the same log entry and notice as a failed
    // removal.
    if (!run) throw new Error('There is no current run')
    // Counted on the run that removeRow returns, which reflects the removal.
    const remaining = displayedSegments(await runEditor.removeRow(run, index)).length
    // The index now belongs to the row that followed. Removing row 4 of 5 leaves 4 rows, and
    // min(4, 3) scrolls to row 3; removing row 1 stays at 1. An emptied transcript has nowhere to
    // scroll.
    if (remaining > 0) await GlobalEvent.instance.emit(TranscriptionEvent.ScrollToIndex, Math.min(index, remaining - 1))
    sendSuccess(I18nKey.success.deleteSuccess, { variant: 'hud' })
  } catch (error) {
    logFailure('removeSegment', error)
    sendError(I18nKey.error.somethingWentWrong)
  }
}
