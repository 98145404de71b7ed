/*
 * Korean texts for a window that failed to start, with the help offered there.
 */
import type { Translated } from '../locale-module'

/**
 * The particle "을" in `headline` fits only a title that ends in a consonant. The names under
 * `windows` end in "창", so they fit; a name ending in a vowel would need "를".
 */
export const startupError: Translated<'startupError'> = {
  windows: { caption: '자막 창', dictation: '받아쓰기 창', global: '실시간 전사 창' },
  headline: '{{title}}을 시작하지 못했습니다',
  hint: '앱을 다시 시작한 후 다시 시도해 주세요. 문제가 계속되면 로그를 확인해 주세요.',
  copy: {
    label: '진단 정보 복사',
    working: '복사 중...',
    done: '진단 정보를 클립보드에 복사했습니다.',
    failed: '복사하지 못했습니다. 오류를 직접 복사해 주세요.',
  },
  logs: {
    label: '로그 폴더 열기',
    working: '여는 중...',
    done: '로그 폴더를 열었습니다.',
    failed: '로그 폴더를 열지 못했습니다.',
  },
  report: {
    label: '의견 및 도움말',
    working: '여는 중...',
    done: '도움말 페이지를 열었습니다.',
    failed: '도움말 페이지를 열지 못했습니다.',
  },
  reload: '창 새로 고침',
}
