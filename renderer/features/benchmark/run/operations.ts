import { i18nT as t } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import { usePerformanceStore } from '@renderer/store/benchmark.store'
import { NO_SAMPLES } from '@renderer/store/benchmark-run.store'
import { type SystemInfo, useDeviceStore } from '@renderer/store/devices.store'
import { resolveBenchmarkProviderDecision } from '@shared/benchmark/device-profile'
import { toHardwareInput } from '@shared/benchmark/hardware-hints'
import type { BenchmarkSampleEvent } from '@shared/benchmark/runs'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { applyBenchmarkRecommendation } from '../advice/apply-recommendation'
import { assetFault, runBenchmark } from './benchmark-run'
import { cancelQueuedModels, findMissingModels } from './prepare-models'
import { getRun, setRun } from './run-state'

/** Each is replaced by the next; a replaced one changes nothing more. */
let preparation = new AbortController()
let run = new AbortController()

const storedReport = () => usePerformanceStore.getState().latestReport ?? undefined

/** The machine that a run is planned for. */
export function planningSystemInfo(): SystemInfo | undefined {
  const known = getRun().systemInfo ?? useDeviceStore.getState().systemInfo
  return known ?? (getRun().currentReport ?? storedReport())?.deviceSnapshot
}

/** Answers whether there was one to show. */
export function restoreStoredReport(): boolean {
  const currentReport = storedReport()
  const whisperResult = currentReport?.whisperProbe
  setRun({ currentReport, whisperResult, step: whisperResult ? 'result' : 'start' })
  return whisperResult !== undefined
}

async function readMachine(): Promise<SystemInfo> {
  const known = useDeviceStore.getState().systemInfo
  if (known) return known
  const read = await ipcAction.utils.getSystemInfo()
  useDeviceStore.getState().actions.setSystemInfo(read)
  return read
}

/** Gathers what a run needs, and shows the stored report. */
export async function prepareBenchmark(): Promise<void> {
  preparation.abort()
  preparation = new AbortController()
  const { signal } = preparation
  setRun({ isRestorePending: true, isInitializing: true, error: undefined })
  restoreStoredReport()
  setRun({ referenceText: '', stages: [], sampleCounts: NO_SAMPLES })
  try {
    const systemInfo = await readMachine()
    if (signal.aborted) return
    setRun({ systemInfo, providerDecision: resolveBenchmarkProviderDecision(toHardwareInput(systemInfo)) })
    const assets = await ipcAction.performance.getAssetsInfo()
    if (signal.aborted) return
    setRun({ assets })
    const referenceText = assets.exists ? await ipcAction.file.readText(assets.txtPath).catch(() => '') : ''
    if (signal.aborted) return
    setRun({ referenceText })
    await findMissingModels()
  } catch (error) {
    if (!signal.aborted) setRun({ error: t(tryGetErrorMessage(error)), step: 'start' })
  } finally {
    if (!signal.aborted) setRun({ isInitializing: false })
  }
}

export async function startBenchmark(): Promise<void> {
  setRun({ isRestorePending: false, error: undefined })
  const { assets, providerDecision } = getRun()
  if (!assets || !providerDecision) return
  const machine = planningSystemInfo()
  const error = assetFault(assets) ?? (machine ? undefined : t(I18nKey.performanceBenchmark.copy.providerPending))
  if (error || !machine) return setRun({ error })
  run.abort()
  run = new AbortController()
  await runBenchmark({ machine, assets, providerDecision }, run.signal)
}

const NOTHING_RUN = {
  isRestorePending: false,
  error: undefined,
  currentReport: undefined,
  isInitializing: false,
  stages: [],
  sampleCounts: NO_SAMPLES,
}

/** Ends what the run has under way: its own downloads, and the measurement with its process. */
export async function stopBenchmark(): Promise<void> {
  run.abort()
  const { signal } = preparation
  setRun(NOTHING_RUN)
  await Promise.allSettled([cancelQueuedModels(), ipcAction.performance.cancelRunningBenchmark()])
  // Reopened meanwhile, the dialog shows what its own preparation has found.
  if (signal === preparation.signal) setRun({ step: 'start' })
}

/** The dialog has closed. */
export async function leaveBenchmark(): Promise<void> {
  preparation.abort()
  // At once, so that a dialog that is opened again meanwhile prepares itself.
  setRun({ step: 'start' })
  await stopBenchmark()
}

export const resetToStart = () => setRun({ ...NOTHING_RUN, step: 'start' })

/** Answers whether any setting was changed. */
export async function applyRecommendation(): Promise<boolean> {
  const report = getRun().currentReport ?? storedReport()
  const result = report && (await applyBenchmarkRecommendation(report))
  return (result?.appliedCount ?? 0) > 0
}

const STAGE_OF_SAMPLES = { whisper: 'file_transcribe_test', 'ml-engine': 'sherpa_file_test' }

/** Late samples of a measurement that has ended do not count. */
export function countSample({ stage }: BenchmarkSampleEvent): void {
  const { step, stages, sampleCounts } = getRun()
  const isMeasuring = stages.some(({ id, status }) => id === STAGE_OF_SAMPLES[stage] && status === 'running')
  if (step === 'running' && isMeasuring) setRun({ sampleCounts: { ...sampleCounts, [stage]: sampleCounts[stage] + 1 } })
}
