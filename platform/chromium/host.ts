/*
 * Builds the one object through which the rest of the program reaches the desktop, with a Chromium
 * browser drawing the windows. One app, one session bus and one session are created here and
 * shared by the services that need them. The browser runtime and the identity are handed on as
 * functions, so they are looked up at the time of use, not during construction. Windows all come
 * from one helper, which the dialogs receive as well.
 */
import { Channels } from '../common/channels'
import { DrawnMenu, type RunnableRole } from '../common/drawn-menu'
import { Emitter } from '../common/emitter'
import { createPrivacy } from '../common/privacy'
import { KeyedSecrets, openDesktopStore } from '../common/secrets'
import { createShell } from '../common/shell'
import { stayAwake } from '../linux/awake'
import { Bus } from '../linux/bus'
import { revealInFileManager } from '../linux/file-manager'
import { FilePortal } from '../linux/file-portal'
import { BusNotifications } from '../linux/notifications'
import { watchPower } from '../linux/power'
import { BusTray } from '../linux/tray'
import type { Host } from '../types/host'
import type { PowerEventName } from '../types/services'
import type { DesktopWindow, WindowOptions } from '../types/window'
import { ChromiumApp } from './app'
import { ChromiumDialogs } from './dialogs/dialogs'
import { createClipboard, notifyThroughPage } from './page-services'
import { PageRoutes } from './serving/routes'
import { ChromiumSession } from './session'
import type { WindowContext } from './windows/context'
import { ChromiumDisplays } from './windows/displays'
import { ChromiumWindow, canBeFrameless } from './windows/window'

/** Nothing that can wait competes with the first window. */
const QUIET_AFTER_START_MS = 1500

/** The desktop by way of the machine's Chromium, Chrome or Edge. */
export function createChromiumHost(): Host {
  const protocol = new PageRoutes()
  const app = new ChromiumApp(protocol, () => {
    // Both bus and power are declared further down. They are read only when the timer fires, after
    // this function has returned, so the order does no harm. Without unref the pending timer would
    // keep the process alive.
    setTimeout(() => watchPower(new Bus('system'), bus, power, app), QUIET_AFTER_START_MS).unref()
  })
  const runtime = () => app.runtime
  const identity = () => app.identity
  const bus = new Bus('session')
  const ipc = new Channels()
  const session = new ChromiumSession(runtime)
  const displays = new ChromiumDisplays(runtime)
  const power = new Emitter<Record<PowerEventName, []>>()
  const shell = createShell((file) => revealInFileManager(bus, file))
  const menu = new DrawnMenu((role, window) => runRole(role, window, app))
  const notifications = new BusNotifications(bus, identity, app)

  // Leaves out app.track, which createWindow adds. The page part is spread last and brings the
  // script and receiver that differ between ordinary windows and those of dialogs.
  const open = (options: WindowOptions, page: Pick<WindowContext, 'script' | 'receiver'>) =>
    new ChromiumWindow(options, { app, runtime: app.runtime, session, displays, menu, shell, createWindow, ...page })

  function createWindow(options: WindowOptions = {}): DesktopWindow {
    const window = open(options, { script: 'bridge/index.js', receiver: ipc })
    app.track(window)
    return window
  }

  return {
    app,
    ipc,
    menu,
    shell,
    displays,
    power: Object.assign(power, { stayAwake: (reason: string) => stayAwake(bus, identity().name, reason) }),
    protocol,
    session,
    privacy: createPrivacy(),
    windows: {
      canBeFrameless: canBeFrameless(app.isHeadless),
      create: createWindow,
      // A fresh array, so a caller may close windows or sort while going through it.
      getAll: () => [...app.windows],
      // Should several windows report focus, the last in the app's order wins; with none focused
      // it is undefined.
      getFocused: () => [...app.windows].findLast((window) => window.isFocused()),
    },
    tray: new BusTray(bus, identity, app),
    dialog: new ChromiumDialogs(app, new FilePortal(bus, app), notifications, open),
    notification: {
      // Decided at each call: the session bus on Linux, elsewhere a page of the browser.
      show: (options) =>
        process.platform === 'linux' ? notifications.show(options) : notifyThroughPage(app.runtime, options),
    },
    clipboard: createClipboard(runtime, session),
    secrets: new KeyedSecrets(() => app.getPath('userData'), openDesktopStore, app),
  }
}

function runRole(role: RunnableRole, window: DesktopWindow, app: ChromiumApp): unknown {
  switch (role) {
    case 'minimize':
      return window.minimize()
    case 'zoom':
      return window.isMaximized() ? window.unmaximize() : window.maximize()
    case 'togglefullscreen':
      return window.setFullScreen(!window.isFullScreen())
    case 'front':
      return app.focus()
    case 'hide':
      return app.hide()
    case 'quit':
      return app.quit()
    default:
      // The remaining roles are edits carried out inside the page. A window of another class has
      // no such page here, so the result is false.
      return window instanceof ChromiumWindow && window.page.edit(role)
  }
}
