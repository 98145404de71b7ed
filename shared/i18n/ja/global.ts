/*
 * Japanese wording shared across the program: short introductory lines, common button labels and a
 * completion status.
 */
import type { Translated } from '../locale-module'

/**
 * These action labels are generic, so a change to one may show in many places. text5 states that
 * audio stays on this computer, a promise the wording must not outlive.
 */
export const global: Translated<'global'> = {
  introduceTexts: {
    text1: '音を出さずに会議を追う',
    text2: 'どんな動画も字幕で読む',
    text3: 'ポッドキャストの言葉を残す',
    text4: '外国語の話を理解する',
    text5: '音声はこのコンピューターの中だけ',
  },
  actions: {
    close: '閉じる',
    copy: 'コピー',
    delete: '削除',
    edit: '編集',
    pause: '一時停止',
    play: '再生',
    refresh: '更新',
    selectAll: 'すべて選択',
  },
  status: {
    completed: '完了',
  },
}
