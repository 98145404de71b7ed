/*
 * Checks the stored settings of live sessions through the real module and the browser's local
 * storage. Each case fills the storage, loads the module anew and then reads stores, snapshots or
 * saved records. The cases cover switching between presets, starting from older or damaged
 * records, giving a model to its engine and migrating a saved model.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'

const MICROPHONE = 'realtime-config-microphone-storage'

async function load(saved: Record<string, unknown> = {}) {
  // Without this the import would return the module already loaded, with stores built from the
  // storage of an earlier case. The records must be in place before the import for the same
  // reason.
  vi.resetModules()
  for (const [key, value] of Object.entries(saved)) {
    // A string is stored as it stands, which lets a case supply text that is not valid JSON.
    localStorage.setItem(key, typeof value === 'string' ? value : JSON.stringify(value))
  }
  return import('./config-scopes')
}

const stored = (key: string) => JSON.parse(localStorage.getItem(key) ?? '{}')

describe('the settings of live sessions', () => {
  beforeEach(() => localStorage.clear())

  test('keeps the own scene while another one is tried, and each source apart', async () => {
    const { realtimeConfigScopes: scopes } = await load()
    const { store } = scopes.microphone
    const { setSherpaPreset, setBase, setSherpaParams, setWhisperPreset, setWhisperAdvances } = store.getState().actions

    setSherpaPreset('custom')
    setBase({ stepMs: 900, vadFrameMs: 40 })
    setSherpaParams({ sherpaOnnxModel: 'qwen3-asr' })
    setSherpaPreset('meeting')
    // The preset brings its own step of 1000 in place of the custom 900, while the model chosen
    // under "custom" stays, as the next check shows.
    expect(store.getState()).toMatchObject({ stepMs: 1000, sileroMaxSpeechDuration: 12 })
    expect(scopes.microphone.snapshots.getSherpaParams()).toMatchObject({ sherpaOnnxModel: 'qwen3-asr' })
    setSherpaParams({ sherpaOnnxModel: 'parakeet' })
    setSherpaPreset('custom')
    // The base values of the custom scene return, but the model does not go back to 'qwen3-asr':
    // it keeps the last choice, made under "meeting".
    expect(store.getState()).toMatchObject({ stepMs: 900, vadFrameMs: 40 })
    expect(scopes.microphone.snapshots.getSherpaParams()).toMatchObject({ sherpaOnnxModel: 'parakeet' })
    setSherpaPreset('meeting')
    setWhisperPreset('speech')
    setWhisperAdvances({ threads: 2 })
    setWhisperPreset('noisy')
    // The 2 threads set under "speech" are not carried over, since the next preset brings its own
    // 4.
    expect(scopes.microphone.snapshots.getWhisperParams().advances).toMatchObject({
      segmentationMode: 'silero',
      threads: 4,
    })

    // "meeting" is active at this point, yet the custom values are saved beside it, so they
    // outlast a reload.
    expect(stored(MICROPHONE)).toMatchObject({ version: 2, state: { customBaseSnapshot: { vadFrameMs: 40 } } })
    // The other source still has its defaults, which shows that nothing done to the microphone
    // reached it.
    expect(scopes.app.store.getState()).toMatchObject({ currentSherpaPreset: 'general', stepMs: 1200, lengthMs: 8000 })
    // Loads without clearing the storage, so the new module has to find the preset that was just
    // saved.
    const again = await load()
    expect(again.realtimeConfigScopes.microphone.store.getState()).toMatchObject({ currentSherpaPreset: 'meeting' })
  })

  // A named preset wins over a saved number: "meeting" with a step of 5 gives 1000. Under "custom"
  // the saved 700 is kept, and unreadable text leads to the defaults.
  test.each([
    ['the settings of an earlier version', { state: { currentSherpaPreset: 'meeting', stepMs: 5 } }, 'meeting', 1000],
    [
      'a bare record',
      { currentSherpaPreset: 'custom', customBaseConfig: { stepMs: 700, sherpaStrategyId: 'gone' } },
      'custom',
      700,
    ],
    ['a damaged text', '{"state"', 'general', 1200],
  ])('starts a new source from %s', async (_what, legacy, currentSherpaPreset, stepMs) => {
    const { realtimeConfigScopes } = await load({ 'realtime-config-storage': legacy })
    // Expected in all three rows, also where the record names a strategy that does not exist.
    const sherpaStrategyId = 'offline.silero-vad-two-line.v1'
    expect(realtimeConfigScopes.global.store.getState()).toMatchObject({
      currentSherpaPreset,
      stepMs,
      sherpaStrategyId,
    })
  })

  test('gives a chosen model to its engine, with the language it knows', async () => {
    const { realtimeConfigScopes, switchRealtimeModel } = await load()
    const { store, snapshots } = realtimeConfigScopes.app
    // Returns the calls of a fresh callback, so an empty array means that the callback was not
    // called.
    const choose = (model: string) => {
      const onUpdate = vi.fn()
      switchRealtimeModel(model, onUpdate, store.getState().actions)
      return onUpdate.mock.calls
    }

    expect(choose('ja-zipformer-onnx')).toEqual([['ja-zipformer-onnx', true]])
    expect(snapshots.getSherpaParams()).toMatchObject({ sherpaOnnxModel: 'ja-zipformer-onnx', language: 'ja' })
    expect(choose('qwen3-asr')).toEqual([['qwen3-asr', true]])
    expect(snapshots.getSherpaParams()).toMatchObject({ sherpaOnnxModel: 'qwen3-asr', language: 'auto' })
    expect(choose('TinyEnglish')).toEqual([['TinyEnglish', false]])
    expect(snapshots.getWhisperParams()).toMatchObject({ model: 'TinyEnglish', language: 'en' })
    expect(choose('Base')).toEqual([['Base', false]])
    expect(snapshots.getWhisperParams()).toMatchObject({ model: 'Base', language: 'auto' })
    // An unknown model name is ignored and does not replace the current choice through the
    // callback.
    expect(choose('nothing')).toEqual([])
  })

  test('reads the model that earlier versions saved', async () => {
    const { migrateLegacyRealtimeModelState: migrate } = await load()
    // The older flag name is read as `isAsrModel`, and fields that do not concern the model are
    // left out.
    expect(migrate({ model: 'Small', isSherpaOnnxModel: true, params: {} })).toEqual({
      model: 'Small',
      isAsrModel: true,
    })
    // An unknown model falls back to 'Tiny', and the flag follows the fallback and not the saved
    // true.
    expect(migrate({ model: 'gone', isAsrModel: true })).toEqual({ model: 'Tiny', isAsrModel: false })
    expect(migrate('damaged')).toBeUndefined()
  })
})
