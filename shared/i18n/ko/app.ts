/*
 * Korean texts for the frame of the app: its title, the navigation, the side links and the
 * progress shown while it starts.
 */
import type { Translated } from '../locale-module'

/**
 * The start-up texts have two levels: single steps such as loading the settings, and the broader
 * "phases" from critical through secondary and background to completed. "completed" exists on both
 * levels with the same wording, so change the two together.
 */
export const app: Translated<'app'> = {
  title: 'Quillmere',
  loading: {
    title: 'Quillmere AI',
    subtitle: '음성 인식을 준비하는 중...',
  },
  menu: '앱 메뉴',
  navigation: '페이지',
  homeNav: '홈',
  mediaNav: '노트',
  aiChatNav: '어시스턴트',
  watchNav: '감시',
  linkNav: '링크',
  settingNav: '설정',
  colorScheme: '다크/라이트 전환',
  initialization: {
    loadingConfig: '설정을 불러오는 중...',
    settingUpI18n: '언어를 설정하는 중...',
    initializingDownloads: '다운로드를 준비하는 중...',
    loadingSpaces: '스페이스를 불러오는 중...',
    loadingPrompts: '프롬프트를 불러오는 중...',
    loadingAIServices: 'AI 서비스를 불러오는 중...',
    completed: '준비 완료',
    phases: {
      critical: '시작하는 중',
      secondary: '작업 내용을 불러오는 중',
      background: '마무리하는 중',
      completed: '준비 완료',
    },
  },
  side: {
    doc: '문서',
    feedback: '의견 보내기',
  },
}
