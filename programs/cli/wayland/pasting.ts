import { setTimeout as sleep } from 'node:timers/promises'
import { NO_TIME_TO_PASTE } from '@shared/dictation/helper-protocol'
import { harmless } from '../pasting'
import type { Content, SelectionName, Selections } from '../selections'
import type { KeyLender } from './key-lender'
import { CODE, type LentKeyboard } from './lent-keyboard'

const POLL_MS = 10
/** For the desktop to take over what an X program has copied, and for the program in front to ask for it. */
const PATIENCE_MS = 2000
/** Some programs read the text more than once, and use it only if nothing was copied meanwhile. */
const QUIET_MS = 300
/** A busy program takes longer for each step. */
const QUIET_STEPS = 4
const NAMES: SelectionName[] = ['CLIPBOARD', 'PRIMARY']

/**
 * Pastes into whatever has the focus, and puts back what was there to be pasted before. The desktop hands what X programs
 * copy to all others, and keeps a copy for itself: that is the first to be read, and the program in front comes second.
 */
export async function pasteByDesktop(
  keyboard: LentKeyboard,
  selections: Selections,
  text: string,
  deadline: number,
  keys: Pick<KeyLender, 'isHeld'>,
): Promise<void> {
  let reads = 0
  let readAt = 0
  const waitForRead = async (count: number, reason: string) => {
    const end = Math.min(deadline, Date.now() + PATIENCE_MS)
    while (reads < count) {
      if (Date.now() > end) throw new Error(reason)
      await sleep(POLL_MS)
    }
  }
  const isHeld = () => keys.isHeld()
  await keyboard.use(isHeld, async (press) => {
    const before = new Map<SelectionName, Content | undefined>()
    for (const name of NAMES) before.set(name, (await selections.capture(name)).content)
    // The desktop may have asked its user first, and a busy program is slow to hand over what was copied from it. By now,
    // somebody may have been told to paste the text from the clipboard.
    if (Date.now() > deadline) throw new Error(NO_TIME_TO_PASTE)
    try {
      selections.onRead = () => {
        reads += 1
        readAt = Date.now()
      }
      for (const name of NAMES) selections.hold(name, selections.textContent(harmless(text, true)))
      await waitForRead(1, 'The desktop did not take the text')
      const taken = reads
      const startedAt = Date.now()
      // Any other key ends the repetitions that tell how long they are held.
      if (isHeld()) throw new Error('The dictation key is held')
      // Terminals know no Ctrl+V.
      await press(CODE.shift, true)
      await press(CODE.insert, true)
      await press(CODE.insert, false)
      await press(CODE.shift, false)
      await waitForRead(taken + 1, 'The program did not take the text')
      const quietMs = Math.max(QUIET_MS, (readAt - startedAt) * QUIET_STEPS)
      // Some desktops have a program that looks at the clipboard again and again.
      const end = Date.now() + PATIENCE_MS
      while (Date.now() - readAt < quietMs && Date.now() < end) await sleep(POLL_MS)
    } finally {
      selections.onRead = undefined
      for (const [name, content] of before) selections.replace(name, content)
    }
  })
}
