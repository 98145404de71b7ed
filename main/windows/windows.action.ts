import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import type { Bounds, DesktopWindow, Page, Sender } from '@platform'
import { tryGetErrorMessage } from '@shared/log/errors'
import { Windows } from '@shared/types/windows'
import { getMainWindow, getWindowInstance } from '../core/events/open-windows'
import {
  bindChildWindowLifecycle,
  createChildWindow,
  isOpenableByPages,
  loadChildWindowEntry,
  placeChildWindow,
} from './child-window'

export class WindowsAction {
  /** Answers false for a window that pages may not open. It goes with the page, as does the session that it shows. */
  async openChildWindow(id: Windows, keepClear: Bounds | undefined, sender: Sender): Promise<boolean> {
    const window = await this.showChildWindow(id, keepClear)
    window?.once(
      'closed',
      sender.onGone(() => window.close()),
    )
    return window !== undefined
  }

  /**
   * One that is open already comes to the front. `keepClear` is a part of the screen that the window should leave in
   * reach.
   */
  async showChildWindow(id: Windows, keepClear?: Bounds): Promise<DesktopWindow | undefined> {
    if (!isOpenableByPages(id)) {
      const message = 'Open child window not supported for this window type'
      OBS_LOGGER.warn({ event: 'window.action.open.unsupported', message, context: { winId: id } })
      return undefined
    }
    const open = getWindowInstance(id)
    if (open) {
      placeChildWindow(id, open, keepClear)
      open.show()
      open.focus()
      return open
    }
    const window = createChildWindow(id)
    bindChildWindowLifecycle(id, window, keepClear)
    await loadChildWindowEntry(window, id)
    return window
  }

  closeWindow(id: Windows): void {
    if (id === Windows.MainWindow) {
      const message = 'close main window not in here'
      OBS_LOGGER.warn({ event: 'window_action.close-main-window-not-in-here', message })
      return
    }
    getWindowInstance(id)?.close()
  }

  /** The close button of our own title bar: it does what the desktop's would, asking or hiding included. */
  requestClose(sender: Sender): void {
    sender.window.close()
  }

  /** What a title bar has to know when its page loads; later changes come as events. */
  getFrameState({ window }: Sender) {
    return { hasDesktopFrame: window.hasDesktopFrame, isMaximized: window.isMaximized(), isFocused: window.isFocused() }
  }

  toggleDevTools(): Promise<void> {
    return observeOperation({
      event: 'window.action.devtools.toggle',
      handler: (collector) => {
        const page = getMainWindow()?.page
        if (!page) return collector.end({ status: 'fail', message: 'Main window not available' })
        try {
          collector.end({ status: 'success', message: `Developer tools ${switchDevTools(page) ? 'opened' : 'closed'}` })
        } catch (error) {
          const extra = { error: tryGetErrorMessage(error) }
          collector.end({ status: 'fail', message: 'Toggle developer tools failed', extra })
        }
      },
    })
  }
}

/** Answers true when it opened them. */
export function switchDevTools(page: Page): boolean {
  const wereOpen = page.isDevToolsOpened()
  if (wereOpen) page.closeDevTools()
  else page.openDevTools()
  return !wereOpen
}

export const windowsAction = new WindowsAction()
