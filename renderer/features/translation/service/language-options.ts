/*
 * Turns the language table that enumMap holds for one service into picker items. The value of an
 * item stays as that service's table has it; only the label follows the language of the interface.
 * The list is built again when the service, the interface language or the translate function
 * changes.
 */
import type { ComboboxItem } from '@renderer/components/picker/combobox-data'
import { useI18n } from '@renderer/components/text/use-i18n'
import { normalizeSupportedLanguage } from '@renderer/services/i18n/language'
import { languageNamesIn } from '@renderer/services/i18n/language-names'
import { I18nKey } from '@shared/i18n/keys'
import { enumMap, type TranslateService } from '@shared/translation/services'
import { Language } from '@shared/types/enums'
import { useMemo } from 'react'
import { useTranslation } from 'react-i18next'

/** "ChineseSimplified" is two words. */
const spaced = (name: string) => name.replace(/(\p{Ll})(\p{Lu})/gu, '$1 $2')

const NAMES_OF_OURS = new Map<string, string>(Object.entries(I18nKey.languageNames))

/** The languages that a service translates into, named in the language of the interface. */
export function useTranslatorLanguageOptions(service: TranslateService): ComboboxItem[] {
  const t = useI18n()
  const uiLanguage = normalizeSupportedLanguage(useTranslation().i18n.language)
  return useMemo(() => {
    const nameOf = languageNamesIn(uiLanguage)
    const localName = (code: string) => {
      const key = NAMES_OF_OURS.get(code)
      return key ? t(key) : nameOf(code)
    }
    // In an English interface the local name is passed over, so ChineseSimplified becomes "Chinese
    // Simplified". In other languages the same text steps in when neither source of names knows
    // the code.
    return Object.entries(enumMap[service]).map(([englishName, value]) => ({
      value,
      label: (uiLanguage !== Language.English && localName(value)) || spaced(englishName),
    }))
  }, [service, uiLanguage, t])
}
