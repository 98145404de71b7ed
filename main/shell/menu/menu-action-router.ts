/*
 * Decides where a menu command runs. `execute` looks the id up in the router's map: a handler
 * found there runs in this process, and any other id is sent to the main window's page as a
 * message with its payload and a timestamp. Some handlers use that same forwarding themselves,
 * after a log record or a check of their own. Failures end in the log.
 */
import { getMainWindow, getWindowInstance } from '@main/core/events/open-windows'
import { OBS_LOGGER } from '@main/core/logger'
import { observeEvent } from '@main/core/observe-event'
import { handleDictationAction, isDictationSwitchedOn } from '@main/dictation/menu-command'
import { DictationWindowManager } from '@main/dictation/window/dictation-window-manager'
import { quitGuard } from '@main/shell/quit/quit-guard'
import { switchDevTools, windowsAction } from '@main/windows/windows.action'
import { type MenuActionEvent, MenuActionId } from '@shared/menu/menu-action'
import { IpcMainSendType } from '@shared/types/ipc'
import { Windows } from '@shared/types/windows'

type Handler = (payload: unknown) => unknown

/**
 * An id missing here is no mistake: it is forwarded to the page. An entry is needed only where
 * this process has something to do first or instead.
 */
const DEFAULT_HANDLERS: Partial<Record<MenuActionId, Handler>> = {
  [MenuActionId.DEVELOPER_TOGGLE_DEVTOOLS]: () => {
    OBS_LOGGER.debug({ event: 'menu.developer-toggle-devtools', message: 'Toggling devtools' })
    return windowsAction.toggleDevTools()
  },
  [MenuActionId.DEVELOPER_TOGGLE_CAPTION_WINDOW_DEVTOOLS]: () => toggleWindowDevTools(Windows.CaptionWindow),
  [MenuActionId.DEVELOPER_TOGGLE_GLOBAL_REALTIME_WINDOW_DEVTOOLS]: () =>
    toggleWindowDevTools(Windows.GlobalRealtimeWindow),
  [MenuActionId.DEVELOPER_TOGGLE_DICTATION_WINDOW_DEVTOOLS]: () => toggleWindowDevTools(Windows.DictationWindow),
  [MenuActionId.DEVELOPER_TOGGLE_DICTATION_DEBUG]: () => {
    const window = DictationWindowManager.shared
    window.setDebugMode(!window.isDebugMode())
  },
  // The state is read at each click, not when the menu is built. While dictation is switched off,
  // the page gets the command instead.
  [MenuActionId.TRANSCRIPTION_VOICE_DICTATION]: () =>
    isDictationSwitchedOn() ? handleDictationAction() : forwardToRenderer(MenuActionId.TRANSCRIPTION_VOICE_DICTATION),
  [MenuActionId.FILE_EXIT]: () => {
    OBS_LOGGER.info({ event: 'menu.file-exit', message: 'Quitting application via menu' })
    return quitGuard.confirmAndQuit()
  },
  [MenuActionId.TRAY_STOP_TASK]: () => {
    OBS_LOGGER.info({ event: 'menu.tray-stop-task', message: 'Stopping current task via tray' })
    return forwardToRenderer(MenuActionId.TRAY_STOP_TASK)
  },
}

/** Runs the few commands that belong to the main process and hands all others to the main window. */
export class MenuActionRouter {
  /**
   * Each router copies the defaults into a map of its own, so `register` changes this router only.
   * Registering an id that is already there replaces its handler.
   */
  private readonly handlers = new Map(Object.entries(DEFAULT_HANDLERS))

  register(actionId: MenuActionId, handler: Handler): void {
    this.handlers.set(actionId, handler)
  }

  /** Never rejects: a menu has nobody to tell. */
  async execute(actionId: MenuActionId, payload?: unknown): Promise<void> {
    try {
      const handler = this.handlers.get(actionId)
      // The `await` is what brings a handler's rejected promise into the `catch`; without it only
      // errors thrown at once would be caught.
      await (handler ? handler(payload) : forwardToRenderer(actionId, payload))
    } catch (error) {
      OBS_LOGGER.error({
        event: 'menu.action.execute-failed',
        message: 'Failed to execute action',
        context: { actionId },
        extra: { error: String(error) },
      })
    }
  }
}

function forwardToRenderer(actionId: MenuActionId, payload?: unknown): Promise<void> {
  return observeEvent({
    event: 'menu.forward-to-renderer',
    context: { actionId },
    handler: (collector) => {
      const window = getMainWindow()
      // The command is dropped, not queued: a window opened later does not receive it.
      if (!window) return collector.end({ status: 'fail', message: 'Main window not ready, forwarding skipped' })
      collector.addMessage('Forwarding action to renderer')
      collector.addContext({ payload })
      const event: MenuActionEvent = { actionId, payload, timestamp: Date.now() }
      window.page.send(IpcMainSendType.MenuAction, event)
      collector.end({ status: 'success', message: 'Action forwarded to renderer' })
    },
  })
}

function toggleWindowDevTools(windowName: Windows): void {
  const page = getWindowInstance(windowName)?.page
  const record = (outcome: string, message: string) => ({
    event: `menu.developer.window-devtools.${outcome}`,
    message,
    context: { windowName },
  })
  // `switchDevTools` both switches and tells the new state, so it must be called just once per
  // command; a second call to find out the state would undo the first.
  if (!page) OBS_LOGGER.warn(record('unavailable', 'Target window is not available'))
  else if (switchDevTools(page)) OBS_LOGGER.info(record('open', 'Window devtools opened'))
  else OBS_LOGGER.info(record('close', 'Window devtools closed'))
}
