/*
 * Korean texts of a dialog that asks to replace old live transcription models.
 */
import type { Translated } from '../locale-module'

/**
 * `confirm` names the deletion outright, and `warning` says that Whisper models, recordings and
 * notes stay. Keep both exact, since users decide by them.
 */
export const upgrade: Translated<'upgrade'> = {
  modal: {
    title: '실시간 모델을 바꿔야 합니다',
    subtitle: 'Quillmere의 실시간 전사 엔진이 새로워졌습니다',
    description: '모델 폴더에 새 엔진에서 실행할 수 없는 이전 버전의 모델이 있습니다.',
    benefits: {
      title: '새 모델의 장점',
      moreLanguages: '더 많은 언어',
      betterPerformance: '더 빠른 인식',
      improvedAccuracy: '더 적은 실수',
    },
    warning: {
      title: '이전 모델은 삭제됩니다',
      description: 'Whisper 모델, 녹음, 노트는 그대로 유지됩니다.',
    },
    hint: '이어서 설정이 열립니다. 새 모델은 “다운로드”에 있습니다.',
    confirm: '이전 모델 삭제',
    processing: '삭제하는 중...',
  },
}
