import { i18nT } from '@renderer/components/text/use-i18n'
import { ipcDB } from '@renderer/ipc/db'
import type { DictationPrompt, NewAiPrompt, NewDictationPrompt } from '@shared/ai/records'
import { I18nKey } from '@shared/i18n/keys'
import { Language } from '@shared/types/enums'
import i18next from 'i18next'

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

function defaultDictationPrompts(t: (key: string) => string = i18nT): NewDictationPrompt[] {
  const { simple, aiRevise, aiEmail, aiQuestion, aiTranslate } = I18nKey.prompts.dictation
  return [simple, aiRevise, aiEmail, aiQuestion, aiTranslate].map((prompt) => ({
    name: t(prompt.name),
    content: t(prompt.content),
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

/** Those that nobody has changed are written anew in the language that was just chosen. Each keeps its id. */
export async function translateDictationPrompts(): Promise<void> {
  const now = defaultDictationPrompts()
  const earlier = Object.values(Language).map((language) => defaultDictationPrompts(i18next.getFixedT(language)))
  for (const { id, name, content } of await ipcDB.dictationPrompt.getAll()) {
    const isSame = (prompt: NewDictationPrompt) => prompt.name === name && prompt.content === content
    const index = earlier.map((prompts) => prompts.findIndex(isSame)).find((found) => found >= 0)
    const prompt = index === undefined ? undefined : now[index]
    if (prompt && !isSame(prompt))
      await ipcDB.dictationPrompt.update(id, { name: prompt.name, content: prompt.content })
  }
}
