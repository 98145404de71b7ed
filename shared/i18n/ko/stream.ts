/*
 * Korean texts for the live transcription and caption window.
 */
import type { Translated } from '../locale-module'

/**
 * `startTip` and `endTip` describe the two ends of a session; the second says that stopping saves
 * a note.
 */
export const stream: Translated<'stream'> = {
  startTip: '시작을 누르고 말하세요. 말한 내용이 여기에 나타납니다.',
  endTip: '중지하면 텍스트와 녹음이 노트로 저장됩니다.',
  alwaysOnTop: '항상 위에 표시',
  autoScrollTip: '자동 스크롤 중',
  backgroundOpacity: '불투명도',
  captionStyleFocusTooltip: '스타일: 기본',
  captionStyleKaraokeTooltip: '스타일: 강조',
  captionTip: '다른 창 위에 자막 표시',
  title: '실시간 전사',
  useDetailMode: '시간 표시',
  subtitleExamples: '누군가 말하면 여기에 자막이 나타납니다',
}
