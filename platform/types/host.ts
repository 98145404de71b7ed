import type { App } from './app'
import type { Dialog } from './dialog'
import type { Ipc } from './ipc'
import type { Menu, Tray } from './menu'
import type { Clipboard, Displays, Notifications, Power, Privacy, Protocol, Secrets, Session, Shell } from './services'
import type { WindowList } from './window'

/** Everything that the application asks of the desktop. Making a host starts nothing; `app.start` does. */
export interface Host {
  app: App
  windows: WindowList
  ipc: Ipc
  menu: Menu
  tray: Tray
  dialog: Dialog
  notification: Notifications
  shell: Shell
  clipboard: Clipboard
  secrets: Secrets
  displays: Displays
  power: Power
  protocol: Protocol
  session: Session
  privacy: Privacy
}
