import { OBS_LOGGER } from '@main/core/logger'
import { observeEvent } from '@main/core/observe-event'
import type { DesktopWindow, WindowOpenAnswer } from '@platform'
import { isWindowId } from '@shared/constants/window-pages'
import type { Windows } from '@shared/types/windows'
import { bindChildWindowLifecycle, isOpenableByPages } from './child-window'
import { strToObj } from './window-features'

const DENY = { action: 'deny' } as const

/** A page may open a blank window that names one of ours, and nothing else. Web links never get this far. */
export function initWindowOpenHandler(window: DesktopWindow): void {
  window.page.setWindowOpenHandler(({ url, features }) => {
    try {
      return decide(url, strToObj(features))
    } catch {
      return DENY
    }
  })
}

function decide(url: string, features: Record<string, unknown>): WindowOpenAnswer {
  // Whose storage a window gets, and whether it has developer tools, is not for a page to say.
  const { winId, partition, devTools, ...options } = features
  void observeEvent({
    event: 'window-open.handle',
    context: { url, winId, features },
    handler: (collector) => {
      collector.addMessage('Handling window open request')
      if (isWindowId(winId)) collector.end({ status: 'success', message: 'Window open request validated' })
      else collector.end({ status: 'fail', message: 'Invalid window id', context: { invalidWinId: winId } })
    },
  })
  if (!isWindowId(winId) || url !== 'about:blank') return DENY
  return { action: 'allow', options, onCreated: (child) => handleOpenNewWindow(winId, child) }
}

function handleOpenNewWindow(winId: Windows, child: DesktopWindow): void {
  void observeEvent({
    event: 'window-open.child-created',
    context: { winId, windowId: child.id },
    handler: (collector) => {
      collector.addMessage('Child window created')
      if (isOpenableByPages(winId)) bindChildWindowLifecycle(winId, child)
      else
        OBS_LOGGER.error({ event: 'window.action.child', message: 'Child window not configured', context: { winId } })
      collector.end({ status: 'success', message: 'Child window handled' })
    },
  })
}
