/*
 * Takes one link task from a finished transcript to an open note. A request runs through a guard
 * that allows one run at a time, then through a writer that checks the media file, asks for the
 * export and either opens the resulting note or keeps the conflict in state. That kept conflict
 * opens the returned dialog, and the answer goes back through the same guard, as a second export
 * with a mode or as a plain jump to the existing note.
 */
import { useAnimationActionsSelector } from '@renderer/store/animation.store'
import { useLinkTranscriptionActionsSelector } from '@renderer/store/link.store'
import { useMediaActionsSelector } from '@renderer/store/media.store'
import { sendError, sendSuccess } from '@renderer/utils/notification'
import { openExportedNote } from '@renderer/utils/open-exported-note'
import { I18nKey } from '@shared/i18n/keys'
import type { LinkExportMode, LinkExportResult } from '@shared/link/task'
import { AudioFileType } from '@shared/types/enums'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { useState } from 'react'
import { navigate } from 'wouter/use-browser-location'
import { ExportConflictDialog, type ExportConflictResolution } from '../dialogs/export-conflict-dialog'
import { checkLinkDownloadedFileExists, isDownloadedFileMissingError, tellThatFileIsMissing } from '../task/media-file'
import type { LinkTaskInfo } from '../task/task-info'

const { exportConflict, exportToNoteSuccess, operationErrors } = I18nKey.linkTranscription

/**
 * Leaving 'conflict' out of the key type makes the compiler ask for a text for each other result,
 * so the lookup after an export cannot come up empty.
 */
const SUCCESS_TEXTS: Record<Exclude<LinkExportResult['type'], 'conflict'>, string> = {
  created: exportToNoteSuccess,
  overwritten: exportConflict.overwriteSuccess,
  reExported: exportConflict.reExportSuccess,
}

export type NoteExport = ReturnType<typeof useNoteExport>

/** Turns the transcript of a link into a note, and shows that note. */
export function useNoteExport(info: LinkTaskInfo) {
  const { taskId, downloadedFilePath } = info
  const { exportTranscriptionToNote } = useLinkTranscriptionActionsSelector()
  const mediaActions = useMediaActionsSelector()
  const animationActions = useAnimationActionsSelector()
  const [isExporting, setIsExporting] = useState(false)
  const [conflict, setConflict] = useState<LinkExportResult | null>(null)

  const openNote = (mediaId: number) =>
    openExportedNote({ mediaId, filteredType: AudioFileType.Link, mediaActions, animationActions, navigate })

  async function write(mode?: LinkExportMode, beforeLeaving?: () => Promise<void>): Promise<void> {
    if (!taskId) return
    if (!(await checkLinkDownloadedFileExists(downloadedFilePath))) return void tellThatFileIsMissing()
    // The first attempt passes no mode and may come back as a conflict; the dialog's answer then
    // repeats the call with 'overwrite' or 'reExport'.
    const result = await exportTranscriptionToNote(taskId, mode)
    // Awaited before either outcome is shown, so that neither the conflict dialog nor the note
    // appears under what the caller still has open. It is skipped when the file is missing or the
    // export throws.
    await beforeLeaving?.()
    if (result.type === 'conflict') return setConflict(result)
    await openNote(result.mediaId)
    sendSuccess(SUCCESS_TEXTS[result.type], { variant: 'hud' })
  }

  /** One at a time. */
  async function guarded(work: () => Promise<void>): Promise<void> {
    if (isExporting) return
    setIsExporting(true)
    try {
      await work()
    } catch (error) {
      // The file can vanish between the check in write and the export itself, so the same message
      // is also given from here.
      if (isDownloadedFileMissingError(error)) tellThatFileIsMissing()
      else sendError(operationErrors.exportToNoteFailed)
    } finally {
      setIsExporting(false)
    }
  }

  // 'view' writes nothing and only needs the media id, which comes from the conflict this render
  // captured, even though closing the dialog has already set the state to null.
  const resolve = (resolution: ExportConflictResolution) =>
    guarded(async () => {
      if (resolution !== 'view') await write(resolution)
      else if (conflict) await openNote(conflict.mediaId)
    })

  // A task that is being transcribed again still names its earlier transcript, so a filled
  // transcriptId alone does not allow an export.
  return {
    canExport:
      info.status === Status.Completed && info.transcriptId !== '' && !info.skipTranscription && !info.isRetranscribing,
    isExporting,
    /** `beforeLeaving` runs once there is a note, or a question about one: whatever covers the page can go then. */
    exportToNote: (beforeLeaving?: () => Promise<void>) => guarded(() => write(undefined, beforeLeaving)),
    conflictDialog: (
      <ExportConflictDialog
        opened={conflict !== null}
        loading={isExporting}
        onClose={() => setConflict(null)}
        onResolve={resolve}
      />
    ),
  }
}
