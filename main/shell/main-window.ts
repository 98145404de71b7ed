/*
 * Creates the main window, loads its page and reacts to what happens to both. Creation registers
 * the window and attaches the listeners first and starts the load last, so no event of the first
 * load is missed. From then on the listeners do the work: focus and size changes are sent to the
 * page, a close request is settled together with `quitGuard`, and page failures are logged, with a
 * reload after a crash.
 */
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { logFile, OBS_LOGGER, tellTerminal } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import { observeEvent } from '@main/core/observe-event'
import { storeSyncManager } from '@main/core/store-sync/store-sync-manager'
import { isDictationSwitchedOn } from '@main/dictation/menu-command'
import { sentryHelper } from '@main/shell/crash-reporting'
import { quitGuard } from '@main/shell/quit/quit-guard'
import { type DesktopWindow, dialog, tray, type VetoableEvent, windows } from '@platform'
import { tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType } from '@shared/types/ipc'
import { Windows } from '@shared/types/windows'
import { setWindowReference } from '../core/events/open-windows'
import { hasDockIcon, resolveMainWindowCloseBehavior } from '../windows/close-behavior'
import { reloadAfterCrash } from '../windows/reload-after-crash'
import { initWindowOpenHandler } from '../windows/window-open-gate'
import { windowRegistry } from '../windows/window-registry'

const { entry, options } = windowRegistry[Windows.MainWindow]

/** Resolves when the main window exists and its page has begun to load. */
export function createWindow(): Promise<void> {
  return observeOperation({
    event: 'window.create',
    handler: (collector) => {
      const theme = configStore.getTheme()
      // A function, not the value read above: a dialog opened later asks for the theme of that
      // moment, while the background colour stays as it was at creation.
      dialog.theme = () => configStore.getTheme()
      const backgroundColor = theme === 'dark' ? '#121318' : '#f8fafc'
      // Builds other than production have the developer tools whatever the setting says; in
      // production the setting decides.
      const devTools = Boolean(configStore.getValue('devtools')) || !CONFIG.isProduction
      collector.addMessage('Creating browser window')
      collector.addMessage(`Using theme: ${theme}, backgroundColor: ${backgroundColor}`)

      // The computed values come after the spread, so they win over entries of the same name in
      // `options`.
      const window = windows.create({ ...options, backgroundColor, devTools })
      setWindowReference(Windows.MainWindow, window)
      storeSyncManager.initializeIpcHandlers()
      watchWindow(window)
      watchPage(window)
      initWindowOpenHandler(window)

      collector.addMessage('Loading renderer file')
      // Not awaited, so the success recorded below means that the window exists, not that its page
      // has loaded. `loadPage` catches its own errors, which is why the promise can be dropped.
      void loadPage(window)
      collector.end({ status: 'success', message: 'Window created' })
    },
  })
}

async function loadPage(window: DesktopWindow): Promise<void> {
  try {
    await window.loadPage(entry)
    OBS_LOGGER.info({ event: 'window.web', message: 'Renderer file loaded successfully' })
    tellTerminal(`Quillmere is open. Its log: ${logFile.path}`)
  } catch (error) {
    const extra = { error: tryGetErrorMessage(error) }
    OBS_LOGGER.error({ event: 'crash.window', message: 'Failed to load renderer file', extra })
  }
}

function watchWindow(window: DesktopWindow): void {
  // `once`, because a later `ready-to-show` must not bring a window to the front that the user has
  // hidden meanwhile.
  window.once('ready-to-show', () => showFirstTime(window))
  window.on('focus', () => window.page.send(IpcMainSendType.WindowFocus, true))
  window.on('blur', () => window.page.send(IpcMainSendType.WindowFocus, false))
  window.on('maximize', () => window.page.send(IpcMainSendType.WindowMax, true))
  window.on('unmaximize', () => window.page.send(IpcMainSendType.WindowMax, false))
  window.on('close', (event) => handleClose(window, event))
}

function showFirstTime(window: DesktopWindow): Promise<void> {
  return observeEvent({
    event: 'window.ready-to-show',
    handler: (collector) => {
      collector.addMessage('Window ready to show')
      // A moment on top lifts the window above the terminal or launcher that started it.
      window.setAlwaysOnTop(true)
      window.setAlwaysOnTop(false)
      window.show()
      collector.end({ status: 'success', message: 'Window shown' })
    },
  })
}

function handleClose(window: DesktopWindow, event: VetoableEvent): void {
  const { isCloseApp } = quitGuard
  // A tray that is switched on but not shown counts as none, since a hidden window could not be
  // brought back through it.
  const trayEnabled = configStore.getTrayEnabled() && tray.isShown()
  const closeBehavior = resolveMainWindowCloseBehavior({ isCloseApp, trayEnabled, hasDockIcon: hasDockIcon() })
  // The veto has to be given before this handler returns; the question to the user is answered
  // much later. With `isCloseApp` false the close is always called off, and the quit that follows
  // a yes closes the window instead. With it true, only a save still under way holds the window.
  if (!isCloseApp || quitGuard.isSaving) event.preventDefault()
  // A close during that save reaches neither branch's question: `isCloseApp` is already true, so
  // the user is not asked again.
  if (closeBehavior === 'hide') window.hide()
  // Whoever closes the window may still count on the dictation key.
  else if (!isCloseApp) void quitGuard.confirmAndQuit({ dictationKey: isDictationSwitchedOn() })

  void observeEvent({
    event: 'window.close-event',
    context: { isCloseApp, trayEnabled, closeBehavior },
    handler: (collector) => {
      collector.addMessage('Window close event triggered')
      if (closeBehavior === 'hide') collector.addMessage('Window hidden instead of closed')
      collector.end({ status: 'success', message: 'Window close handled' })
    },
  })
}

function watchPage(window: DesktopWindow): void {
  const { page } = window
  page.on('did-finish-load', () => OBS_LOGGER.info({ event: 'window', message: 'Page finished loading' }))
  page.on('did-fail-load', ({ errorCode, errorDescription }) =>
    OBS_LOGGER.error({ event: 'crash.web', message: 'Page failed to load', context: { errorCode, errorDescription } }),
  )
  page.on('render-process-gone', (details) => handlePageCrash(window, details))
  // A page that hangs may recover, as the `responsive` listener below records, so it is reported
  // but not reloaded.
  page.on('unresponsive', () => {
    OBS_LOGGER.warn({ event: 'crash.window', message: 'Renderer process became unresponsive' })
    sentryHelper.captureMessage('Renderer process unresponsive')
  })
  page.on('responsive', () =>
    OBS_LOGGER.info({ event: 'crash.window', message: 'Renderer process became responsive again' }),
  )
}

function handlePageCrash(window: DesktopWindow, details: { reason: string; exitCode: number }): Promise<void> {
  return observeEvent({
    event: 'crash.web',
    context: details,
    handler: (collector) => {
      collector.addMessage('Renderer process crashed')
      collector.addContext({ timestamp: new Date().toISOString(), windowId: window.id, url: window.page.getURL() })
      sentryHelper.captureMessage(`Renderer process crashed: ${details.reason}`)
      collector.addMessage('Render crash details')
      // A page that ended with `clean-exit` did so in good order and is left alone; any other
      // reason, such as `oom`, leads to a reload.
      if (details.reason !== 'clean-exit') {
        collector.addMessage('Attempting to reload renderer...')
        reloadAfterCrash(window)
      }
      // The status speaks of the page that was lost, so it stays `fail` even when a reload has
      // been started.
      collector.end({ status: 'fail', message: 'Renderer process crashed' })
    },
  })
}
