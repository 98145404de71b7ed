/*
 * Checks when `WaylandCommands` repeats a paste that failed. Pasting and selections are mocked, so
 * only the retry loop and its wait for free hands really run. A plain object stands for the
 * dictation key, and its release time decides between another try and an error.
 */
import type { Bus } from '@platform/linux/bus'
import type { XServer } from '@platform/linux/x11-server'
import { CliCommand, KeyboardMode } from '@shared/dictation/helper-protocol'
import { expect, test, vi } from 'vitest'
import { WaylandCommands } from './commands'
import type { KeyLender } from './key-lender'
import type { LentKeyboard } from './lent-keyboard'
import { pasteByDesktop } from './pasting'

vi.mock('./pasting')
vi.mock('../selections')

test.each([
  ['is pasted again each time that the dictation key was pressed in that moment', true, ''],
  ['is reported when nobody pressed a key', false, 'not taken'],
])('a text that no program has taken %s', async (_case, isPressed, answer) => {
  const keys = { isHeld: () => false, releasedAt: 0 }
  // Without an owner the screen counts as unlocked, so `call` is not needed.
  const bus = { ownerOf: async () => undefined } as unknown as Bus
  const commands = new WaylandCommands({} as XServer, bus, keys as unknown as KeyLender, {} as LentKeyboard)
  const fail = async () => {
    if (isPressed) keys.releasedAt = Date.now()
    throw new Error('not taken')
  }
  // After two failures the mock returns undefined, which counts as pasted: the third try succeeds.
  vi.mocked(pasteByDesktop).mockImplementationOnce(fail).mockImplementationOnce(fail)
  const typing = commands.run(CliCommand.Keyboard, KeyboardMode.InputText, { 'type-text': 'Hello.' })
  expect(await typing.catch((error) => error.message)).toBe(answer)
})
