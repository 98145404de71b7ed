import { OBS_LOGGER } from '@renderer/services/log'
import { useConfigStore } from '@renderer/store/config.store'
import { en } from '@shared/i18n/en'
import { I18nKey } from '@shared/i18n/keys'
import { serializeErrorForLog } from '@shared/log/errors'
import type { Language } from '@shared/types/enums'
import { setDecimalLanguage } from '@shared/utils/decimal'
import dayjs from 'dayjs'
import relativeTime from 'dayjs/plugin/relativeTime'
import updateLocale from 'dayjs/plugin/updateLocale'
import i18next, { type i18n } from 'i18next'
import { initReactI18next } from 'react-i18next'
import { config as configureValidator } from 'zod/v4/core'
import { FALLBACK_I18N_LANGUAGE, normalizeSupportedLanguage } from './language'
import { type LanguageResources, loadLanguageResourceBundle } from './resources'

dayjs.extend(updateLocale)
// It brings English words of its own, which would take the place of ours if it came after them.
dayjs.extend(relativeTime)

/** Starts the page's one translation instance with the English texts, at once. */
export function startTranslator(): void {
  if (i18next.isInitialized) return
  void i18next.use(initReactI18next).init({
    lng: FALLBACK_I18N_LANGUAGE,
    fallbackLng: FALLBACK_I18N_LANGUAGE,
    resources: { [FALLBACK_I18N_LANGUAGE]: { translation: en } },
    initAsync: false,
    // Plain messages pass through the translator too, and a colon in them names no namespace.
    nsSeparator: false,
    interpolation: { escapeValue: false },
    // Some hints show a placeholder on purpose, so one without a value stays as written.
    missingInterpolationHandler: (_text, match: RegExpExecArray) => match[0],
  })
}

/** Keeps the loading texts where a page can read them before any language is loaded. */
export function updateLoadingPageText(): void {
  try {
    localStorage.setItem('html-loading-title', i18next.t(I18nKey.app.loading.title))
    localStorage.setItem('html-loading-subtitle', i18next.t(I18nKey.app.loading.subtitle))
  } catch (error) {
    console.error('Failed to update loading page text:', error)
  }
}

/** Our words for relative times take the place of the date library's own. */
function initDateLocale({ translation, dateLocale }: LanguageResources): void {
  dayjs.updateLocale(dateLocale, { ...translation.dayjs })
  dayjs.locale(dateLocale)
}

function ensureLanguageResources(language: Language, { translation }: LanguageResources): void {
  if (i18next.hasResourceBundle(language, 'translation')) return
  i18next.addResourceBundle(language, 'translation', translation)
}

async function switchTo(language: Language, resources: LanguageResources): Promise<void> {
  // Dates, numbers and messages come first: screens draw themselves anew as soon as the translator has switched.
  initDateLocale(resources)
  setDecimalLanguage(language)
  // As a custom map, the messages also hold when the validator loads later and installs its English ones.
  // Its generated code would break the page's content policy.
  configureValidator({ customError: resources.validatorMessages, jitless: true })
  document.documentElement.lang = language
  ensureLanguageResources(language, resources)
  await i18next.changeLanguage(language)
  updateLoadingPageText()
}

let latestChange = 0

/** Of two overlapping changes the later one wins, however long each takes to load. */
export async function changeAppLanguage(locale: string): Promise<i18n> {
  const change = ++latestChange
  const language = normalizeSupportedLanguage(locale)
  startTranslator()
  const resources = await loadLanguageResourceBundle(language)
  if (change === latestChange) await switchTo(language, resources)
  return i18next
}

export const resolveInitialLanguage = (): Language => normalizeSupportedLanguage(useConfigStore.getState().language)

let starting: Promise<i18n> | undefined

/** Brings the page to the saved language. Concurrent callers share one start. */
export function initI18n(): Promise<i18n> {
  starting ??= changeAppLanguage(resolveInitialLanguage()).finally(() => {
    starting = undefined
  })
  return starting
}

/** The user's choice, for this window, the menus and the other windows. If it fails, the previous one comes back. */
export async function chooseInterfaceLanguage(language: Language): Promise<void> {
  const { setLanguage } = useConfigStore.getState().actions
  setLanguage(language)
  try {
    await changeAppLanguage(language)
  } catch (error) {
    const extra = { error: serializeErrorForLog(error) }
    OBS_LOGGER.error({ event: 'language.change', message: 'Failed to change language', extra })
    // A later choice stands, whatever became of this one.
    if (useConfigStore.getState().language === language) setLanguage(normalizeSupportedLanguage(i18next.language))
    throw new Error(I18nKey.error.failToChangeLanguage, { cause: error })
  }
}
