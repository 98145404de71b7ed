import { useRealtimeAppStore } from '@renderer/store/live/app.store'
import { useGlobalRealtimeStore } from '@renderer/store/live/global.store'
import { useRealtimeMicrophoneStore } from '@renderer/store/live/microphone.store'
import { useTranslationStore } from '@renderer/store/translation.store'
import { TranslateService } from '@shared/translation/services'

/** A service on the network comes next, which nobody has chosen for what is said: no live session may send it that. */
export function endLocalLiveTranslation(): void {
  if (useTranslationStore.getState().translateService !== TranslateService.OpusMT) return
  useRealtimeMicrophoneStore.getState().actions.setEnableTranslation(false)
  useRealtimeAppStore.getState().actions.setEnableTranslation(false)
  useGlobalRealtimeStore.getState().actions.setUI({ isEnableTranslation: false })
}
