/*
 * Korean column headings, states and actions for the list of transcription runs.
 */
import type { Translated } from '../locale-module'

/**
 * `queued` and `waiting` share one text, as do `useGPU` and `runtime`. The screen cannot tell such
 * a pair apart, so code must compare the keys, not the texts.
 */
export const runningHistory: Translated<'runningHistory'> = {
  columns: {
    actions: '관리',
  },
  status: {
    queued: '대기 중',
    failed: '실패',
    finished: '완료됨',
    running: '진행 중',
    waiting: '대기 중',
    unfinished: '끝나지 않음',
  },
  filter: {
    all: '전체',
  },
  header: {
    language: '언어',
    model: '모델',
    duration: '걸린 시간',
    status: '상태',
    useGPU: '실행 방식',
    runtime: '실행 방식',
    actions: '관리',
    createdDate: '시작 시간',
    failedLog: '발생한 문제',
  },
  actions: {
    view: '전사문 보기',
    copyFailedLog: '실패 로그',
    useTranscription: '이 전사문 사용',
  },
  contextMenu: {
    openLocation: '폴더에서 보기',
  },
}
