/*
 * Runs one benchmark from start to end and writes its course into the run state that the dialog
 * shows. The stages go strictly one after another: check the recording, fetch missing models,
 * measure whisper, measure the second engine, build and store the report. Trouble with whisper or
 * the recording ends the run by an exception, while trouble with the second engine becomes a skip
 * reason that travels into the report. After each wait the abort signal is checked, so an aborted
 * run writes nothing more.
 */
import { i18nT as t } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import { usePerformanceStore } from '@renderer/store/benchmark.store'
import { type BenchmarkStage, type BenchmarkStageId, NO_SAMPLES } from '@renderer/store/benchmark-run.store'
import { type BenchmarkProviderDecision, resolveDeviceProfile } from '@shared/benchmark/device-profile'
import { toHardwareInput } from '@shared/benchmark/hardware-hints'
import {
  BENCHMARK_CANCELLED,
  type BenchmarkAssetsInfo,
  type BenchmarkPlanStep,
  type MlEngineProbeResult,
  PERFORMANCE_BENCHMARK_MODELS,
  type WhisperRunResult,
} from '@shared/benchmark/runs'
import { extractI18nKeyFromMessage } from '@shared/i18n/key-in-message'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { SystemInfo } from '@shared/types/system-info'
import { buildBenchmarkExecutionPlan, resolvePrimaryWhisperRun } from '../advice/whisper-runs'
import { buildBenchmarkReport } from './build-report'
import { fetchMlEngineModel, fetchWhisperModel, findMissingModels, readSkipReason } from './prepare-models'
import { getRun, setRun } from './run-state'

const { copy, runningStages, states } = I18nKey.performanceBenchmark
const EVENT = 'performance_benchmark.flow'

/** In the order in which they run. */
const STAGE_LABEL_KEYS: Record<BenchmarkStageId, string> = {
  check_environment: runningStages.checkEnvironment,
  prepare_models: runningStages.prepareModels,
  file_transcribe_test: runningStages.fileTranscribeTest,
  sherpa_file_test: runningStages.sherpaFileTest,
  generate_recommendation: runningStages.generateRecommendation,
}

/** Ends a run with this text for the user. */
class StageFailure extends Error {}

/** Ends a run without a word: it was stopped. */
class Stopped extends Error {}

/**
 * Fixed for the whole run. The assets in it are those known at the start; the run asks for them
 * again.
 */
interface RunInput {
  machine: SystemInfo
  assets: BenchmarkAssetsInfo
  providerDecision: BenchmarkProviderDecision
}

/**
 * Needs no assets, so the plan can be worked out without starting a run.
 */
export function buildExecutionPlanForCurrentDevice({ machine, providerDecision }: Omit<RunInput, 'assets'>) {
  return buildBenchmarkExecutionPlan({
    deviceProfile: resolveDeviceProfile(toHardwareInput(machine)),
    providerDecision,
  })
}

/**
 * Replaces the array and the changed stage instead of altering them in place. An id that is not in
 * the list changes nothing, as when the stages were emptied.
 */
function setStage(id: BenchmarkStageId, change: Partial<BenchmarkStage>): void {
  setRun({ stages: getRun().stages.map((stage) => (stage.id === id ? { ...stage, ...change } : stage)) })
}

const beginStage = (id: BenchmarkStageId, detailKey: string) =>
  setStage(id, { status: 'running', detail: t(detailKey) })

/**
 * Answers a translated text, or undefined when the recording can be used. Existence comes first,
 * as a missing file would otherwise be reported as a changed one.
 */
export function assetFault({ exists, isHashValid }: BenchmarkAssetsInfo): string | undefined {
  if (!exists) return t(copy.assetsMissingRetry)
  return isHashValid ? undefined : t(copy.assetsHashRetry)
}

/** What an engine says of itself stands in the log. */
const reasonOf = (error: string) => extractI18nKeyFromMessage(error) ?? I18nKey.error.transcribeFailed

/** One benchmark, from the check of its recording to the stored report. */
class BenchmarkRun {
  constructor(
    private readonly input: RunInput,
    private readonly signal: AbortSignal,
  ) {}

  /** Each stage changes the state only while the run goes on. */
  private goOn(): void {
    // Has to follow each await before the state is touched. Without it, an answer that arrives
    // after closing would overwrite what the next run or the start screen shows.
    if (this.signal.aborted) throw new Stopped()
  }

