import { useRealtimeAppStore } from '@renderer/store/live/app.store'
import { useGlobalRealtimeStore } from '@renderer/store/live/global.store'
import { useRealtimeMicrophoneStore } from '@renderer/store/live/microphone.store'
import { useTranslationStore } from '@renderer/store/translation.store'
import { sendInfo } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { TranslateService } from '@shared/translation/services'

/** A service on the network comes next, which nobody has chosen for what is said: no live session may send it that. */
export function endLocalLiveTranslation(): void {
  if (useTranslationStore.getState().translateService !== TranslateService.OpusMT) return
  const microphone = useRealtimeMicrophoneStore.getState()
  const app = useRealtimeAppStore.getState()
  const system = useGlobalRealtimeStore.getState()
  if (!microphone.isEnableTranslation && !app.isEnableTranslation && !system.ui.isEnableTranslation) return
  microphone.actions.setEnableTranslation(false)
  app.actions.setEnableTranslation(false)
  system.actions.setUI({ isEnableTranslation: false })
  // The next session begins without it, and by then nobody would know why.
  sendInfo(I18nKey.translation.messages.liveEnded)
}
