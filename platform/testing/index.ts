/**
 * A desktop in memory, for unit tests: `vi.mock('@platform', () => import('@platform/testing'))`.
 * Import from here to play the user and to see what the code did; the services with side effects are Vitest mocks.
 */
import { unlink } from 'node:fs/promises'
import { join } from 'node:path'
import { vi } from 'vitest'
import { AppEmitter } from '../common/app-events'
import { Channels } from '../common/channels'
import { DrawnMenu } from '../common/drawn-menu'
import { Emitter } from '../common/emitter'
import { systemPath } from '../common/paths'
import { KeyedSecrets } from '../common/secrets'
import type { App, PathName } from '../types/app'
import type { Dialog } from '../types/dialog'
import type { MenuItem, Tray, TrayEvents, TrayIcon } from '../types/menu'
import type {
  Display,
  Displays,
  Notifications,
  Power,
  PowerEventName,
  Privacy,
  Protocol,
  Session,
  Shell,
} from '../types/services'
import type { WindowOptions } from '../types/window'
import { MemoryWindow } from './memory-window'

export { MemoryWindow }

class MemoryApp extends AppEmitter implements App {
  isHeadless = true
  private userData?: string

  getPath = (name: PathName) => (name === 'userData' && this.userData) || systemPath(name)
  getPrivatePaths = () => ['secret.key', 'browser'].map((name) => join(this.getPath('userData'), name))
  getLocale = () => 'en-US'
  requestSingleInstanceLock = vi.fn(async () => true)
  start = vi.fn<App['start']>(async () => {})
  setAsDefaultProtocolClient = vi.fn<App['setAsDefaultProtocolClient']>(async () => true)
  focus = vi.fn<App['focus']>()
  hide = vi.fn<App['hide']>()
  quit = vi.fn<App['quit']>()
  exit = vi.fn<App['exit']>()
  relaunch = vi.fn<App['relaunch']>()

  setPath(_name: 'userData', path: string): void {
    this.userData = path
  }
}

class MemoryTrayIcon extends Emitter<TrayEvents> implements TrayIcon {
  setToolTip = vi.fn<(text: string) => void>()
  setContextMenu = vi.fn<(template: MenuItem[]) => void>()
  destroy = vi.fn<() => void>()
}

const created: MemoryWindow[] = []
let clipboardText = ''

export const app = new MemoryApp()
/** Play a page with `ipc.invoke(window.sender, channel, ...args)` and `ipc.deliver(...)`. */
export const ipc = new Channels()
export const menu = new DrawnMenu(vi.fn())
export const power = Object.assign(new Emitter<Record<PowerEventName, []>>(), {
  stayAwake: vi.fn<Power['stayAwake']>(() => () => {}),
})

export const windows = {
  canBeFrameless: true,
  create(options: WindowOptions = {}): MemoryWindow {
    const window = new MemoryWindow(options)
    created.push(window)
    app.emit('window-created', window)
    return window
  },
  getAll: () => created.filter((window) => !window.isDestroyed()),
  getFocused: () => created.findLast((window) => window.isFocused()),
}

export const tray = {
  create: vi.fn((_iconFile: string) => new MemoryTrayIcon()),
  isShown: vi.fn(() => true),
  whenAnswered: vi.fn(async () => true),
} satisfies Tray

export const dialog = {
  showOpenDialog: vi.fn<Dialog['showOpenDialog']>(async () => ({ canceled: true, filePaths: [] })),
  showSaveDialog: vi.fn<Dialog['showSaveDialog']>(async () => ({ canceled: true })),
  showMessageBox: vi.fn<Dialog['showMessageBox']>(async ({ cancelId = 0 }) => ({ response: cancelId })),
  showErrorBox: vi.fn<Dialog['showErrorBox']>(async () => {}),
}

export const notification = { show: vi.fn<Notifications['show']>(async () => true) }

export const shell = {
  openExternal: vi.fn<Shell['openExternal']>(async () => {}),
  openPath: vi.fn<Shell['openPath']>(async () => {}),
  showItemInFolder: vi.fn<Shell['showItemInFolder']>(async () => {}),
  trashItem: vi.fn<Shell['trashItem']>((file) => unlink(file)),
}

export const clipboard = {
  writeText: vi.fn(async (text: string) => {
    clipboardText = text
  }),
  readText: async () => clipboardText,
}

export const secrets = new KeyedSecrets(
  () => process.env.QM_APP_USER_DATA_DIR ?? app.getPath('userData'),
  () => {
    throw new Error('Tests leave the secret store alone')
  },
  app,
)

const DISPLAY: Display = {
  id: '0',
  bounds: { x: 0, y: 0, width: 1920, height: 1080 },
  workArea: { x: 0, y: 0, width: 1920, height: 1040 },
  scaleFactor: 1,
}

export const displays = {
  getPrimaryDisplay: vi.fn<Displays['getPrimaryDisplay']>(() => DISPLAY),
  getAllDisplays: vi.fn<Displays['getAllDisplays']>(() => [DISPLAY]),
  getCaptureSources: vi.fn<Displays['getCaptureSources']>(async () => []),
}

export const protocol = {
  handle: vi.fn<Protocol['handle']>(),
  handleLocalServer: vi.fn<Protocol['handleLocalServer']>(),
}

export const privacy = {
  getMediaAccessStatus: vi.fn<Privacy['getMediaAccessStatus']>(async () => 'unknown'),
  openSettings: vi.fn<Privacy['openSettings']>(),
}

export const session = {
  setPermissionRequestHandler: vi.fn<Session['setPermissionRequestHandler']>(),
  setDisplayMediaRequestHandler: vi.fn<Session['setDisplayMediaRequestHandler']>(),
  renewSound: vi.fn<Session['renewSound']>(async () => {}),
}
