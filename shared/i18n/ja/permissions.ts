/*
 * Japanese wording that guides the user through granting the microphone and screen recording
 * permissions.
 */
import type { Translated } from '../locale-module'

/**
 * Each permission says why it is needed: the microphone for the voice, screen recording for sound
 * from applications or the system. {{helper}} is the name the user has to look for in the system
 * settings, so it must stay in the sentence.
 */
export const permissions: Translated<'permissions'> = {
  actions: {
    openSettings: '設定を開く',
  },
  homeGuide: {
    title: '権限',
    requiredTitle: '権限が必要です',
    description: 'システム設定で次の項目を許可してから、もう一度確認してください。',
    actions: {
      recheck: '再確認',
    },
    permissions: {
      microphone: {
        title: 'マイク',
        description: '声を録音し、文字起こしするために必要です。',
      },
      screenRecording: {
        title: '画面収録',
        description: 'アプリやシステムの音声をキャプチャするために必要です。',
      },
    },
    helperIdentity: 'システム設定で {{helper}} を探してください。',
  },
}
