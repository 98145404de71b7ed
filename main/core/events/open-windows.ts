import { OBS_LOGGER } from '@main/core/logger'
import { type DesktopWindow, windows } from '@platform'
import { ALL_WINDOWS, isWindowId } from '@shared/constants/window-pages'
import type { AppEvent } from '@shared/types/events'
import { Windows } from '@shared/types/windows'

const references = new Map<Windows, DesktopWindow>()

/** Whoever creates one of the four windows records it here. Closing it is enough to have it forgotten. */
export function setWindowReference(id: Windows, window: DesktopWindow): void {
  references.set(id, window)
}

/** Never answers a destroyed window. */
export function getWindowInstance(id: Windows): DesktopWindow | undefined {
  if (!isWindowId(id)) {
    OBS_LOGGER.warn({ event: 'window.action.get-instance', message: 'Unknown window type', context: { winId: id } })
  }
  const window = references.get(id)
  return window?.isDestroyed() ? undefined : window
}

export const getMainWindow = () => getWindowInstance(Windows.MainWindow)

export function resolveWindow(window?: DesktopWindow): Windows | undefined {
  return window && ALL_WINDOWS.find((id) => references.get(id) === window)
}

/** Answers false when there is no main window to bring forward. */
export function restoreMainWindow(): boolean {
  const window = getMainWindow()
  if (!window) return false
  if (window.isMinimized()) window.restore()
  window.show()
  window.focus()
  return true
}

/** Also reaches windows that are none of the four. */
export function sendMessageToAllWindows(...event: AppEvent): void {
  for (const window of windows.getAll()) window.page.send(...event)
}

export function sendMessageToMainWindow(...event: AppEvent): void {
  const window = getMainWindow()
  if (window) {
    window.page.send(...event)
    return
  }
  OBS_LOGGER.warn({ event: 'window.main-unavailable', message: 'Main window not available, fallback to all windows' })
  sendMessageToAllWindows(...event)
}
