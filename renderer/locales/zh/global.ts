/*
 * Chinese labels for general actions such as close, copy and play.
 */
import type { Translated } from '../locale-module'

export const global: Translated<'global'> = {
  actions: {
    close: '关闭',
    copy: '复制',
    delete: '删除',
    edit: '编辑',
    pause: '暂停',
    play: '播放',
    refresh: '刷新',
    selectAll: '全选',
  },
}
