import { I18nKey } from '@shared/i18n/keys'
import type { Translate } from './use-i18n'

const NAMES: Record<string, string> = I18nKey.common.keys

/** "Ctrl+Enter" with the names that stand on the user's keys. */
export const nameKeys = (t: Translate, shortcut: string) =>
  shortcut.replace(/\w{2,}/g, (key) => (NAMES[key] ? t(NAMES[key]) : key))
