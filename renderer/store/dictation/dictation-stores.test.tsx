import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { ShortcutActionId, TriggerType } from '@shared/dictation/keys'
import { Language, RunningStatus, SherpaOnnxModel, WhisperLanguage, WhisperModel } from '@shared/types/enums'
import { beforeEach, expect, test } from 'vitest'
import { useConfigStore } from '../config.store'
import { getDictationWindowOptions, useDictationConfigStore } from './dictation-config.store'
import { useDictationRuntimeStore } from './dictation-runtime.store'
import { useShortcutStore } from './shortcut.store'

const config = () => useDictationConfigStore.getState()
const runtime = () => useDictationRuntimeStore.getState()
const shortcuts = () => useShortcutStore.getState()
const toggle = () => shortcuts().configs.get(ShortcutActionId.DICTATION_TOGGLE)

let bridge: BridgeDouble

beforeEach(() => {
  localStorage.clear()
  useDictationConfigStore.setState(useDictationConfigStore.getInitialState())
  useDictationRuntimeStore.setState(useDictationRuntimeStore.getInitialState())
  useShortcutStore.setState(useShortcutStore.getInitialState())
  bridge = installBridge({
    'shortcut.rebindAllShortcuts': () => true,
    'dictationSystem.closeDictationWindow': () => {},
    'dictationSystem.setHabits': () => {},
  })
})

test('a running engine is marked for a new start when a change concerns it, until the change is taken back', async () => {
  await config().actions.setEnabled(true)
  config().actions.markConfigChanged()
  runtime().actions.setStatus(RunningStatus.Paused)

  config().actions.updateConfig({ saveOption: 'SAVE', typingMethod: 'clipboard' })
  expect([runtime().pending, config().system.configVersion]).toEqual([false, 0])
  expect(bridge.callsTo('dictationSystem.setHabits')).toEqual([
    [{ typingMethod: 'clipboard', completeTranscription: false }],
  ])

  config().actions.setModel(WhisperModel.TinyEnglish)
  expect([runtime().pending, config().system.configVersion]).toEqual([true, 1])
  config().actions.setModel(WhisperModel.Base)
  expect([runtime().pending, config().system.pendingConfigApply]).toEqual([false, false])

  config().actions.setRealtimeSherpaPreset('meeting')
  expect(config().system.configVersion).toBe(1)
  config().actions.setRealtimeWhisperPreset('meeting')
  expect([runtime().pending, config().system.configVersion]).toEqual([true, 2])
})

test('dictation expects the language of the menus until it is switched on, and keeps it when it goes off again', async () => {
  for (const language of [Language.German, Language.French]) {
    useConfigStore.setState({ language })
    expect(config().general.language).toBe(language)
    // As at the next start.
    await useDictationConfigStore.persist.rehydrate()
  }
  for (const isEnabled of [true, false]) await config().actions.setEnabled(isEnabled)
  await useDictationConfigStore.persist.rehydrate()
  useConfigStore.setState({ language: Language.English })
  expect(config().general.language).toBe(WhisperLanguage.French)
})

test('the engine gets the settings of its kind', () => {
  config().actions.updateConfig({ language: WhisperLanguage.French, completeTranscription: true })
  expect(getDictationWindowOptions()).toMatchObject({
    engineType: 'whisper',
    model: WhisperModel.Base,
    engineParams: {
      language: 'fr',
      advances: { useGPU: true, length: 8000, step: 1500, isWaitDictationDone: true },
      realtime: { silenceThresholdMs: 700 },
    },
  })
  config().actions.setModel(SherpaOnnxModel.ChineseEnglishZipformer)
  expect(getDictationWindowOptions()).toMatchObject({
    engineType: 'sherpa',
    engineParams: { language: 'zh', advances: { useVad: true, voiceEnhance: false, threads: 4 } },
  })
  // A model of one language leaves the chosen one to the next.
  config().actions.setModel(WhisperModel.TinyEnglish)
  expect(getDictationWindowOptions().engineParams).toMatchObject({ language: 'en' })
  config().actions.setModel(WhisperModel.Base)
  expect(getDictationWindowOptions().engineParams).toMatchObject({ language: 'fr' })
})

