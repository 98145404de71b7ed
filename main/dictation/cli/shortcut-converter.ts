/*
 * Translates a StandardShortcut into the key text and options that the helper's commands take, and
 * into text for display. Preset triggers are looked up by trigger type; custom ones are converted
 * key by key, through tables for macOS or for the other platforms. At import, readContract() reads
 * from CLI_COMMANDS which options the shortcut command knows, and toCLIArgs() and
 * toConflictCheckArgs() check against that before they build options. fromFrontend() is a separate
 * path that just normalizes the key names.
 */
import { CLI_COMMANDS, CliCommand, type CliOptions, ShortcutMode } from '@shared/dictation/helper-protocol'
import { PRESET_SHORTCUTS_DISPLAY, type StandardShortcut, TriggerType } from '@shared/dictation/keys'
import type { Platform } from '@shared/types/config'

type Names = Record<string, string>

/**
 * Looked up by lower-cased name. A left or unsided modifier gives the plain name, while a right
 * one keeps its side.
 */
const MAC_MODIFIERS: Names = {
  cmd: 'Command',
  command: 'Command',
  commandleft: 'Command',
  commandright: 'CommandRight',
  ctrl: 'Control',
  control: 'Control',
  ctrlleft: 'Control',
  ctrlright: 'ControlRight',
  alt: 'Option',
  altleft: 'Option',
  option: 'Option',
  optionleft: 'Option',
  altright: 'OptionRight',
  optionright: 'OptionRight',
  opt: 'Option',
  shift: 'Shift',
  shiftleft: 'Shift',
  shiftright: 'ShiftRight',
}

/**
 * Command becomes Ctrl here, so ['cmd', 'c'] gives 'Ctrl+C' where macOS gives 'Command+C'.
 */
const PC_MODIFIERS: Names = {
  cmd: 'Ctrl',
  command: 'Ctrl',
  commandleft: 'Ctrl',
  commandright: 'CtrlRight',
  ctrl: 'Ctrl',
  control: 'Ctrl',
  ctrlleft: 'Ctrl',
  ctrlright: 'CtrlRight',
  alt: 'Alt',
  altleft: 'Alt',
  option: 'Alt',
  optionleft: 'Alt',
  altright: 'AltRight',
  optionright: 'AltRight',
  shift: 'Shift',
  shiftleft: 'Shift',
  shiftright: 'ShiftRight',
  win: 'Win',
  windows: 'Win',
  winleft: 'Win',
  winright: 'WinRight',
}

const SPECIAL_KEYS: Names = {
  ' ': 'Space',
  space: 'Space',
  enter: 'Return',
  return: 'Return',
  tab: 'Tab',
  escape: 'Escape',
  esc: 'Escape',
  backspace: 'Backspace',
  delete: 'Delete',
  up: 'ArrowUp',
  down: 'ArrowDown',
  left: 'ArrowLeft',
  right: 'ArrowRight',
}

const ALIASES: Names = { command: 'cmd', option: 'alt', control: 'ctrl' }

const MAC_PRESETS: Names = { fn: 'Fn', rightCmd: 'CommandRight', rightOption: 'OptionRight', esc: 'Escape' }
const PC_PRESETS: Names = { fn: 'CtrlRight', rightCmd: 'WinRight', rightOption: 'AltRight', esc: 'Escape' }

const MAC_SIGNS: Names = { cmd: '⌘', command: '⌘', alt: '⌥', option: '⌥', ctrl: '⌃', control: '⌃', shift: '⇧' }
const PC_TEXTS: Names = {
  cmd: 'Ctrl',
  command: 'Ctrl',
  ctrl: 'Ctrl',
  control: 'Ctrl',
  alt: 'Alt',
  option: 'Alt',
  shift: 'Shift',
  win: 'Win',
}

function readContract() {
  const { options } = CLI_COMMANDS[CliCommand.Shortcut] ?? {}
  if (!options) throw new Error('[ShortcutConverter] Missing shortcut command in CLI contract.')
  const find = (name: string) => options.find((option) => option.name === name)
  const key = find('key')
  if (!key) throw new Error('[ShortcutConverter] Missing --key option in CLI contract.')
  // The key is either required outright, which covers every mode, or required for the modes that
  // its conditions on 'mode' list.
  const conditions = (key.requiredWhen ?? []).filter(({ option }) => option === 'mode')
  return {
    modesWithKey: new Set(key.required ? Object.values(ShortcutMode) : conditions.flatMap(({ values }) => values)),
    hasLongPress: Boolean(find('longPress')),
    hasMonitor: Boolean(find('monitor')),
  }
}

