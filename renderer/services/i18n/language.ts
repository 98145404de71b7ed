import { Language } from '@shared/types/enums'

export const FALLBACK_I18N_LANGUAGE = Language.English

/** Goes by the first letters, so "zh-TW" and "ZH" are both Chinese. Whatever we don't speak is English. */
export function normalizeSupportedLanguage(locale?: string | null): Language {
  return Object.values(Language).find((code) => locale?.toLowerCase().startsWith(code)) ?? FALLBACK_I18N_LANGUAGE
}
