/*
 * Keeps a menu as a flat table of numbered entries and answers a tray host's calls from it. `set`
 * fills a new table and raises the revision; the host reads the layout and later names an entry by
 * its number when it is clicked. Apart from the root's 0, numbers are not used again for later
 * menus, so a late click cannot hit a different entry.
 */
import type { InterfaceDefinition } from 'dbus-native'
import type { MenuItem } from '../types/menu'
import { variant } from './bus'

export const MENU_PATH = '/MenuBar'
export const MENU_INTERFACE = 'com.canonical.dbusmenu'
const ROOT = 0

type Entry = { item: MenuItem; children: number[] }

/** A menu in the form in which a tray host reads it over D-Bus. */
export class TrayMenu {
  revision = 0
  private entries = new Map<number, Entry>()
  /** The menu is refreshed as it opens, and a click may still name an entry of the one before. */
  private earlier = new Map<number, Entry>()
  /**
   * Goes on counting from one menu to the next; starting over would let an old number name a new
   * entry.
   */
  private lastId = ROOT

  /**
   * Starts with an empty menu, so the root can be read before the first template is set.
   */
  constructor(private readonly onAboutToShow: () => void) {
    this.set([])
  }

  /**
   * Keeps just one menu back: after two calls, clicks on entries of the first menu find nothing.
   */
  set(template: MenuItem[]): void {
    this.earlier = this.entries
    this.entries = new Map()
    this.add({ submenu: template }, ROOT)
    this.revision++
  }

  definition(): InterfaceDefinition {
    return {
      name: MENU_INTERFACE,
      properties: {
        Version: { type: 'u', access: 'read', value: 3 },
        Status: { type: 's', access: 'read', value: 'normal' },
      },
      signals: { LayoutUpdated: { args: { revision: 'u', parent: 'i' } } },
      methods: {
        GetLayout: {
          in: { parentId: 'i', recursionDepth: 'i', propertyNames: 'as' },
          out: { revision: 'u', layout: '(ia{sv}av)' },
          handler: ({ parentId, recursionDepth }) => ({
            revision: this.revision,
            layout: this.layout(parentId, recursionDepth),
          }),
        },
        GetGroupProperties: {
          in: { ids: 'ai', propertyNames: 'as' },
          out: { properties: 'a(ia{sv})' },
          // An empty list of ids asks for the properties of the whole menu.
          handler: ({ ids }: { ids: number[] }) =>
            (ids.length > 0 ? ids : [...this.entries.keys()]).map((id) => [id, this.properties(id)]),
        },
        Event: {
          in: { id: 'i', eventId: 's', data: 'v', timestamp: 'u' },
          handler: ({ id, eventId }) => this.happen(id, eventId),
        },
        EventGroup: {
          in: { events: 'a(isvu)' },
          out: { idErrors: 'ai' },
          handler: ({ events }: { events: [number, string][] }) => {
            for (const [id, eventId] of events) this.happen(id, eventId)
            return []
          },
        },
        AboutToShow: {
          in: { id: 'i' },
          out: { needUpdate: 'b' },
          // The callback may set a new menu. The host learns of that from the `LayoutUpdated`
          // signal, not from this answer.
          handler: ({ id }) => {
            if (id === ROOT) this.onAboutToShow()
            return false
          },
        },
      },
    }
  }

  private add(item: MenuItem, id: number): number {
    // Numbers run depth first: `Recent` with one child, then `Quit`, become 1, 2 and 3.
    this.entries.set(id, { item, children: (item.submenu ?? []).map((child) => this.add(child, ++this.lastId)) })
    return id
  }

  /**
   * Depth 0 leaves the children out and 1 gives them without their own. A depth of -1 only moves
   * further from 0, so it gives the whole tree.
   */
  private layout(id: number, depth: number): unknown[] {
    const children = depth === 0 ? [] : (this.entries.get(id)?.children ?? [])
    return [id, this.properties(id), children.map((child) => variant('(ia{sv}av)', this.layout(child, depth - 1)))]
  }

  private properties(id: number) {
    const { type, label = '', enabled = true, submenu } = this.entries.get(id)?.item ?? {}
    if (type === 'separator') return [['type', variant('s', 'separator')]]
    return Object.entries({
      // A single underscore would mark the next letter as the entry's key.
      label: variant('s', label.replaceAll('_', '__')),
      enabled: variant('b', enabled),
      ...(submenu && { 'children-display': variant('s', 'submenu') }),
    })
  }

  /**
   * Looks in the current menu first, then in the one before. A disabled entry stays silent even if
   * the host reports a click on it.
   */
  private happen(id: number, eventId: string): void {
    const item = (this.entries.get(id) ?? this.earlier.get(id))?.item
    if (eventId === 'clicked' && item?.enabled !== false) item?.click?.()
  }
}
