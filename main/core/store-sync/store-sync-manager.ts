/*
 * Relays store state between windows by one-way messages, with the main window as the only source.
 * A broadcast is merged into the cache and passed on at once; the first one for a store also asks
 * the main window for all of it. That answer replaces the merged parts and marks the store as
 * whole. A window's request is answered from the cache only once the store is whole, and is
 * otherwise forwarded to the main window.
 */
import { getMainWindow, sendMessageToAllWindows } from '@main/core/events/open-windows'
import { OBS_LOGGER } from '@main/core/logger'
import { ipc, type Sender, windows } from '@platform'
import { tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType } from '@shared/types/ipc'
import type { StoreStateRequest, StoreSyncMessage } from '@shared/types/store-sync'

const { StoreStateBroadcast, StoreStateRequest: StateRequest, StoreStateResponse, StoreStateSync } = IpcMainSendType

/** Passes store changes from the main window to the others, and keeps the last state for windows that open later. */
export class StoreSyncManager {
  private readonly stateCache = new Map<string, StoreSyncMessage>()
  /** Broadcasts hold only what changed: a cached store is whole once the main window has answered for it. */
  private readonly wholeStores = new Set<string>()
  private subscriptions: (() => void)[] = []

  initializeIpcHandlers(): void {
    // A second call must add nothing, or each message would be handled twice.
    if (this.subscriptions.length > 0) return
    // Looked up anew for each message, since the main window may open after the handlers are
    // registered.
    const isMain = (sender: Sender) => sender.window === getMainWindow()
    this.subscriptions = [
      listen(StoreStateBroadcast, 'broadcast', 'Broadcast state failed', (sender, message) => {
        if (isMain(sender)) this.handleStateBroadcast(message)
      }),
      listen(StateRequest, 'request', 'Handle state request failed', (sender, request) => {
        this.handleStateRequest(sender, request)
      }),
      listen(StoreStateResponse, 'response', 'Handle state response failed', (sender, message) => {
        if (isMain(sender)) this.handleStateResponse(message)
      }),
    ]
    debug('ipc', 'IPC handlers initialized')
  }

  /**
   * Does not ask whether the store is whole, so fields that no broadcast has named yet may be
   * missing.
   */
  getCachedState(storeName: string): StoreSyncMessage | undefined {
    return this.stateCache.get(storeName)
  }

  getCachedStores(): string[] {
    return [...this.stateCache.keys()]
  }

  clearStoreCache(storeName: string): void {
    this.stateCache.delete(storeName)
    // A name left behind here would let the next partial broadcast pass for a whole store.
    this.wholeStores.delete(storeName)
    debug('cache', 'Store cache cleared', { storeName })
  }

  clearAllCache(): void {
    this.stateCache.clear()
    this.wholeStores.clear()
    debug('cache', 'All cache cleared')
  }

  destroy(): void {
    // `splice(0)` also empties the list, without which `initializeIpcHandlers` would take itself
    // for done and register nothing.
    for (const unsubscribe of this.subscriptions.splice(0)) unsubscribe()
    this.clearAllCache()
    OBS_LOGGER.info({ event: 'store.sync.destroy', message: 'Store sync manager destroyed' })
  }

  private handleStateBroadcast(message: StoreSyncMessage): void {
    const { storeName } = message
    const cached = this.stateCache.get(storeName)
    // Merged by top-level key: `{ model: 'Tiny', useVad: true }` and then `{ model: 'Base' }` give
    // `{ model: 'Base', useVad: true }`. A nested object is replaced, not merged.
    const stateChanges = { ...cached?.stateChanges, ...message.stateChanges }
    this.stateCache.set(storeName, { storeName, stateChanges, timestamp: Date.now() })
    sendMessageToAllWindows(StoreStateSync, message)
    // Asked only when nothing was cached before this broadcast, so later ones cause no further
    // requests until the cache is cleared.
    if (!cached) getMainWindow()?.page.send(StateRequest, { storeName, timestamp: Date.now() })
    debug('broadcast', 'State broadcasted', { storeName, windowCount: windows.getAll().length })
  }

  private handleStateRequest(sender: Sender, request: StoreStateRequest): void {
    const context = { storeName: request.storeName }
    const mainWindow = getMainWindow()
    const cached = this.wholeStores.has(request.storeName) && this.stateCache.get(request.storeName)
    if (cached) {
      sender.send(StoreStateResponse, cached)
      debug('request', 'Responded with cached state', context)
    } else if (mainWindow) {
      mainWindow.page.send(StateRequest, request)
      debug('request', 'Forwarded state request to main window', context)
    } else {
      OBS_LOGGER.warn({ event: 'store.sync.request', message: 'Main window not available for state request', context })
    }
  }

  private handleStateResponse(message: StoreSyncMessage): void {
    const { storeName } = message
    // Replaces what broadcasts had gathered instead of merging with it, since the answer counts as
    // the whole store.
    this.stateCache.set(storeName, message)
    this.wholeStores.add(storeName)
    // Nobody keeps note of which window asked, so the answer goes to all but the main one.
    const others = windows.getAll().filter((window) => window !== getMainWindow())
    for (const window of others) window.page.send(StoreStateResponse, message)
    debug('response', 'State response broadcasted', { storeName, windowCount: others.length })
  }
}

function debug(step: string, message: string, context?: Record<string, unknown>): void {
  OBS_LOGGER.debug({ event: `store.sync.${step}`, message, context })
}

/** These messages are one-way, so a failure can only be logged. */
function listen(
  channel: IpcMainSendType.StoreStateBroadcast | IpcMainSendType.StoreStateRequest | IpcMainSendType.StoreStateResponse,
  step: string,
  failure: string,
  handle: (sender: Sender, message: StoreSyncMessage) => void,
): () => void {
  return ipc.on(channel, (sender, received) => {
    const message = received as StoreSyncMessage
    try {
      handle(sender, message)
    } catch (error) {
      // `message` may be null here, which may be the very reason why the handler threw.
      const details = { context: { storeName: message?.storeName }, extra: { error: tryGetErrorMessage(error) } }
      OBS_LOGGER.error({ event: `store.sync.${step}`, message: failure, ...details })
    }
  })
}

export const storeSyncManager = new StoreSyncManager()
