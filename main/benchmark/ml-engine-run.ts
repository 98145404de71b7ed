import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { pathExists } from '@main/core/files'
import { type OperationCollector, observeOperation } from '@main/core/observe'
import { keyOfFailure } from '@main/engines/failure-key'
import { VAD_PERCENT } from '@main/engines/ml-engine/file/recognize'
import { mlEngineTranscribeAction } from '@main/engines/ml-engine/ml-engine-transcribe.action'
import { getModelDir } from '@main/engines/ml-engine/runtime'
import { computeWER } from '@shared/asr/word-errors'
import {
  BENCHMARK_CANCELLED,
  type BenchmarkActionResult,
  type MlEngineProbeResult,
  PERFORMANCE_BENCHMARK_MODELS,
} from '@shared/benchmark/runs'
import { tryGetErrorMessage } from '@shared/log/errors'
import { isSherpaOnnxModel } from '@shared/models/streaming-models'
import { WhisperLanguage } from '@shared/types/enums'
import { IpcMainSendType } from '@shared/types/ipc'
import { type SherpaOnnxTranscribeParamsV2, WhisperParamsVersion } from '@shared/types/whisper'
import { classifyMlEngineTier } from './grading'
import { calculateAverage } from './load'
import { checkAssets, type ProbeInput, readProbeInput, refuse } from './probe-input'
import {
  BENCHMARK_RESOURCE_INTERVAL_MS,
  type SamplerResult,
  startBenchmarkResourceSampler,
  stopSamplerSafely,
} from './resource-sampler'

/** One run with the streaming engine's model, on the processor. Every failure is an answer. */
export async function runMlEngineBenchmark(
  model: string | undefined,
  signal: AbortSignal,
): Promise<BenchmarkActionResult<MlEngineProbeResult>> {
  try {
    return await observeOperation({
      event: 'performance_benchmark.ml_engine_probe',
      handler: (operation) => probe(operation, model ?? PERFORMANCE_BENCHMARK_MODELS.mlEngine, signal),
    })
  } catch (error) {
    const message = tryGetErrorMessage(error) || 'ML engine benchmark execution failed'
    return { ok: false, error: keyOfFailure(error) ?? message }
  }
}

async function probe(
  operation: OperationCollector,
  model: string,
  signal: AbortSignal,
): Promise<BenchmarkActionResult<MlEngineProbeResult>> {
  const startedAt = performance.now()
  const { assets, refusal } = await checkAssets(operation)
  if (!assets) return refusal
  // The id becomes a path, so only those of the catalogue count.
  if (!isSherpaOnnxModel(model) || !(await pathExists(getModelDir(model)))) {
    const details = { message: 'ml-engine benchmark model missing', context: { model } }
    return refuse(operation, `Model not found: ${model}`, details)
  }
  const input = await readProbeInput(assets)
  const cancelled = () => refuse(operation, BENCHMARK_CANCELLED, { message: 'ML engine benchmark cancelled' })
  if (signal.aborted) return cancelled()

  const params: SherpaOnnxTranscribeParamsV2 = {
    version: WhisperParamsVersion.V2,
    engine: 'sherpa-onnx',
    model,
    file: input.wavPath,
    name: 'benchmark',
    language: WhisperLanguage.English,
    threads: 2,
  }
  const sampler = startBenchmarkResourceSampler({
    stage: 'ml-engine',
    intervalMs: BENCHMARK_RESOURCE_INTERVAL_MS,
    onSample: (event) => syncDispatchAction.dispatch(IpcMainSendType.PerformanceBenchmarkSample, event),
  })
  let startedUpAt: number | undefined
  /** Voice detection and the loading of the model come before the recognition. */
  const noteStartUp = (percent: number) => {
    if (percent > VAD_PERCENT) startedUpAt ??= performance.now()
  }
  await mlEngineTranscribeAction.forgetVoiceDetection(params, input.wavPath)
  // Its signal ends the engine, and the answer comes when the engine has gone.
  const recognition = await mlEngineTranscribeAction.transcribe(params, input.wavPath, noteStartUp, signal).then(
    (segments) => ({ segments, endedAt: performance.now() }),
    (error: unknown) => ({ error }),
  )
  const measured = await stopSamplerSafely(sampler)
  if (signal.aborted) return cancelled()
  if ('error' in recognition) throw recognition.error

  const { segments, endedAt } = recognition
  const texts = segments.map(({ text }) => text)
  const result = toResult(
    {
      ...measured,
      model,
      text: texts.join(' ').trim(),
      initElapsedMs: (startedUpAt ?? endedAt) - startedAt,
      totalElapsedMs: endedAt - startedAt,
    },
    input,
  )
  const { tier, totalElapsedMs, totalRtf, transcribeRtf, wer } = result
  const figures = { model, tier, totalElapsedMs, totalRtf, transcribeRtf, wer }
  operation.end({ status: 'success', message: 'ML engine benchmark completed', context: figures })
  return { ok: true, result }
}

type MeasuredRun = SamplerResult & Pick<MlEngineProbeResult, 'model' | 'text' | 'initElapsedMs' | 'totalElapsedMs'>

function toResult(
  { samples, metricsMeta, ...run }: MeasuredRun,
  { audioSec, reference }: ProbeInput,
): MlEngineProbeResult {
  const transcribeElapsedMs = Math.max(0, run.totalElapsedMs - run.initElapsedMs)
  const transcribeRtf = transcribeElapsedMs / (audioSec * 1000)
  const loads = samples.map(({ cpuUsage }) => cpuUsage)
  return {
    ...run,
    provider: 'cpu',
    transcribeElapsedMs,
    audioSec,
    totalRtf: run.totalElapsedMs / (audioSec * 1000),
    transcribeRtf,
    wer: computeWER(reference, run.text),
    tier: classifyMlEngineTier(transcribeRtf),
    resourceSamples: samples,
    resourceMetricsMeta: metricsMeta,
    averageCpuUsage: calculateAverage(loads),
    peakCpuUsage: Math.max(0, ...loads),
  }
}