  /**
   * The order matters: models must be there before they are measured, and the report needs all the
   * results. An exception leaves it early, before the report is stored, so an earlier report
   * survives a failed run.
   */
  async complete(plan: BenchmarkPlanStep[]): Promise<void> {
    const assets = await this.checkEnvironment()
    // A reason here means that the second engine has no model, and its measurement is left out
    // below.
    let mlEngineSkipReason = await this.prepareModels()
    const whisperRuns = await this.measureWhisper(plan)
    let mlEngineProbe: MlEngineProbeResult | undefined
    if (!mlEngineSkipReason) {
      const probe = await this.measureMlEngine()
      // A string is a reason and an object holds the figures; at most one of the two variables
      // ends up set.
      if (typeof probe === 'string') mlEngineSkipReason = probe
      else mlEngineProbe = probe
    }
    // Catches both cases, the model that could not be fetched and the run that failed, so the
    // stage ends as skipped either way.
    if (mlEngineSkipReason)
      setStage('sherpa_file_test', { status: 'skipped', detail: readSkipReason(mlEngineSkipReason) })

    beginStage('generate_recommendation', runningStages.generateRecommendation)
    // `assets` comes after the spread input on purpose: the freshly checked value replaces the one
    // from the start.
    const report = buildBenchmarkReport({ ...this.input, assets, whisperRuns, mlEngineProbe, mlEngineSkipReason })
    usePerformanceStore.getState().actions.setLatestReport(report)
    setStage('generate_recommendation', { status: 'done' })
    const { whisperProbe } = report
    OBS_LOGGER.info({
      event: `${EVENT}.finish`,
      message: 'The benchmark has ended',
      context: { provider: report.providerDecision.provider, whisperRunCount: whisperRuns.length },
      extra: {
        primaryRunKey: whisperProbe?.runKey,
        primaryProvider: whisperProbe?.provider,
        primaryTier: whisperProbe?.tier,
        mlEngineTier: mlEngineProbe?.tier,
      },
    })
    // Report, result and step change in one update, so the result step does not appear without its
    // report.
    setRun({ currentReport: report, whisperResult: whisperProbe, step: 'result' })
  }

  private async checkEnvironment(): Promise<BenchmarkAssetsInfo> {
    beginStage('check_environment', runningStages.checkEnvironment)
    const assets = await ipcAction.performance.getAssetsInfo()
    this.goOn()
    setRun({ assets })
    const fault = assetFault(assets)
    // The stage is still `running` at this point, which is how the handler at the end finds the
    // one to mark as failed.
    if (fault) throw new StageFailure(fault)
    setStage('check_environment', { status: 'done' })
    return assets
  }

  /** Whisper's model is enough. Answers why the other one could not be had. */
  private async prepareModels(): Promise<string | undefined> {
    beginStage('prepare_models', copy.downloadPreparing)
    const { needsWhisper, needsMlEngine } = await findMissingModels()
    this.goOn()
    // `void` makes the answer undefined, which the caller reads as no reason to skip the second
    // engine.
    if (!needsWhisper && !needsMlEngine) return void setStage('prepare_models', { status: 'skipped' })
    if (needsWhisper) {
      beginStage('prepare_models', copy.downloadAutoStart)
      // A fault is thrown here but returned for the second engine below, because the benchmark can
      // do without that one and not without whisper. The downloads run in turn, so a fault here
      // also spares the second one.
      const fault = await fetchWhisperModel(this.signal)
      this.goOn()
      if (fault) throw new StageFailure(fault)
    }
    let skipReason: string | undefined
    if (needsMlEngine) {
      beginStage('prepare_models', states.downloadRealtime.title)
      skipReason = await fetchMlEngineModel(this.signal)
      this.goOn()
    }
    setStage('prepare_models', { status: 'done' })
    return skipReason
  }

