/*
 * Shows the application's icon in the tray by offering it on the session's message bus. `BusTray`
 * holds the current icon and replaces it on `create`. A `BusTrayIcon` exports the item and its
 * menu, takes a bus name, and registers that name with the desktop's watcher, again whenever the
 * watcher or its hosts change. A failure is logged and leaves the icon not shown, while calls from
 * the host come out as events.
 */
import { readFile } from 'node:fs/promises'
import type { InterfaceDefinition, MessageBus } from 'dbus-native'
import type { HostLog } from '../common/app-events'
import { Emitter } from '../common/emitter'
import type { StartOptions } from '../types/app'
import type { MenuItem, Tray, TrayEvents, TrayIcon } from '../types/menu'
import { type Bus, DAEMON } from './bus'
import { pngToPixmap } from './png'
import { MENU_INTERFACE, MENU_PATH, TrayMenu } from './tray-menu'

const WATCHER_NAME = 'org.kde.StatusNotifierWatcher'
const WATCHER = { destination: WATCHER_NAME, path: '/StatusNotifierWatcher', interface: WATCHER_NAME }
const ITEM_PATH = '/StatusNotifierItem'
const ITEM_INTERFACE = 'org.kde.StatusNotifierItem'

type Identity = Pick<StartOptions, 'id' | 'name'>

/** The tray of Linux desktops. The application has one icon at a time. */
export class BusTray implements Tray {
  private icon?: BusTrayIcon
  private iconsMade = 0

  constructor(
    private readonly bus: Bus,
    private readonly identity: () => Identity,
    private readonly log: HostLog,
  ) {}

  create(iconFile: string): TrayIcon {
    this.icon?.destroy()
    // The old icon gives up its name only some time after `destroy`, so each icon gets its own:
    // the second one of process 812 ends in `-812-2`.
    const busName = `${ITEM_INTERFACE}-${process.pid}-${++this.iconsMade}`
    this.icon = new BusTrayIcon(this.bus, busName, this.identity(), iconFile, this.log)
    return this.icon
  }

  isShown(): boolean {
    return this.icon?.isShown ?? false
  }

  /**
   * Waits for the first attempt only. If a host turns up later, `isShown` changes without another
   * answer here.
   */
  async whenAnswered(): Promise<boolean> {
    await this.icon?.published
    return this.isShown()
  }
}

/**
 * A watcher can run with no panel that draws icons, so its presence alone is not enough. A failed
 * call counts as no host.
 */
function hasHost(bus: Bus): Promise<boolean> {
  const properties = { ...WATCHER, interface: 'org.freedesktop.DBus.Properties' }
  return bus.call<boolean>(properties, 'Get', 'ss', WATCHER_NAME, 'IsStatusNotifierHostRegistered').catch(() => false)
}

class BusTrayIcon extends Emitter<TrayEvents> implements TrayIcon {
  /**
   * Fires before the host opens the menu, which gives a listener the chance to set a fresh one.
   */
  private readonly menu = new TrayMenu(() => this.emit('right-click'))
  /** Resolves when the desktop has taken or refused it. */
  readonly published: Promise<(() => void)[]>
  /**
   * Set once the objects are exported and the name is taken. Until then changes send no signal,
   * and the host finds the latest state when it first reads.
   */
  private connection?: MessageBus
  private toolTip = ''
  private isHosted = false
  private isDestroyed = false

  constructor(
    private readonly bus: Bus,
    private readonly busName: string,
    private readonly identity: Identity,
    iconFile: string,
    private readonly log: HostLog,
  ) {
    super()
    // The failure is handled here, so those who wait on `published` get an empty list instead of
    // an error.
    this.published = this.publish(iconFile).catch((error) => {
      this.reportAbsence(error)
      return []
    })
  }

  get isShown(): boolean {
    return this.isHosted && !this.isDestroyed
  }

  setToolTip(text: string): void {
    this.toolTip = text
    // The signal carries no text: the host reads the `ToolTip` property again, whose getter
    // returns the new one.
    this.connection?.sendSignal(ITEM_PATH, ITEM_INTERFACE, 'NewToolTip')
  }

