/*
 * Japanese labels for choices in lists and menus: kinds of audio, file actions, form hints,
 * microphone, theme and language.
 */
import type { Translated } from '../locale-module'

/**
 * language is a plain string, while its neighbours are groups. microphone.followSystem and
 * theme.auto both mean following the system but are worded differently. file.copy copies the path
 * and not the file, as its label says.
 */
export const options: Translated<'options'> = {
  audioType: {
    all: 'すべて',
    file: 'ファイル',
    recording: '録音',
    realtime: 'リアルタイム',
    link: 'リンク',
  },
  file: {
    open: '開く',
    copy: 'パスをコピー',
    modify: '変更',
  },
  form: {
    noOption: '選択肢なし',
    searchOption: '選択肢を検索',
    pleaseSelectOption: '選択してください',
    disabledTag: '利用できません',
  },
  microphone: {
    enable: 'マイクをオンにする',
    disable: 'マイクをオフにする',
    followSystem: 'システムに合わせる',
    label: 'マイク',
  },
  theme: {
    auto: 'システム',
    dark: 'ダーク',
    light: 'ライト',
  },
  language: '言語',
}
