import { en } from '@shared/i18n/en'
import type { LocaleModule } from '@shared/i18n/locale-module'
import { Language } from '@shared/types/enums'
import type { $ZodErrorMap } from 'zod/v4/core'

/** Everything that speaks one language: our texts, the schema validator's messages and the date library's locale. */
export interface LanguageResources {
  translation: LocaleModule['translation']
  validatorMessages: $ZodErrorMap
  dateLocale: string
}

export const DATE_LOCALE_MAP: Record<Language, string> = {
  [Language.English]: 'en',
  [Language.Chinese]: 'zh-cn',
  [Language.French]: 'fr',
  [Language.Spanish]: 'es',
  [Language.Russian]: 'ru',
  [Language.German]: 'de',
  [Language.Japanese]: 'ja',
  [Language.Korean]: 'ko',
}

type ValidatorModule = { default: () => { localeError: $ZodErrorMap } }

/** A date locale registers itself with its library when it loads. */
type Loads = [
  texts: LocaleModule | Promise<LocaleModule>,
  validator: Promise<ValidatorModule>,
  dates?: Promise<unknown>,
]

/** English is every language's fallback and the source of the keys, so it is always there. */
export const translationLoaders: Record<Language, () => Loads> = {
  [Language.English]: () => [{ locale: Language.English, translation: en }, import('zod/v4/locales/en.js')],
  [Language.Chinese]: () => [
    import('@shared/i18n/zh'),
    import('zod/v4/locales/zh-CN.js'),
    import('dayjs/locale/zh-cn'),
  ],
  [Language.French]: () => [import('@shared/i18n/fr'), import('zod/v4/locales/fr.js'), import('dayjs/locale/fr')],
  [Language.Spanish]: () => [import('@shared/i18n/es'), import('zod/v4/locales/es.js'), import('dayjs/locale/es')],
  [Language.Russian]: () => [import('@shared/i18n/ru'), import('zod/v4/locales/ru.js'), import('dayjs/locale/ru')],
  [Language.German]: () => [import('@shared/i18n/de'), import('zod/v4/locales/de.js'), import('dayjs/locale/de')],
  [Language.Japanese]: () => [import('@shared/i18n/ja'), import('zod/v4/locales/ja.js'), import('dayjs/locale/ja')],
  [Language.Korean]: () => [import('@shared/i18n/ko'), import('zod/v4/locales/ko.js'), import('dayjs/locale/ko')],
}

const loads = new Map<Language, Promise<LanguageResources>>()

async function load(language: Language): Promise<LanguageResources> {
  const [{ translation }, validator] = await Promise.all(translationLoaders[language]())
  return { translation, validatorMessages: validator.default().localeError, dateLocale: DATE_LOCALE_MAP[language] }
}

/** Loads a language once for the life of the page. A load that failed is forgotten, so the next call tries again. */
export function loadLanguageResourceBundle(language: Language): Promise<LanguageResources> {
  const pending =
    loads.get(language) ??
    load(language).catch((error) => {
      loads.delete(language)
      throw error
    })
  loads.set(language, pending)
  return pending
}
