/*
 * Tests the model settings through the rendered tabs, and the change of the model folder through
 * its handler. A fake download center stands behind the stores: its bridge answers and records the
 * IPC calls, its inventory says what is on disk, and `report` and `end` drive the downloads. Each
 * test first sets answers and inventory, then presses buttons, and finally checks the recorded
 * calls, the mocked notifications and dialogs, or the stores. The stores are shared between tests,
 * so whatever `beforeEach` doesn't reset must be put back by the test that changed it.
 */
import { showAlert, showConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { initConfig } from '@renderer/config/config'
import { testReport } from '@renderer/features/benchmark/testing'
import { restartDictation } from '@renderer/features/dictation/switch/dictation-switch'
import { startDownloadCenter, taskOf } from '@renderer/features/downloads/testing'
import { usePerformanceStore } from '@renderer/store/benchmark.store'
import { useConfigStore } from '@renderer/store/config.store'
import { useDictationConfigStore } from '@renderer/store/dictation/dictation-config.store'
import { useDictationRuntimeStore } from '@renderer/store/dictation/dictation-runtime.store'
import { getDownloadStoreState } from '@renderer/store/download.store'
import { useSpeakerDiarizationTaskStore } from '@renderer/store/speaker-diarization.store'
import { useTaskStore } from '@renderer/store/tasks.store'
import { refuse } from '@renderer/testing/answers'
import { dismissNotification, sendError, sendLoading, sendSuccess } from '@renderer/utils/notification'
import { DEFAULT_WHISPER_MANIFEST, WhisperModelData } from '@shared/models/whisper-models'
import { DownloadResult } from '@shared/types/download'
import { SherpaOnnxModel, WhisperModel } from '@shared/types/enums'
import { WaitsFor } from '@shared/types/record-status'
import { act, fireEvent, render, screen, within } from '@testing-library/react'
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { onChangeModelLocation } from './change-model-location'
import { checkModelInUse } from './model-in-use'
import { SettingDownload } from './setting-download'
import { SettingModelItems } from './setting-model-items'

vi.mock('@renderer/utils/notification')
vi.mock('@renderer/components/dialog/alert-dialog-provider')
vi.mock('@renderer/features/dictation/switch/dictation-switch')

let center: ReturnType<typeof startDownloadCenter>
/**
 * Replaces only the named answers; those set earlier stay.
 */
const answer = (answers: typeof center.bridge.answers) => Object.assign(center.bridge.answers, answers)
const row = (name: string) => within(screen.getByRole('listitem', { name }))
/**
 * Many rows have a button of the same name, so the row's title, which describes the button, picks
 * the right one. The async `act` lets the promises behind the click settle.
 */
const press = (model: string, name: string) =>
  act(async () => screen.getByRole('button', { name, description: model }).click())
const speakers = useSpeakerDiarizationTaskStore.getState().actions
/**
 * Replaces the whole queue with one task, of which only the model is filled in.
 */
const queueRunOf = (model: string) => useTaskStore.setState({ waitingTasks: [{ params: { model } } as never] })

async function openTab(name: string) {
  await act(async () => render(<SettingDownload />))
  fireEvent.click(screen.getByRole('radio', { name }))
}

beforeEach(async () => {
  vi.clearAllMocks()
  // `clearAllMocks` forgets the calls but keeps implementations, so an answer that a test gave to
  // the question must be set back.
  vi.mocked(showConfirm).mockResolvedValue(true)
  useTaskStore.setState({ waitingTasks: [] })
  speakers.reset()
  center = startDownloadCenter()
  answer({
    'file.isModelInUse': () => false,
    'app.syncRuntimeConfig': () => {},
    'translation.initModelPath': () => {},
    'translation.readModelFolder': () => [],
  })
  // Comes last, since the configuration is loaded through the bridge and needs the answers above.
  await initConfig()
})

test("a manifest's facts are shown and asked for; what it leaves out stays", async () => {
  const [tiny] = DEFAULT_WHISPER_MANIFEST.models
  // An empty `sources` must not displace the built-in address, and `constructor`, which every
  // object inherits, must not pass for a known badge.
  const entry = { ...tiny, sizeBytes: 2 ** 31, sha256: 'abc', sources: [], badges: ['new', 'constructor'] }
  // The first two entries describe the same model; the size and hash expected below are those of
  // the second.
  answer({ 'file.getCachedWhisperModelManifest': () => ({ models: [tiny, entry, { appFileName: 'other.bin' }] }) })
  await openTab('Official')
  expect(screen.getByRole('listitem', { name: 'Tiny' }).textContent).toMatch(/^Tiny2\.0 GBNewThe smallest/)
  await press('Tiny', 'Download')
  expect(center.requests()).toMatchObject([{ tag: 'Tiny', sha256: 'abc', sources: [tiny?.sources[0]?.url] }])
})

// The columns are the tab, the row's title, the model's id, and what the inventory holds once the
// files are there.
test.each([
  ['Realtime', 'English', 'en-zipformer-onnx', { sherpaOnnxModels: ['en-zipformer-onnx'] }],
  ['Realtime', 'Qwen3-ASR', 'qwen3-asr', { mlEngineAsrModels: ['qwen3-asr'] }],
  ['Other', 'Voice Enhancement', 'dtln-voice-enhance', { isDtlnModelDownloaded: true }],
])('%s: %s is downloaded, unpacked, and deleted by its id', async (tab, title, id, found) => {
  await openTab(tab)
  await press(title, 'Download')
  // Only the request to cancel is checked. The fake download goes on, so that the same one can
  // still be reported and ended below.
  await press(title, 'Cancel')
  expect(center.bridge.callsTo('download.cancel')).toEqual([[[center.requests()[0]?.cancelId]]])
  center.report(id, 100)
  expect(row(title).getByRole('button', { name: 'Cancel' })).toHaveProperty('disabled', true)

  // Must be set before the download ends, or the row would have no model to delete afterwards.
  Object.assign(center.inventory, found)
  await center.end(id)
  expect(center.bridge.callsTo('utils.unpackZip')).toHaveLength(1)
  answer({ 'file.deleteModel': () => {} })
  await press(title, 'Delete')
  expect(center.bridge.callsTo('file.deleteModel')).toEqual([[id]])
  expect(sendSuccess).toHaveBeenLastCalledWith('success.modelDeleteSuccess', expect.anything())
})

test('a download that waits for a slot says so and can be cancelled, and one that failed stays marked', async () => {
  await openTab('Official')
  // Tiny and Base take the slots, so Small has to wait.
  for (const model of ['Tiny', 'Base', 'Small']) await press(model, 'Download')
  row('Small').getByText('Waiting to start')
  // The bridge answers that the model is free, so this true comes from the window's own queue.
  expect(await checkModelInUse('Small')).toBe(true)
  await press('Small', 'Cancel')
  await center.end('Tiny', DownloadResult.Failed)
  // The failure of Tiny frees a slot, but Small was cancelled while it waited and must not start
  // any more.
  expect(center.requests().map(({ tag }) => tag)).toEqual(['Tiny', 'Base'])
  row('Tiny').getByText(/Download failed/)

  await press('Small', 'Download')
  await press('Tiny', 'Download')
  // Base still runs and Small has taken the free slot, so Tiny waits without a request. Waiting is
  // enough to hide its old failure.
  expect(center.requests().at(-1)?.tag).toBe('Small')
  expect(row('Tiny').queryByText(/Download failed/)).toBeNull()
})

test('what a download left when it broke off, even before the last start, is shown and can be deleted', async () => {
  center.inventory.unfinished = { Small: 50 * 1_048_576 }
  // The fake deletion empties the list of leftovers, so the notice goes only if the row learns of
  // it.
  answer({ 'file.deleteModel': () => Object.assign(center.inventory, { unfinished: {} }) })
  await openTab('Official')
  row('Small').getByText(/^50.0 MB of an unfinished download/)
  // Small isn't downloaded and its own button says Download; this Delete belongs to the unfinished
  // download.
  await press('Small', 'Delete')
  expect(center.bridge.callsTo('file.deleteModel')).toEqual([['Small']])
  expect(row('Small').queryByText(/unfinished/)).toBeNull()
})

// Goes through three obstacles in turn: a queued run, the choice for dictation, and a deletion
// that fails.
test('a model that is needed is not deleted, and a failed deletion is no success', async () => {
  center.inventory.sherpaOnnxModels = [SherpaOnnxModel.EnglishZipformer]
  await openTab('Realtime')
  queueRunOf('en-zipformer-onnx')
  await press('English', 'Delete')
  expect(showAlert).toHaveBeenCalledWith('warning.modelInUse')
  expect(center.bridge.callsTo('file.deleteModel')).toEqual([])

  const { system, general } = useDictationConfigStore.getState()
  // Registered before the change, so that the settings are put back even if an expectation below
  // fails.
  onTestFinished(() => void useDictationConfigStore.setState({ system, general }))
  useDictationConfigStore.setState({
    system: { ...system, isEnabled: true },
    general: { ...general, model: 'en-zipformer-onnx' },
  })
  // Takes the place of the earlier queued run, which leaves dictation as the only holder of the
  // model.
  queueRunOf('Tiny')
  await press('English', 'Delete')
  expect(showAlert).toHaveBeenLastCalledWith('warning.modelHeldByDictation')
  useDictationConfigStore.setState({ system, general })

  // Nothing in the window holds the model any more, so the request gets through and the bridge's
  // refusal is what the user sees.
  answer({ 'file.deleteModel': refuse('EBUSY') })
  await press('English', 'Delete')
  expect(sendError).toHaveBeenCalledWith('EBUSY')
  expect(sendSuccess).not.toHaveBeenCalled()
})

test('a damaged model can be deleted while a transcription waits for it to come anew', async () => {
  center.inventory.models = [WhisperModel.Tiny]
  answer({ 'file.deleteModel': () => {} })
  // The task needs an id here, because `holdUpTasks` finds it by that.
  useTaskStore.setState({ waitingTasks: [{ id: 1, params: { model: 'Tiny' } } as never] })
  // A task held up for its model doesn't count as using it; otherwise the damaged file could not
  // be removed.
  useTaskStore.getState().actions.holdUpTasks({ 1: WaitsFor.Model })
  await openTab('Official')
  await press('Tiny', 'Delete')
  expect(center.bridge.callsTo('file.deleteModel')).toEqual([['Tiny']])
})

test('dictation lets go of a model before that is deleted, once another was chosen for it', async () => {
  onTestFinished(() => useDictationRuntimeStore.setState({ pending: false }))
  useDictationRuntimeStore.setState({ pending: true })
  center.inventory.models = [WhisperModel.Tiny]
  // Checked inside the answer, because that proves the order: dictation has restarted by the time
  // the deletion is asked for.
  answer({ 'file.deleteModel': () => expect(restartDictation).toHaveBeenCalledOnce() })
  await openTab('Official')
  await press('Tiny', 'Delete')
  expect(center.bridge.callsTo('file.deleteModel')).toHaveLength(1)
  // An expectation that fails inside the answer only rejects the call, and would come out here as
  // an error notice.
  expect(sendError).not.toHaveBeenCalled()
})

test('deleting the chosen whisper model chooses another', async () => {
  center.inventory.models = [WhisperModel.Tiny, WhisperModel.Small]
  // Takes Tiny off the inventory, so the reload after the deletion finds Small as the first model,
  // and that becomes the choice.
  answer({ 'file.deleteModel': () => center.inventory.models.shift() })
  await openTab('Official')
  await press('Tiny', 'Delete')
  expect(useConfigStore.getState().whisperModel).toBe('Small')
})

test('a model without a public source is offered for import instead', async () => {
  answer({
    'file.selectFiles': () => ['/home/tiny.zh.bin'],
    'file.importWhisperModel': () => {
      // The models are read again after an import, and the button turns to Delete only if the new
      // one is found then.
      center.inventory.models = [WhisperModel.TinyChinese]
      return { type: 'success', value: { model: 'TinyChinese', message: 'download.import.done' } }
    },
  })
  await openTab('Community')
  await press('Tiny Chinese', 'Import')
  // The second argument is the current model folder, into which the file is imported.
  expect(center.bridge.callsTo('file.importWhisperModel')).toEqual([['/home/tiny.zh.bin', '/models']])
  expect(sendSuccess).toHaveBeenCalledWith('Tiny Chinese was imported', expect.anything())
  expect(row('Tiny Chinese').getByRole('button').textContent).toBe('Delete')
})

test("with a benchmark's profile the rows say what suits this machine", () => {
  const report = testReport()
  report.recommendationProfile!.recommendedConfig.fileTranscribe.whisperPreferredModel = WhisperModel.Small
  const { Base, Small, Medium: heavy } = WhisperModelData
  // Carries the general recommendation on purpose: the benchmark's hint has to displace it, so
  // only "High load" is expected.
  const Medium = { ...heavy, badges: ['recommended' as const] }
  usePerformanceStore.setState({ latestReport: report })
  onTestFinished(() => void usePerformanceStore.setState({ latestReport: null }))
  render(<SettingModelItems models={[Base, Small, Medium]} />)
  // With the `g` flag `match` returns null and not an empty list when nothing fits, hence the null
  // for Base.
  const hintsOf = ({ textContent }: HTMLElement) => textContent.match(/Recommended( Whisper model)?|High load|safer/g)
  expect(screen.getAllByRole('listitem').map(hintsOf)).toEqual([
    null,
    ['Recommended', 'Recommended Whisper model'],
    ['High load'],
  ])
})

describe('a new model folder', () => {
  const folder = () => useConfigStore.getState().modelSaveLocation

  // Each row gives one reason to refuse: a space in the path, a folder inside the old one, two
  // kinds of waiting work, and work that starts late. In the last, the model is free until
  // `showConfirm` has been called, so the first check passes and the second refuses.
  test.each([
    ['/my models', () => {}, 'modelPathInvalid'],
    ['/models/inner', () => {}, 'modelPathNested'],
    ['/while-speakers-are-separated', () => speakers.enqueueTask({ runHistoryId: 1, mediaId: 1 }), 'modelPathInUse'],
    ['/while-queued', () => queueRunOf('Tiny'), 'modelPathInUse'],
    [
      '/started-during-the-question',
      () => answer({ 'file.isModelInUse': () => vi.mocked(showConfirm).mock.calls.length > 0 }),
      'modelPathInUse',
    ],
  ])('%s is refused', async (path, prepare, warning) => {
    // Runs inside the test, since `beforeEach` would wipe out anything prepared earlier.
    prepare()
    await onChangeModelLocation(path)
    expect(showAlert).toHaveBeenCalledWith(`warning.${warning}`)
    expect(folder()).toBe('/models')
  })

  test('is not taken when the question is dismissed', async () => {
    vi.mocked(showConfirm).mockResolvedValue(false)
    await onChangeModelLocation('/models2')
    expect(folder()).toBe('/models')
  })

  test.each([true, false])('is taken, moving the models: %s', async (isMove) => {
    // Plays a user who sets the box and then confirms; the choice comes through `onChange`, not
    // through the returned value.
    vi.mocked(showConfirm).mockImplementation(async (question) => {
      if (typeof question !== 'string') question.option?.onChange(isMove)
      return true
    })
    answer({ 'file.moveFolderFilesToNewLocation': () => {} })
    // The cancelled download leaves something in the history, so that clearing it can be seen.
    await center.queue(taskOf('Tiny'))
    await center.end('Tiny', DownloadResult.Cancel)
    await onChangeModelLocation('/models2')
    expect(getDownloadStoreState().history).toEqual([])
    expect(center.bridge.callsTo('file.moveFolderFilesToNewLocation')).toEqual(isMove ? [['/models', '/models2']] : [])
    // The last read of a model folder must name the new one, or the list would still show what the
    // old one held.
    expect([folder(), center.bridge.callsTo('file.readModelFolder').at(-1)]).toEqual(['/models2', ['/models2']])
  })

  test.each(['/models', '/models2'])('%s takes the place of a missing disk without a question', async (path) => {
    // For `/models` the disk is back, and choosing the same folder ends there. For `/models2` it
    // is still missing, so there is nothing to move or to ask, and the folder is just taken over.
    Object.assign(center.inventory, { isMissing: path !== '/models' })
    useConfigStore.setState({ isModelFolderMissing: true })
    await onChangeModelLocation(path)
    expect([showConfirm, showAlert].map((box) => vi.mocked(box).mock.calls)).toEqual([[], []])
    expect([folder(), center.bridge.callsTo('file.moveFolderFilesToNewLocation')]).toEqual([path, []])
  })

  test.each([
    ['not taken when the move fails', undefined, '/models'],
    ['taken when only the old folder could not be emptied', '/models2', '/models2'],
  ])('is %s, and the user is told why', async (_case, stored, expected) => {
    // After a failed move the stored location is asked for: undefined keeps `/models`, while
    // `/models2` is followed although the error is still reported.
    answer({ 'file.moveFolderFilesToNewLocation': refuse('ENOSPC'), 'app.getModelSaveLocation': () => stored })
    await onChangeModelLocation('/models2')
    expect(sendError).toHaveBeenCalledWith('ENOSPC')
    // The notice can't be closed by hand, so it must be dismissed after a failure too.
    expect([sendLoading, dismissNotification].map((notice) => vi.mocked(notice).mock.calls.length)).toEqual([1, 1])
    expect(folder()).toBe(expected)
  })
})