/**
 * Read once at import, so a contract without the shortcut command or its key option stops this
 * module from loading.
 */
const CONTRACT = readContract()

/**
 * Catches a contract that no longer matches this code: a mode for which --key isn't required
 * throws before options are built.
 */
function requireKeyFor(mode: ShortcutMode): void {
  if (CONTRACT.modesWithKey.has(mode)) return
  throw new Error(`[ShortcutConverter] CLI contract mismatch: --key should be required for ${mode} mode.`)
}

function convertSingleKeyToCli(key: string, platform: Platform): string {
  const name = key.toLowerCase()
  // Modifiers come first, then function keys, letters and digits in upper case ('f12' gives
  // 'F12'), then the named keys. An unknown key passes through with its own case.
  const modifier = (platform === 'darwin' ? MAC_MODIFIERS : PC_MODIFIERS)[name]
  if (modifier) return modifier
  if (/^(?:f\d+|[a-z0-9])$/.test(name)) return name.toUpperCase()
  return SPECIAL_KEYS[name] ?? key
}

/** The helper reads two vocabularies: this one in its commands, and that of `fromFrontend` in "shortcut.json". */
export const ShortcutConverter = {
  fromFrontend(shortcut: StandardShortcut): StandardShortcut {
    const { triggerType, longPress, doubleClick, interception } = shortcut
    const keys = shortcut.keys.map(ShortcutConverter.normalizeFrontendKey)
    return { keys, triggerType, longPress, doubleClick, interception }
  },

  normalizeFrontendKey(key: string): string {
    // Removes the modifier signs that a key may carry, so '⌘Command' gives 'cmd'. Names without an
    // alias keep their case.
    const name = key.replace(/[⌘⌥⌃⇧]/g, '')
    return ALIASES[name.toLowerCase()] ?? name
  },

  convertSingleKeyToCli,

  convertCustomKeysToCliFormat(keys: readonly string[], platform: Platform): string {
    return keys.map((key) => convertSingleKeyToCli(key, platform)).join('+')
  },

  convertToCliKey({ triggerType, keys }: StandardShortcut, platform: Platform): string {
    if (triggerType === TriggerType.CUSTOM) return ShortcutConverter.convertCustomKeysToCliFormat(keys, platform)
    const key = (platform === 'darwin' ? MAC_PRESETS : PC_PRESETS)[triggerType]
    // A trigger type without a preset throws, rather than sending the helper a command without a
    // key.
    if (!key) throw new Error(`Unsupported trigger type: ${triggerType}`)
    return key
  },

  toConflictCheckArgs(shortcut: StandardShortcut, platform: Platform): CliOptions {
    requireKeyFor(ShortcutMode.CheckConflict)
    return { key: ShortcutConverter.convertToCliKey(shortcut, platform) }
  },

  toCLIArgs(shortcut: StandardShortcut, platform: Platform): CliOptions {
    requireKeyFor(ShortcutMode.BindKey)
    // A longPress of 0 is left out like a missing one, and then needs no support in the contract.
    const { longPress = 0 } = shortcut
    if (longPress > 0 && !CONTRACT.hasLongPress) {
      throw new Error('[ShortcutConverter] CLI contract mismatch: longPress option not defined.')
    }
    return {
      key: ShortcutConverter.convertToCliKey(shortcut, platform),
      ...(longPress > 0 && { longPress }),
      ...(CONTRACT.hasMonitor && { monitor: true }),
    }
  },

  getDisplayText({ triggerType, keys }: StandardShortcut, platform: Platform): string {
    if (triggerType === TriggerType.CUSTOM) return ShortcutConverter.formatCustomKeysForDisplay(keys, platform)
    return PRESET_SHORTCUTS_DISPLAY[platform][triggerType] ?? 'Unknown'
  },

  formatCustomKeysForDisplay(keys: readonly string[], platform: Platform): string {
    const texts = platform === 'darwin' ? MAC_SIGNS : PC_TEXTS
    // A key without an entry is shown in upper case: ['cmd', 'a'] is '⌘ + A' on macOS and 'Ctrl +
    // A' elsewhere.
    return keys.map((key) => texts[key.toLowerCase()] ?? key.toUpperCase()).join(' + ')
  },
}
