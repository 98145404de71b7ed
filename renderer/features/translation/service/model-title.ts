import { languageNamesIn } from '@renderer/services/i18n/language-names'
import { OpusMTModelData, resolveOpusMTModelTitle } from '@shared/translation/opus-mt'
import { Language } from '@shared/types/enums'
import i18next from 'i18next'

/** What a model translates: "Polish to English", or "Polnisch → Englisch" in another language of the interface. */
export function opusMtTitle(model: string): string {
  const entry = OpusMTModelData.get(model)
  if (!entry || i18next.language === Language.English) return resolveOpusMTModelTitle(model)
  const nameOf = languageNamesIn(i18next.language)
  const [from, to] = [entry.sourceLang, entry.targetLang].map((code) => nameOf(code.split('-')[0] ?? code) ?? code)
  return `${from} → ${to}`
}
