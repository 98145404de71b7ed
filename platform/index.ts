import { createChromiumHost } from './chromium/host'

export type { HostLogLine, StartOptions } from './types/app'
export type { FileFilter, MessageBoxOptions, OpenDialogOptions, SaveDialogOptions } from './types/dialog'
export type { VetoableEvent } from './types/events'
export type { PageEnd, Sender } from './types/ipc'
export type { MenuItem, MenuRole, TrayIcon } from './types/menu'
export type { CaptureSource, Display, FetchHandler, PowerEventName } from './types/services'
export type { Bounds, DesktopWindow, Page, WindowOpenAnswer, WindowOptions } from './types/window'

/** The desktop, as described in `types/`. Importing it starts nothing. */
export const {
  app,
  windows,
  ipc,
  menu,
  tray,
  dialog,
  notification,
  shell,
  clipboard,
  secrets,
  displays,
  power,
  protocol,
  session,
  privacy,
} = createChromiumHost()
