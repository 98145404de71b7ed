/*
 * Gathers four imported groups and its own notification headings under one key, so those groups
 * can be reached through `en.messages` as well as directly through `en`.
 */
import { confirm } from './confirm'
import { error } from './error'
import { success } from './success'
import { warning } from './warning'

/**
 * The imported groups are the same objects here and in `en`, not copies, so a text edited in its
 * own module changes under both paths.
 */
export const messages = {
  notification: {
    success: 'Operation Completed',
    warning: 'Warning',
    error: 'Action Needed',
    info: 'Info',
    loading: 'Processing',
  },
  warning,
  success,
  error,
  confirm,
}
