import { OBS_LOGGER } from '@main/core/logger'
import { getWindowInstance, resolveWindow } from '@main/shell/windows/open-windows'
import type { Sender } from '@platform'
import { ALL_WINDOWS } from '@shared/constants/window-pages'
import { IpcMainSendType } from '@shared/types/ipc'
import { Windows } from '@shared/types/windows'
import { CHANNEL_DEFAULT_TARGETS } from './default-targets'

export interface StoreBroadcastOptions {
  windows?: Windows | Windows[]
  /** Whether the window that asked gets the state too. Default true. */
  includeSelf?: boolean
}

/** Sends events to pages. Nothing is queued: each method answers whether any window was there to get the event. */
export class SyncDispatchAction {
  /** Goes to the channel's default windows and, when none of them is open, to every window. */
  dispatch(channel: IpcMainSendType, ...args: unknown[]): boolean {
    const targets = CHANNEL_DEFAULT_TARGETS.get(channel) ?? []
    return this.sendMessageToWindows(targets, channel, ...args) || this.broadcastMessage(channel, ...args)
  }

  dispatchWithAdditional(channel: IpcMainSendType, additional: readonly Windows[], ...args: unknown[]): boolean {
    const targets = new Set([...(CHANNEL_DEFAULT_TARGETS.get(channel) ?? []), ...additional])
    return this.dispatchToWindows(channel, [...targets], ...args)
  }

  /** Goes to exactly these windows; an empty list means the default ones. */
  dispatchToWindows(channel: IpcMainSendType, targets: readonly Windows[], ...args: unknown[]): boolean {
    return targets.length > 0 ? this.sendMessageToWindows(targets, channel, ...args) : this.dispatch(channel, ...args)
  }

  broadcastMessage(channel: IpcMainSendType, ...args: unknown[]): boolean {
    return this.sendMessageToWindows(ALL_WINDOWS, channel, ...args)
  }

  sendMessageToWindows(targets: readonly Windows[], channel: IpcMainSendType, ...args: unknown[]): boolean {
    return targets.map((target) => this.sendMessageToWindow(target, channel, ...args)).includes(true)
  }

  sendMessageToWindow(target: Windows, channel: IpcMainSendType, ...args: unknown[]): boolean {
    const window = getWindowInstance(target)
    if (!window && target === Windows.MainWindow) {
      const message = 'main window unavailable when sending message'
      OBS_LOGGER.warn({ event: 'window.dispatch', message, context: { channel } })
    }
    window?.page.send(channel, ...args)
    return window !== undefined
  }

  broadcastStoreState(namespace: string, state: unknown, options: StoreBroadcastOptions = {}, sender?: Sender): void {
    const leftOut = options.includeSelf === false ? resolveWindow(sender?.window) : undefined
    const targets = [options.windows ?? ALL_WINDOWS].flat().filter((target) => target !== leftOut)
    this.sendMessageToWindows(targets, IpcMainSendType.StoreStateBroadcast, { namespace, state })
  }
}

export const syncDispatchAction = new SyncDispatchAction()
