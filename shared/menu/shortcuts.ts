/*
 * Keeps the default keys of the menu commands as data and turns them into accelerator strings. The
 * table is keyed by command id and its rows are mostly built by two small helpers; getAccelerator
 * joins a row's modifiers and key with plus signs.
 */
import { MenuActionId } from './menu-action'

export interface MenuShortcut {
  key: string
  modifiers: ('CommandOrControl' | 'Shift' | 'Control' | 'Command')[]
  platform?: 'darwin'
}

/**
 * CommandOrControl stands for Command on macOS and Control elsewhere, so one row serves each
 * platform.
 */
const primary = (key: string): MenuShortcut => ({ key, modifiers: ['CommandOrControl'] })
const shifted = (key: string): MenuShortcut => ({ key, modifiers: ['CommandOrControl', 'Shift'] })

export const DEFAULT_MENU_SHORTCUTS: Partial<Record<MenuActionId, MenuShortcut>> = {
  [MenuActionId.FILE_OPEN]: primary('O'),
  [MenuActionId.FILE_IMPORT_MEDIA]: primary('I'),
  [MenuActionId.FILE_EXIT]: primary('Q'),
  [MenuActionId.EDIT_UNDO]: primary('Z'),
  [MenuActionId.EDIT_REDO]: primary('Y'),
  [MenuActionId.EDIT_CUT]: primary('X'),
  [MenuActionId.EDIT_COPY]: primary('C'),
  [MenuActionId.EDIT_PASTE]: primary('V'),
  [MenuActionId.EDIT_SELECT_ALL]: primary('A'),
  [MenuActionId.VIEW_TOGGLE_THEME]: shifted('T'),
  [MenuActionId.TRANSCRIPTION_RECORD_AUDIO]: primary('R'),
  [MenuActionId.TRANSCRIPTION_RECORD_APP]: shifted('R'),
  [MenuActionId.TRANSCRIPTION_REALTIME]: primary('T'),
  [MenuActionId.TRANSCRIPTION_VOICE_DICTATION]: primary('D'),
  [MenuActionId.AI_NEW_CHAT]: primary('N'),
  [MenuActionId.WINDOW_MINIMIZE]: primary('M'),
  [MenuActionId.WINDOW_FULL_SCREEN]: { key: 'F', modifiers: ['Control', 'Command'], platform: 'darwin' },
}

/**
 * VIEW_TOGGLE_THEME gives "CommandOrControl+Shift+T". A command without a row gives undefined, and
 * its entry then has no accelerator.
 */
export function getAccelerator(actionId: MenuActionId): string | undefined {
  const shortcut = DEFAULT_MENU_SHORTCUTS[actionId]
  return shortcut && [...shortcut.modifiers, shortcut.key.toUpperCase()].join('+')
}
