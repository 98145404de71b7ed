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

const SUCCESS_TEXTS: Record<Exclude<LinkExportResult['type'], 'conflict'>, string> = {
  created: exportToNoteSuccess,
  overwritten: exportConflict.overwriteSuccess,
  reExported: exportConflict.reExportSuccess,
}

/** Turns the transcript of a link into a note, and shows that note. */
export function useNoteExport(info: LinkTaskInfo, { beforeLeaving }: { beforeLeaving?: () => Promise<void> } = {}) {
  const { taskId, downloadedFilePath } = info
  const { exportTranscriptionToNote } = useLinkTranscriptionActionsSelector()
  const mediaActions = useMediaActionsSelector()
  const animationActions = useAnimationActionsSelector()
  const [isExporting, setIsExporting] = useState(false)
  const [conflict, setConflict] = useState<LinkExportResult | null>(null)

  async function openNote(mediaId: number) {
    await beforeLeaving?.()
    await openExportedNote({ mediaId, filteredType: AudioFileType.Link, mediaActions, animationActions, navigate })
  }

  async function write(mode?: LinkExportMode): Promise<LinkExportResult['type'] | undefined> {
    if (!taskId) return undefined
    if (!(await checkLinkDownloadedFileExists(downloadedFilePath))) return void tellThatFileIsMissing()
    const result = await exportTranscriptionToNote(taskId, mode)
    if (result.type === 'conflict') setConflict(result)
    else {
      await openNote(result.mediaId)
      sendSuccess(SUCCESS_TEXTS[result.type], { variant: 'hud' })
    }
    return result.type
  }

  /** One at a time. Answers nothing for one that failed, of which the user has been told. */
  async function guarded<Result>(work: () => Promise<Result>): Promise<Result | undefined> {
    if (isExporting) return undefined
    setIsExporting(true)
    try {
      return await work()
    } catch (error) {
      if (isDownloadedFileMissingError(error)) tellThatFileIsMissing()
      else sendError(operationErrors.exportToNoteFailed)
      return undefined
    } finally {
      setIsExporting(false)
    }
  }

  const resolve = (resolution: ExportConflictResolution) =>
    guarded(async () => {
      if (resolution !== 'view') await write(resolution)
      else if (conflict) await openNote(conflict.mediaId)
    })

  return {
    canExport:
      info.status === Status.Completed && info.transcriptId !== '' && !info.skipTranscription && !info.isRetranscribing,
    isExporting,
    exportToNote: () => guarded(() => write()),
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
