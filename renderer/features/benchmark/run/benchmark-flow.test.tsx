/*
 * Drives the benchmark dialog's hook through whole runs, with a faked download center and bridge
 * in place of the main process. Measurements stay open until a test answers them, so a test can
 * look at the state in the middle of a stage. The stores are shared by the whole module and are
 * reset before each test. Covered are the full run, a missing second engine, failures, stopping,
 * stalled downloads and hints about the machine.
 */
import { startDownloadCenter, taskOf } from '@renderer/features/downloads/testing'
import { usePerformanceStore } from '@renderer/store/benchmark.store'
import { useBenchmarkRunStore } from '@renderer/store/benchmark-run.store'
import { useDeviceStore } from '@renderer/store/devices.store'
import { useDownloadStore } from '@renderer/store/download.store'
import { DownloadResult } from '@shared/types/download'
import { SherpaOnnxModel, WhisperModel } from '@shared/types/enums'
import { IpcMainSendType } from '@shared/types/ipc'
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { mlEngineProbe, testAssets, testMachine, testReport, whisperRun } from '../testing'
import { usePerformanceBenchmarkFlow } from './use-benchmark-flow'

const { Base } = WhisperModel
const { EnglishZipformer } = SherpaOnnxModel
const DOWNLOAD = 'download.file'
/**
 * Replaced before each test; helpers must read it when called, not keep an earlier one.
 */
let center: ReturnType<typeof startDownloadCenter>
/** Answer the measurement that is under way. */
let answerWhisper: (answer: object) => void
let answerMlEngine: (answer: object) => void

const latestReport = () => usePerformanceStore.getState().latestReport
const cancelled = () => center.bridge.callsTo('performance.cancelRunningBenchmark').length
/**
 * Makes a handler whose promise hangs until the test settles it. `new Promise(keep)` hands its
 * resolve function to `keep`, which stores it, so the stored function exists only after the
 * measurement was requested.
 */
const pendingAnswer = (keep: (answer: (value: object) => void) => void) => () => new Promise<object>(keep)

async function openDialog(machine = testMachine()) {
  useDeviceStore.setState({ systemInfo: machine })
  const dialog = renderHook(usePerformanceBenchmarkFlow, { initialProps: { enabled: true } })
  // Lets the promises started by mounting settle before the test looks at the flow.
  await act(async () => {})
  // Reads the current result on each call, as a value kept from an earlier render would be stale.
  const flow = () => dialog.result.current
  return {
    flow,
    close: () => act(async () => dialog.rerender({ enabled: false })),
    open: () => act(async () => dialog.rerender({ enabled: true })),
    // The run is started but not awaited: it ends only after the test has answered downloads and
    // measurements, so waiting here would hang.
    start: () => act(async () => void flow().startBenchmark()),
    stages: () => useBenchmarkRunStore.getState().stages.map(({ status }) => status),
  }
}

/**
 * The model enters the inventory before its download ends, so that a look at the inventory after
 * the end already finds it.
 */
const arrive = async (model: WhisperModel | SherpaOnnxModel) => {
  if (model === Base) center.inventory.models.push(Base)
  else center.inventory.sherpaOnnxModels.push(EnglishZipformer)
  await center.end(model)
}

beforeEach(() => {
  center = startDownloadCenter()
  Object.assign(center.bridge.answers, {
    'file.getCachedWhisperModelManifest': () => ({ models: [] }),
    'file.getCachedRealtimeModelManifest': () => ({ models: [] }),
    'performance.getAssetsInfo': () => testAssets,
    'performance.cancelRunningBenchmark': () => false,
    'file.readText': () => ' The morning was quiet. ',
    'performance.runWhisperBenchmarkPlanStep': pendingAnswer((answer) => {
      answerWhisper = answer
    }),
    'performance.runMlEngineBenchmark': pendingAnswer((answer) => {
      answerMlEngine = answer
    }),
  })
  usePerformanceStore.setState(usePerformanceStore.getInitialState())
  // `true` replaces the state instead of merging, which also removes keys that the initial state
  // does not have.
  useBenchmarkRunStore.setState(useBenchmarkRunStore.getInitialState(), true)
})
// Keeps the fake clock of one test from leaking into the next.
afterEach(() => vi.useRealTimers())

