import { showConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { SETTING_RECORDING_AND_SAVE_ANCHORS, shouldShowDualAudioCaptureRiskNotice } from '@renderer/config/recording'
import { useConfigStore } from '@renderer/store/config.store'
import { useWindowsStore } from '@renderer/store/windows.store'
import { I18nKey } from '@shared/i18n/keys'
import { SettingTabType } from '@shared/types/enums'

/**
 * Before the first recording that mixes a microphone with what the loudspeakers play. Answers false when the user went
 * to the settings instead of starting, or called the start off.
 */
export async function confirmDualAudioCapture(micDeviceId: string | null | undefined): Promise<boolean> {
  const { dualAudioCaptureRiskNoticeAckVersion, actions } = useConfigStore.getState()
  // Less echo is still an echo: who has asked for that in the settings is told about headphones, too.
  if (!shouldShowDualAudioCaptureRiskNotice(micDeviceId, false, dualAudioCaptureRiskNoticeAckVersion)) return true
  let isDismissed = false
  const wantsSettings = await showConfirm({
    title: I18nKey.settings.recordingAndSave.dualAudioRiskTitle,
    body: I18nKey.settings.recordingAndSave.dualAudioRiskBody,
    cancelButton: I18nKey.common.continue,
    cancelButtonVariant: 'default',
    actionButton: I18nKey.settings.transcription.recordingAndSaveNoticeAction,
    actionButtonVariant: 'outline',
    onDismiss: () => {
      isDismissed = true
    },
  })
  if (isDismissed) return false
  actions.acknowledgeDualAudioCaptureRiskNotice()
  if (wantsSettings) {
    const { openSettingModal } = useWindowsStore.getState().actions
    openSettingModal(SettingTabType.RecordingAndSave, SETTING_RECORDING_AND_SAVE_ANCHORS.captureAudio)
  }
  return !wantsSettings
}
