import { setTimeout as sleep } from 'node:timers/promises'
import type { XServer } from '@platform/linux/x11-server'
import { FIRST_CODE, type Keyboard, LOCK, PLACE } from './keyboard'
import { answersPings, waitUntilRead } from './ping'
import type { SpareKeys, Stroke } from './spare-keys'
import { characterOf } from './symbols'
import { activeWindow } from './windows'

const MODIFIER_POLL_MS = 10
/** After thousands of keys at once, GTK takes seconds to read them. */
const KEYS_AT_ONCE = 100
/** The server's map holds the symbols of two layouts where every program looks for them. */
const MAPPED_GROUPS = 2
const CONTROL_CHARACTER = /\p{Cc}/u

type KeyboardState = Awaited<ReturnType<Keyboard['getState']>>

const isInUse = async (keyboard: Keyboard, { baseMods }: KeyboardState) => baseMods !== 0 || (await keyboard.isTaken())

async function waitForFreeHands(keyboard: Keyboard, deadline: number): Promise<void> {
  while (await isInUse(keyboard, await keyboard.getState())) {
    if (Date.now() >= deadline) throw new Error('The keyboard is still in use')
    await sleep(MODIFIER_POLL_MS)
  }
}

/**
 * Whatever modifier the user holds would make commands of the keys that `press` sends at once, and a locked screen or an
 * open menu would get them. Refuses a window that the user has chosen meanwhile. `deadline` is when nobody waits for the text any more.
 */
export async function withFreeHands(
  x: XServer,
  keyboard: Keyboard,
  window: number,
  deadline: number,
  press: (state: KeyboardState) => void,
): Promise<void> {
  for (;;) {
    await waitForFreeHands(keyboard, deadline)
    // From this look at the keys to the last key sent, the server serves nobody else.
    x.client.GrabServer()
    try {
      const state = await keyboard.getState()
      if (await isInUse(keyboard, state)) continue
      if ((await activeWindow(x)) !== window) throw new Error('The text was interrupted')
      return press(state)
    } finally {
      x.client.UngrabServer()
    }
  }
}

/** How this layout types each of its characters. */
function readStrokes(map: readonly number[][], group: number): Map<string, Stroke> {
  const strokes = new Map<string, Stroke>()
  for (const isShifted of [true, false]) {
    for (const [index, symbols] of map.entries()) {
      const character = characterOf(symbols[group * 2 + Number(isShifted)] ?? 0)
      if (character) strokes.set(character, { code: FIRST_CODE + index, isShifted })
    }
  }
  return strokes
}

/** Types into the window that has the focus. Answers false, and types nothing, when the text has to be pasted. */
export async function typeText(
  x: XServer,
  keyboard: Keyboard,
  spareKeys: SpareKeys,
  text: string,
  deadline: number,
  isStopped: () => boolean,
): Promise<boolean> {
  // Enter could send a message, and Tab leave the field.
  if (CONTROL_CHARACTER.test(text)) return false
  const window = await activeWindow(x)
  await waitForFreeHands(keyboard, deadline)
  const { group: chosen } = await keyboard.getState()
  const group = chosen >= MAPPED_GROUPS ? 0 : chosen
  const map = await keyboard.readMap()
  const strokes = readStrokes(map, group)
  const characters = [...text]
  const missing = [...new Set(characters)].filter((character) => !strokes.has(character))
  const lent = missing.length > 0 ? spareKeys.lend(missing, map) : new Map<string, Stroke>()
  if (!lent) return false

  const isPaced = characters.length > KEYS_AT_ONCE && (await answersPings(x, window))
  try {
    let isShifted = false
    const shift = (isDown: boolean) => {
      if (isDown !== isShifted) keyboard.press(PLACE.shift, isDown)
      isShifted = isDown
    }
    for (let from = 0; from < characters.length; from += KEYS_AT_ONCE) {
      if (isPaced && from > 0) await waitUntilRead(x, window)
      if (isStopped()) throw new Error('The program has ended')
      await withFreeHands(x, keyboard, window, deadline, (state) => {
        // The user may change both while a long text is typed.
        const hasCapsLock = (state.lockedMods & LOCK.caps) !== 0
        if (hasCapsLock) keyboard.setLocks(LOCK.caps, 0)
        if (state.group !== group) keyboard.setGroup(group)
        for (const character of characters.slice(from, from + KEYS_AT_ONCE)) {
          const stroke = strokes.get(character) ?? lent.get(character)
          if (!stroke) continue
          shift(stroke.isShifted)
          keyboard.press(stroke.code, true)
          keyboard.press(stroke.code, false)
        }
        shift(false)
        if (state.group !== group) keyboard.setGroup(state.group)
        if (hasCapsLock) keyboard.setLocks(LOCK.caps, LOCK.caps)
      })
    }
    // A key that changes too soon types its next character.
    if (lent.size > 0) await waitUntilRead(x, window)
  } finally {
    keyboard.releaseAll()
    spareKeys.giveBack()
  }
  return true
}