test('what was saved comes back, also from an older version, and a damaged value alone is lost', async () => {
  const load = async (state: object, version: number) => {
    localStorage.setItem('dictation-config-storage-v2', JSON.stringify({ state, version }))
    await useDictationConfigStore.persist.rehydrate()
  }
  await load({ general: { model: 'Tiny', typingMethod: 'shouted', aiPromptId: 7 }, system: { isEnabled: true } }, 2)
  expect(config().general).toMatchObject({ model: 'Tiny', typingMethod: 'direct', aiPromptId: 7, language: 'en' })
  expect(config().system).toMatchObject({ isEnabled: true, configVersion: 0 })

  const realtime = { currentSherpaPreset: 'custom', customBaseConfig: { stepMs: 1234 } }
  await load({ general: { language: 'fr' }, realtime }, 1)
  expect(config().general.language).toBe('fr')
  expect(config().realtime).toMatchObject({ stepMs: 1234, lengthMs: 5000, currentWhisperPreset: 'general' })
})

test('the key follows dictation and its trigger method, and a refused key is a failure', async () => {
  localStorage.setItem(
    'shortcut-storage',
    JSON.stringify({
      state: {
        configs: [
          ['dictation.cancel', { id: 'dictation.cancel', triggerType: 'esc', keys: [] }],
          ['dictation.toggle', { id: 'dictation.toggle', triggerType: 'custom', keys: ['ControlLeft', 'KeyK'] }],
        ],
      },
    }),
  )
  await useShortcutStore.persist.rehydrate()
  expect([...shortcuts().configs.keys()]).toEqual([ShortcutActionId.DICTATION_TOGGLE])

  config().actions.updateConfig({ shortcutMode: 'LONG_PRESS' })
  expect(await config().actions.setEnabled(true)).toBe(true)
  expect(bridge.callsTo('shortcut.rebindAllShortcuts').at(-1)).toEqual([[toggle()]])
  expect(toggle()).toMatchObject({
    enabled: true,
    triggerType: TriggerType.CUSTOM,
    keys: ['ControlLeft', 'KeyK'],
    longPress: expect.any(Number),
    doubleClick: 0,
  })
  expect(shortcuts().actions.getShortcutStatus(ShortcutActionId.DICTATION_TOGGLE)).toBe('registered')

  bridge.answers['shortcut.rebindAllShortcuts'] = () => false
  expect(await config().actions.setEnabled(true)).toBe(false)
  expect(shortcuts().actions.getShortcutStatus(ShortcutActionId.DICTATION_TOGGLE)).toBe('failed')
  expect(await shortcuts().actions.updateShortcut(ShortcutActionId.DICTATION_CANCEL, {})).toBe(false)
})

test.each([
  ['en', ['hello wor', 'hello world'], 'hello world'],
  ['en', ['hello world', 'hello'], 'hello'],
  ['en', ['Hello,', 'world'], 'Hello, world'],
  ['zh', ['你好', '世界'], '你好，世界'],
  ['zh', ['你好。', '世界'], '你好。世界'],
])('recognised text is joined as its language does (%s: %j)', (locale, texts, joined) => {
  const { handleRealtimePayload } = runtime().actions
  for (const text of texts) handleRealtimePayload({ text, isNew: true }, { locale })
  expect(runtime().transcribeText).toBe(joined)
})

test('a preview stands at the end until the final text takes its place', () => {
  const { handleRealtimePayload } = runtime().actions
  handleRealtimePayload({ text: 'a', isNew: true })
  handleRealtimePayload({ text: 'b', isNew: false })
  handleRealtimePayload({ text: 'bc', isNew: false })
  expect(runtime().transcribeText).toBe('a bc')
  handleRealtimePayload({ text: 'x', isNew: true })
  expect(runtime().transcribes).toEqual([
    { text: 'a', isNew: true },
    { text: 'x', isNew: true },
  ])
})
