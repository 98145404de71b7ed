import { chooseInterfaceLanguage } from '@renderer/services/i18n/i18n'
import { normalizeSupportedLanguage } from '@renderer/services/i18n/language'
import { languageNamesIn } from '@renderer/services/i18n/language-names'
import { translateDictationPrompts } from '@renderer/store/ai/default-prompts'
import { useAiPromptStore } from '@renderer/store/ai-prompt.store'
import { useConfigStore } from '@renderer/store/config.store'
import { useDictationRuntimeStore } from '@renderer/store/dictation/dictation-runtime.store'
import { sendError } from '@renderer/utils/notification'
import { showFailure } from '@renderer/utils/show-failure'
import { I18nKey } from '@shared/i18n/keys'
import { Language } from '@shared/types/enums'
import { useMemo } from 'react'
import { useTranslation } from 'react-i18next'

const { English, Chinese, French, Spanish, Russian, German, Japanese, Korean } = Language
const LANGUAGES = [English, Chinese, French, Spanish, Russian, German, Japanese, Korean]

function optionsIn(shownLanguage: Language) {
  const nameOf = languageNamesIn(shownLanguage)
  return LANGUAGES.map((value) => ({ value, label: nameOf(value) ?? value }))
}

/** The ready prompts speak the language of the interface until somebody changes them. */
async function followLanguage(): Promise<void> {
  await useAiPromptStore.getState().actions.followLanguage()
  await translateDictationPrompts()
  await useDictationRuntimeStore.getState().actions.loadAiPrompts()
}

const onChangeLanguage = (language: Language) =>
  chooseInterfaceLanguage(language).then(
    () => followLanguage().catch(showFailure),
    () => sendError(I18nKey.error.failToChangeLanguage),
  )

/** The interface's languages, named in the one that it shows now. */
export function useLanguageOptions() {
  const language = useConfigStore((store) => store.language)
  const shownLanguage = normalizeSupportedLanguage(useTranslation().i18n.language)
  const languageOptions = useMemo(() => optionsIn(shownLanguage), [shownLanguage])
  return { language, languageOptions, onChangeLanguage }
}
