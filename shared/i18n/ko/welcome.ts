/*
 * Korean texts for the welcome page: first steps, a greeting and the news of a version.
 */
import type { Translated } from '../locale-module'

/**
 * The banner has two offers, a speed test and a permission check, each with a title, a description
 * and an action. `whatsnew.empty` is for a version without notes.
 */
export const welcome: Translated<'welcome'> = {
  onboarding: {
    banner: {
      badge: '시작하기',
      benchmarkTitle: '이 컴퓨터에 가장 잘 맞는 모델 찾기',
      benchmarkDescription: '짧은 테스트로 성능을 측정해 알맞은 엔진과 모델을 추천합니다.',
      benchmarkAction: '테스트 실행',
      permissionsTitle: '녹음 허용',
      permissionsDescription: '녹음과 실시간 전사를 하려면 마이크와 화면에 접근할 수 있어야 합니다.',
      permissionsAction: '권한 확인',
    },
  },
  panel: {
    welcome: 'Quillmere에 오신 것을 환영합니다',
    whatsNew: '새로운 기능',
  },
  whatsnew: {
    empty: '이 버전에 대한 안내가 없습니다.',
    sections: {
      highlights: '주요 변경 사항',
      features: '새 기능',
      fixes: '수정된 문제',
      perf: '성능',
      breaking: '호환되지 않는 변경',
    },
  },
}
