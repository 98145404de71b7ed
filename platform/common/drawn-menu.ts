/*
 * Turns a menu template into plain descriptions that a page can draw, and runs the entry that the
 * page reports back. Setting a template rebuilds the drawn tree and two lookups: enabled items by
 * id, and ids by shortcut. A click arrives with an id, and a key press is first translated to one,
 * so both end in activate. Whether an item is enabled is read only while drawing, so a change to
 * the template shows after it has been set again.
 */
import type { DrawnMenuItem } from '@shared/types/drawn-menu'
import type { EditRole, Menu, MenuItem, MenuRole, WindowRole } from '../types/menu'
import type { DesktopWindow } from '../types/window'
import { Emitter } from './emitter'

export type RunnableRole = EditRole | WindowRole

const ROLES: Record<RunnableRole, { label: string; accelerator?: string }> = {
  undo: { label: 'Undo', accelerator: 'CommandOrControl+Z' },
  redo: { label: 'Redo', accelerator: 'CommandOrControl+Shift+Z' },
  cut: { label: 'Cut', accelerator: 'CommandOrControl+X' },
  copy: { label: 'Copy', accelerator: 'CommandOrControl+C' },
  paste: { label: 'Paste', accelerator: 'CommandOrControl+V' },
  selectAll: { label: 'Select All', accelerator: 'CommandOrControl+A' },
  minimize: { label: 'Minimize' },
  zoom: { label: 'Zoom' },
  togglefullscreen: { label: 'Toggle Full Screen' },
  front: { label: 'Bring All to Front' },
  hide: { label: 'Hide' },
  quit: { label: 'Quit' },
}

const isRunnable = (role?: MenuRole): role is RunnableRole => role !== undefined && role in ROLES
/**
 * An item whose role cannot be run here is left out, unless it has a submenu to show.
 */
const isDrawn = (item: MenuItem) => !item.role || isRunnable(item.role) || Boolean(item.submenu?.length)

/** An accelerator in the one spelling that pages also use for a key press: "Ctrl+Alt+Shift+Cmd+K". */
function toShortcut(accelerator: string, platform: NodeJS.Platform): string {
  // The combined name has to go first: the later steps would otherwise replace the "Control" and
  // "Command" inside it.
  const words = accelerator
    .replace(/CommandOrControl|CmdOrCtrl/, platform === 'darwin' ? 'Cmd' : 'Ctrl')
    .replace('Control', 'Ctrl')
    .replace(/Command|Meta|Super/, 'Cmd')
    .replace('Option', 'Alt')
    .split('+')
  // Modifiers come out in a fixed order, whatever order the template used:
  // "Shift+CommandOrControl+z" becomes "Ctrl+Shift+Z" on Linux and "Shift+Cmd+Z" on macOS.
  const modifiers = ['Ctrl', 'Alt', 'Shift', 'Cmd'].filter((modifier) => words.includes(modifier))
  return [...modifiers, words.at(-1)?.toUpperCase()].join('+')
}

/** The application menu of a host without a native one: the title bar draws it, and this runs its entries. */
export class DrawnMenu extends Emitter<{ changed: [] }> implements Menu {
  readonly isNative = false
  template: MenuItem[] = []
  private drawn: DrawnMenuItem[] = []
  private readonly enabledItems = new Map<string, MenuItem>()
  private readonly idsByShortcut = new Map<string, string>()

  constructor(private readonly runRole: (role: RunnableRole, window: DesktopWindow) => unknown) {
    super()
  }

  setApplicationMenu(template: MenuItem[]): void {
    this.template = template
    // Both lookups are emptied first, so that no id or shortcut of the former menu still runs
    // something.
    this.enabledItems.clear()
    this.idsByShortcut.clear()
    this.drawn = this.draw(template, 'menu', true)
    // Comes last, so that a listener which calls describe gets the new menu.
    this.emit('changed')
  }

  describe(): DrawnMenuItem[] {
    return this.drawn
  }

  activate(id: string, window: DesktopWindow): boolean {
    const item = this.enabledItems.get(id)
    // Unknown, disabled and purely structural entries are all absent from the lookup, and the
    // answer false says that nothing ran.
    if (!item) return false
    // A runnable role wins over the item's own click.
    if (isRunnable(item.role)) this.runRole(item.role, window)
    else item.click?.()
    return true
  }

  /** A key press that the page left alone. The editing roles are not among these: the browser does those itself. */
  pressShortcut(shortcut: string, window: DesktopWindow): boolean {
    const id = this.idsByShortcut.get(shortcut)
    return id !== undefined && this.activate(id, window)
  }

  private draw(items: MenuItem[], parentId: string, isParentEnabled: boolean): DrawnMenuItem[] {
    return items.filter(isDrawn).map((item, index) => {
      // The index counts drawn items only. Without ids of their own, the second drawn entry of the
      // first menu is "menu.0.1".
      const id = item.id ?? `${parentId}.${index}`
      const role = isRunnable(item.role) ? ROLES[item.role] : undefined
      const accelerator = item.accelerator ?? role?.accelerator
      const shortcut = accelerator && toShortcut(accelerator, process.platform)
      // A disabled parent disables everything below it.
      const enabled = isParentEnabled && item.enabled !== false
      if (enabled && (role || item.click)) this.enabledItems.set(id, item)
      // A role with a usual accelerator is left out, even if the item sets another one. Disabled
      // items do get in, but activate then answers false. Of two items with one shortcut, the
      // later drawn wins.
      if (shortcut && !role?.accelerator) this.idsByShortcut.set(shortcut, id)
      const submenu = item.submenu && this.draw(item.submenu, id, enabled)
      return { id, type: item.type ?? 'normal', label: item.label ?? role?.label ?? '', enabled, shortcut, submenu }
    })
  }
}
