/*
 * Keeps copies of one zustand store in step across windows by exchanging IPC messages that carry
 * the store's name. Once the store exists, its role decides what runs: the main window watches its
 * own state, gathers changed fields and sends them in batches, and a child window applies what
 * arrives. A child also asks once for the full state, because batches hold only what changed after
 * it began to listen. Either role hands back a stop function, which runs when the page is hidden
 * for good.
 */
import { listenManyIPC } from '@renderer/ipc/listen'
import { OBS_LOGGER, observeOperation } from '@renderer/services/log'
import { tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType } from '@shared/types/ipc'
import type { StoreStateRequest, StoreSyncMessage } from '@shared/types/store-sync'
import type { StateCreator, StoreApi, StoreMutatorIdentifier } from 'zustand'
import { detectStateDiff, getFieldsToSync, pickFields, type SyncedFields } from './state-diff'
import { isMainWindow } from './window-role'

const DEFAULT_DEBOUNCE_MS = 100
const REQUEST_STATE_AFTER_MS = 100

export interface StoreSyncOptions<State> extends SyncedFields<State> {
  /** Ties the copies of one store together across windows. */
  storeName: string
  /** The quiet time before changes are sent. */
  debounceMs?: number
  /** Applied in a child window after the changes. */
  transform?: (state: State) => State
  /** Forces the window's role. */
  isMainWindow?: boolean
}

type Mutators = [StoreMutatorIdentifier, unknown][]
type Stop = () => void

/**
 * Mirrors fields of a store from the main window into the child windows. Changes travel that one way only.
 * Use: `create<State>()(windowStoreSync<State>({ storeName: 'name' })((set) => ...))`.
 */
export function windowStoreSync<State extends object>(options: StoreSyncOptions<State>) {
  return <Outer extends Mutators = [], Inner extends Mutators = []>(
    creator: StateCreator<State, Outer, Inner>,
  ): StateCreator<State, Outer, Inner> =>
    (set, get, store) => {
      // The store exists only once its creator has returned.
      setTimeout(() => initialize(store as StoreApi<State>, options))
      // The creator gets set, get and store unwrapped, so syncing relies on subscribing to the
      // store and not on intercepting its writes.
      return creator(set, get, store)
    }
}

function initialize<State extends object>(store: StoreApi<State>, options: StoreSyncOptions<State>): void {
  // An explicit false counts too: it makes this window a child whatever isMainWindow() would say.
  const isMain = options.isMainWindow ?? isMainWindow()
  const context = { storeName: options.storeName, role: isMain ? 'main' : 'child' }
  OBS_LOGGER.info({ event: 'store-sync.middleware.init', message: 'Store sync middleware initialized', context })
  // The optional chaining also covers an environment without a window object. The store then works
  // on its own, unsynced.
  if (!globalThis.window?.shellBridge) {
    const message = 'IPC renderer is unavailable, skip store sync IPC setup'
    OBS_LOGGER.warn({ event: 'store-sync.ipc-unavailable', message, context })
    return
  }
  observed('initialize', context, 'Store sync initialized', 'Store sync initialization failed', () => {
    const stop = isMain ? produce(store, options) : consume(store, options)
    // Not "beforeunload": a page that is asked to close may well stay.
    window.addEventListener('pagehide', () =>
      observed('cleanup', context, 'Store sync cleaned up', 'Store sync cleanup failed', stop),
    )
  })
}

