import { showAlert, showConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { i18nT } from '@renderer/components/text/use-i18n'
import { restartDictation } from '@renderer/features/dictation/switch/dictation-switch'
import { reloadDownloadedModels } from '@renderer/features/downloads/requests/queue-model'
import { ipcAction } from '@renderer/ipc/action'
import { useConfigStore } from '@renderer/store/config.store'
import { useDictationRuntimeStore } from '@renderer/store/dictation/dictation-runtime.store'
import { modelHeldText } from '@renderer/store/running-work'
import { dismissNotification, sendError, sendLoading, sendSuccess } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { isDownloadable } from '@shared/models/publishers'
import { isWhisperModel, WhisperModelData } from '@shared/models/whisper-models'
import { WhisperModel } from '@shared/types/enums'

/** Takes the id of a model of any family, and asks first. */
export async function deleteModel(model: string): Promise<void> {
  const canReturn = !isWhisperModel(model) || isDownloadable(WhisperModelData[model].url)
  const question = canReturn ? I18nKey.confirm.removeModel : I18nKey.confirm.removeUnpublishedModel
  if (!(await showConfirm({ ...question, actionButtonVariant: 'destructive' }))) return
  // What the main process uses, it names itself when it refuses.
  const heldText = modelHeldText(model)
  if (heldText) return void showAlert(heldText)
  // Another was chosen for dictation, as we ask, but its engine may still have this one.
  if (useDictationRuntimeStore.getState().pending) await restartDictation()
  try {
    await ipcAction.file.deleteModel(model)
  } catch (error) {
    // Some of its files may have gone all the same.
    await reloadDownloadedModels().catch(() => {})
    throw error
  }
  const { models } = await reloadDownloadedModels()
  const { whisperModel, actions } = useConfigStore.getState()
  if (model === whisperModel) actions.setWhisperModel(models[0] ?? WhisperModel.Tiny)
  if (!isWhisperModel(model)) sendSuccess(I18nKey.success.modelDeleteSuccess, { variant: 'hud' })
}

/** Lets the user choose a whisper model's file. Its name says which model it is. */
export async function importModel(): Promise<void> {
  const [file] = (await ipcAction.file.selectFiles({ filters: [{ name: 'Whisper', extensions: ['bin'] }] })) ?? []
  if (!file) return
  // From another disk this takes minutes.
  const notice = sendLoading(I18nKey.download.import.importing, { variant: 'hud', withCloseButton: false })
  const result = await ipcAction.file
    .importWhisperModel(file, useConfigStore.getState().modelSaveLocation)
    .finally(() => dismissNotification(notice))
  if (result.type === 'error') return void sendError(result.message, { title: i18nT(I18nKey.download.import.failed) })
  await reloadDownloadedModels()
  sendSuccess(i18nT(result.value.message, { model: WhisperModelData[result.value.model].title }), { variant: 'hud' })
}
