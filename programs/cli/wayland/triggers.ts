import type { ShortcutFileEntry } from '@shared/dictation/helper-protocol'
import { ShortcutActionId } from '@shared/dictation/keys'

/** A lone modifier can't be had, and a lone key is for typing. Ctrl+Alt+D hides all windows on Ubuntu. */
const USUAL = ['CTRL', 'ALT', 'v']
const MODIFIERS: Record<string, string> = {
  ctrl: 'CTRL',
  control: 'CTRL',
  alt: 'ALT',
  shift: 'SHIFT',
  cmd: 'CTRL',
  win: 'LOGO',
  meta: 'LOGO',
  super: 'LOGO',
}
/** As the user reads them, by the names of the desktop's own settings. */
const NAMES: Record<string, string> = { Control: 'Ctrl', Primary: 'Ctrl' }

/** What the desktop proposes to its user, in the words of its portal: the keys that were chosen here, where they will do. */
export function wishFor({ id, key }: Pick<ShortcutFileEntry, 'id' | 'key'>): string {
  // Esc would be taken from every other program.
  if (id === ShortcutActionId.DICTATION_CANCEL) return ['SHIFT', ...USUAL].join('+')
  const words = key.split('+').map((word) => MODIFIERS[word.toLowerCase()] ?? word)
  const own = words.filter((word) => !Object.values(MODIFIERS).includes(word))
  const isCombination = own.length === 1 && words.length > 1 && /^(?:[a-z\d]|F\d+)$/i.test(own[0] ?? '')
  if (!isCombination) return USUAL.join('+')
  const letter = own[0]?.length === 1 ? own[0].toLowerCase() : own[0]
  return [...words.filter((word) => word !== own[0]), letter].join('+')
}

/** The same in the words of GNOME's settings: "<Control><Alt>v". */
export function toAccelerator(wish: string): string {
  const modifiers: Record<string, string> = { CTRL: 'Control', ALT: 'Alt', SHIFT: 'Shift', LOGO: 'Super' }
  return wish
    .split('+')
    .map((word) => (modifiers[word] ? `<${modifiers[word]}>` : word))
    .join('')
}

/** "Press <Control><Alt>d" becomes "Ctrl+Alt+D". Other desktops write it as people do. */
export function readTrigger(description: string): string {
  const match = /((?:<\w+>)+)(\S+)/.exec(description)
  if (!match) return description
  const modifiers = [...(match[1] ?? '').matchAll(/<(\w+)>/g)].map(([, name = '']) => NAMES[name] ?? name)
  const key = match[2] ?? ''
  return [...modifiers, key.length === 1 ? key.toUpperCase() : key].join('+')
}
