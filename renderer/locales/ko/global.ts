/*
 * Korean labels for general actions such as close, copy and play.
 */
import type { Translated } from '../locale-module'

export const global: Translated<'global'> = {
  actions: {
    close: '닫기',
    copy: '복사',
    delete: '삭제',
    edit: '편집',
    pause: '일시 정지',
    play: '재생',
    refresh: '새로 고침',
    selectAll: '모두 선택',
  },
}
