/*
 * Japanese labels for reusable interface controls such as tag fields, number steppers, date
 * pickers and window buttons.
 */
import type { Translated } from '../locale-module'

/**
 * {{tag}} names the tag being removed, while clearTags removes them all. restore is the
 * counterpart of maximize and returns a window to its former size.
 */
export const kit: Translated<'kit'> = {
  addTags: 'タグを追加…',
  removeTag: '{{tag}} を削除',
  clearTags: 'すべてのタグを削除',
  increase: '増やす',
  decrease: '減らす',
  pickDate: '日付を選択',
  removeImage: '画像を削除',
  notifications: '通知',
  confirmations: '完了の通知',
  minimize: '最小化',
  maximize: '最大化',
  restore: '元に戻す',
}
