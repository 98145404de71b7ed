/*
 * Chinese words for common buttons such as copy and delete, and five introduction lines, the last
 * promising that sound stays on this computer.
 */
import type { Translated } from '../locale-module'

export const global: Translated<'global'> = {
  introduceTexts: {
    text1: '不开声音也能跟上会议',
    text2: '看视频时同步阅读文字',
    text3: '留住播客里说过的话',
    text4: '看懂另一种语言',
    text5: '声音不会离开这台电脑',
  },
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
  status: {
    completed: '已完成',
  },
}
