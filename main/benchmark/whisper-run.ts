/*
 * Runs the whisper benchmark and turns what was measured into a graded result. A single run checks
 * its assets, settles the provider, finds the model and reads the input before it starts the
 * process, then maps the outcome to an answer with ok true or false. A plan step repeats such runs
 * with one provider until the grading asks for no more, and merges the attempts. Cancellation
 * travels as an abort signal from the caller down to the process, and comes back as the
 * BENCHMARK_CANCELLED error, which the plan step tells apart from a failure.
 */
import { cpus, loadavg } from 'node:os'
import { CONFIG } from '@main/core/config'
import { pathExists } from '@main/core/files'
import { OBS_LOGGER } from '@main/core/logger'
import { type OperationCollector, observeOperation } from '@main/core/observe'
import { getSystemInfo } from '@main/core/system-info'
import { faultIn, keyOfFault } from '@main/engines/failure-key'
import { whisperModelPath } from '@main/engines/whisper/run-args'
import { whisperUtils } from '@main/engines/whisper/whisper-utils.action'
import { modelUse } from '@main/models/model-use'
import { computeWER } from '@shared/asr/word-errors'
import { type BenchmarkProvider, resolveBenchmarkProviderDecision } from '@shared/benchmark/device-profile'
import { toHardwareInput } from '@shared/benchmark/hardware-hints'
import {
  BENCHMARK_CANCELLED,
  type BenchmarkActionResult,
  type BenchmarkPlanStep,
  PERFORMANCE_BENCHMARK_MODELS,
  type WhisperProbeResult,
  type WhisperRunResult,
} from '@shared/benchmark/runs'
import { tryGetErrorMessage } from '@shared/log/errors'
import { WhisperModelData } from '@shared/models/whisper-models'
import { WhisperGPUEngine } from '@shared/types/enums'
import {
  aggregateWhisperRunAttempts,
  buildRealtimeBenchmarkPrediction,
  classifyWhisperProbe,
  HIGH_CPU_USAGE,
  shouldRepeatWhisperRunAttempt,
} from './grading'
import { calculateAverage, calculateHighCpuUsageRatio } from './load'
import { checkAssets, type ProbeInput, readProbeInput, refuse } from './probe-input'
import { buildWhisperArgs } from './whisper-args'
import { type MeasuredRun, runMeasured } from './whisper-process'

const EVENT = 'performance_benchmark.whisper_probe'
/** From here on, others take processors that the engine would use. */
const BUSY_SHARE = 0.5
const EXECUTION_FAILED = 'Benchmark execution failed'

export function getWhisperBinPath(provider: BenchmarkProvider): string {
  // Only CUDA has a path of its own here. CPU, Vulkan and Metal share the other one, and for CPU
  // it is the --no-gpu argument from buildWhisperArgs that makes the difference.
  return CONFIG.whisperCpp.mainBinPath[provider === 'CUDA' ? WhisperGPUEngine.CUDA : WhisperGPUEngine.Vulkan]
}

/** One run. Every failure is an answer. */
export async function runWhisperBenchmark(
  requestedProvider: BenchmarkProvider | undefined,
  signal: AbortSignal,
): Promise<BenchmarkActionResult<WhisperProbeResult>> {
  try {
    // Expected failures come back as values with ok false. The catch around this turns anything
    // thrown into the same shape, so callers need only check ok.
    return await observeOperation({
      event: EVENT,
      context: { requestedProvider: requestedProvider ?? 'auto' },
      handler: (operation) => probe(operation, requestedProvider, signal),
    })
  } catch (error) {
    return { ok: false, error: tryGetErrorMessage(error) || EXECUTION_FAILED }
  }
}