  private async measureWhisper(plan: BenchmarkPlanStep[]): Promise<WhisperRunResult[]> {
    const { providerDecision } = this.input
    const whisperRuns: WhisperRunResult[] = []
    beginStage('file_transcribe_test', states.whisperRunning.title)
    for (const step of plan) {
      const context = { provider: step.provider, runKey: step.runKey }
      const event = `${EVENT}.whisper_plan_step`
      OBS_LOGGER.info({ event: `${event}.start`, message: 'A whisper run begins', context })
      // Each step of the plan counts from zero; otherwise a processor baseline would start with
      // the samples of the run before it.
      setRun({ sampleCounts: NO_SAMPLES })
      const answer = await ipcAction.performance.runWhisperBenchmarkPlanStep(step)
      this.goOn()
      if (!answer.ok) {
        const { error } = answer
        OBS_LOGGER.warn({ event: `${event}.fail`, message: 'A whisper run has failed', context, extra: { error } })
        // A cancelled run is no failure: it leads back to the start without an error text.
        if (error === BENCHMARK_CANCELLED) throw new Stopped()
        throw new StageFailure(reasonOf(error))
      }
      const { actualProvider, tier, totalElapsedMs, totalRtf, wer, resourceSamples } = answer.result
      OBS_LOGGER.info({
        event: `${event}.finish`,
        message: 'A whisper run has ended',
        context: { ...context, actualProvider, tier },
        extra: { totalElapsedMs, totalRtf, wer, sampleCount: resourceSamples.length },
      })
      whisperRuns.push(answer.result)
      // Judged again after each step, so the figures on show can switch to the baseline once it
      // proves better than the preferred run.
      setRun({ whisperResult: resolvePrimaryWhisperRun({ providerDecision, whisperRuns }) })
    }
    setStage('file_transcribe_test', { status: 'done' })
    return whisperRuns
  }

  /** Answers the figures, or why there are none. */
  private async measureMlEngine(): Promise<MlEngineProbeResult | string> {
    const model = PERFORMANCE_BENCHMARK_MODELS.mlEngine
    beginStage('sherpa_file_test', states.realtimeRunning.title)
    const answer = await ipcAction.performance.runMlEngineBenchmark(model)
    this.goOn()
    if (answer.ok) {
      setStage('sherpa_file_test', { status: 'done' })
      return answer.result
    }
    const { error } = answer
    OBS_LOGGER.warn({
      event: `${EVENT}.ml_engine_run.fail`,
      message: 'The run of the second engine has failed',
      context: { model },
      extra: { error },
    })
    if (error === BENCHMARK_CANCELLED) throw new Stopped()
    // Returned rather than thrown, as the whisper results are still worth a report.
    return reasonOf(error)
  }
}

/** Answers when the run has ended, in whatever way. */
export async function runBenchmark(input: RunInput, signal: AbortSignal): Promise<void> {
  const { provider } = input.providerDecision
  const plan = buildExecutionPlanForCurrentDevice(input)
  const { exists, isHashValid } = input.assets
  OBS_LOGGER.info({
    event: `${EVENT}.start`,
    message: 'The benchmark begins',
    context: { provider, plannedRuns: plan.length },
    extra: { executionPlan: plan, assetsInfo: { exists, isHashValid } },
  })
  // Clears what an earlier run left and sets every stage to pending. `Object.entries` keeps the
  // order in which the labels were written, and that order is what the user sees.
  setRun({
    step: 'running',
    stages: Object.entries(STAGE_LABEL_KEYS).map(([id, key]) => ({
      id: id as BenchmarkStageId,
      label: t(key),
      status: 'pending',
    })),
    currentReport: undefined,
    whisperResult: undefined,
    sampleCounts: NO_SAMPLES,
  })
  try {
    await new BenchmarkRun(input, signal).complete(plan)
  } catch (error) {
    // Whoever aborted is responsible for the state from here on, so even an error that came after
    // the abort is dropped.
    if (signal.aborted) return
    // Gets here when the engine reports a cancellation while the signal is not aborted.
    if (error instanceof Stopped) return setRun({ step: 'start', stages: [] })
    // The message may be a text key, as from `reasonOf`, or a sentence already translated, as from
    // `assetFault`; both take this path.
    const message = t(tryGetErrorMessage(error))
    const activeStage = getRun().stages.find(({ status }) => status === 'running')
    // Expected failures are left out of the error log. Whatever else was thrown is logged together
    // with the stage in which it happened.
    if (!(error instanceof StageFailure)) {
      const context = { activeStageId: activeStage?.id ?? 'unknown', provider }
      OBS_LOGGER.error({
        event: `${EVENT}.error`,
        message: 'The benchmark has failed',
        context,
        extra: { error: message },
      })
    }
    if (activeStage) setStage(activeStage.id, { status: 'error', detail: message })
    // Leaves the step at `running`, so the stages stay on show with the failed one marked. The
    // error is handled here and not thrown on to the caller.
    setRun({ error: message })
  }
}
