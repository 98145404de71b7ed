/*
 * Drives the shared manager, and the action that reads its cache, through windows that exist only
 * in memory. `send` delivers a message as if a window had sent it, and `receivedOn` tells what a
 * window got. Each test begins with new windows, an empty cache and newly registered handlers.
 */
import { ipc, type MemoryWindow } from '@platform/testing'
import { IpcMainSendType } from '@shared/types/ipc'
import { Windows } from '@shared/types/windows'
import { beforeEach, expect, test, vi } from 'vitest'
import { destroyAllWindows, openMemoryWindow, receivedOn } from '../../../tests/support/memory-windows'
import { storeSyncManager } from './store-sync-manager'
import { syncStoreAction } from './sync-store.action'

// Vitest lifts this above the imports, so the manager gets the testing platform too.
vi.mock('@platform', () => import('@platform/testing'))

const { StoreStateBroadcast, StoreStateRequest, StoreStateResponse, StoreStateSync } = IpcMainSendType
let main: MemoryWindow
let child: MemoryWindow

const send = (from: MemoryWindow, channel: IpcMainSendType, stateChanges?: object, storeName = 'live') =>
  ipc.deliver(from.sender, channel, { storeName, stateChanges, timestamp: 1 })

beforeEach(() => {
  destroyAllWindows()
  // All tests share one manager, whose cache would otherwise carry over from one to the next.
  storeSyncManager.destroy()
  storeSyncManager.initializeIpcHandlers()
  // The second call must change nothing: doubled listeners would double the messages counted
  // below.
  storeSyncManager.initializeIpcHandlers()
  main = openMemoryWindow(Windows.MainWindow)
  child = openMemoryWindow(Windows.GlobalRealtimeWindow)
})

test('a child window is never answered with half a store', () => {
  send(main, StoreStateBroadcast, { model: 'Tiny' })
  expect(receivedOn(child, StoreStateSync)).toMatchObject([{ stateChanges: { model: 'Tiny' } }])
  expect(receivedOn(main, StoreStateRequest)).toHaveLength(1)

  send(child, StoreStateRequest)
  // Only `model` is cached so far, so the request went on to the main window instead.
  expect(receivedOn(child, StoreStateResponse)).toEqual([])

  send(main, StoreStateResponse, { model: 'Tiny', useVad: true })
  send(main, StoreStateBroadcast, { model: 'Base' })
  send(child, StoreStateRequest)
  expect(receivedOn(child, StoreStateResponse)).toMatchObject([
    { stateChanges: { model: 'Tiny', useVad: true } },
    { stateChanges: { model: 'Base', useVad: true } },
  ])
  // One came from the first broadcast and one was forwarded for the child. The second broadcast
  // found a cached store, and the last request was answered from it.
  expect(receivedOn(main, StoreStateRequest)).toHaveLength(2)
  expect(receivedOn(main, StoreStateResponse)).toEqual([])
})

test('only the main window changes a store, and a broken message harms nothing', () => {
  send(child, StoreStateBroadcast, { model: 'Tiny' })
  send(child, StoreStateResponse, { model: 'Tiny' })
  // Reading `storeName` of null throws in the handler, and `listen` catches that.
  ipc.deliver(main.sender, StoreStateBroadcast, null)
  expect(storeSyncManager.getCachedStores()).toEqual([])
})

test.each([
  [undefined, 'whisper', 'BaseChinese', 'zh'],
  [{ model: 'Tiny', language: '', isTranslateToEnglish: true }, 'whisper', 'Tiny', ''],
  [{ model: 'zh-zipformer', language: 'en' }, 'sherpa', 'BaseChinese', 'en'],
  [{ model: 'own.onnx' }, 'sherpa', 'BaseChinese', 'zh'],
  [{ model: 'en-zipformer-onnx' }, 'sherpa', 'BaseChinese', 'zh'],
])('dictation with the settings %o', (general, engine, whisperModel, language) => {
  // A broadcast is enough here: the settings are read from the cache even while the store is not
  // whole.
  send(main, StoreStateBroadcast, { general }, 'dictation')
  const { args, params } = syncStoreAction.getWhisperStreamParams()
  expect(syncStoreAction.getEngineType()).toBe(engine)
  expect(params).toMatchObject({ model: whisperModel, language })
  expect(args[1]?.endsWith(`${whisperModel}.bin`)).toBe(true)
  expect(args.includes('--translate')).toBe(whisperModel === 'Tiny')
})
