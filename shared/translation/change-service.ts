import { enumMap, normalizeTranslationLanguageByService, TranslateService } from './services'

export interface LanguagePair {
  sourceLang: string
  targetLang: string
}

/** Codes of different services for one language, the likeliest first. */
const SAME_LANGUAGE = [
  ['en', 'en-us', 'en-gb'],
  ['pt', 'pt-pt', 'pt-br'],
  ['zh-cn', 'zh-hans', 'zh'],
  ['no', 'nb'],
  ['tl', 'fil'],
  ['jv', 'jw'],
  ['sr', 'sr-cyrl', 'sr-latn'],
  ['mn', 'mn-cyrl'],
]

/** The service's own code for a language, if it offers that language. */
function codeAt(service: TranslateService, language: string): string | undefined {
  const codes = Object.values(enumMap[service])
  const find = (wanted: string) => codes.find((code) => code.toLowerCase() === wanted.toLowerCase())
  const others = SAME_LANGUAGE.find((group) => group.includes(language.toLowerCase())) ?? []
  return [language, normalizeTranslationLanguageByService(service, language), ...others]
    .map(find)
    .find((code) => code !== undefined)
}

/** The same languages, as far as the next service offers them. */
export function languagesAfterChange(
  { sourceLang, targetLang }: LanguagePair,
  from: TranslateService,
  to: TranslateService,
): LanguagePair {
  // A local model had fixed the source. Nobody has chosen it, and no control could take it back.
  const chosenSource = from === TranslateService.OpusMT && to !== from ? 'auto' : sourceLang
  return {
    sourceLang: chosenSource && (codeAt(to, chosenSource) ?? 'auto'),
    targetLang: codeAt(to, targetLang) ?? Object.values(enumMap[to])[0] ?? '',
  }
}
