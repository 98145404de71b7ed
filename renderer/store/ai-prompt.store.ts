/*
 * Keeps the chat prompts of the database in a store for the components. Actions write to the
 * database first and then take over what it answers, so the list shown is not edited in place.
 * Default prompts are put in when there are none, on request, or when the language changes and the
 * stored ones are still untouched.
 */
import { ipcDB } from '@renderer/ipc/db'
import { OBS_LOGGER } from '@renderer/services/log'
import type { AiPrompt, NewAiPrompt } from '@shared/ai/records'
import { Language } from '@shared/types/enums'
import i18next from 'i18next'
import { useMemo } from 'react'
import { create } from 'zustand'
import { defaultChatPrompts } from './ai/default-prompts'

interface AiPromptStore {
  chatPrompts: AiPrompt[]
  actions: ReturnType<typeof promptActions>
}

function log(name: string, message: string, promptId: number): void {
  OBS_LOGGER.info({ event: `ai.prompt.${name}`, message, context: { promptId } })
}

export const resetDefaultChatPrompts = () => ipcDB.aiPrompt.resetDefaultPrompts(defaultChatPrompts())

/**
 * Reduces prompts to one comparable text. Sorting makes their order irrelevant, and ids or other
 * fields are left out because they would differ between stored prompts and the defaults.
 */
const wordsOf = (prompts: NewAiPrompt[]) =>
  prompts
    .map(({ name, content, category }) => [name, content, category].join('\n'))
    .sort()
    .join()

function promptActions(set: (data: Pick<AiPromptStore, 'chatPrompts'>) => void) {
  /** Somebody without any prompt gets the default ones. */
  async function loadList(): Promise<void> {
    const stored = await ipcDB.aiPrompt.getAll()
    // This also applies after `removePrompt`: taking away the last prompt brings the defaults
    // back.
    set({ chatPrompts: stored.length > 0 ? stored : await resetDefaultChatPrompts() })
  }

  return {
    loadList,

    async addPrompt(prompt: NewAiPrompt): Promise<void> {
      await ipcDB.aiPrompt.addOne(prompt)
      await loadList()
    },

    async updatePrompt(id: number, changes: Partial<NewAiPrompt>): Promise<void> {
      log('update', 'Updating AI prompt', id)
      await ipcDB.aiPrompt.update(id, changes)
      await loadList()
    },

    async removePrompt(id: number): Promise<void> {
      log('remove', 'Removing AI prompt', id)
      await ipcDB.aiPrompt.removeOne(id)
      await loadList()
    },

    /** Default prompts that nobody has changed are written anew in the language that was just chosen. */
    async followLanguage(): Promise<void> {
      const stored = wordsOf(await ipcDB.aiPrompt.getAll())
      // The stored prompts may be in whichever language was chosen before, so they are compared
      // with the defaults of each one. German defaults match 'de' and are rewritten in French once
      // French is chosen; a single edited, added or removed prompt matches none, and the list is
      // left alone.
      const isOf = (language: Language) => wordsOf(defaultChatPrompts(i18next.getFixedT(language))) === stored
      if (Object.values(Language).some(isOf)) set({ chatPrompts: await resetDefaultChatPrompts() })
    },

    async resetAiChatPrompts(): Promise<void> {
      set({ chatPrompts: await resetDefaultChatPrompts() })
    },
  }
}

/** The ready questions that every chat offers. */
export const useAiPromptStore = create<AiPromptStore>()((set) => ({ chatPrompts: [], actions: promptActions(set) }))

/** By category, in the order in which the categories come up. */
export function useAiChatPromptOptions() {
  const chatPrompts = useAiPromptStore((store) => store.chatPrompts)
  return useMemo(() => {
    // A `Set` keeps the order of first appearance: prompts of the categories B, A, B give the
    // groups B, A.
    const categories = [...new Set(chatPrompts.map(({ category }) => category))]
    return {
      aiPromptOptions: categories.map((group) => ({
        group,
        items: chatPrompts.filter(({ category }) => category === group),
      })),
      categoryOptions: categories.map((category) => ({ label: category, value: category })),
    }
  }, [chatPrompts])
}
