import { FIRST_CODE } from './keyboard'
import { characterOf } from './symbols'

/** What has to be held. `mask` is its bit where combinations are grabbed. */
export interface Modifier {
  codes: number[]
  mask: number
}

export interface Chord {
  modifiers: Modifier[]
  /** Absent when the shortcut is modifiers alone. */
  code?: number
}

const SHIFT = { left: 50, right: 62, mask: 1 }
const CONTROL = { left: 37, right: 105, mask: 4 }
const ALT = { left: 64, right: 108, mask: 8 }
const SUPER = { left: 133, right: 134, mask: 64 }
const MODIFIERS: [RegExp, typeof SHIFT][] = [
  [/^shift(left|right)?$/, SHIFT],
  [/^(?:ctrl|control|cmd|command)(left|right)?$/, CONTROL],
  [/^(?:alt|option|opt)(left|right)?$/, ALT],
  [/^(?:win|windows|super|meta)(left|right)?$/, SUPER],
]

export const ESCAPE = 9
export const MODIFIER_CODES = MODIFIERS.flatMap(([, { left, right }]) => [left, right])

/** Keys by their place, as every usual keyboard has them. */
const KEYS: Record<string, number> = {
  escape: ESCAPE,
  esc: ESCAPE,
  backspace: 22,
  tab: 23,
  enter: 36,
  return: 36,
  ' ': 65,
  space: 65,
  capslock: 66,
  numlock: 77,
  scrolllock: 78,
  printscreen: 107,
  home: 110,
  arrowup: 111,
  up: 111,
  pageup: 112,
  arrowleft: 113,
  left: 113,
  arrowright: 114,
  right: 114,
  end: 115,
  arrowdown: 116,
  down: 116,
  pagedown: 117,
  insert: 118,
  delete: 119,
  pause: 127,
  contextmenu: 135,
}
const FUNCTION_KEYS = [67, 68, 69, 70, 71, 72, 73, 74, 75, 76, 95, 96, ...Array.from({ length: 12 }, (_, i) => 191 + i)]
/** For letters of another layout than the current one. */
const LETTER_ROWS: [first: number, letters: string][] = [
  [24, 'qwertyuiop'],
  [38, 'asdfghjkl'],
  [52, 'zxcvbnm'],
]

function findModifier(name: string): Modifier | undefined {
  for (const [pattern, { left, right, mask }] of MODIFIERS) {
    const match = pattern.exec(name)
    if (match) return { codes: match[1] ? [match[1] === 'left' ? left : right] : [left, right], mask }
  }
  return undefined
}

function findKey(name: string, map: readonly number[][]): number | undefined {
  const known = KEYS[name] ?? FUNCTION_KEYS[Number(/^f(\d+)$/.exec(name)?.[1]) - 1]
  if (known) return known
  const types = (symbol: number) => characterOf(symbol)?.toLowerCase() === name
  const index = map.findIndex((symbols) => symbols.some(types))
  if (index >= 0) return FIRST_CODE + index
  const row = LETTER_ROWS.find(([, letters]) => name.length === 1 && letters.includes(name))
  return row && row[0] + row[1].indexOf(name)
}

/** Reads "Ctrl+Shift+K", "ControlRight", "alt+ " or "Ctrl++". Undefined when the keyboard has no such key. */
export function readChord(text: string, map: readonly number[][]): Chord | undefined {
  const names = (text.match(/[^+]+|\+$/g) ?? []).map((name) => name.toLowerCase())
  const chord: Chord = { modifiers: [] }
  for (const name of names) {
    const modifier = findModifier(name)
    if (modifier) {
      chord.modifiers.push(modifier)
      continue
    }
    const code = findKey(name, map)
    // Two keys at once would be a third thing.
    if (!code || chord.code) return undefined
    chord.code = code
  }
  return names.length > 0 ? chord : undefined
}