async function probe(
  operation: OperationCollector,
  requestedProvider: BenchmarkProvider | undefined,
  signal: AbortSignal,
): Promise<BenchmarkActionResult<WhisperProbeResult>> {
  // The clock starts before the preparations, so totalElapsedMs, and the real-time factor made
  // from it, include the asset checks and file reading as well as the process itself.
  const startedAt = performance.now()
  // Of the last minute. Windows tells none.
  const [load = 0] = loadavg()
  // With 8 logical processors, a load above 4 counts as busy. It has to be read before the runner
  // starts, because the run itself raises the load.
  const wasBusyBefore = load > cpus().length * BUSY_SHARE
  const { assets, refusal } = await checkAssets(operation)
  if (!assets) return refusal
  // System information is gathered only when no provider was requested.
  const provider =
    requestedProvider ?? resolveBenchmarkProviderDecision(toHardwareInput(await getSystemInfo())).provider
  const model = PERFORMANCE_BENCHMARK_MODELS.whisper
  const modelPath = whisperModelPath(model)
  const modelFile = WhisperModelData[model].fileName
  if (!(await pathExists(modelPath))) {
    const details = { message: 'Benchmark model missing', context: { modelFile } }
    return refuse(operation, `Model not found: ${modelFile}`, details)
  }
  const input = await readProbeInput(assets)
  // An abort during the preparations ends here, without a process being started. From then on
  // runMeasured watches the signal itself.
  if (signal.aborted) return refuse(operation, BENCHMARK_CANCELLED)

  const context = { requestedProvider: requestedProvider ?? 'auto', provider }
  // Every entry written through this helper carries the requested and the settled provider, so
  // that the two can be compared when the choice was automatic.
  const log = (level: 'info' | 'warn' | 'error', ending: string, message: string, extra: object) =>
    OBS_LOGGER[level]({ event: `${EVENT}.${ending}`, message, context, extra })
  const program = getWhisperBinPath(provider)
  const args = buildWhisperArgs(provider, modelPath, input.wavPath)
  const cwd = whisperUtils.getWhisperScriptDir()
  const start = { program, cwd, args: args.join(' '), audioSec: input.audioSec }
  const run = await modelUse.during(model, () =>
    runMeasured({
      startedAt,
      program,
      args,
      cwd,
      signal,
      onSpawn: (pid) => log('info', 'spawned', 'The whisper runner has started', { ...start, pid }),
      onSlowStart: (signs) => log('warn', 'slow_start', 'The whisper runner is still working', { ...start, ...signs }),
    }),
  )

  // endedAt is used and not the present time, because runMeasured goes on to take a last resource
  // sample after the process has gone. That wait must not count towards the speed.
  const totalElapsedMs = run.endedAt - startedAt
  const extra = { totalElapsedMs, sampleCount: run.samples.length, ...run.signs }
  // Each outcome other than completed returns before toResult, so a partial transcript or a
  // cut-off duration is never graded.
  if (run.outcome === 'cancelled') {
    log('info', 'cancelled', 'The whisper run was stopped', extra)
    return refuse(operation, BENCHMARK_CANCELLED)
  }
  const end = { exitCode: run.exitCode, signal: run.endedBy, stderr: run.stderr }
  if (run.outcome === 'timeout') {
    log('warn', 'timeout', 'The whisper run took too long', { ...extra, ...end, audioSec: input.audioSec })
    operation.end({ status: 'fail', message: 'Whisper benchmark timed out', extra: end })
    return { ok: false, error: 'Benchmark timed out' }
  }
  if (run.outcome === 'failed') {
    log('error', 'failed', 'The whisper run failed', { ...extra, ...end, audioSec: input.audioSec })
    operation.end({ status: 'fail', message: 'Whisper benchmark failed', extra: end })
    // The ending signal, stderr and arguments are searched for a known fault. If none is
    // recognised, the general message is the answer.
    return { ok: false, error: keyOfFault(faultIn(run.endedBy ?? '', run.stderr, args)) ?? EXECUTION_FAILED }
  }

  const result = { ...toResult(run, input, provider, totalElapsedMs), wasBusyBefore }
  const { tier, totalRtf, wer } = result
  const { length } = run.transcript
  log('info', 'summary', 'The whisper run was measured', { ...extra, tier, totalRtf, wer, transcriptLength: length })
  // Missing text or samples are only logged. The run still counts as completed, and the
  // classification is told through hasTranscript that nothing was heard.
  if (!length || run.samples.length === 0) log('warn', 'sparse_signals', 'The run showed little', extra)
  const figures = { provider: result.provider, tier, totalElapsedMs, totalRtf, wer }
  operation.end({ status: 'success', message: 'Whisper benchmark completed', context: figures })
  return { ok: true, result }
}

