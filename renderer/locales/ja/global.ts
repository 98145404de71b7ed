/*
 * Japanese labels for general actions such as close, copy and play.
 */
import type { Translated } from '../locale-module'

export const global: Translated<'global'> = {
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
}
