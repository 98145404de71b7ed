/*
 * Checks the live stores through their state and actions: awaited translations, the selected
 * source, the default model and what survives in storage. The app store is shared by the tests and
 * reset before each one, while the last test loads fresh copies of the global store to play
 * several windows.
 */
import { installBridge } from '@renderer/testing/bridge'
import { beforeEach, expect, test, vi } from 'vitest'
import { useRealtimeAppStore } from './app.store'
import { resolveGlobalRealtimeDefaultModel, useGlobalRealtimeStore } from './global.store'

const store = () => useRealtimeAppStore.getState()
const source = (id: string, name = id) =>
  ({ id, name, isScreen: false, isApp: true, captureEngineSourceId: id }) as never
const segment = (id: string) => ({ id, text: id, start: 0, stop: 10 })

beforeEach(() => store().actions.reset())

test('translations that arrive are no longer awaited, and none is awaited twice', () => {
  const { appendSegments, addTranslations } = store().actions
  appendSegments([segment('a')], { pendingTranslationIds: ['a'] })
  // 'a' is passed as pending a second time, yet must be listed once.
  appendSegments([segment('b')], { pendingTranslationIds: ['a', 'b'] })
  expect(store().pendingTranslationIds).toEqual(['a', 'b'])
  // An empty translation still counts as arrived, because the store looks for the key and not for
  // a text.
  addTranslations({ a: '' })
  expect(store()).toMatchObject({ pendingTranslationIds: ['b'], translationMap: { a: '' } })
})

test('a start keeps the list of sources and the choice, also of a window that got a new id', async () => {
  const selectRecordApp = vi.fn()
  installBridge({ 'recording.selectRecordApp': selectRecordApp })
  const { actions } = store()
  await actions.syncWindowListSelection([source('1'), source('2', 'Talk')])
  actions.setSelectedWindow(source('2', 'Talk'))
  expect(await actions.syncWindowListSelection([source('1'), source('3', 'Talk')])).toMatchObject({
    resolution: 'remapped',
  })
  // '1' comes from the first sync, '2' from the explicit choice, and '3' from the second sync,
  // which finds 'Talk' again under its new id.
  expect(selectRecordApp.mock.calls.map(([id]) => id)).toEqual(['1', '2', '3'])
  actions.resetSession({ preserveSourceList: true })
  expect(store()).toMatchObject({ windowList: [{ id: '1' }, { id: '3' }], selectedWindow: { id: '3' } })
  actions.reset()
  expect(store()).toMatchObject({ windowList: [], selectedWindow: null })
})

test.each([
  ['the ML engine’s model', { defaultTranscribeModel: 'qwen3-asr' }, { model: 'qwen3-asr', isAsrModel: true }],
  ['a streaming model', { defaultTranscribeModel: 'en-zipformer-onnx' }, { model: 'Base', isAsrModel: false }],
  [
    'a streaming model that is there',
    { defaultTranscribeModel: 'en-zipformer-onnx', downloadedSherpaOnnxModels: ['en-zipformer-onnx'] },
    { model: 'en-zipformer-onnx', isAsrModel: true },
  ],
  ['whisper’s own', { defaultTranscribeModel: 'Small' }, { model: 'Small', isAsrModel: false }],
])('the whole system listens with %s', (_which, choices, expected) => {
  expect(resolveGlobalRealtimeDefaultModel({ whisperModel: 'Base', ...choices })).toEqual(expected)
})

test('a saved record that lacks the size of the text keeps the rest', async () => {
  // Version 0 with a single ui field stands for an old record; the two absent fields must come
  // from the defaults.
  localStorage.setItem(
    'global-realtime-storage',
    JSON.stringify({ state: { ui: { isAutoScroll: false } }, version: 0 }),
  )
  await useGlobalRealtimeStore.persist.rehydrate()
  expect(useGlobalRealtimeStore.getState().ui).toEqual({
    fontSize: 14,
    isAutoScroll: false,
    isEnableTranslation: false,
  })
})

test('the floating window stays unpinned, though the main window saves the same record', async () => {
  // Resetting the modules makes the import build a new store, as a new window would, while
  // localStorage stays shared.
  const openWindow = async () => {
    vi.resetModules()
    return (await import('./global.store')).useGlobalRealtimeStore.getState()
  }
  // Both stores exist before either changes, so the main one still holds its old pin value when it
  // saves the font size.
  const [main, floating] = [await openWindow(), await openWindow()]
  floating.actions.setAlwaysOnTop(false)
  main.actions.setUI({ fontSize: 15 })
  expect(await openWindow()).toMatchObject({ isAlwaysOnTop: false, ui: { fontSize: 15 } })
})
