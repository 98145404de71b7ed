/*
 * Gives each live scene its label, description and icon for the selector and the parameters
 * dialog.
 */
import type { SceneOptions } from '@renderer/features/transcribe/scenes/scene-control'
import type { RealtimeScene } from '@shared/constants/live/scenes'
import { I18nKey } from '@shared/i18n/keys'
import { LayoutGrid, MessageSquareMore, Mic, Settings, Volume2 } from 'lucide-react'

const texts = I18nKey.settings.transcription

/**
 * The texts are i18n keys that still have to be translated. The dialog looks a scene up here
 * without a fallback, so a new scene needs an entry.
 */
export const REALTIME_SCENE_OPTIONS: SceneOptions<RealtimeScene> = {
  general: { label: texts.presetGeneral, description: texts.presetGeneralDesc, icon: LayoutGrid },
  meeting: { label: texts.presetMeeting, description: texts.presetMeetingDesc, icon: MessageSquareMore },
  speech: { label: texts.presetSpeech, description: texts.presetSpeechDesc, icon: Mic },
  noisy: { label: texts.presetNoisy, description: texts.presetNoisyDesc, icon: Volume2 },
  custom: { label: texts.presetCustom, description: texts.presetCustomDesc, icon: Settings },
}
