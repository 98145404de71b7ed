/*
 * Exercises the config store as a freshly loaded page would see it: what a saved record becomes on
 * loading, what `init` settles with the main process, and how the actions for folders, models and
 * limits behave. Each test that needs a store calls `loadStore`, which fills the storage, installs
 * a bridge with scripted answers and imports the store anew. The tests then compare the state with
 * the calls that the bridge recorded.
 */
import { installBridge } from '@renderer/testing/bridge'
import { defaultAsrFileAdvances } from '@shared/constants/transcribe/asr-advances'
import { I18nKey } from '@shared/i18n/keys'
import { WhisperLanguage } from '@shared/types/enums'
import { describe, expect, test, vi } from 'vitest'
import { defaultConfigData } from './config/config-data'

/**
 * Returns undefined. As the answer for the model folder it means that the main process names none,
 * so the saved one counts.
 */
const done = () => {}

/** A page that has just loaded, with this in its storage. */
async function loadStore(saved?: object | string, answers: Parameters<typeof installBridge>[0] = {}) {
  localStorage.clear()
  // An object is wrapped as the state of a record without a version. A string is stored as it is,
  // which allows another version number or broken JSON.
  if (saved)
    localStorage.setItem('config-storage', typeof saved === 'string' ? saved : JSON.stringify({ state: saved }))
  const settings = { trayEnabled: true }
  // The answers of a test are spread last and so replace these. Only paths that start with '/real'
  // exist unless a test says otherwise.
  const ownAnswers = {
    'app.syncRuntimeConfig': done,
    'translation.initModelPath': done,
    'app.getModelSaveLocation': done,
    'transcriptionLimiter.setSharedLimit': done,
    'utils.systemNotification': done,
    'file.exists': (path: string) => path.startsWith('/real'),
    ...answers,
  }
  const bridge = installBridge(ownAnswers, { settings })
  // The store reads its record while its module is evaluated. Without the reset, a later import
  // would return the cached module with the state of the previous test, so the storage must be
  // filled first and both imports must follow.
  vi.resetModules()
  await (await import('@renderer/config/config')).initConfig()
  const { useConfigStore } = await import('./config.store')
  return { bridge, state: useConfigStore.getState, actions: useConfigStore.getState().actions }
}

/**
 * Plays the main process refusing a folder: '/foreign' throws, other folders pass.
 */
const refuseForeign = ({ modelSaveLocation }: { modelSaveLocation: string }) => {
  if (modelSaveLocation === '/foreign') throw new Error(I18nKey.error.pathNotAllowed)
}

describe('the saved record', () => {
  // Each row gives the saved record and the fields expected from it. In the damaged one the good
  // language survives while each bad field falls back by itself, and the saved `actions: 1` must
  // not replace the real actions.
  test.each([
    ['an old language code', { language: 'zh-CN' }, { language: 'zh' }],
    ['a model that is gone', { defaultTranscribeModel: 'x', whisperModel: 'Base' }, { defaultTranscribeModel: 'Base' }],
    ['a frame rate that is too high', { realtimeAppVideoFrameRate: 60 }, { realtimeAppVideoFrameRate: 30 }],
    ['the default scene', { defaultAsrFileAdvances }, { defaultSherpaOnnxFilePreset: 'general' }],
    [
      'no scene at all',
      { language: 'de' },
      { defaultSherpaOnnxFilePreset: 'custom', defaultAsrFileAdvances: { vadBasePreset: 'general' } },
    ],
    [
      'damaged fields beside a good one',
      { language: 'ja', downloadedModels: null, whisperModel: 7, cacheLocation: {}, recordingFrameRate: 0, actions: 1 },
      { language: 'ja', downloadedModels: [], whisperModel: 'Tiny', cacheLocation: '', recordingFrameRate: 30 },
    ],
    ['another version number', '{"state":{"language":"fr"},"version":9}', { language: 'fr' }],
    ['broken JSON', '{"state":{"lang', { language: 'en' }],
  ])('%s', async (_case, saved, expected) => {
    // `init` is not called, so the repair has to happen while the record is loaded.
    const { state } = await loadStore(saved)
    expect(state()).toMatchObject({ ...expected, actions: { init: expect.any(Function) } })
  })

  test('the old key of the scene is read once and not saved again', async () => {
    const { state, actions } = await loadStore({ defaultSherpaOnnxFileAdvances: { vadPaddingMs: 400 } })
    // Any change would do here: it makes the store write its record, which the last line then
    // inspects.
    actions.setReduceSpeakerEcho(true)
    expect(state().defaultAsrFileAdvances.vadPaddingMs).toBe(400)
    expect(localStorage.getItem('config-storage')).not.toMatch(/defaultSherpaOnnxFileAdvances|actions/)
  })

  // 'zh-TW' gives 'zh'; 'en-US' gives 'auto', not English.
  test('a new installation listens for Chinese only on a Chinese system', () => {
    expect(['zh-TW', 'en-US'].map((locale) => defaultConfigData(locale).whisperLanguage)).toEqual(['zh', 'auto'])
  })
})

