import type { MenuActionId } from './menu-action'

export type EditRole = 'undo' | 'redo' | 'cut' | 'copy' | 'paste' | 'selectAll'
/** Entries whose behaviour, and whose label when none is given, come from the desktop. */
export type MenuRole =
  | EditRole
  | 'about'
  | 'services'
  | 'hide'
  | 'hideOthers'
  | 'unhide'
  | 'quit'
  | 'windowMenu'
  | 'minimize'
  | 'zoom'
  | 'togglefullscreen'
  | 'front'

export interface MenuCommand {
  actionId: MenuActionId
  payload?: unknown
}

/** Plain data, so that the same template serves a native menu and the one that our title bar draws. */
export interface MenuEntry {
  type?: 'separator'
  label?: string
  sublabel?: string
  toolTip?: string
  accelerator?: string
  /** True when left out. */
  enabled?: boolean
  role?: MenuRole
  command?: MenuCommand
  submenu?: MenuEntry[]
}

export const SEPARATOR: MenuEntry = { type: 'separator' }

export function commandEntry(label: string, actionId: MenuActionId, accelerator?: string): MenuEntry {
  return { label, accelerator, command: { actionId } }
}
