/*
 * Korean words for filters, file actions, select fields, the microphone and the theme.
 */
import type { Translated } from '../locale-module'

/**
 * `file.copy` reads "경로 복사": it offers to copy the path, not the file's contents. `theme.auto`
 * names the system as the source.
 */
export const options: Translated<'options'> = {
  audioType: {
    all: '전체',
    file: '파일',
    recording: '녹음',
    realtime: '실시간',
    link: '링크',
  },
  file: {
    open: '열기',
    copy: '경로 복사',
    modify: '변경',
  },
  form: {
    noOption: '옵션 없음',
    searchOption: '옵션 검색',
    pleaseSelectOption: '옵션 선택',
    disabledTag: '사용 불가',
  },
  microphone: {
    enable: '마이크 켜기',
    disable: '마이크 끄기',
    followSystem: '시스템 설정 따르기',
    label: '마이크',
  },
  theme: {
    auto: '시스템',
    dark: '다크',
    light: '라이트',
  },
  language: '언어',
}
