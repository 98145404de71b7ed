import { i18nT } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import { ipcDB } from '@renderer/ipc/db'
import { I18nKey } from '@shared/i18n/keys'
import { sendError } from './notification'

/** Another recording may have the name of a note's by now. The note's own counts as gone then. */
export const hasNoteFile = async (mediaId: number, filePath: string): Promise<boolean> =>
  (await ipcAction.file.exists(filePath)) && ipcDB.media.hasOwnFile(mediaId)

/** Answers whether a media file, or that of a note, is there, and tells the user when it is not. */
export async function ensureFileExists(filePath: string | undefined, mediaId?: number): Promise<boolean> {
  if (!filePath?.trim()) {
    sendError(I18nKey.error.pleaseTryAgain)
    return false
  }
  if (await (mediaId === undefined ? ipcAction.file.exists(filePath) : hasNoteFile(mediaId, filePath))) return true
  const { title, desc } = I18nKey.error.fileNotExist
  sendError(`${i18nT(desc)}: ${filePath}`, { title: i18nT(title) })
  return false
}
