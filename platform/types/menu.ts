import type { DrawnMenuItem } from '@shared/types/drawn-menu'
import type { EventSource } from './events'
import type { DesktopWindow } from './window'

export type EditRole = 'undo' | 'redo' | 'cut' | 'copy' | 'paste' | 'selectAll'
export type WindowRole = 'minimize' | 'zoom' | 'togglefullscreen' | 'front' | 'hide' | 'quit'
/** These mean something in a native macOS menu only; a drawn menu leaves such entries out, unless they hold others. */
export type NativeRole = 'about' | 'services' | 'hideOthers' | 'unhide' | 'windowMenu'
export type MenuRole = EditRole | WindowRole | NativeRole

export interface MenuItem {
  id?: string
  type?: 'normal' | 'separator'
  label?: string
  sublabel?: string
  toolTip?: string
  /** Such as "CommandOrControl+Q" or "F12". In the application menu it works in every window. */
  accelerator?: string
  /** Default true. */
  enabled?: boolean
  /** Brings its own behaviour and shortcut. */
  role?: MenuRole
  submenu?: MenuItem[]
  click?: () => unknown
}

export interface Menu extends EventSource<{ changed: [] }> {
  /** False when the title bar has to draw the menu, from `describe`. */
  readonly isNative: boolean
  setApplicationMenu(template: MenuItem[]): void
  describe(): DrawnMenuItem[]
  /** Runs a drawn entry as a click in that window would. False for an unknown or disabled one. */
  activate(id: string, window: DesktopWindow): boolean
}

export interface TrayEvents {
  click: []
  /** The menu is about to show: the moment to refresh it. */
  'right-click': []
}

export interface TrayIcon extends EventSource<TrayEvents> {
  setToolTip(text: string): void
  /** The desktop pops it up by itself, and follows changes while it is open. */
  setContextMenu(template: MenuItem[]): void
  destroy(): void
}

export interface Tray {
  /** Takes a PNG file. Without a tray host the icon waits, and appears when one comes. */
  create(iconFile: string): TrayIcon
  /** Whether an icon is really on show now. While it is not, a hidden window could not be brought back. */
  isShown(): boolean
  /** The same, once the desktop has said whether it takes the newest icon. */
  whenAnswered(): Promise<boolean>
}
