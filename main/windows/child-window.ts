/*
 * Creates, loads, places and follows the windows beside the main one, taking their page and
 * options from windowRegistry. The steps have an order: createChildWindow attaches the logging,
 * bindChildWindowLifecycle then records the window and listens for its events, and after that
 * loadChildWindowEntry starts the page. A window that a page opened by itself joins at the binding
 * step.
 */
import { OBS_LOGGER } from '@main/core/logger'
import { type Bounds, type DesktopWindow, windows } from '@platform'
import { WINDOW_ROLE_QUERY_KEY } from '@shared/constants/window-pages'
import { IpcMainSendType } from '@shared/types/ipc'
import { Windows } from '@shared/types/windows'
import { getMainWindow, setWindowReference } from '../core/events/open-windows'
import { positionWindowAtBottom } from './placement'
import { reloadAfterCrash } from './reload-after-crash'
import { windowRegistry } from './window-registry'

const CONSOLE_LEVEL_MAP = ['verbose', 'info', 'warning', 'error']

/** The two windows that a page may open. The dictation window belongs to dictation alone. */
export const isOpenableByPages = (id: Windows) => id === Windows.CaptionWindow || id === Windows.GlobalRealtimeWindow

/** Each child window has storage of its own, apart from the main window's. */
export function createChildWindow(id: Windows): DesktopWindow {
  // Title and partition come after the spread, so they win over anything the registry entry says.
  const window = windows.create({ ...windowRegistry[id].options, title: id, partition: `persist:${id}` })
  attachChildWindowDiagnostics(window, id)
  return window
}

export function loadChildWindowEntry(window: DesktopWindow, id: Windows): Promise<void> {
  return window.loadPage(windowRegistry[id].entry, { [WINDOW_ROLE_QUERY_KEY]: id })
}

export function placeChildWindow(winId: Windows, window: DesktopWindow, keepClear?: Bounds): void {
  positionWindowAtBottom(window, { keepClear, minHeight: windowRegistry[winId].options.minHeight })
}

/** Records the window, shows it once it is ready and tells the main window when it has closed. */
export function bindChildWindowLifecycle(winId: Windows, window: DesktopWindow, keepClear?: Bounds): void {
  // Recorded before showChildWindow loads the page, so that a second request made in the meantime
  // can find this window instead of creating another.
  setWindowReference(winId, window)
  window.once('ready-to-show', () => {
    OBS_LOGGER.info({ event: 'window.action.child.ready', context: { winId } })
    placeChildWindow(winId, window, keepClear)
    window.show()
  })
  window.once('closed', () => {
    OBS_LOGGER.info({ event: 'window.action.child.closed', context: { winId } })
    // The main window may be gone already, and then nobody is told.
    getMainWindow()?.page.send(IpcMainSendType.WindowClosed, winId)
  })
}

function attachChildWindowDiagnostics(window: DesktopWindow, windowId: Windows): void {
  const { page } = window
  const identity = { windowId, entry: windowRegistry[windowId].entry, pageId: window.id }
  // Built when an event fires, so that URL and visibility are those of that moment. `url` comes
  // after the details and would overwrite a `url` among them.
  const record = (name: string, details?: object) => ({
    event: `window.child.${name}`,
    context: {
      ...identity,
      ...details,
      url: page.getURL(),
      isVisible: window.isVisible(),
      isDestroyed: window.isDestroyed(),
    },
  })

  OBS_LOGGER.info({ event: 'window.child.diagnostics.attach', context: identity })
  page.on('did-start-loading', () => OBS_LOGGER.info(record('did-start-loading')))
  page.on('did-finish-load', () => OBS_LOGGER.info(record('did-finish-load')))
  // The failed address is renamed for that reason: it can differ from the URL the page reports for
  // itself.
  page.on('did-fail-load', ({ url, ...failure }) =>
    OBS_LOGGER.error(record('did-fail-load', { ...failure, validatedURL: url })),
  )
  page.on('render-process-gone', (details) => {
    OBS_LOGGER.error(record('render-process-gone', details))
    if (details.reason !== 'clean-exit') reloadAfterCrash(window)
  })
  page.on('console-message', ({ level, message, ...source }) => {
    // The level serves as an index: 3 gives 'error', and a number outside the list falls back to
    // 'info'.
    const name = CONSOLE_LEVEL_MAP[level] ?? 'info'
    const line = { ...record('console-message', { level: name, ...source }), extra: { consoleMessage: message } }
    if (name === 'error') OBS_LOGGER.error(line)
    else OBS_LOGGER.warn(line)
  })
}
