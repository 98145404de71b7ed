import { CONFIG } from '@renderer/config/config'
import type { TriggerType } from '@shared/dictation/keys'
import { I18nKey } from '@shared/i18n/keys'

/** The screens know two kinds of keyboard, and Linux has that of Windows. */
export const getCurrentPlatform = () => (CONFIG.isMac ? 'darwin' : 'win32')

export type KeyboardPlatform = ReturnType<typeof getCurrentPlatform>

const { triggerTypes } = I18nKey.dictation.keyboardShortcut

/** What each kind of shortcut is called. */
export const KEY_TEXTS: Record<KeyboardPlatform, Record<`${TriggerType}`, string>> = {
  darwin: {
    fn: triggerTypes.fnKey,
    rightCmd: triggerTypes.rightCommand,
    rightOption: triggerTypes.rightOption,
    esc: triggerTypes.esc,
    custom: triggerTypes.custom,
  },
  win32: {
    fn: triggerTypes.fnKeyWindows,
    rightCmd: triggerTypes.rightCommandWindows,
    rightOption: triggerTypes.rightOptionWindows,
    esc: triggerTypes.esc,
    custom: triggerTypes.custom,
  },
}

const MODIFIER_CODE = /^(Control|Shift|Alt|Meta)(Left|Right)?$/
const MODIFIER_NAMES: Record<KeyboardPlatform, Record<string, string>> = {
  darwin: { Alt: 'Option', Meta: 'Cmd' },
  win32: { Meta: 'Win' },
}

/**
 * Names a pressed key, and which of a pair it is: "ControlLeft", "K", "7", "F5", " ". Letters and signs go by what the
 * keyboard's layout types.
 */
export function convertBrowserCodeToStandard(
  { code, key }: Pick<KeyboardEvent, 'code' | 'key'>,
  platform: KeyboardPlatform,
): string {
  const [, modifier, side = ''] = MODIFIER_CODE.exec(code) ?? []
  if (modifier) return (MODIFIER_NAMES[platform][modifier] ?? modifier) + side
  if (/^Digit\d$/.test(code)) return code.slice(-1)
  if (/^(?:F\d+|Arrow\w+)$/.test(code)) return code
  return /^Key.$/.test(code) ? key.toUpperCase() : key
}

/** A stored shortcut means either key of a pair. */
export const convertToCustomCode = (name: string): string =>
  name.replace(/^(Control|Shift|Alt|Option|Win|Cmd)(?:Left|Right)$/, '$1')
