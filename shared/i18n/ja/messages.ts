/*
 * Gathers the confirm, error, success and warning texts into one Japanese messages section and
 * adds titles for notifications.
 */
import type { Translated } from '../locale-module'
import { confirm } from './confirm'
import { error } from './error'
import { success } from './success'
import { warning } from './warning'

/**
 * The four imported objects are inserted by shorthand, so their export names become the keys here
 * and renaming one changes the lookup path. The notification group holds one title for each kind
 * of notice and is unrelated to the object exported by notification.ts.
 */
export const messages: Translated<'messages'> = {
  notification: {
    success: '操作が完了しました',
    warning: '警告',
    error: '対応が必要です',
    info: 'お知らせ',
    loading: '処理中',
  },
  warning,
  success,
  error,
  confirm,
}
