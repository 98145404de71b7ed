import { setTimeout as sleep } from 'node:timers/promises'
import type { XServer } from '@platform/linux/x11-server'
import { FIRST_CODE, type Keyboard, LOCK, PLACE } from './keyboard'
import { answersPings, waitUntilRead } from './ping'
import type { SpareKeys, Stroke } from './spare-keys'
import { characterOf } from './symbols'
import { activeWindow } from './windows'

const MODIFIER_MS = 3000
const MODIFIER_POLL_MS = 10
/** After thousands of keys at once, GTK takes seconds to read them. */
const KEYS_AT_ONCE = 100
/** The server's map holds the symbols of two layouts where every program looks for them. */
const MAPPED_GROUPS = 2
const CONTROL_CHARACTER = /\p{Cc}/u

/** Whatever the user still holds would change each character. */
export async function waitForFreeModifiers(keyboard: Keyboard): Promise<void> {
  for (let waited = 0; (await keyboard.getState()).baseMods !== 0; waited += MODIFIER_POLL_MS) {
    if (waited >= MODIFIER_MS) throw new Error('A modifier key is still held')
    await sleep(MODIFIER_POLL_MS)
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
  isStopped: () => boolean,
): Promise<boolean> {
  // Enter could send a message, and Tab leave the field.
  if (CONTROL_CHARACTER.test(text)) return false
  await waitForFreeModifiers(keyboard)
  const { lockedMods, group } = await keyboard.getState()
  const isForeignGroup = group >= MAPPED_GROUPS
  const map = await keyboard.readMap()
  const strokes = readStrokes(map, isForeignGroup ? 0 : group)
  const characters = [...text]
  const missing = [...new Set(characters)].filter((character) => !strokes.has(character))
  const lent = missing.length > 0 ? spareKeys.lend(missing, map) : new Map<string, Stroke>()
  if (!lent) return false

  const window = await activeWindow(x)
  const isPaced = characters.length > KEYS_AT_ONCE && (await answersPings(x, window))
  const hasCapsLock = (lockedMods & LOCK.caps) !== 0
  try {
    if (hasCapsLock) keyboard.setLocks(LOCK.caps, 0)
    if (isForeignGroup) keyboard.setGroup(0)
    let isShifted = false
    const shift = (isDown: boolean) => {
      if (isDown !== isShifted) keyboard.press(PLACE.shift, isDown)
      isShifted = isDown
    }
    for (const [index, character] of characters.entries()) {
      if (isPaced && index > 0 && index % KEYS_AT_ONCE === 0) {
        shift(false)
        await waitUntilRead(x, window)
        if (isStopped() || (await activeWindow(x)) !== window) throw new Error('The text was interrupted')
      }
      const stroke = strokes.get(character) ?? lent.get(character)
      if (!stroke) continue
      shift(stroke.isShifted)
      keyboard.press(stroke.code, true)
      keyboard.press(stroke.code, false)
    }
    shift(false)
    // A key that changes too soon types its next character.
    if (lent.size > 0) await waitUntilRead(x, window)
  } finally {
    keyboard.releaseAll()
    spareKeys.giveBack()
    if (isForeignGroup) keyboard.setGroup(group)
    if (hasCapsLock) keyboard.setLocks(LOCK.caps, LOCK.caps)
  }
  return true
}
