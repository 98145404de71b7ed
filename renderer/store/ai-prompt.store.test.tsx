/*
 * Plays a user who starts without prompts and switches languages, with `stored` in place of the
 * database behind the bridge.
 */
import '@renderer/testing/texts'
import { changeAppLanguage } from '@renderer/services/i18n/i18n'
import { installBridge } from '@renderer/testing/bridge'
import type { NewAiPrompt } from '@shared/ai/records'
import { expect, onTestFinished, test } from 'vitest'
import { useAiPromptStore } from './ai-prompt.store'

test('the default prompts follow the language until the user changes one', async () => {
  let stored: NewAiPrompt[] = []
  installBridge({
    'aiPrompt.getAll': () => stored,
    'aiPrompt.resetDefaultPrompts': (prompts: NewAiPrompt[]) => {
      stored = prompts
      return prompts
    },
  })
  const { loadList, followLanguage } = useAiPromptStore.getState().actions
  await loadList()
  // The language belongs to the whole app, so it is put back even if an expectation fails.
  onTestFinished(() => void changeAppLanguage('en'))
  await changeAppLanguage('de')
  await followLanguage()
  expect(stored[0]?.category).toBe('Allgemein')
  const own = stored.map((prompt, index) => (index === 0 ? { ...prompt, category: 'Arbeit' } : prompt))
  stored = own
  await changeAppLanguage('fr')
  await followLanguage()
  // Compared by identity: a reset would have assigned another array to `stored`.
  expect(stored).toBe(own)
})
