import { showConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { i18nT } from '@renderer/components/text/use-i18n'
import { OBS_LOGGER } from '@renderer/services/log'
import { type ConfigData, downloadedSpeechModels } from '@renderer/store/config/config-data'
import { useConfigStore } from '@renderer/store/config.store'
import { useWindowsStore } from '@renderer/store/windows.store'
import { I18nKey } from '@shared/i18n/keys'
import { SettingTabType } from '@shared/types/enums'

export const hasDownloadedModel = (config: ConfigData): boolean => downloadedSpeechModels(config).length > 0

/** What to tell where there is no model to choose. A text, or the key of one. */
export function noModelText({ isModelFolderMissing, modelSaveLocation }: ConfigData = useConfigStore.getState()) {
  if (!isModelFolderMissing) return I18nKey.warning.downloadModelFirst
  return `${i18nT(I18nKey.warning.modelFolderMissing)} (${modelSaveLocation})`
}

/** Offers the way to the settings, where models are downloaded and their folder is chosen. */
export async function offerModelSettings(): Promise<void> {
  const { isModelFolderMissing } = useConfigStore.getState()
  const missingFolder = { title: I18nKey.settings.transcription.modelSaveLocation, body: noModelText() }
  if (await showConfirm(isModelFolderMissing ? missingFolder : I18nKey.confirm.downloadModel)) {
    useWindowsStore.getState().actions.openSettingModal(SettingTabType.Downloads)
  }
}

/** Without a speech model it offers the download settings, and answers false whatever the user says. */
export async function checkHaveDownloadedModel(): Promise<boolean> {
  if (hasDownloadedModel(useConfigStore.getState())) return true
  // Just after the start, or after a copy by hand, the list may only be out of date.
  await useConfigStore
    .getState()
    .actions.reloadDownloadedModels()
    .catch(() => {})
  if (hasDownloadedModel(useConfigStore.getState())) return true
  OBS_LOGGER.debug({ event: 'home.model.check', message: 'No downloaded model found' })
  await offerModelSettings()
  return false
}

export function useCheckModel() {
  return { isNotHaveModel: !useConfigStore(hasDownloadedModel), checkHaveDownloadedModel }
}