test('fetches what is missing, measures both engines, and keeps the report', async () => {
  const { flow, start, stages } = await openDialog()
  expect(flow()).toMatchObject({ step: 'start', canStart: true, progress: 0 })
  await start()
  // Only whisper's model is requested so far, because the run waits for it before it asks for the
  // second one.
  expect(center.requests().map(({ tag }) => tag)).toEqual([Base])
  center.report(Base, 50)
  await expect.poll(flow).toMatchObject({ progress: 18.75, downloadProgress: { statusText: 'Downloading: 50%' } })
  await arrive(Base)
  await arrive(EnglishZipformer)
  // Both models have arrived, so whisper is now being measured and its answer is still open.
  expect(stages()).toEqual(['done', 'done', 'running', 'pending', 'pending'])

  const sample = (stage: string) =>
    act(() => center.bridge.emit(IpcMainSendType.PerformanceBenchmarkSample, { stage, sample: {} }))
  // One sample belongs to the other engine while whisper is the running stage.
  for (const stage of ['ml-engine', 'whisper', 'whisper']) sample(stage)
  expect(flow().progress).toBe(43)
  await act(async () => answerWhisper({ ok: true, result: whisperRun() }))
  // Between the two measurements the whisper figures are already shown, and closing is still
  // blocked.
  expect(flow()).toMatchObject({ progress: 65, isBlockingClose: true, whisperView: { werLabel: '1.0%' } })
  await act(async () => answerMlEngine({ ok: true, result: mlEngineProbe() }))

  expect(flow()).toMatchObject({ step: 'result', progress: 100, notice: undefined, isBlockingClose: false })
  // The faked file has spaces around its sentence; the expected text is trimmed.
  expect(flow().whisperEvidence).toMatchObject({ referenceText: 'The morning was quiet.', audioDurationLabel: '34.5s' })
  expect(latestReport()).toMatchObject({
    capabilityTier: 'L2',
    whisperProbe: { runKey: 'preferred' },
    mlEngineProbe: {},
  })
})

test('goes on without the second engine, whether its model cannot be had or does not load', async () => {
  center.inventory.models.push(Base)
  const { flow, start, stages } = await openDialog()
  await start()
  // Whisper's model is there, so this failure costs only the second engine's stage. Preparing
  // still counts as done and a report is made.
  await center.end(EnglishZipformer, DownloadResult.Failed, { errorKey: 'download.errors.fileNotFound', error: '404' })
  await act(async () => answerWhisper({ ok: true, result: whisperRun() }))
  expect(stages()).toEqual(['done', 'done', 'done', 'skipped', 'done'])
  expect(flow().notice).toMatch(/was not measured: The download source does not have this file\. /)
  expect(latestReport()?.mlEngineProbe).toBeUndefined()

  center.inventory.sherpaOnnxModels.push(EnglishZipformer)
  await start()
  // Both models are present now, so there is nothing to prepare. In this run the second engine is
  // skipped because of its own answer, not for want of a model.
  expect(stages()[1]).toBe('skipped')
  await act(async () => answerWhisper({ ok: true, result: whisperRun() }))
  await act(async () => answerMlEngine({ ok: false, error: 'error.invalidModel' }))
  expect(flow()).toMatchObject({ step: 'result', notice: expect.stringContaining('model is missing or damaged') })
})

