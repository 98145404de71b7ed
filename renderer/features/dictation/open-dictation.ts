import { ipcAction } from '@renderer/ipc/action'
import { useWindowsStore } from '@renderer/store/windows.store'
import { sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'

/** Opens the dialog, in which dictation is switched on and tried. */
export async function openDictation(): Promise<void> {
  const { dictation } = await ipcAction.feature.getFeatureFlags()
  if (dictation) useWindowsStore.getState().actions.setDictationModal(true)
  else sendWarning(I18nKey.warning.featureInProgress)
}
