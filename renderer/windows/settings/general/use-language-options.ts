/*
 * Supplies a language picker with its stored value, its options and its change handler. The
 * options are labelled in the language that i18next shows now, so a switch of language rebuilds
 * them, while the selected value comes from the config store.
 */
import { chooseInterfaceLanguage } from '@renderer/services/i18n/i18n'
import { normalizeSupportedLanguage } from '@renderer/services/i18n/language'
import { useConfigStore } from '@renderer/store/config.store'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { Language } from '@shared/types/enums'
import { useMemo } from 'react'
import { useTranslation } from 'react-i18next'

const { English, Chinese, French, Spanish, Russian, German, Japanese, Korean } = Language
const LANGUAGES = [English, Chinese, French, Spanish, Russian, German, Japanese, Korean]

function optionsIn(shownLanguage: Language) {
  const names = new Intl.DisplayNames(shownLanguage, { type: 'language' })
  // `names.of` may give undefined, and then the language's own code serves as the label. The
  // pattern touches only the first character.
  return LANGUAGES.map((value) => {
    // French, Spanish and Russian write these names small, except at the start of a line.
    const label = (names.of(value) ?? value).replace(/^./, (first) => first.toUpperCase())
    return { value, label }
  })
}

/**
 * A failed change ends in an error message here, so the picker has no rejection to handle.
 */
const onChangeLanguage = (language: Language) =>
  chooseInterfaceLanguage(language).catch(() => sendError(I18nKey.error.failToChangeLanguage))

/** The interface's languages, named in the one that it shows now. */
export function useLanguageOptions() {
  const language = useConfigStore((store) => store.language)
  const shownLanguage = normalizeSupportedLanguage(useTranslation().i18n.language)
  const languageOptions = useMemo(() => optionsIn(shownLanguage), [shownLanguage])
  return { language, languageOptions, onChangeLanguage }
}
