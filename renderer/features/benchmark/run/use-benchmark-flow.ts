/*
 * Connects the benchmark dialog to its operations and to the stores behind it. Opening the dialog
 * prepares a run, samples sent by the main process are counted while it is open, and closing it
 * leaves the run. The operations write to the run store, whose changes render this hook again, and
 * the view functions turn that state into what is returned. A report from the current run takes
 * precedence over the stored one throughout.
 */
import { useI18n } from '@renderer/components/text/use-i18n'
import { useDownloadSherpaModel } from '@renderer/features/downloads/requests/use-download-archive-models'
import { useDownloadWhisperModel } from '@renderer/features/downloads/requests/use-download-whisper-model'
import { useListenIPC } from '@renderer/ipc/listen'
import { usePerformanceData } from '@renderer/store/benchmark.store'
import { useBenchmarkRunStore } from '@renderer/store/benchmark-run.store'
import { useDeviceStore } from '@renderer/store/devices.store'
import { I18nKey } from '@shared/i18n/keys'
import { IpcMainSendType } from '@shared/types/ipc'
import { useEffect, useMemo } from 'react'
import { buildPerformanceScore } from '../advice/performance-score'
import { buildPerformanceBenchmarkRecommendationSummary } from '../advice/recommendation-summary'
import { buildTrendSeries, buildWhisperView } from '../advice/views'
import {
  cudaRecommendationOf,
  deviceCardOf,
  downloadStatusOf,
  evidenceOf,
  preflightRiskOf,
  progressOf,
  statusLabelOf,
} from './flow-views'
import {
  applyRecommendation,
  countSample,
  leaveBenchmark,
  planningSystemInfo,
  prepareBenchmark,
  resetToStart,
  restoreStoredReport,
  startBenchmark,
  stopBenchmark,
} from './operations'
import { BENCHMARK_MODEL_ROWS, readSkipReason } from './prepare-models'
import { getRun, setRun } from './run-state'

export type BenchmarkFlow = ReturnType<typeof usePerformanceBenchmarkFlow>

/** All that the benchmark's dialog shows and does. `enabled` says whether the dialog is open; closing it stops all. */
export function usePerformanceBenchmarkFlow({ enabled }: { enabled: boolean }) {
  const t = useI18n()
  const run = useBenchmarkRunStore()
  const { latestReport } = usePerformanceData()
  const deviceInfo = useDeviceStore((store) => store.systemInfo)
  const { getWhisperDownloadStatus } = useDownloadWhisperModel()
  const { getSherpaDownloadStatus } = useDownloadSherpaModel()

  // Kept apart from the next effect because its cleanup must depend on `enabled` alone: sharing
  // `deviceInfo` would stop a run whenever the device record changed. The cleanup also runs when
  // the component unmounts with the dialog open.
  useEffect(() => {
    if (!enabled) return undefined
    return () => void leaveBenchmark()
  }, [enabled])
  // Runs on opening and again when the device record changes. A repeated preparation aborts the
  // one before it, so the two do not both write their findings.
  useEffect(() => {
    // A record that arrives late must not end a run that goes on without it.
    if (enabled && getRun().step !== 'running') void prepareBenchmark()
  }, [enabled, deviceInfo])
  // The stored report may turn up only after the preparation looked for it, so each change of
  // `latestReport` tries again. The flag is cleared once a report is shown, and also by starting,
  // stopping or resetting, so that a later report does not replace what the user has moved on to.
  useEffect(() => {
    if (!enabled || run.isInitializing || !getRun().isRestorePending) return
    if (restoreStoredReport()) setRun({ isRestorePending: false })
  }, [enabled, run.isInitializing, latestReport])
  useListenIPC(IpcMainSendType.PerformanceBenchmarkSample, (event) => enabled && countSample(event), [], true)

  // `run` is the whole store state, so every counted sample renders this hook again. The memos
  // below keep the summary, score and chart series from being rebuilt each time.
  const { step, whisperResult } = run
  const activeReport = run.currentReport ?? latestReport ?? undefined
  const machine = run.systemInfo ?? deviceInfo ?? undefined
  // The runner may have computed on something else than was planned; the result says what.
  const decision = (step === 'result' ? activeReport?.providerDecision : undefined) ?? run.providerDecision
  const modelProgress = {
    whisper: getWhisperDownloadStatus(BENCHMARK_MODEL_ROWS.whisper).progress,
    mlEngine: getSherpaDownloadStatus(BENCHMARK_MODEL_ROWS.mlEngine).progress,
  }
  const recommendationSummary = useMemo(
    () => buildPerformanceBenchmarkRecommendationSummary(activeReport, t),
    [activeReport, t],
  )
  const performanceScore = useMemo(() => buildPerformanceScore(activeReport, t), [activeReport, t])
  const whisperView = useMemo(() => buildWhisperView(whisperResult, t), [whisperResult, t])
  const whisperTrendSeries = useMemo(
    () => buildTrendSeries(whisperResult?.resourceSamples ?? [], t),
    [whisperResult, t],
  )
  const whisperEvidence = evidenceOf(run)
  const skipReason = activeReport?.mlEngineSkipReason
  const { realtimeSkipped, wasBusy } = I18nKey.performanceBenchmark.copy
  // Both notices can apply at once; they are joined with a space further down, and an empty result
  // becomes `undefined`.
  const notices = [
    ...(skipReason ? [t(realtimeSkipped, { reason: readSkipReason(skipReason, t) })] : []),
    ...(whisperResult?.wasBusyBefore ? [t(wasBusy)] : []),
  ]

  // Starting needs assets that exist with a valid hash, and a provider decision. The CUDA hint is
  // given only for a result, and falls back to the machine recorded in the report when no current
  // one is known.
  return {
    step,
    error: run.error,
    progress: progressOf(run, modelProgress),
    statusLabel: statusLabelOf(run, recommendationSummary?.statusLabel, t),
    downloadProgress: downloadStatusOf(run, modelProgress, t),
    deviceSnapshot: deviceCardOf(machine, decision, t),
    recommendationSummary,
    performanceScore,
    /** What the result does not say of itself. */
    notice: (step === 'result' && notices.join(' ')) || undefined,
    whisperView,
    fileResultView: whisperView,
    whisperEvidence,
    fileResultEvidence: whisperEvidence,
    whisperTrendSeries,
    fileResultTrendSeries: whisperTrendSeries,
    cudaRecommendation:
      step === 'result' ? cudaRecommendationOf(machine ?? activeReport?.deviceSnapshot, decision, t) : undefined,
    preflightRisk: preflightRiskOf(planningSystemInfo(), t),
    canStart: Boolean(run.assets?.exists && run.assets.isHashValid && run.providerDecision),
    isInitializing: run.isInitializing,
    isBlockingClose: step === 'running',
    startBenchmark,
    stopBenchmark,
    resetToStart,
    retryInit: prepareBenchmark,
    applyRecommendation,
  }
}
