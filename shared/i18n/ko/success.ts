/*
 * Korean confirmations of finished actions, which `messages.ts` puts under its `success` key.
 */
import type { Translated } from '../locale-module'

/**
 * `languageDetected` only reports the language, while `languageDetectedAndUpdated` also says that
 * the setting was changed. Both need `{{language}}`.
 */
export const success: Translated<'success'> = {
  copySuccess: '클립보드에 복사했습니다',
  deleteSuccess: '삭제했습니다',
  modelDeleteSuccess: '모델을 삭제했습니다',
  exportSuccess: '파일을 내보냈습니다',
  downloadSuccess: '다운로드를 완료했습니다',
  feedbackSuccess: '제출했습니다',
  saveSuccess: '저장했습니다',
  modifySuccess: '변경했습니다',
  logoutSuccess: '로그아웃했습니다',
  operationSuccess: '작업에 성공했습니다',
  accessAiServiceSuccess: 'AI 서비스 상태가 정상입니다',
  fileRebindSuccess: '파일을 다시 연결했습니다',
  languageDetected: '감지된 언어: {{language}}',
  languageDetectedAndUpdated: '언어를 감지해 변경했습니다: {{language}}',
}
