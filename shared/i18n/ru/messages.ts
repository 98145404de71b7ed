/*
 * Assembles the Russian messages by joining its own notification titles with four groups imported
 * from sibling modules.
 */
import type { Translated } from '../locale-module'
import { confirm } from './confirm'
import { error } from './error'
import { success } from './success'
import { warning } from './warning'

/**
 * success occurs twice: notification.success is a single title, the top-level success an object of
 * texts.
 */
export const messages: Translated<'messages'> = {
  notification: {
    success: 'Операция завершена',
    warning: 'Предупреждение',
    error: 'Требуется действие',
    info: 'Информация',
    loading: 'Обработка',
  },
  warning,
  success,
  error,
  confirm,
}
