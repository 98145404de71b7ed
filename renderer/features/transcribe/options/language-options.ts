/*
 * Builds the choices of the spoken-language picker and narrows them to those a chosen model
 * accepts. One hook turns the WhisperLanguage enum into options, and a second adds a lookup from
 * code to label over the same list. The filter asks modelAcceptsLanguage about each option. Labels
 * depend on the interface language and the filter on the model, so a change of one does not
 * rebuild the other's work.
 */
import { type ComboboxData, type ComboboxItem, filterComboboxData } from '@renderer/components/picker/combobox-data'
import { useI18n } from '@renderer/components/text/use-i18n'
import { normalizeSupportedLanguage } from '@renderer/services/i18n/language'
import { languageNamesIn } from '@renderer/services/i18n/language-names'
import { I18nKey } from '@shared/i18n/keys'
import { getMlEngineAsrModelSupportedLanguages, isMlEngineAsrModel } from '@shared/models/ml-engine-models'
import { Language, WhisperLanguage } from '@shared/types/enums'
import { useMemo } from 'react'
import { useTranslation } from 'react-i18next'

/** The spoken languages, named in the language of the interface. */
export function useWhisperLanguageOptions(): ComboboxItem[] {
  const t = useI18n()
  const uiLanguage = normalizeSupportedLanguage(useTranslation().i18n.language)
  return useMemo(() => {
    const nameOf = languageNamesIn(uiLanguage)
    // Auto is a mode rather than a language, so its label comes from the translated texts and not
    // from the language names.
    const localName = (code: WhisperLanguage) =>
      code === WhisperLanguage.Auto ? t(I18nKey.params.languageAuto) : nameOf(code)
    // The enum's keys serve as English labels; in another interface language they are the fallback
    // when no local name is found. With a French interface yue becomes "Cantonais".
    return Object.entries(WhisperLanguage).map(([englishName, value]) => ({
      value,
      label: uiLanguage === Language.English ? englishName : (localName(value) ?? englishName),
    }))
  }, [uiLanguage, t])
}

export function useWhisperLangOptions() {
  const langOptions = useWhisperLanguageOptions()
  return useMemo(
    () => ({ langOptions, langLabelMap: Object.fromEntries(langOptions.map(({ value, label }) => [value, label])) }),
    [langOptions],
  )
}

/** Only the ML engine's own models have a list of languages. */
export function modelAcceptsLanguage(model: string, language: string): boolean {
  // Auto passes for any model because it names no language that a list could contain.
  if (!isMlEngineAsrModel(model) || language === WhisperLanguage.Auto) return true
  return getMlEngineAsrModelSupportedLanguages(model).includes(language)
}

export function filterLanguageOptionsForModel(options: ComboboxData, model: string): ComboboxData {
  // Without a list to check, the very same options object goes back, so its identity is kept.
  if (!isMlEngineAsrModel(model)) return options
  return filterComboboxData(options, ({ value }) => modelAcceptsLanguage(model, value))
}