describe('init', () => {
  test('fills in the folders and tells the main process', async () => {
    const { state, actions, bridge } = await loadStore()
    await actions.init()
    expect(state()).toMatchObject({ audioSaveLocation: '/data/audio', cacheLocation: '/data/cache', trayEnabled: true })
    expect(bridge.callsTo('app.syncRuntimeConfig')).toEqual([[{ modelSaveLocation: '/data/models' }]])
    expect(bridge.callsTo('transcriptionLimiter.setSharedLimit')).toEqual([[1]])
  })

  // The first two rows differ in whether the folder exists: the misspelt name is corrected where
  // nothing is found under it and kept where the folder is real. The third is refused by the main
  // process and gives way to the default.
  test.each([
    ['/gone/qiullmere/models', '/gone/quillmere/models'],
    ['/real/qiullmere/models', '/real/qiullmere/models'],
    ['/foreign', '/data/models'],
  ])('the model folder %s becomes %s', async (modelSaveLocation, expected) => {
    const { state, actions } = await loadStore({ modelSaveLocation }, { 'app.syncRuntimeConfig': refuseForeign })
    await actions.init()
    expect(state().modelSaveLocation).toBe(expected)
  })

  // Both folders exist for the bridge, so existence can't decide between them. The saved
  // '/real/emptied' loses, and the single sync call already carries the new folder.
  test("the main process's model folder holds over a record that a killed browser left behind", async () => {
    const { state, actions, bridge } = await loadStore(
      { modelSaveLocation: '/real/emptied' },
      { 'app.getModelSaveLocation': () => '/real/new' },
    )
    await actions.init()
    expect(state().modelSaveLocation).toBe('/real/new')
    expect(bridge.callsTo('app.syncRuntimeConfig')).toEqual([[{ modelSaveLocation: '/real/new' }]])
  })

  test('a cache folder that has gone is reset, with a notice', async () => {
    const { state, actions, bridge } = await loadStore({ cacheLocation: '/gone' })
    await actions.init()
    expect(state().cacheLocation).toBe('/data/cache')
    expect(bridge.callsTo('utils.systemNotification')).toMatchObject([[{ title: 'Cache Directory Reset' }]])
  })
})

test('the models are found where a move has taken them since the page was loaded', async () => {
  const { state, actions, bridge } = await loadStore(
    { modelSaveLocation: '/old' },
    { 'app.getModelSaveLocation': () => '/new', 'file.readModelFolder': () => ({}) },
  )
  // Runs without `init`, so the reload itself must ask for the current folder. Reading '/old'
  // would miss the moved models, and the translation models need the new path as well.
  await actions.reloadDownloadedModels()
  expect(state().modelSaveLocation).toBe('/new')
  expect([bridge.callsTo('file.readModelFolder'), bridge.callsTo('translation.initModelPath')]).toEqual([
    [['/new']],
    [['/new']],
  ])
})

// Goes through the refusals first: a folder that the main process rejects, a cancelled dialog and
// an invalid directory. Both fields must still be empty after these, before '/good' is accepted.
test('a folder is stored only when the main process has accepted it', async () => {
  const { state, actions, bridge } = await loadStore(undefined, {
    'app.syncRuntimeConfig': refuseForeign,
    'file.selectFiles': () => undefined,
    'cache.validateDirectory': (folder: string) => ({ valid: folder === '/good' }),
    'cache.ensureCacheDirectory': done,
  })
  await expect(actions.setModelSaveLocation('/foreign')).rejects.toThrow()
  expect(await actions.setCacheLocation('')).toEqual({ success: false, error: 'cancelled' })
  bridge.answers['file.selectFiles'] = () => ['/bad']
  expect(await actions.setCacheLocation('')).toEqual({ success: false, error: 'Invalid directory' })
  expect(state()).toMatchObject({ modelSaveLocation: '', cacheLocation: '' })

  bridge.answers['file.selectFiles'] = () => ['/good']
  await actions.setCacheLocation('')
  // Names the folder in its error and succeeds for '/good' alone. The error '/data/cache'
  // therefore proves that clearing also reaches the default folder while another one is chosen.
  bridge.answers['cache.clearCacheDirectory'] = (folder: string) => ({ success: folder === '/good', error: folder })
  expect(await actions.clearCache()).toEqual({ success: false, error: '/data/cache' })
})

// Choosing 'TinyChinese' changes the Whisper model but keeps German as the language. The unknown
// name at the end changes nothing, so the model chosen before it stays the default.
test('a model that knows one language leaves the chosen one to the others', async () => {
  const { state, actions } = await loadStore()
  actions.setWhisperLanguage(WhisperLanguage.German)
  actions.setDefaultTranscribeModel('TinyChinese')
  actions.setDefaultTranscribeModel('ja-zipformer-onnx')
  actions.setDefaultTranscribeModel('unknown')
  expect(state()).toMatchObject({
    whisperModel: 'TinyChinese',
    whisperLanguage: 'de',
    sherpaOnnxModel: 'ja-zipformer-onnx',
    defaultTranscribeModel: 'ja-zipformer-onnx',
  })
})

test('the limit on transcriptions is a whole number of at least one', async () => {
  const { actions, bridge } = await loadStore()
  // Covers zero, a fraction, a negative number and NaN, which become 1, 2, 1 and 1. Awaiting each
  // call keeps the recorded order equal to the list.
  for (const limit of [0, 2.7, -3, Number.NaN]) await actions.setDefaultBatchConcurrentLimit(limit)
  expect(bridge.callsTo('transcriptionLimiter.setSharedLimit').flat()).toEqual([1, 2, 1, 1])
})
