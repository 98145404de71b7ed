/*
 * Replaces the file behind a note: it refuses while a task holds the note, asks for confirmation,
 * lets the user pick a file, stores the path and checks that the file exists. Each way out past
 * the first refusal ends the observed operation once, as cancel, success or fail, and the caller
 * gets a boolean.
 */
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { CONFIG } from '@renderer/config/config'
import { ipcDB } from '@renderer/ipc/db'
import { observeOperation } from '@renderer/services/log'
import { useMediaStore } from '@renderer/store/media.store'
import { taskStateOfMedia } from '@renderer/store/tasks.store'
import { sendSuccess, sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { OperationCollector } from '@shared/log/observe'
import { pickMediaFile } from './pick-media-file'

/** The words of the old file would stand under the new one. */
function refusesRebind(mediaId: number): boolean {
  // Any task state counts as busy, whatever it is, and the user is told here, so callers just
  // stop.
  const isBusy = taskStateOfMedia(mediaId) !== undefined
  if (isBusy) sendWarning(I18nKey.error.taskAlreadyRunning)
  return isBusy
}

async function bindChosenFile(mediaId: number, operation: OperationCollector): Promise<boolean> {
  const chosen = await pickMediaFile([...CONFIG.supportMediaFile.video, ...CONFIG.supportMediaFile.audio])
  const [filePath] = chosen
  if (!filePath) {
    operation.end({ status: 'cancel', message: 'No file selected for media rebind' })
    return false
  }
  // A batch may have put the note in line while its new file was looked for.
  if (refusesRebind(mediaId)) {
    // Nothing has been written yet at this point, so stopping leaves the old file bound.
    operation.end({ status: 'cancel', message: 'The note is being transcribed' })
    return false
  }
  operation.addExtra({ selectedFileCount: chosen.length })
  const { clearMediaFileStatus, loadList, checkMediaFileStatus } = useMediaStore.getState().actions
  // The status known for the old path is dropped before the new path is stored. The list is then
  // reloaded and the new path checked, in that order.
  clearMediaFileStatus(mediaId)
  await ipcDB.media.updateFilePath(mediaId, filePath)
  await loadList()
  const { exists } = await checkMediaFileStatus(mediaId, filePath)
  if (exists) sendSuccess(I18nKey.success.fileRebindSuccess, { variant: 'hud' })
  else sendWarning(I18nKey.warning.fileOrFolderNotExist)
  // The operation counts as a success once the path is stored, even if the file is not there; the
  // returned value and `fileExists` carry that difference.
  const message = exists ? 'Media file rebound successfully' : 'Media file rebound but the selected file does not exist'
  operation.end({ status: 'success', message, context: { fileExists: exists } })
  return exists
}

interface RebindSubject {
  media?: { id: number } | null
  isFileMissing?: boolean
}

/** Lets the user give a note another file. Everything that was transcribed and written stays. */
export function useMediaFileRebind({ media, isFileMissing = false }: RebindSubject) {
  const confirm = useConfirm()

  /** Answers whether the note now has a file that exists. */
  async function onRebindFile(): Promise<boolean> {
    // The first of two checks: it spares the user the dialogs when the note is already busy.
    if (!media || refusesRebind(media.id)) return false
    return observeOperation({
      event: 'media.file.rebind',
      context: { mediaId: media.id, isFileMissing },
      handler: async (operation) => {
        if (!(await confirm(isFileMissing ? I18nKey.confirm.rebindFile : I18nKey.confirm.rebindFileConfirm))) {
          operation.end({ status: 'cancel', message: 'Media file rebind cancelled' })
          return false
        }
        // The catch turns a failure in picking, storing or reloading into a warning and false, so
        // callers need no error handling for these steps. A rejected confirmation is not covered
        // by it.
        return bindChosenFile(media.id, operation).catch((error) => {
          const extra = { error: tryGetErrorMessage(error) }
          operation.end({ status: 'fail', message: 'Failed to rebind media file', extra })
          sendWarning(I18nKey.error.pleaseTryAgain)
          return false
        })
      },
    })
  }

  return { onRebindFile }
}