function produce<State extends object>(store: StoreApi<State>, options: StoreSyncOptions<State>): Stop {
  const { storeName, debounceMs = DEFAULT_DEBOUNCE_MS } = options
  let pending: Record<string, unknown> = {}
  let timer: ReturnType<typeof setTimeout> | undefined

  // Both the batches and the full answer take this shape, so a child can handle them with one
  // function.
  const message = (stateChanges: Record<string, unknown>): StoreSyncMessage => ({
    storeName,
    stateChanges,
    timestamp: Date.now(),
  })

  const broadcast = () => {
    debug('broadcast', 'Broadcasting state changes', { changedKeys: Object.keys(pending) })
    window.shellBridge.send(IpcMainSendType.StoreStateBroadcast, message(pending))
    // Emptied only after the send: if sending throws, the fields stay and go out with the next
    // batch.
    pending = {}
  }

  const stopWatching = store.subscribe((state, previous) => {
    // Zustand calls subscribers inside setState, so an error left uncaught here would surface in
    // whichever code changed the store.
    try {
      const { hasChanges, changes, changedPaths } = detectStateDiff(previous, state, options)
      if (!hasChanges) return
      debug('state-changed', 'State changes detected', { changedPaths })
      // Later values win for each field. With the default delay, { a: 1 } at 0 ms and { a: 2, b: 3
      // } at 50 ms leave as one message, { a: 2, b: 3 }, at about 150 ms.
      pending = { ...pending, ...changes }
      clearTimeout(timer)
      timer = setTimeout(broadcast, debounceMs)
    } catch (error) {
      const extra = { error: tryGetErrorMessage(error) }
      OBS_LOGGER.error({ event: 'store-sync.watcher-error', message: 'Error in state watcher', extra })
    }
  })

  const stopListening = listenManyIPC({
    [IpcMainSendType.StoreStateRequest]: (request: StoreStateRequest) => {
      if (request.storeName !== storeName) return
      debug('respond-state', 'Responding to state request')
      const state = store.getState()
      // Taken from the current state and not from the pending batch, which stays queued. A child
      // may therefore receive the same value twice, which does no harm as values are set, not
      // added.
      const fields = pickFields(state, getFieldsToSync(state, options))
      window.shellBridge.send(IpcMainSendType.StoreStateResponse, message(fields))
    },
  })

  return () => {
    clearTimeout(timer)
    stopWatching()
    stopListening()
  }
}

function consume<State extends object>(store: StoreApi<State>, options: StoreSyncOptions<State>): Stop {
  const { storeName, transform = (state) => state } = options

  const apply = ({ stateChanges, ...message }: StoreSyncMessage) => {
    if (message.storeName !== storeName) return
    // Only what is left of the message after stateChanges was split off goes into the log context,
    // so the synced values are not logged here.
    observed('apply', { ...message, role: 'child' }, 'State sync applied', 'Failed to apply state sync', () => {
      const state = store.getState()
      // This window's own options decide which fields it accepts. A field the message lacks is
      // skipped, so it keeps its value here instead of becoming undefined.
      const changedKeys = getFieldsToSync(state, options).filter((field) => Object.hasOwn(stateChanges, field))
      // The true replaces the whole state, so a transform must return all of it, actions included.
      // A field it leaves out is gone from the store.
      store.setState(transform({ ...state, ...pickFields(stateChanges, changedKeys) }), true)
      return { changedKeys }
    })
  }
  // Listening starts before the request below is sent, so the answer finds its listener in place.
  const stopListening = listenManyIPC({
    [IpcMainSendType.StoreStateSync]: apply,
    [IpcMainSendType.StoreStateResponse]: apply,
  })

  const timer = setTimeout(() => {
    debug('request-state', 'Requesting full state from main window')
    window.shellBridge.send(IpcMainSendType.StoreStateRequest, { storeName, timestamp: Date.now() })
  }, REQUEST_STATE_AFTER_MS)

  return () => {
    // A window that closes before the delay is over sends no request.
    clearTimeout(timer)
    stopListening()
  }
}

function debug(step: string, message: string, extra?: Record<string, unknown>): void {
  OBS_LOGGER.debug({ event: `store-sync.${step}`, message, extra })
}

/** Runs the work at once and logs its outcome, with whatever it returns. A failure goes no further. */
function observed(
  step: string,
  context: Record<string, unknown>,
  success: string,
  failure: string,
  work: () => unknown,
) {
  void observeOperation({
    event: `store-sync.${step}`,
    context,
    // Errors end here as a "fail" entry, so callers cannot tell from a return value whether the
    // work succeeded. Work that returns undefined adds nothing to the entry, since spreading
    // undefined gives an empty object.
    handler: (collector) => {
      try {
        collector.end({ status: 'success', message: success, extra: { ...(work() as object) } })
      } catch (error) {
        collector.end({ status: 'fail', message: failure, extra: { error: tryGetErrorMessage(error) } })
      }
    },
  })
}
