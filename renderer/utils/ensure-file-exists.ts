import { i18nT } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import { I18nKey } from '@shared/i18n/keys'
import { sendError } from './notification'

/** Answers whether a media file is there, and tells the user when it is not. */
export async function ensureFileExists(filePath: string | undefined): Promise<boolean> {
  if (!filePath?.trim()) {
    sendError(I18nKey.error.pleaseTryAgain)
    return false
  }
  if (await ipcAction.file.exists(filePath)) return true
  const { title, desc } = I18nKey.error.fileNotExist
  sendError(`${i18nT(desc)}: ${filePath}`, { title: i18nT(title) })
  return false
}
