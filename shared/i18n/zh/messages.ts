/*
 * Joins the warning, success, error and confirm texts with the notification titles; the import
 * names double as the keys.
 */
import type { Translated } from '../locale-module'
import { confirm } from './confirm'
import { error } from './error'
import { success } from './success'
import { warning } from './warning'

export const messages: Translated<'messages'> = {
  notification: {
    success: '操作完成',
    warning: '警告',
    error: '需要处理',
    info: '提示',
    loading: '处理中',
  },
  warning,
  success,
  error,
  confirm,
}
