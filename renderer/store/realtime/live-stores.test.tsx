/*
 * Checks the live session store from outside: saving a session as a note, the bookkeeping of
 * pending translations, and the choice of a source across list updates. One more table covers how
 * the default model for the whole system is resolved. The main process is replaced by a bridge
 * whose handlers each test supplies, and the store is reset before every test because all of them
 * share it.
 */
import { installBridge } from '@renderer/testing/bridge'
import { aMedia } from '@renderer/testing/records'
import { createEmptyRealtimeSessionContentSnapshot } from '@shared/realtime/session-content'
import { beforeEach, expect, test, vi } from 'vitest'
import { useRealtimeAppStore } from './app.store'
import { resolveGlobalRealtimeDefaultModel } from './global.store'

/**
 * Reads the state anew each time; an object taken earlier would not show later changes.
 */
const store = () => useRealtimeAppStore.getState()
/**
 * The cast lets this partial object stand in for the full source type.
 */
const source = (id: string, name = id) =>
  ({ id, name, isScreen: false, isApp: true, captureEngineSourceId: id }) as never
const segment = (id: string) => ({ id, text: id, start: 0, stop: 10 })

beforeEach(() => store().actions.reset())

// The durations test both edges of the rounding to seconds: 400 ms rounds to 0 and is lifted to 1,
// while 1500 ms gives 2. The second path has backslashes and an upper-case extension.
test.each([
  ['a recording of 400 ms', '/r/Talk.m4a', 400, { name: 'Talk.m4a', isVideo: false, fileDuration: 1 }],
  ['a film', 'C:\\r\\Talk.MOV', 1500, { name: 'Talk.MOV', isVideo: true, fileDuration: 2 }],
])('%s becomes a note with the text that the main process holds', async (_what, saveFilePath, ms, expected) => {
  // Records which call came first. Text read before the translations have settled could lack the
  // last of them.
  const order: string[] = []
  // This segment differs from the 'mirror' one put into the store below, so the saved text reveals
  // which copy was used.
  const content = { ...createEmptyRealtimeSessionContentSnapshot('app'), segments: [segment('true')] }
  const bridge = installBridge({
    'realtimeSessionAuthority.waitForTranslationsSettled': () => void order.push('settled'),
    'realtimeSessionAuthority.getSnapshot': () => {
      order.push('content')
      return { ...content, translationMap: { true: 'wahr' } }
    },
    'media.addOneRealtime': () => aMedia(7),
  })
  const { actions } = store()
  actions.appendSegments([segment('mirror')])
  // The save waits for translations only when they are enabled; without this, 'settled' would be
  // missing from the order.
  actions.setEnableTranslation(true)
  actions.setRunningInfo({ saveFilePath, recordingTimeN: ms })
  // The list can't be read, which loses nothing.
  await actions.saveToTranscribe('log')
  expect(order).toEqual(['settled', 'content'])
  expect(bridge.callsTo('media.addOneRealtime')).toEqual([
    [expect.objectContaining({ ...expected, fileType: 'real-time' }), [segment('true')], { true: 'wahr' }, 'log'],
  ])
  expect(store().runningInfo.newMedia?.id).toBe(7)
})

test('translations that arrive are no longer awaited, and none is awaited twice', () => {
  const { appendSegments, addTranslations } = store().actions
  appendSegments([segment('a')], { pendingTranslationIds: ['a'] })
  // 'a' is announced a second time here, yet must be listed once.
  appendSegments([segment('b')], { pendingTranslationIds: ['a', 'b'] })
  expect(store().pendingTranslationIds).toEqual(['a', 'b'])
  // An empty translation counts as arrived too: 'a' leaves the pending list although its text is
  // ''.
  addTranslations({ a: '' })
  expect(store()).toMatchObject({ pendingTranslationIds: ['b'], translationMap: { a: '' } })
})

test('a start keeps the list of sources and the choice, also of a window that got a new id', async () => {
  const selectRecordApp = vi.fn()
  installBridge({ 'recording.selectRecordApp': selectRecordApp })
  const { actions } = store()
  // Nothing is selected yet, so the first source is taken and announced, which is the '1' among
  // the expected calls.
  await actions.syncWindowListSelection([source('1'), source('2', 'Talk')])
  actions.setSelectedWindow(source('2', 'Talk'))
  // Window '2' is gone, but '3' bears the same name, so the choice moves there and is announced
  // again.
  expect(await actions.syncWindowListSelection([source('1'), source('3', 'Talk')])).toMatchObject({
    resolution: 'remapped',
  })
  expect(selectRecordApp.mock.calls.map(([id]) => id)).toEqual(['1', '2', '3'])
  actions.resetSession({ preserveSourceList: true })
  expect(store()).toMatchObject({ windowList: [{ id: '1' }, { id: '3' }], selectedWindow: { id: '3' } })
  actions.reset()
  expect(store()).toMatchObject({ windowList: [], selectedWindow: null })
})

// 'Base' is the fallback. A streaming model is used only if it is among the downloaded ones,
// whereas the ML engine's model and whisper's own need no such entry here.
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
