/*
 * Chinese labels for small controls such as tag fields, steppers and window buttons; {{tag}} takes
 * the tag to be removed.
 */
import type { Translated } from '../locale-module'

export const kit: Translated<'kit'> = {
  addTags: '添加标签...',
  removeTag: '移除 {{tag}}',
  clearTags: '移除所有标签',
  increase: '增加',
  decrease: '减少',
  pickDate: '选择日期',
  removeImage: '移除图片',
  notifications: '通知',
  confirmations: '操作提示',
  minimize: '最小化',
  maximize: '最大化',
  restore: '还原',
}
