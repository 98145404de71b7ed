/*
 * Korean texts for general notices: loading, network trouble, unsaved changes, and closing a
 * window during transcription.
 */
import type { Translated } from '../locale-module'

/**
 * "virtualMicrophone" is worded as a guess, since a device that looks virtual may still carry a
 * voice.
 */
export const alert: Translated<'alert'> = {
  confirm: {
    discard: '변경 사항 버리기',
  },
  error: {
    networkError: '네트워크에 연결할 수 없습니다',
  },
  info: {
    loading: '불러오는 중...',
    uploading: '업로드 중...',
  },
  stop: {
    title: '아직 전사 중입니다',
    body: '이 창을 닫으려면 먼저 전사를 중지하세요.',
  },
  virtualMicrophone: '가상 마이크로 보입니다. 목소리가 들어오지 않을 수 있습니다.',
  warning: {
    title: '경고',
    unsavedChanges: '저장하지 않은 변경 사항이 있습니다. 버릴까요?',
  },
}