test('a refused whisper model or a failed run ends in its own words, and the earlier report stays', async () => {
  const earlier = testReport()
  usePerformanceStore.setState({ latestReport: earlier })
  const { flow, start, stages } = await openDialog()
  // A stored report makes the dialog open on its result.
  expect(flow().step).toBe('result')
  await start()
  await center.end(Base, DownloadResult.Failed, { errorKey: 'download.errors.insufficientSpace' })
  // The step stays `running` with an error beside it, so the stage that failed remains visible.
  expect(flow()).toMatchObject({ step: 'running', error: expect.stringMatching(/^There is not enough room/) })
  expect(stages()[1]).toBe('error')

  center.inventory.models.push(Base)
  center.inventory.sherpaOnnxModels.push(EnglishZipformer)
  await act(async () => flow().retryInit())
  // Retrying only clears the error and returns to the stored result; a new run has to be started.
  expect(flow()).toMatchObject({ step: 'result', error: undefined })
  await start()
  // This message holds no text key, so the user sees the general sentence for a failed
  // transcription. The report is stored only at the very end, hence the earlier one is untouched.
  await act(async () => answerWhisper({ ok: false, error: 'Benchmark timed out' }))
  expect([flow().error, stages()[2], latestReport()]).toEqual([
    'Transcribe failed, please try again later',
    'error',
    earlier,
  ])

  center.bridge.answers['performance.getAssetsInfo'] = () => ({ ...testAssets, isHashValid: false })
  await act(async () => flow().retryInit())
  expect(flow().canStart).toBe(false)
  // Starting regardless of `canStart` shows that the run refuses a changed recording by itself.
  await start()
  expect(flow().error).toMatch(/recording has been changed/)
})

test('a stop cancels what the run has queued, and never the download of the user', async () => {
  const { flow, start, close, open } = await openDialog()
  await start()
  await act(async () => flow().stopBenchmark())
  // This run queued the download itself, so stopping cancels both the download and the
  // measurement.
  expect([flow().step, center.bridge.callsTo('download.cancel').length, cancelled()]).toEqual(['start', 1, 1])
  await center.end(Base, DownloadResult.Cancel)

  // Now the user's download is under way before the run starts, and the run merely waits for it.
  await center.queue(taskOf(Base))
  await start()
  await close()
  // The count is still 1 from the first stop, and the download goes on. The two requests below are
  // that of the first run and that of the user.
  expect(center.bridge.callsTo('download.cancel')).toHaveLength(1)
  expect(useDownloadStore.getState().running).toHaveLength(1)
  expect(center.bridge.callsTo(DOWNLOAD)).toHaveLength(2)

  await open()
  center.inventory.sherpaOnnxModels.push(EnglishZipformer)
  await start()
  await arrive(Base)
  await close()
  // The answer comes after closing. It must neither store a report nor move the dialog on.
  await act(async () => answerWhisper({ ok: true, result: whisperRun() }))
  // Three runs were stopped, one by the button and two by closing, which makes three cancel calls.
  expect([flow().step, latestReport(), cancelled()]).toEqual(['start', null, 3])
})

test('only a download that stands still is timed out', async () => {
  const { flow, start } = await openDialog()
  // Switched on only after the dialog has opened and settled in real time.
  vi.useFakeTimers()
  const pass = (seconds: number) => act(() => vi.advanceTimersByTimeAsync(seconds * 1000))
  await center.queue(taskOf('a'), taskOf('b'))
  await start()
  // Ten minutes of waiting behind other downloads do not count as standing still.
  await pass(600)
  await center.end('a')
  await pass(170)
  center.report(Base, 10)
  await pass(170)
  // By now 340 seconds have passed since `a` ended, but only 170 since the last progress. Another
  // 15 make 185 without movement, so the limit lies between the two.
  expect(flow().error).toBeUndefined()
  await pass(15)
  expect(flow().error).toMatch(/stopped moving/)
})

test('a virtual machine is warned of first, and on Windows an NVIDIA card leads to CUDA', async () => {
  const { flow } = await openDialog(testMachine('linux', 'Intel', 8, ['VMware', 'SVGA II Adapter']))
  expect(flow()).toMatchObject({
    preflightRisk: { confirmLabel: 'Run anyway' },
    deviceSnapshot: { gpu: 'SVGA II Adapter' },
  })

  const machine = testMachine('win32', 'Intel', 8, ['NVIDIA', 'GeForce GTX 1060'])
  // The report is stored for the same machine before the dialog opens on it.
  usePerformanceStore.setState({ latestReport: testReport(machine) })
  expect((await openDialog(machine)).flow()).toMatchObject({ cudaRecommendation: { buttonLabel: 'Set up CUDA' } })
})
