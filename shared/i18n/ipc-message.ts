import { isI18nKey } from './key-in-message'
import { I18nKey } from './keys'

/** The groups from which the main process takes the messages that it answers or stores. */
const MESSAGE_GROUPS = ['watch', 'error', 'warning', 'success', 'confirm']

/** Whether a message of the main process is a translation key. Any other text is the cause in its own words. */
export function isIpcI18nKey(message: unknown): message is string {
  return typeof message === 'string' && MESSAGE_GROUPS.includes(message.split('.')[0] ?? '') && isI18nKey(message)
}

/** What to show for a message: empty when there is none. */
export function resolveIpcErrorMessage(message: string | null | undefined, translate: (key: string) => string): string {
  return isIpcI18nKey(message) ? translate(message) : (message ?? '')
}

/** For a place that takes keys only. */
export const normalizeIpcErrorMessage = (message: unknown, fallback: string = I18nKey.error.pleaseTryAgain): string =>
  isIpcI18nKey(message) ? message : fallback
