/*
 * Has the save folder validated over IPC before a recording starts. While a folder is refused for
 * a reason that another one could cure, the user is asked for a replacement, which is validated in
 * turn; other refusals are shown and end the start. Only a folder that passed is written to the
 * save information and the settings.
 */
import { showAlert, showConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { ipcAction } from '@renderer/ipc/action'
import { useConfigStore } from '@renderer/store/config.store'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import type { RecordingStorageResult, SaveInfo } from '@shared/types/recording'

type Refusal = Extract<RecordingStorageResult, { valid: false }>

/**
 * An empty key falls back to the general message, too.
 */
const messageOf = ({ messageKey }: Refusal) => messageKey || I18nKey.error.recordSaveFailed

/** Another folder helps only when it is the save folder that cannot take the recording. */
export function shouldPromptForAlternateSaveLocation(result: Refusal, { saveLocation }: SaveInfo): boolean {
  if (result.reason === 'disk_space_insufficient') return result.path === saveLocation
  return result.reason === 'target_not_directory' || result.reason === 'target_not_writable'
}

async function chooseFolder(result: Refusal, defaultPath: string): Promise<string | undefined> {
  const { changeSaveLocationBody, changeSaveLocationAction } = I18nKey.recording.startValidation
  // A dialog that fails counts as a refusal to choose.
  const isWanted = await showConfirm({
    title: messageOf(result),
    body: changeSaveLocationBody,
    actionButton: changeSaveLocationAction,
  }).catch(() => false)
  if (!isWanted) return undefined
  const chosen = await ipcAction.file.selectFiles({
    directory: true,
    multiple: false,
    canCreateFolder: true,
    defaultPath,
  })
  return chosen?.[0]
}

async function showValidationFailure(result: Refusal): Promise<void> {
  const body = messageOf(result)
  // Should the dialog fail, the reason still reaches the user as a notification.
  await showAlert({ title: I18nKey.error.recordSaveFailed, body }).catch(() => void sendError(body))
}

/**
 * Whether the recording may start. The user has then been told why it may not, or has chosen another folder, which the
 * save information and the settings now name.
 */
export async function validateRecordingStorageBeforeStart(saveInfo: SaveInfo): Promise<boolean> {
  if (!saveInfo.isSave) return true
  const check = (saveLocation: string) => ipcAction.recordingStorage.validate({ ...saveInfo, saveLocation })
  let folder = saveInfo.saveLocation
  let result = await check(folder)
  while (!result.valid) {
    // Must name the folder just tried: if '/b' replaced '/a' and is full as well, comparing it
    // with '/a' would end the choice.
    const refused = { ...saveInfo, saveLocation: folder }
    if (!shouldPromptForAlternateSaveLocation(result, refused)) {
      await showValidationFailure(result)
      return false
    }
    const chosen = await chooseFolder(result, saveInfo.saveLocation)
    if (!chosen) return false
    folder = chosen
    result = await check(folder)
  }
  // Reached only with a valid folder, so cancelling after a refusal changes nothing.
  if (folder !== saveInfo.saveLocation) {
    saveInfo.saveLocation = folder
    useConfigStore.setState({ audioSaveLocation: folder })
  }
  return true
}
