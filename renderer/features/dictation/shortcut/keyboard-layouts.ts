/*
 * Describes the keys that the picture of the keyboard shows, and finds one of them by its name.
 * Rows written as strings of key codes are split at the spaces, and tables add label, width and
 * kind to each code. Both layouts are built once, when the module loads, and are shared by whoever
 * asks for them.
 */
import type { KeyboardPlatform } from './key-names'

export interface LayoutKey {
  /** The key's place, as keyboard events name it. */
  code: string
  label: string
  /** In rem; a usual key when absent. */
  width?: number
  isModifier: boolean
}

export type KeyboardLayout = LayoutKey[][]

const ROWS = [
  'Escape F1 F2 F3 F4 F5 F6 F7 F8 F9 F10 F11 F12',
  'Backquote Digit1 Digit2 Digit3 Digit4 Digit5 Digit6 Digit7 Digit8 Digit9 Digit0 Minus Equal Backspace',
  'Tab KeyQ KeyW KeyE KeyR KeyT KeyY KeyU KeyI KeyO KeyP BracketLeft BracketRight Backslash',
  'CapsLock KeyA KeyS KeyD KeyF KeyG KeyH KeyJ KeyK KeyL Semicolon Quote Enter',
  'ShiftLeft KeyZ KeyX KeyC KeyV KeyB KeyN KeyM Comma Period Slash ShiftRight',
]
const LAST_ROWS: Record<KeyboardPlatform, string> = {
  darwin: 'Fn ControlLeft AltLeft MetaLeft Space MetaRight AltRight ArrowLeft ArrowUp ArrowDown ArrowRight',
  win32: 'ControlLeft MetaLeft AltLeft Space AltRight MetaRight ContextMenu ControlRight',
}

const SIGNS: Record<string, string> = {
  Backquote: '`',
  Minus: '-',
  Equal: '=',
  BracketLeft: '[',
  BracketRight: ']',
  Backslash: '\\',
  Semicolon: ';',
  Quote: "'",
  Comma: ',',
  Period: '.',
  Slash: '/',
  Space: '',
}
const LABELS: Record<KeyboardPlatform, Record<string, string>> = {
  darwin: {
    Escape: 'esc',
    Backspace: '⌫',
    Tab: '⇥',
    CapsLock: '⇪',
    Enter: '↵',
    Shift: '⇧',
    Fn: 'fn',
    Control: '⌃',
    Alt: '⌥',
    Meta: '⌘',
    ArrowLeft: '←',
    ArrowUp: '↑',
    ArrowDown: '↓',
    ArrowRight: '→',
  },
  win32: { Escape: 'Esc', Backspace: '⌫', CapsLock: 'Caps', Control: 'Ctrl', Meta: '⊞', ContextMenu: '☰' },
}

/**
 * Goes by the full code and not by the shortened name, so that the two Shift keys can differ in
 * width.
 */
const WIDTHS: Record<string, number> = {
  Backspace: 4,
  Tab: 3,
  Backslash: 3,
  CapsLock: 4,
  Enter: 5,
  ShiftLeft: 5,
  ShiftRight: 6,
  Space: 10,
}

/**
 * These are beginnings of codes, so "Control" also covers "ControlRight"; Fn alone has to match to
 * the end.
 */
const MODIFIER = /^(?:Control|Shift|Alt|Meta|CapsLock|ContextMenu|Fn$)/

function createLayout(platform: KeyboardPlatform): KeyboardLayout {
  const labels = { ...SIGNS, ...LABELS[platform] }
  const toKey = (code: string): LayoutKey => {
    // "KeyQ" becomes "Q", "Digit7" becomes "7" and "ShiftLeft" becomes "Shift". The look-behind
    // keeps "BracketLeft" and "ArrowLeft" whole, since there the side tells different keys apart.
    const name = code.replace(/^(?:Key|Digit)|(?<=^(?:Control|Shift|Alt|Meta))(?:Left|Right)$/g, '')
    // The space bar's label is empty on purpose, and ?? keeps it, where || would print "Space".
    return { code, label: labels[name] ?? name, width: WIDTHS[code], isModifier: MODIFIER.test(code) }
  }
  return [...ROWS, LAST_ROWS[platform]].map((row) => row.split(' ').map(toKey))
}

const layouts: Record<KeyboardPlatform, KeyboardLayout> = {
  darwin: createLayout('darwin'),
  win32: createLayout('win32'),
}

export const getKeyboardLayout = (platform: KeyboardPlatform) => layouts[platform]

const PLACES: Record<string, string> = { option: 'Alt', cmd: 'Meta', command: 'Meta', win: 'Meta' }

/** The place of a key by its name: "WinRight", "Control" (the left one), "K", "-", " ". Undefined when it has none. */
export function findKeyCode(layout: KeyboardLayout, name: string): string | undefined {
  // "WinRight" gives "Win" and "Right", hence "MetaRight"; "Control" has no side and gives
  // "ControlLeft".
  const [, modifier, side = 'Left'] = /^(control|shift|alt|option|meta|win|cmd|command)(left|right)?$/i.exec(name) ?? []
  const code = modifier ? (PLACES[modifier.toLowerCase()] ?? modifier) + side : name === ' ' ? 'Space' : name
  // A name may be a code ("Escape") or a label ("K", "-"). Empty labels are left out, or an empty
  // name would find the space bar.
  return layout.flat().find((key) => key.code === code || (key.label !== '' && key.label === name))?.code
}
