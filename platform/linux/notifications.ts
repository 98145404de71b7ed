/*
 * Shows notifications through the desktop's D-Bus service and runs a handler when one is clicked.
 * `show` subscribes to the service's signals on the first notification that has a handler, then
 * files the handler under the number that the service answers. Failures are logged and answered
 * with false.
 */
import type { HostLog } from '../common/app-events'
import type { StartOptions } from '../types/app'
import type { NotificationOptions, Notifications } from '../types/services'
import { type Bus, variant } from './bus'

const NAME = 'org.freedesktop.Notifications'
const SERVICE = { destination: NAME, path: '/org/freedesktop/Notifications', interface: NAME }
const DESKTOPS_OWN_TIMEOUT = -1

/** Desktops read markup in the body. */
const escapeMarkup = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')

export class BusNotifications implements Notifications {
  /**
   * By the service's number for the notification. An entry goes when that notification closes.
   */
  private readonly clickHandlers = new Map<number, () => void>()
  private listening?: Promise<unknown>

  constructor(
    private readonly bus: Bus,
    private readonly identity: () => Pick<StartOptions, 'id' | 'name' | 'icon'>,
    private readonly log: HostLog,
  ) {}

  async show({ title, body = '', silent = false, onClick }: NotificationOptions): Promise<boolean> {
    try {
      const { id, name, icon = '' } = this.identity()
      // Subscribed before the notification is sent, so that its signals find somebody listening.
      if (onClick) await this.listen()
      const hints = Object.entries({ 'desktop-entry': variant('s', id), 'suppress-sound': variant('b', silent) })
      // `default` is the action for a click on the notification itself.
      const actions = onClick ? ['default', name] : []
      const content = [name, 0, icon, title, escapeMarkup(body), actions, hints, DESKTOPS_OWN_TIMEOUT]
      const number = await this.bus.call<number>(SERVICE, 'Notify', 'susssasa{sv}i', ...content)
      if (onClick) this.clickHandlers.set(number, onClick)
      return true
    } catch (error) {
      this.log.logAbsence('notifications', 'This desktop shows no notifications', error)
      return false
    }
  }

  private listen(): Promise<unknown> {
    // Keeping the promise lets all calls share one pair of subscriptions. A number without a
    // handler is passed over.
    this.listening ??= Promise.all([
      this.bus.onSignal<[number]>(SERVICE, 'ActionInvoked', (number) => this.clickHandlers.get(number)?.()),
      this.bus.onSignal<[number]>(SERVICE, 'NotificationClosed', (number) => this.clickHandlers.delete(number)),
    ])
    return this.listening
  }
}
