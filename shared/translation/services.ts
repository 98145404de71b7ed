/*
 * Holds what differs between the translation services: their languages, whether they need the
 * user's own key, and how they spell a language code. The enum's texts are the keys of the tables,
 * and `enumMap` must have an entry for each service to compile. The alias table is only partial: a
 * service without a row there, such as OpusMT, gets its codes back trimmed but otherwise
 * unchanged.
 */
import { BingLanguage, DeepLLanguage, GoogleLanguage, MicrosoftLanguage, YandexLanguage } from './languages'

/**
 * The order counts: the fallback list keeps it, so Google comes first there.
 */
export enum TranslateService {
  Google = 'Google',
  GoogleCloud = 'Google Cloud',
  Yandex = 'Yandex',
  DeepL = 'DeepL',
  Bing = 'Bing',
  /** A model on this computer. */
  OpusMT = 'OpusMT',
  Microsoft = 'Microsoft',
  MicrosoftAzure = 'Microsoft Azure',
}

/** Each service's languages. A local model brings its own pair. */
export const enumMap: Record<TranslateService, Readonly<Record<string, string>>> = {
  [TranslateService.Google]: GoogleLanguage,
  [TranslateService.GoogleCloud]: GoogleLanguage,
  [TranslateService.Yandex]: YandexLanguage,
  [TranslateService.DeepL]: DeepLLanguage,
  [TranslateService.Bing]: BingLanguage,
  [TranslateService.OpusMT]: {},
  [TranslateService.Microsoft]: MicrosoftLanguage,
  [TranslateService.MicrosoftAzure]: MicrosoftLanguage,
}

/** Everything but the local models. The first is taken when those are switched off. */
export const FALLBACK_TRANSLATE_SERVICES = Object.values(TranslateService).filter(
  (service) => service !== TranslateService.OpusMT,
)

/** The services that ask for the user's own key, each with the name under which earlier versions saved it. */
export const API_KEY_FIELDS = {
  [TranslateService.GoogleCloud]: 'googleCloudApiKey',
  [TranslateService.Yandex]: 'yandexApiKey',
  [TranslateService.DeepL]: 'deeplApiKey',
  [TranslateService.MicrosoftAzure]: 'azureTranslatorApiKey',
} as const

export type KeyedService = keyof typeof API_KEY_FIELDS

export const KEYED_SERVICES = Object.keys(API_KEY_FIELDS) as KeyedService[]

/**
 * Looks at own keys only, so an inherited name such as "toString" does not pass as a service.
 */
export const isApiKeyRequiredService = (service: string): service is KeyedService =>
  Object.hasOwn(API_KEY_FIELDS, service)

type Aliases = Readonly<Record<string, string>>
export type LanguageRole = 'source' | 'target'

/**
 * Keys in the alias tables must be lower case, because the code is lower-cased before the lookup.
 */
const GOOGLE_FAMILY_LANGUAGE_ALIASES: Aliases = {
  'zh-cn': 'zh-CN',
  'zh-tw': 'zh-TW',
  'zh-hans': 'zh-CN',
  'zh-hant': 'zh-TW',
}
const MICROSOFT_AZURE_LANGUAGE_ALIASES: Aliases = {
  'zh-cn': 'zh-Hans',
  'zh-tw': 'zh-Hant',
  'zh-hans': 'zh-Hans',
  'zh-hant': 'zh-Hant',
}
/**
 * Bing and Microsoft get "auto-detect"; Azure has no alias for "auto" and keeps it.
 */
const MICROSOFT_FAMILY_LANGUAGE_ALIASES: Aliases = { auto: 'auto-detect', ...MICROSOFT_AZURE_LANGUAGE_ALIASES }
const YANDEX_LANGUAGE_ALIASES: Aliases = {
  'zh-cn': 'zh',
  'zh-tw': 'zh',
  'zh-hans': 'zh',
  'zh-hant': 'zh',
  'pt-br': 'pt-BR',
  'sr-latn': 'sr-Latn',
}
const DEEPL_TARGET_LANGUAGE_ALIASES: Aliases = {
  'en-gb': 'EN-GB',
  'en-us': 'EN-US',
  'pt-pt': 'PT-PT',
  'pt-br': 'PT-BR',
  'zh-hans': 'ZH',
}
/**
 * A source loses its region, so "en-gb" gives "EN" here but "EN-GB" as a target. Without the entry
 * for "auto", the upper-casing fallback would turn it into "AUTO".
 */
const DEEPL_SOURCE_LANGUAGE_ALIASES: Aliases = {
  auto: 'auto',
  'en-gb': 'EN',
  'en-us': 'EN',
  'pt-pt': 'PT',
  'pt-br': 'PT',
  'zh-hans': 'ZH',
}

const both = (aliases: Aliases) => ({ source: aliases, target: aliases })

const SERVICE_LANGUAGE_ALIASES: Partial<Record<string, Record<LanguageRole, Aliases>>> = {
  [TranslateService.Google]: both(GOOGLE_FAMILY_LANGUAGE_ALIASES),
  [TranslateService.GoogleCloud]: both(GOOGLE_FAMILY_LANGUAGE_ALIASES),
  [TranslateService.Yandex]: both(YANDEX_LANGUAGE_ALIASES),
  [TranslateService.DeepL]: { source: DEEPL_SOURCE_LANGUAGE_ALIASES, target: DEEPL_TARGET_LANGUAGE_ALIASES },
  [TranslateService.Bing]: both(MICROSOFT_FAMILY_LANGUAGE_ALIASES),
  [TranslateService.Microsoft]: both(MICROSOFT_FAMILY_LANGUAGE_ALIASES),
  [TranslateService.MicrosoftAzure]: both(MICROSOFT_AZURE_LANGUAGE_ALIASES),
}

/** Writes a language's code as the service expects it. No language stays none. */
export function normalizeTranslationLanguageByService<Code extends string | undefined>(
  service: TranslateService | string,
  language: Code,
  role: LanguageRole = 'target',
): Code | string {
  const code = language?.trim()
  // Blank text gives an empty string, since `??` replaces only null and undefined.
  if (!code) return code ?? language
  const aliases = SERVICE_LANGUAGE_ALIASES[service]?.[role]
  const known = aliases && Object.hasOwn(aliases, code.toLowerCase()) ? aliases[code.toLowerCase()] : undefined
  // Without an alias, DeepL gets upper case, "de" becoming "DE", while Bing gets "fr-CA" as it
  // came.
  return known ?? (service === TranslateService.DeepL ? code.toUpperCase() : code)
}
