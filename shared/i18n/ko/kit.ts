/*
 * Korean labels for small general controls: tags, steppers, dates, notices and window buttons.
 */
import type { Translated } from '../locale-module'

/**
 * `removeTag` starts with the tag: "회의" gives "회의 제거".
 */
export const kit: Translated<'kit'> = {
  addTags: '태그 추가...',
  removeTag: '{{tag}} 제거',
  clearTags: '모든 태그 제거',
  increase: '늘리기',
  decrease: '줄이기',
  pickDate: '날짜 선택',
  removeImage: '이미지 제거',
  notifications: '알림',
  confirmations: '완료 알림',
  minimize: '최소화',
  maximize: '최대화',
  restore: '이전 크기로',
}
