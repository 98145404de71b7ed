/*
 * Turns a task's transcript into a note, asks what has to be asked on the way and leads the user
 * to the result. `exportToNote` and `resolveConflict` both work inside `run`, which admits one job
 * at a time and turns a thrown error into a notice. There `write` either stores a conflict and
 * stops, or goes on to show the note. The stored conflict is what a later answer from the dialog
 * starts from.
 */
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import type { ExportConflictResolution } from '@renderer/features/link/dialogs/export-conflict-dialog'
import { ipcAction } from '@renderer/ipc/action'
import { useAnimationStore } from '@renderer/store/animation.store'
import { useMediaStore } from '@renderer/store/media.store'
import { useWatchStoreActions } from '@renderer/store/watch.store'
import { sendError, sendSuccess } from '@renderer/utils/notification'
import { openExportedNote } from '@renderer/utils/open-exported-note'
import { I18nKey } from '@shared/i18n/keys'
import { AudioFileType } from '@shared/types/enums'
import type { WatchExportToNoteMode, WatchExportToNoteResult, WatchTaskBrief } from '@shared/types/watch'
import { useState } from 'react'
import { navigate } from 'wouter/use-browser-location'

const texts = I18nKey.linkTranscription

const SUCCESS_KEYS: Partial<Record<WatchExportToNoteResult['type'], string>> = {
  overwritten: texts.exportConflict.overwriteSuccess,
  reExported: texts.exportConflict.reExportSuccess,
}

/**
 * Types without a text of their own, such as `created`, get the general one.
 */
const resolveWatchExportToNoteSuccessKey = (type: WatchExportToNoteResult['type']) =>
  SUCCESS_KEYS[type] ?? texts.exportToNoteSuccess

/**
 * Makes a note of a task's transcript and shows it. `beforeNote` runs just before the page changes. A file that is a
 * note already gives a `conflict`, for the dialog that asks what to do.
 */
export function useExportToNote(beforeNote?: () => Promise<void>) {
  const confirm = useConfirm()
  const { exportTaskToNote } = useWatchStoreActions()
  const [conflict, setConflict] = useState<{ taskId: number; mediaId: number }>()
  const [isExporting, setIsExporting] = useState(false)

  async function showNote(mediaId: number): Promise<void> {
    await beforeNote?.()
    await openExportedNote({
      mediaId,
      filteredType: AudioFileType.File,
      noteSideType: undefined,
      mediaActions: useMediaStore.getState().actions,
      animationActions: useAnimationStore.getState().actions,
      navigate,
    })
  }

  async function write(taskId: number, mode: WatchExportToNoteMode): Promise<void> {
    const { type, mediaId } = await exportTaskToNote(taskId, mode)
    // Ends this job without a notice and frees `run`, so that the user's answer can start the next
    // one.
    if (type === 'conflict') return setConflict({ taskId, mediaId })
    await showNote(mediaId)
    // Comes after the note has opened: if that fails, the user sees the error alone and not a
    // success before it.
    sendSuccess(resolveWatchExportToNoteSuccessKey(type))
  }

  async function run(work: () => Promise<void>): Promise<void> {
    // A call that comes during a job is dropped, not queued.
    if (isExporting) return
    setIsExporting(true)
    try {
      await work()
    } catch {
      sendError(I18nKey.error.pleaseTryAgain)
    } finally {
      setIsExporting(false)
    }
  }

  return {
    isExporting,
    conflict,
    dropConflict: () => setConflict(undefined),
    exportToNote: ({ id, filePath }: WatchTaskBrief) =>
      run(async () => {
        // The question comes up only when the source file is gone. A refusal ends the job quietly,
        // with neither error nor export.
        const mayGoOn =
          (await ipcAction.file.exists(filePath)) || (await confirm(I18nKey.confirm.watchCopyToNotesSourceDeleted))
        if (mayGoOn) await write(id, 'default')
      }),
    resolveConflict: (resolution: ExportConflictResolution) =>
      run(async () => {
        if (!conflict) return
        // `view` opens the note that exists and writes nothing; the other answers go on as the
        // export mode.
        await (resolution === 'view' ? showNote(conflict.mediaId) : write(conflict.taskId, resolution))
      }),
  }
}
