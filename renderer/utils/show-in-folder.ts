import { ipcAction } from '@renderer/ipc/action'
import { I18nKey } from '@shared/i18n/keys'
import { sendWarning } from './notification'

/** Reveals a path in the system's file manager. Answers whether it exists. */
export async function showInFolder(path: string, sendWarn = false): Promise<boolean> {
  const exists = await ipcAction.file.exists(path)
  if (exists) await ipcAction.utils.showInFolder(path)
  else if (sendWarn) sendWarning(I18nKey.warning.fileOrFolderNotExist)
  return exists
}
