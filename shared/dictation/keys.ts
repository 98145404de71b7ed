import type { Platform } from '@shared/types/config'

export enum TriggerType {
  FN_KEY = 'fn',
  RIGHT_CMD = 'rightCmd',
  RIGHT_OPTION = 'rightOption',
  ESC = 'esc',
  CUSTOM = 'custom',
}

/** Those that people choose from. */
export const SELECTABLE_TRIGGER_TYPES = [
  TriggerType.FN_KEY,
  TriggerType.RIGHT_CMD,
  TriggerType.RIGHT_OPTION,
  TriggerType.CUSTOM,
] as const

export enum ShortcutActionId {
  DICTATION_TOGGLE = 'dictation.toggle',
  DICTATION_CANCEL = 'dictation.cancel',
}

export enum ShortcutCategory {
  DICTATION = 'dictation',
}

export enum ShortcutStatus {
  UNREGISTERED = 'unregistered',
  REGISTERED = 'registered',
  FAILED = 'failed',
  CONFLICT = 'conflict',
}

export interface StandardShortcut {
  triggerType: TriggerType
  /** Those of a custom shortcut; the other kinds have none. */
  keys: string[]
  /** Milliseconds, 0 or absent when unused. */
  longPress?: number
  doubleClick?: number
  /** Absent means true. */
  interception?: boolean
}

/** One binding as the pages keep and send it. */
export interface ShortcutConfig extends StandardShortcut {
  id: ShortcutActionId
  name: string
  description: string
  enabled: boolean
  category: ShortcutCategory
  priority: number
}

type KeyTable = Record<TriggerType, string>

const PC_KEYS: KeyTable = {
  fn: 'ControlRight',
  rightCmd: 'WinRight',
  rightOption: 'AltRight',
  esc: 'Escape',
  custom: '',
}

/** Linux has the keyboards of Windows, and the screens name their keys. */
export const PRESET_SHORTCUTS: Record<Platform, KeyTable> = {
  darwin: { fn: 'Fn', rightCmd: 'CommandRight', rightOption: 'OptionRight', esc: 'Escape', custom: '' },
  win32: PC_KEYS,
  linux: PC_KEYS,
}

const PC_TEXTS: KeyTable = {
  fn: 'Ctrl (Right)',
  rightCmd: 'Win (Right)',
  rightOption: 'Alt (Right)',
  esc: 'Esc',
  custom: '⌨',
}

export const PRESET_SHORTCUTS_DISPLAY: Record<Platform, KeyTable> = {
  darwin: { fn: 'Fn', rightCmd: '⌘ (Right)', rightOption: '⌥ (Right)', esc: '⎋', custom: '⌨' },
  win32: PC_TEXTS,
  linux: PC_TEXTS,
}

const PRESETS_WITH_KEYS: TriggerType[] = [TriggerType.FN_KEY, TriggerType.RIGHT_CMD, TriggerType.RIGHT_OPTION]

export function getPresetKeys(type: TriggerType, platform: Platform): string[] {
  return PRESETS_WITH_KEYS.includes(type) ? [PRESET_SHORTCUTS[platform][type]] : []
}

type KeyTexts = Record<string, string>

const KEY_TEXTS: KeyTexts = { ' ': 'Space', ArrowLeft: '←', ArrowUp: '↑', ArrowRight: '→', ArrowDown: '↓' }
const MAC_TEXTS: KeyTexts = { ...KEY_TEXTS, Control: '⌃', Option: '⌥', Cmd: '⌘', Shift: '⇧' }
const PC_KEY_TEXTS: KeyTexts = { ...KEY_TEXTS, Control: 'Ctrl' }

/** The keys of a custom shortcut as the screens name them: "Ctrl + Shift + K". Empty for no keys. */
export function getCustomShortcutDisplay(keys: readonly string[], platform: Platform): string {
  const texts = platform === 'darwin' ? MAC_TEXTS : PC_KEY_TEXTS
  return keys.map((key) => texts[key] ?? (key.length === 1 ? key.toUpperCase() : key)).join(' + ')
}
