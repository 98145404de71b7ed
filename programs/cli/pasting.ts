import { setTimeout as sleep } from 'node:timers/promises'
import type { XServer } from '@platform/linux/x11-server'
import { type Keyboard, PLACE } from './keyboard'
import { answersPings, waitUntilRead } from './ping'
import type { Content, SelectionName, Selections } from './selections'
import { withFreeHands } from './typing'
import { activeWindow } from './windows'

/** Looks and not time, since a busy program or computer takes longer for everything. They last two seconds at least. */
const MOST_LOOKS = 200
/** Some programs read the text more than once, and use it only if nothing was copied meanwhile. */
const QUIET_MS = 300
/** A busy program takes longer for each step. */
const QUIET_STEPS = 4
const LONGEST_STEP_MS = 2000
const POLL_MS = 10
/** They paste the selected text, others the clipboard. Nothing selected in them could be typed over. */
const TERMINAL =
  /term|console|konsole|rxvt|kitty|alacritty|ghostty|tilix|tilda|guake|yakuake|ptyxis|\b(?:st|kgx|foot|hyper|warp|tabby)\b/i
/** All but lines and tabs: no text has them, and the escape character steers whoever shows it. */
const STEERING_CHARACTERS = /(?![\t\n\r])\p{Cc}/gu
const CONTROL_CHARACTERS = /\p{Cc}+/gu

/** An AI service may have written the text, and a terminal would run a line of it as a command. */
export const harmless = (text: string, isTerminal: boolean) =>
  isTerminal ? text.replace(CONTROL_CHARACTERS, ' ') : text.replace(STEERING_CHARACTERS, '')

/** Selected text is to be replaced, and programs drop their selection when it is taken from them. */
async function selectionsToTake(
  x: XServer,
  selections: Selections,
  window: number,
  isTerminal: boolean,
): Promise<SelectionName[]> {
  const hasSelectedText = x.isSameProgram(window, await selections.ownerOf('PRIMARY'))
  return hasSelectedText && !isTerminal ? ['CLIPBOARD'] : ['CLIPBOARD', 'PRIMARY']
}

/**
 * Pastes into the window that has the focus, and puts back what was there to be pasted before. Answers false, and takes
 * nothing away, when that cannot be saved, unless the text `mustBePasted`.
 */
export async function pasteText(
  x: XServer,
  keyboard: Keyboard,
  selections: Selections,
  text: string,
  deadline: number,
  mustBePasted: boolean,
): Promise<boolean> {
  const window = await activeWindow(x)
  const isTerminal = TERMINAL.test(String(await x.read(window, 'WM_CLASS')))
  const names = await selectionsToTake(x, selections, window, isTerminal)
  const before = new Map<SelectionName, Content | undefined>()
  for (const name of names) {
    const { content, isIncomplete } = await selections.capture(name)
    if (isIncomplete && !mustBePasted) return false
    before.set(name, content)
  }
  const hasPing = await answersPings(x, window)
  /** Chromium can overlook that its question was answered until anything else happens to it. */
  const wake = async () => {
    await sleep(POLL_MS)
    if (hasPing) await waitUntilRead(x, window)
  }
  let startedAt = 0
  let readAt = 0
  let quietMs = QUIET_MS
  try {
    selections.onRead = () => {
      if (readAt === 0) quietMs = Math.max(QUIET_MS, Math.min(Date.now() - startedAt, LONGEST_STEP_MS) * QUIET_STEPS)
      readAt = Date.now()
    }
    await withFreeHands(x, keyboard, window, deadline, () => {
      startedAt = Date.now()
      for (const name of names) selections.hold(name, selections.textContent(harmless(text, isTerminal)))
      // Terminals know no Ctrl+V, and other programs none under some layouts.
      keyboard.press(PLACE.shift, true)
      keyboard.press(PLACE.insert, true)
      keyboard.press(PLACE.insert, false)
      keyboard.press(PLACE.shift, false)
    })
    // It asks for the text only once it has read the keys.
    await waitUntilRead(x, window)
    for (let looks = 0; readAt === 0 && looks < MOST_LOOKS && Date.now() < deadline; looks++) await wake()
    if (readAt === 0) throw new Error('The program did not take the text')
    while (Date.now() - readAt < quietMs) await wake()
    return true
  } finally {
    selections.onRead = undefined
    for (const [name, content] of before) selections.replace(name, content)
  }
}
