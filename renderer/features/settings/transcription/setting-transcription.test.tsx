/*
 * Checks the transcription settings from the user's side: it works the controls by their
 * accessible names and then reads the stores, the notices or the calls to the bridge. The stores
 * are the real ones and are reset before each test, while the main process is a double whose
 * answers a test can replace. The GPU engine has a group of its own that draws just its row and
 * ends downloads by hand.
 */
import { useParamsForm } from '@renderer/features/transcribe/dialog/use-params-form'
import { assembleFileTranscribeRunHistoryParams } from '@renderer/features/transcribe/values/run-params'
import { useConfigStore } from '@renderer/store/config.store'
import { whisperStore } from '@renderer/store/whisper.store'
import { refuse } from '@renderer/testing/answers'
import { type BridgeDouble, installBridge } from '@renderer/testing/bridge'
import { press, show } from '@renderer/testing/screen'
import { sendError, sendSuccess } from '@renderer/utils/notification'
import { MlEngineAsrModel } from '@shared/models/ml-engine-models'
import { DownloadResult } from '@shared/types/download'
import { SherpaOnnxModel, WhisperModel } from '@shared/types/enums'
import { IpcMainSendType } from '@shared/types/ipc'
import { act, renderHook, screen, waitFor } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { GpuEngineRow } from './gpu-engine-row'
import { SettingTranscription } from './setting-transcription'

// The notices become mocks, so they can be counted and none is shown.
vi.mock('@renderer/utils/notification')

let bridge: BridgeDouble
/**
 * Reads the state at each call; a state kept in a variable would be out of date after the next
 * change.
 */
const config = () => useConfigStore.getState()
const defaults = () => whisperStore.getState().defaultParams
const picker = (name: string) => screen.getByRole<HTMLButtonElement>('combobox', { name })

async function showWith(...models: string[]) {
  // The models are chosen one after another, so the last is the default and the earlier ones can
  // show whether they leave a trace. With none given, the initial default stays.
  for (const model of models) config().actions.setDefaultTranscribeModel(model)
  await show(<SettingTranscription />)
}

async function choose(list: string, option: string | RegExp) {
  await userEvent.click(picker(list))
  await userEvent.click(await screen.findByRole('option', { name: option }))
}

beforeEach(() => {
  vi.clearAllMocks()
  bridge = installBridge()
  // Every model counts as downloaded here, so a chosen default is also the one shown; tests that
  // need a gap narrow the lists themselves.
  useConfigStore.setState({
    ...useConfigStore.getInitialState(),
    downloadedModels: Object.values(WhisperModel),
    downloadedSherpaOnnxModels: Object.values(SherpaOnnxModel),
    downloadedMlEngineAsrModels: Object.values(MlEngineAsrModel),
  })
  whisperStore.setState(whisperStore.getInitialState())
})

// A model for a single language shows that language and locks the picker; Base knows several and
// leaves it open on Auto.
test.each([
  ['BaseEnglish', 'English', true],
  ['ru-zipformer-onnx', 'Russian', true],
  ['Base', 'Auto', false],
])('with %s the language is %s (locked: %s)', async (model, language, isLocked) => {
  await showWith(model)
  expect([picker('Spoken language').textContent, picker('Spoken language').disabled]).toEqual([language, isLocked])
  // The engine row is drawn on Windows only, so its tests further down draw it directly.
  expect(screen.queryByRole('radio', { name: 'CUDA' })).toBeNull()
})

test('while the default model is not there, the one is shown that new transcriptions take', async () => {
  useConfigStore.setState({ downloadedModels: [WhisperModel.Base], downloadedMlEngineAsrModels: [] })
  await showWith('TinyEnglish')
  // TinyEnglish is the stored default but only Base is downloaded, so Base is shown, along with
  // its open choice of language.
  expect([picker('Default model').textContent, picker('Spoken language').textContent]).toEqual(['Base', 'Auto'])
  act(() => useConfigStore.setState({ downloadedModels: [WhisperModel.Base, WhisperModel.TinyEnglish] }))
  expect(picker('Default model').textContent).toBe('Tiny English')
})

test('the selected model decides which languages can be had, not an earlier one', async () => {
  await showWith('TinyEnglish', 'qwen3-asr')
  await choose('Spoken language', 'Italian')
  // Italian is disabled for this model, so the click changes nothing and the list stays open for
  // the next one.
  expect(config().whisperLanguage).toBe('auto')
  await userEvent.click(screen.getByRole('option', { name: 'Japanese' }))
  expect(config().whisperLanguage).toBe('ja')
})

test('a whisper scene brings its values; tuning that changes none of them stays that scene', async () => {
  await showWith('Tiny')
  await choose('Scene', /^Noisy/)
  const noisy = { fileScenePreset: 'noisy', fileSceneCustom: false, fileAudioDenoise: 'light', isUseGPU: false }
  expect(defaults()).toMatchObject(noisy)

  await press('Fine-tune this scene')
  // The GPU and the translation are no part of a scene's values, so changing them must leave the
  // preset at noisy.
  await press('Use the GPU', 'switch')
  await press('Translate to English', 'switch')
  await press('Confirm')
  await waitFor(() => expect(defaults()).toMatchObject({ ...noisy, isTranslateToEnglish: true, isUseGPU: true }))

  await userEvent.click(await screen.findByRole('button', { name: 'Fine-tune this scene' }))
  await press('Greedy', 'radio')
  await press('Confirm')
  // Greedy does change a value of the scene: the preset turns to custom, and the base preset still
  // tells where the tuning began.
  await waitFor(() => expect(defaults()).toMatchObject({ fileScenePreset: 'custom', fileSceneBasePreset: 'noisy' }))
})