  setContextMenu(template: MenuItem[]): void {
    this.menu.set(template)
    // The 0 is the root's number, which tells the host to read the whole menu again.
    this.connection?.sendSignal(MENU_PATH, MENU_INTERFACE, 'LayoutUpdated', 'ui', [this.menu.revision, 0])
  }

  /** The host drops an icon when its name leaves the bus. */
  destroy(): void {
    if (this.isDestroyed) return
    this.isDestroyed = true
    // Waits for the publishing to end, since the name and the subscriptions may still be on their
    // way. `isShown` is false already.
    this.published
      .then((subscriptions) => {
        // Ends these first, or a watcher that restarts now would have the icon registered again.
        for (const end of subscriptions) end()
        this.connection = undefined
        return this.bus.call(DAEMON, 'ReleaseName', 's', this.busName)
      })
      .catch(() => {})
  }

  private async publish(iconFile: string): Promise<(() => void)[]> {
    const { bus } = this
    const connection = await bus.connect()
    const { default: dbus } = await import('dbus-native')
    const pixmap = pngToPixmap(await readFile(iconFile))
    // Destroyed while the picture was loading: nothing has been exported or subscribed to yet, so
    // there is nothing to end.
    if (this.isDestroyed) return []
    // Both objects must be in place before the name is registered, because a host may read them as
    // soon as it hears of it.
    await connection.export(ITEM_PATH, dbus.defineInterface(this.definition(pixmap)))
    await connection.export(MENU_PATH, dbus.defineInterface(this.menu.definition()))
    await bus.call(DAEMON, 'RequestName', 'su', this.busName, 0)
    this.connection = connection
    // A panel that restarts has forgotten its icons.
    const register = () => void this.register()
    // Subscribes before the first registration, so that a watcher that appears in between is not
    // missed.
    const subscriptions = await Promise.all([
      bus.onOwnerChanged(WATCHER_NAME, register),
      bus.onSignal(WATCHER, 'StatusNotifierHostRegistered', register),
      bus.onSignal(WATCHER, 'StatusNotifierHostUnregistered', register),
    ])
    await this.register()
    return subscriptions
  }

  /**
   * Runs at the start and again on each change of the watcher or its hosts, so `isHosted` can go
   * either way over time. It does not throw, which lets the subscriptions call it without waiting.
   */
  private async register(): Promise<void> {
    try {
      await this.bus.call(WATCHER, 'RegisterStatusNotifierItem', 's', this.busName)
      this.isHosted = await hasHost(this.bus)
    } catch (error) {
      this.isHosted = false
      this.reportAbsence(error)
    }
  }

  private reportAbsence(cause: unknown): void {
    this.log.logAbsence('tray', 'No tray icon can be shown on this desktop', cause)
  }

  private definition(pixmap: unknown): InterfaceDefinition {
    // These values are settled when the item is exported; only the tooltip is looked up at each
    // read.
    const fixed = (type: string, value: unknown) => ({ type, access: 'read', value }) as const
    // The host sends the position of the click, which has to be declared but is not passed on.
    const on = (event: keyof TrayEvents) => ({ in: { x: 'i', y: 'i' }, handler: () => void this.emit(event) })
    return {
      name: ITEM_INTERFACE,
      properties: {
        Category: fixed('s', 'ApplicationStatus'),
        Id: fixed('s', this.identity.id),
        Title: fixed('s', this.identity.name),
        Status: fixed('s', 'Active'),
        IconName: fixed('s', ''),
        IconPixmap: fixed('a(iiay)', [pixmap]),
        ItemIsMenu: fixed('b', false),
        Menu: fixed('o', MENU_PATH),
        ToolTip: { type: '(sa(iiay)ss)', access: 'read', get: () => ['', [], this.toolTip, ''] },
      },
      methods: { Activate: on('click'), SecondaryActivate: on('click'), ContextMenu: on('right-click') },
      signals: { NewToolTip: {} },
    }
  }
}
