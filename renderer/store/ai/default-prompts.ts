import { i18nT } from '@renderer/components/text/use-i18n'
import { ipcDB } from '@renderer/ipc/db'
import type { DictationPrompt, NewAiPrompt, NewDictationPrompt } from '@shared/ai/records'
import { I18nKey } from '@shared/i18n/keys'

const { common, meeting, learning, entertainment } = I18nKey.prompts

/** In the language of the moment, which the stored prompts then keep. */
export function defaultChatPrompts(t: (key: string) => string = i18nT): NewAiPrompt[] {
  return [common, meeting, learning, entertainment].flatMap(({ title, ...prompts }) =>
    Object.values(prompts).map(({ name, content }: { name: string; content: string }) => ({
      name: t(name),
      content: t(content),
      category: t(title),
      isCommonUse: title === common.title,
    })),
  )
}

function defaultDictationPrompts(): NewDictationPrompt[] {
  const { simple, aiRevise, aiEmail, aiQuestion, aiTranslate } = I18nKey.prompts.dictation
  return [simple, aiRevise, aiEmail, aiQuestion, aiTranslate].map((prompt) => ({
    name: i18nT(prompt.name),
    content: i18nT(prompt.content),
    isInput: prompt !== aiQuestion,
  }))
}

/** Erases every prompt of dictation, also the user's own, and stores the default ones in the language of the moment. */
export function resetDefaultDictationPrompts(): Promise<DictationPrompt[]> {
  return ipcDB.dictationPrompt.resetDefaultPrompts(defaultDictationPrompts())
}

/** Answers all prompts of dictation. Somebody who never had any gets the default ones; who deleted them all does not. */
export function loadDictationPrompts(): Promise<DictationPrompt[]> {
  return ipcDB.dictationPrompt.addFirstPrompts(defaultDictationPrompts())
}
