/*
 * Korean texts for choosing a sound source and following a live transcription.
 */
import type { Translated } from '../locale-module'

/**
 * Under `group`, `app` reads "창" (window) and `playing` reads "프로그램" (program). `finishing` tells
 * that the last words are still being written, so it belongs before `finished`.
 */
export const realtimeApp: Translated<'realtimeApp'> = {
  title: '실시간 전사',
  selectApp: '들을 대상 선택',
  selectAppTip: '여기에서 선택한 대상의 소리만 전사합니다. 최소화한 창은 목록에 없을 수 있습니다.',
  everything: '컴퓨터에서 재생되는 모든 소리',
  playingHint: '프로그램은 무언가를 재생하는 즉시 여기에 표시됩니다.',
  reselectWindow: '다른 대상 선택',
  group: {
    screen: '화면',
    playing: '프로그램',
    app: '창',
  },
  settings: {
    scene: '프리셋',
  },
  status: {
    ready: '준비됨',
    selectSource: '대상을 선택하세요',
    starting: '시작하는 중',
    inProgress: '녹음 중',
    listening: '듣는 중',
    paused: '일시 정지됨',
    finishing: '마지막 말을 적는 중',
    stopped: '중지됨',
    finished: '완료됨',
    disconnected: '연결 끊김',
  },
}