function toResult(
  run: MeasuredRun,
  { audioSec, reference }: ProbeInput,
  requestedProvider: BenchmarkProvider,
  totalElapsedMs: number,
): WhisperProbeResult {
  // A CPU request stays CPU whatever the runner says. For a GPU request the runner's own report
  // wins: if Vulkan was asked for and stderr says that no GPU was found, the result is CPU.
  // Without a report, the request is taken at its word.
  const provider = requestedProvider === 'CPU' ? 'CPU' : (run.computedOn ?? requestedProvider)
  // When no transcript line appeared, the whole run counts as start-up, and stableElapsedMs below
  // becomes 0.
  const initElapsedMs = run.signs.firstTranscriptMs ?? totalElapsedMs
  // The real-time factor: 5500 ms for 11 seconds of audio gives 0.5, and a value above 1 means
  // slower than the speech.
  const totalRtf = totalElapsedMs / (audioSec * 1000)
  const wer = computeWER(reference, run.transcript)
  const averageCpuUsage = calculateAverage(run.samples.map(({ cpuUsage }) => cpuUsage))
  const classification = classifyWhisperProbe({
    provider,
    totalRtf,
    wer,
    averageCpuUsage,
    highCpuUsageRatio: calculateHighCpuUsageRatio(run.samples, HIGH_CPU_USAGE),
    hasTranscript: run.transcript !== '',
  })
  const { tier } = classification
  return {
    provider,
    totalElapsedMs,
    initElapsedMs,
    stableElapsedMs: Math.max(0, totalElapsedMs - initElapsedMs),
    audioSec,
    totalRtf,
    wer,
    text: run.transcript,
    tier,
    resourceSamples: run.samples,
    resourceMetricsMeta: run.metricsMeta,
    classification,
    prediction: buildRealtimeBenchmarkPrediction({ tier, averageCpuUsage, totalRtf }),
  }
}

/** Up to three runs with one provider. The first failure ends the step. */
export function runWhisperBenchmarkPlanStep(
  { provider, runKey }: BenchmarkPlanStep,
  signal: AbortSignal,
): Promise<BenchmarkActionResult<WhisperRunResult>> {
  return observeOperation({
    event: 'performance_benchmark.whisper_plan_step',
    context: { provider, runKey },
    async handler(operation) {
      const attempts: WhisperRunResult[] = []
      // The body runs before the condition is asked, so aggregateWhisperRunAttempts always gets at
      // least one attempt.
      do {
        const answer = await runWhisperBenchmark(provider, signal)
        // Counted before the push, so numbering starts at 1 and a failed attempt is logged under
        // its own number.
        const attempt = attempts.length + 1
        // Attempts that had already succeeded are dropped with this return, as no partial
        // aggregate is made from them.
        if (!answer.ok) {
          const status = answer.error === BENCHMARK_CANCELLED ? 'cancel' : 'fail'
          operation.end({ status, message: answer.error, context: { provider, runKey, attempt } })
          return answer
        }
        const { result } = answer
        // True only if a GPU provider was asked for and toResult settled on CPU. A step that asks
        // for CPU never counts as a fallback.
        const didFallbackToCpu = provider !== 'CPU' && result.provider === 'CPU'
        const actualProvider = result.provider
        attempts.push({ ...result, runKey, requestedProvider: provider, actualProvider, didFallbackToCpu })
        const { tier, totalElapsedMs, totalRtf, wer, resourceSamples } = result
        OBS_LOGGER.info({
          event: 'performance_benchmark.whisper_plan_step.attempt',
          message: 'A whisper run of the plan has ended',
          context: { provider, runKey, actualProvider, tier, attempt },
          extra: { totalElapsedMs, totalRtf, wer, sampleCount: resourceSamples.length },
        })
      } while (shouldRepeatWhisperRunAttempt(attempts))

      const result = aggregateWhisperRunAttempts(attempts)
      operation.end({
        status: 'success',
        message: 'Whisper benchmark plan step completed',
        context: { provider, runKey, attempts: attempts.length, tier: result.tier },
        extra: { totalElapsedMs: result.totalElapsedMs, totalRtf: result.totalRtf, wer: result.wer },
      })
      return { ok: true, result }
    },
  })
}
