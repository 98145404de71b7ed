/*
 * Korean guide to the microphone and screen recording permissions.
 */
import type { Translated } from '../locale-module'

/**
 * `helperIdentity` ends with `{{helper}}` after a colon, so no Korean particle has to agree with
 * the inserted name.
 */
export const permissions: Translated<'permissions'> = {
  actions: {
    openSettings: '설정 열기',
  },
  homeGuide: {
    title: '권한',
    requiredTitle: '권한이 필요합니다',
    description: '시스템 설정에서 다음 항목을 허용한 뒤 다시 확인하세요.',
    actions: {
      recheck: '다시 확인',
    },
    permissions: {
      microphone: {
        title: '마이크',
        description: '목소리를 녹음하고 전사하는 데 필요합니다.',
      },
      screenRecording: {
        title: '화면 녹화',
        description: '앱과 시스템의 소리를 캡처하는 데 필요합니다.',
      },
    },
    helperIdentity: '시스템 설정에서 다음 이름을 찾으세요: {{helper}}',
  },
}
