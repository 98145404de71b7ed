import { type NotificationOptions, sendError, sendInfo, sendWarning } from '@renderer/components/notification/toast'
import { i18nT } from '@renderer/components/text/use-i18n'

export {
  dismissAllNotifications,
  dismissNotification,
  type NotificationOptions,
  sendError,
  // Every sender translates a message that is a key.
  sendError as sendErrorTranslated,
  sendInfo,
  sendInfo as sendInfoTranslated,
  sendLoading,
  sendSuccess,
  sendSuccess as sendSuccessTranslated,
  sendWarning,
  sendWarning as sendWarningTranslated,
  updateNotification,
} from '@renderer/components/notification/toast'

const SENDERS = { error: sendError, warning: sendWarning, info: sendInfo }

/** Shows the error result of a request to the main process. Its texts may be translation keys. */
export function notifyIpcResultError(
  result: { message: string; title?: string },
  { level = 'error', ...options }: NotificationOptions & { level?: keyof typeof SENDERS } = {},
): string {
  return SENDERS[level](result.message, { ...options, title: result.title ? i18nT(result.title) : options.title })
}
