import { showAlert, showConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import { useConfigStore } from '@renderer/store/config.store'
import { getDownloadStoreState } from '@renderer/store/download.store'
import { useTranslationStore } from '@renderer/store/translation.store'
import { dismissNotification, sendError, sendLoading, sendSuccess } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { validateModelMoveDestination } from '@shared/models/move-destination'
import { checkModelInUse } from './model-in-use'

const MODEL_PATH_ALLOWED_PATTERN = /^[A-Za-z0-9_:\\/.-]+$/

export const isValidModelPath = (path: string): boolean => MODEL_PATH_ALLOWED_PATTERN.test(path)

/** To another disk this takes minutes. */
async function moveModels(oldFolder: string, newFolder: string): Promise<void> {
  const notice = sendLoading(I18nKey.download.moveModels.moving, { variant: 'hud', withCloseButton: false })
  try {
    await ipcAction.file.moveFolderFilesToNewLocation(oldFolder, newFolder)
  } catch (error) {
    // If only the old folder could not be emptied, the models are in the new one.
    await useConfigStore.getState().actions.followModelSaveLocation()
    throw error
  } finally {
    dismissNotification(notice)
  }
}

async function changeLocation(newFolder: string): Promise<unknown> {
  const { modelSaveLocation: oldFolder, isModelFolderMissing: wasMissing, actions } = useConfigStore.getState()
  if (!isValidModelPath(newFolder)) return showAlert(I18nKey.warning.modelPathInvalid)
  const lookAgain = () => actions.reloadDownloadedModels().catch(() => ({ isMissing: true }))
  const isMissing = wasMissing && (await lookAgain()).isMissing
  // Whoever picks the folder of a missing disk again may use it.
  if (wasMissing && newFolder === oldFolder) return undefined
  if (!validateModelMoveDestination(oldFolder, newFolder).valid) return showAlert(I18nKey.warning.modelPathNested)
  if (await checkModelInUse()) return showAlert(I18nKey.warning.modelPathInUse)

  // A box, not the second button: Escape must leave everything as it is.
  let isMove = !isMissing
  const isWanted =
    isMissing ||
    (await showConfirm({
      ...I18nKey.confirm.moveModelToNewLocation,
      actionButton: I18nKey.common.confirm,
      option: {
        label: I18nKey.download.moveModels.move,
        isChecked: true,
        onChange: (isChecked) => {
          isMove = isChecked
        },
      },
    }))
  if (!isWanted) return undefined
  // Something may have started while the question was open.
  if (await checkModelInUse()) return showAlert(I18nKey.warning.modelPathInUse)

  if (isMove) await moveModels(oldFolder, newFolder)
  await actions.setModelSaveLocation(newFolder)
  // A retry of an earlier download would put its model into the old folder.
  getDownloadStoreState().actions.clearHistory()
  await actions.reloadDownloadedModels(newFolder)
  await useTranslationStore.getState().actions.reloadDownloadedModels()
  return isMove && sendSuccess(I18nKey.success.saveSuccess, { variant: 'hud' })
}

export async function onChangeModelLocation(chosenFolder: string): Promise<void> {
  try {
    await changeLocation(chosenFolder.trim())
  } catch (thrown) {
    const [message, error] = ['Failed to move model location', tryGetErrorMessage(thrown)]
    OBS_LOGGER.error({ event: 'setting_download.model_location.move', message, extra: { error } })
    sendError(error)
  }
}
