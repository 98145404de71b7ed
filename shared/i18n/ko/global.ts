/*
 * Korean slogans, common action words and one status word.
 */
import type { Translated } from '../locale-module'

/**
 * The slogans are keyed by number, so a sixth compiles only after the English group has one.
 */
export const global: Translated<'global'> = {
  introduceTexts: {
    text1: '소리 없이 회의 따라가기',
    text2: '어떤 동영상이든 자막으로 읽기',
    text3: '팟캐스트의 말을 글로 남기기',
    text4: '외국어로 하는 말 이해하기',
    text5: '소리는 이 컴퓨터 안에만',
  },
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
  status: {
    completed: '완료됨',
  },
}
