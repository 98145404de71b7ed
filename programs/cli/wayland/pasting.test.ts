import { expect, test, vi } from 'vitest'
import type { Selections } from '../selections'
import type { LentKeyboard } from './lent-keyboard'
import { pasteByDesktop } from './pasting'

test('a text that is on the clipboard by now stays there when the desktop lends its keyboard too late', async () => {
  const clipboard = new Map([['CLIPBOARD', 'copied before']])
  const put = (name: string, content: string) => void clipboard.set(name, content)
  const selections = {
    capture: async (name: string) => ({ content: clipboard.get(name) }),
    textContent: (text: string) => text,
    hold: put,
    replace: put,
  } as unknown as Selections
  const press = vi.fn()
  const keyboard = {
    async use(work: (press: () => void) => Promise<void>) {
      put('CLIPBOARD', 'Hello world')
      await work(press)
    },
  } as unknown as LentKeyboard
  await expect(pasteByDesktop(keyboard, selections, 'Hello world', Date.now() - 1)).rejects.toThrow()
  expect([clipboard.get('CLIPBOARD'), press.mock.calls]).toEqual(['Hello world', []])
})
