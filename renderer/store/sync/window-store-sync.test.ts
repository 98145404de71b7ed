// @vitest-environment happy-dom
import { IpcMainSendType } from '@shared/types/ipc'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { create } from 'zustand'
import { isMainWindow } from './window-role'
import { type StoreSyncOptions, windowStoreSync } from './window-store-sync'

const { StoreStateBroadcast, StoreStateRequest, StoreStateResponse, StoreStateSync } = IpcMainSendType
const initial = { ui: { size: 1 }, model: 'Tiny', text: '', actions: {} }
type State = typeof initial

const send = vi.fn()
const listeners = new Map<string, (message: unknown) => void>()
/**
 * Plays a message from the main process. Without a listener on the channel nothing happens.
 */
const deliver = (channel: string, stateChanges?: object, storeName = 'live') =>
  listeners.get(channel)?.({ storeName, stateChanges, timestamp: 1 })

function createStore(options: Partial<StoreSyncOptions<State>>) {
  const store = create<State>()(
    windowStoreSync<State>({ storeName: 'live', excludeFields: ['text'], ...options })(() => initial),
  )
  // Lets whatever was scheduled on creation happen before the test goes on.
  vi.runAllTimers()
  return store
}

beforeEach(() => {
  // Must come before a store is created, so that its timers are the fake ones.
  vi.useFakeTimers()
  send.mockClear()
  listeners.clear()
  const on = (channel: string, listener: (message: unknown) => void) => {
    listeners.set(channel, listener)
    return () => listeners.delete(channel)
  }
  Object.assign(window, { shellBridge: { send, on } })
})
afterEach(() => vi.useRealTimers())

test('the main window sends a burst of changes as one message, and its whole state on request', () => {
  const store = createStore({ isMainWindow: true, deepCompare: true })
  // Nothing here may travel: `ui` is rebuilt with equal content, `text` is excluded and `actions`
  // is never sent.
  store.setState({ ui: { size: 1 }, text: 'stays here', actions: {} })
  vi.runAllTimers()
  expect(send).not.toHaveBeenCalled()

  store.setState({ model: 'Base' })
  // The second change comes 60 ms after the first and still joins its message, so 'Base' is never
  // sent.
  vi.advanceTimersByTime(60)
  store.setState({ model: 'Small', ui: { size: 2 } })
  vi.runAllTimers()
  // Goes unanswered, as the name is not that of this store; the next request gets the one response
  // expected below.
  deliver(StoreStateRequest, undefined, 'another store')
  deliver(StoreStateRequest)
  const whole = { model: 'Small', ui: { size: 2 } }
  expect(send.mock.calls.map(([channel, message]) => [channel, message.stateChanges])).toEqual([
    [StoreStateBroadcast, whole],
    [StoreStateResponse, whole],
  ])
})

test('a child window asks once, takes only synchronised fields and sends no changes', () => {
  const store = createStore({ isMainWindow: false, transform: (state) => ({ ...state, model: `${state.model}!` }) })
  // Of these four fields only `model` is taken, and `transform` makes it 'Base!'. `text` is
  // excluded, `unknown` is not in the state and `actions` must survive the null.
  deliver(StoreStateResponse, { model: 'Base', text: 'no', unknown: 1, actions: null })
  deliver(StoreStateSync, { ui: { size: 9 } }, 'another store')
  vi.runAllTimers()
  expect(store.getState()).toEqual({ ...initial, model: 'Base!' })
  // The single message is the request for the state; taking in the answer must not send anything
  // back.
  expect(send.mock.calls.map(([channel]) => channel)).toEqual([StoreStateRequest])
})

test.each([
  ['caption', '/main.html', false],
  ['', '/caption.html?window=MainWindow', true],
  ['', '/main.html?window=CaptionWindow', false],
  [' ', '/global-realtime.html', false],
  ['', '/notes/7', true],
])('the role of the page named "%s" at %s', (name, address, isMain) => {
  // A name decides first, so 'caption' wins over the address. A blank one is trimmed away, then
  // the role in the query decides, and last the page: '7' is no child window's page, so it counts
  // as main.
  Object.assign(window, { _CUSTOM_WINDOW_NAME: name })
  history.replaceState(null, '', address)
  expect(isMainWindow()).toBe(isMain)
})
