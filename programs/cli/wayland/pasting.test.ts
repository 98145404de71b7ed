/*
 * Checks two ways in which pasteByDesktop gives up without pressing a key, and what the clipboard
 * holds afterwards. A Map plays the clipboard, and the fake keyboard runs the work at once with a
 * press that only records its calls.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import type { Selections } from '../selections'
import type { LentKeyboard } from './lent-keyboard'
import { pasteByDesktop } from './pasting'

test.each(['keyboard', 'old content'])(
  'a text that is on the clipboard by now stays there when the %s comes too late',
  async (late) => {
    const clipboard = new Map([['CLIPBOARD', 'copied before']])
    const put = (name: string, content: string) => void clipboard.set(name, content)
    const clock = vi.spyOn(Date, 'now').mockReturnValue(0)
    onTestFinished(() => clock.mockRestore())
    const pass = (step: string) => {
      if (step !== late) return
      clock.mockReturnValue(2)
      put('CLIPBOARD', 'Hello world')
    }
    const selections = {
      async capture(name: string) {
        // Read before the clock moves on, so this is the old text. Were it put back after the
        // deadline, it would replace the one that somebody may be about to paste by hand.
        const content = clipboard.get(name)
        pass('old content')
        return { content }
      },
      textContent: (text: string) => text,
      hold: put,
      replace: put,
    } as unknown as Selections
    const press = vi.fn()
    const keyboard = {
      async use(_isHeld: unknown, work: (press: () => void) => Promise<void>) {
        pass('keyboard')
        await work(press)
      },
    } as unknown as LentKeyboard
    // The deadline is 1: the clock stands at 0 until the late step sets it to 2. That is noticed
    // before the try block, so nothing is put back.
    await expect(pasteByDesktop(keyboard, selections, 'Hello world', 1, { isHeld: () => false })).rejects.toThrow()
    expect([clipboard.get('CLIPBOARD'), press.mock.calls]).toEqual(['Hello world', []])
  },
)

test('no key is pressed while those of the next dictation are held', async () => {
  const clipboard = new Map([['CLIPBOARD', 'copied before']])
  const selections = {
    onRead: undefined as (() => void) | undefined,
    capture: async (name: string) => ({ content: clipboard.get(name) }),
    textContent: (text: string) => text,
    hold(name: string, content: string) {
      clipboard.set(name, content)
      // The text counts as taken as soon as it is offered, so waitForRead() returns at once and
      // the check for held keys is reached.
      selections.onRead?.()
    },
    replace: (name: string, content: string) => void clipboard.set(name, content),
  }
  const press = vi.fn()
  const keyboard = {
    use: (_isHeld: unknown, work: (press: () => void) => Promise<void>) => work(press),
  } as unknown as LentKeyboard
  const keys = { isHeld: () => true }
  const pasting = pasteByDesktop(keyboard, selections as unknown as Selections, 'Hello world', Date.now() + 1000, keys)
  await expect(pasting).rejects.toThrow('held')
  expect([clipboard.get('CLIPBOARD'), press.mock.calls]).toEqual(['copied before', []])
})