test('the other engines have a scene of their own, and share the noise reduction', async () => {
  await showWith('en-zipformer-onnx')
  await choose('Scene', /^Noisy/)
  expect(config().defaultSherpaOnnxFilePreset).toBe('noisy')
  // Whisper's preset stays at general; only the noise reduction crosses over.
  expect(defaults()).toMatchObject({ fileScenePreset: 'general', fileAudioDenoise: 'light' })
})

// Each row lists what its engine must carry over: whisper its beam size of 6 and the GPU, the
// other its voice detection preset.
test.each([
  ['Base', { engine: 'whisper', isUseGPU: true, fileScenePreset: 'noisy', strategy: { beamSize: 6 } }],
  ['en-zipformer-onnx', { engine: 'sherpa-onnx', advances: { vadPreset: 'noisy' } }],
])('with %s, a new file starts from what was chosen here', async (model, expected) => {
  useConfigStore.setState({
    downloadedModels: [WhisperModel.Tiny, WhisperModel.Base],
    downloadedSherpaOnnxModels: [SherpaOnnxModel.EnglishZipformer],
  })
  await showWith(model)
  await press('Use the GPU', 'switch')
  await choose('Scene', /^Noisy/)
  // Starts the form as a new transcription would and turns its first values into run parameters,
  // so the whole way from the settings to a run is covered.
  const { initialValues } = renderHook(useParamsForm).result.current
  expect(assembleFileTranscribeRunHistoryParams(initialValues)).toMatchObject({
    ...expected,
    model,
    fileAudioDenoise: 'light',
  })
})

test('the limit changes only when the main process has taken it', async () => {
  await showWith()
  await choose('Files at the same time', '10')
  // The first attempt is rejected, so the old limit of 1 stays and one error is shown. Only after
  // an answer is set up does the same choice store 10.
  expect(picker('Files at the same time').textContent).toBe('1')
  expect(sendError).toHaveBeenCalledOnce()
  bridge.answers['transcriptionLimiter.setSharedLimit'] = () => {}
  await choose('Files at the same time', '10')
  expect(config().defaultBatchConcurrentLimit).toBe(10)
})

describe('the GPU engine', () => {
  // Holds the resolver of each download in the order they began, so a test can end them by index
  // and at any time. Resolving with a rejected promise makes the download itself reject.
  let downloads: ((result: DownloadResult | Promise<never>) => void)[]
  // Gives the engine, the count of success notices and the count of errors; ['CUDA', 1, 0] is a
  // switch that was made and announced once.
  const outcome = () => [
    config().whisperGPUEngine,
    ...[sendSuccess, sendError].map((s) => vi.mocked(s).mock.calls.length),
  ]

  // Sets up the answers before the row is drawn, then chooses CUDA. With the libraries lacking,
  // the choice leads to a question, and the download starts after Confirm.
  async function chooseCuda(lacksLibraries: boolean, setEngine: () => unknown = () => true) {
    downloads = []
    Object.assign(bridge.answers, {
      'whisperUtils.isNeedDownloadCudaLibs': () => lacksLibraries,
      'whisperUtils.setWhisperGPUEngine': setEngine,
      'whisperUtils.downloadCUDA': () => new Promise((end) => downloads.push(end)),
    })
    await show(<GpuEngineRow />)
    await press('CUDA', 'radio')
  }

  // An answer of false and a rejected call must end alike: the engine stays Vulkan and one error
  // is shown.
  test.each([
    ['made', () => true, ['CUDA', 1, 0]],
    ['refused', () => false, ['Vulkan', 0, 1]],
    ['failed', refuse('disk full'), ['Vulkan', 0, 1]],
  ])('a switch that is %s is announced as that', async (_, setEngine, expected) => {
    await chooseCuda(false, setEngine)
    expect(outcome()).toEqual(expected)
  })

  test.each([
    ['finishes', () => DownloadResult.Finish, ['CUDA', 1, 0]],
    ['fails', () => DownloadResult.Failed, ['Vulkan', 0, 1]],
    ['cannot be unpacked', refuse('damaged'), ['Vulkan', 0, 1]],
  ])('when the download %s, the dialog closes by itself', async (_, result, expected) => {
    await chooseCuda(true)
    await press('Confirm')
    act(() => bridge.emit(IpcMainSendType.DownloadCUDAProgress, { percentage: 40, downloadedBytes: 2048 }))
    // 2048 bytes divided by 1024 are shown as 2.0 KB.
    expect(screen.getByRole('dialog').textContent).toMatch(/2\.0 KB.*40%/)
    // The async act lets the steps that follow the answer run before the outcome is read.
    await act(async () => downloads[0]!(result()))
    expect(outcome()).toEqual(expected)
    await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  })

  test('the late answer of a cancelled download does not end the next one', async () => {
    await chooseCuda(true)
    await press('Confirm')
    await press('Close')
    // Close only asks; this second press confirms, and the cancel call goes out.
    await press('Cancel Download')
    expect(bridge.callsTo('whisperUtils.cancelDownloadCUDA')).toHaveLength(1)
    await press('CUDA', 'radio')
    await press('Confirm')
    // Ends the first download while the second is running. The engine stays Vulkan without a
    // notice, and the open dialog still stands at 0%.
    await act(async () => downloads[0]!(DownloadResult.Finish))
    expect([downloads.length, ...outcome()]).toEqual([2, 'Vulkan', 0, 0])
    expect(screen.getByRole('dialog').textContent).toContain('0%')
  })
})
