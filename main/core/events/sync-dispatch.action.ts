import { getWindowInstance, resolveWindow } from '@main/core/events/open-windows'
import { OBS_LOGGER } from '@main/core/logger'
import type { Sender } from '@platform'
import { ALL_WINDOWS } from '@shared/constants/window-pages'
import type { AppEvent, EventArguments } from '@shared/types/events'
import { IpcMainSendType } from '@shared/types/ipc'
import { Windows } from '@shared/types/windows'
import { CHANNEL_DEFAULT_TARGETS, type DispatchedChannel, type DispatchedEvent } from './default-targets'

export interface StoreBroadcastOptions {
  windows?: Windows | Windows[]
  /** Whether the window that asked gets the state too. Default true. */
  includeSelf?: boolean
}

/** Sends events to pages. Nothing is queued: each method answers whether any window was there to get the event. */
export class SyncDispatchAction {
  /** Goes to the channel's default windows and, when none of them is open, to every window. */
  dispatch(...event: DispatchedEvent): boolean {
    const targets = CHANNEL_DEFAULT_TARGETS.get(event[0]) ?? []
    return this.sendMessageToWindows(targets, ...event) || this.broadcastMessage(...event)
  }

  dispatchWithAdditional<Name extends DispatchedChannel>(
    channel: Name,
    additional: readonly Windows[],
    ...payload: EventArguments<Name>
  ): boolean {
    const targets = new Set([...(CHANNEL_DEFAULT_TARGETS.get(channel) ?? []), ...additional])
    return this.dispatchToWindows(channel, [...targets], ...payload)
  }

  /** Goes to exactly these windows; an empty list means the default ones. */
  dispatchToWindows<Name extends DispatchedChannel>(
    channel: Name,
    targets: readonly Windows[],
    ...payload: EventArguments<Name>
  ): boolean {
    const event = [channel, ...payload] as unknown as DispatchedEvent
    return targets.length > 0 ? this.sendMessageToWindows(targets, ...event) : this.dispatch(...event)
  }

  broadcastMessage(...event: AppEvent): boolean {
    return this.sendMessageToWindows(ALL_WINDOWS, ...event)
  }

  sendMessageToWindows(targets: readonly Windows[], ...event: AppEvent): boolean {
    return targets.map((target) => this.sendMessageToWindow(target, ...event)).includes(true)
  }

  sendMessageToWindow(target: Windows, ...event: AppEvent): boolean {
    const window = getWindowInstance(target)
    if (!window && target === Windows.MainWindow) {
      const message = 'main window unavailable when sending message'
      OBS_LOGGER.warn({ event: 'window.dispatch', message, context: { channel: event[0] } })
    }
    window?.page.send(...event)
    return window !== undefined
  }

  broadcastStoreState(namespace: string, state: unknown, options: StoreBroadcastOptions = {}, sender?: Sender): void {
    const leftOut = options.includeSelf === false ? resolveWindow(sender?.window) : undefined
    const targets = [options.windows ?? ALL_WINDOWS].flat().filter((target) => target !== leftOut)
    this.sendMessageToWindows(targets, IpcMainSendType.StoreStateBroadcast, { namespace, state })
  }
}

export const syncDispatchAction = new SyncDispatchAction()
