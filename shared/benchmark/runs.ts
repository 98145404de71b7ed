import { SherpaOnnxModel, WhisperModel } from '@shared/types/enums'
import type { BenchmarkProvider } from './device-profile'

/** Both read the same recording. */
export const PERFORMANCE_BENCHMARK_MODELS = {
  whisper: WhisperModel.Base,
  mlEngine: SherpaOnnxModel.EnglishZipformer,
} as const

/** The answer of a run that the user stopped. */
export const BENCHMARK_CANCELLED = 'Benchmark cancelled'

/** How busy the machine was at one moment. The loads are in percent. */
export interface BenchmarkResourceSample {
  /** Since the sampler's start. */
  timestampMs: number
  cpuUsage: number
  /** Null where no reading was to be had. */
  gpuUsage: number | null
  memoryUsage: number
}

type ResourceScope = 'benchmark_process' | 'system'

export interface ResourceMetricsMeta {
  cpuScope: ResourceScope
  memoryScope: ResourceScope
  gpuTelemetryAvailable: boolean
}

export interface BenchmarkSampleEvent {
  stage: 'whisper' | 'ml-engine'
  sample: BenchmarkResourceSample
}

export type BenchmarkTier = 'unsupported' | 'low' | 'medium' | 'high'
export type WhisperRunKey = 'preferred' | 'cpu_baseline'

export interface BenchmarkPlanStep {
  kind: 'whisper'
  runKey: WhisperRunKey
  provider: BenchmarkProvider
}

export interface WhisperProbeClassification {
  tier: BenchmarkTier
  whisperRecommendation: 'Tiny'
  realtimeRecommendation: 'recommended' | 'optional'
}

/** How live transcription will behave on this machine. */
export interface RealtimeBenchmarkPrediction {
  stability: 'stable' | 'fairly_stable' | 'not_recommended'
  gpuDependency: 'usually_not_required'
  /** The lowest and the highest load to expect, in percent. */
  cpuUsageRange: [number, number]
  parallelFriendliness: 'work_while_transcribing' | 'close_heavy_apps'
}

/** What both engines' runs measure. */
interface ProbeFigures {
  totalElapsedMs: number
  /** Until the first text, or the first progress. */
  initElapsedMs: number
  audioSec: number
  /** Real-time factor: the time taken, divided by the length of the recording. */
  totalRtf: number
  /** Word error rate, as a fraction. Above 1 when there are more errors than words. */
  wer: number
  text: string
  tier: BenchmarkTier
  resourceSamples: BenchmarkResourceSample[]
  resourceMetricsMeta: ResourceMetricsMeta
}

export interface WhisperProbeResult extends ProbeFigures {
  /** What the runner says that it computed on. */
  provider: BenchmarkProvider
  stableElapsedMs: number
  classification: WhisperProbeClassification
  prediction: RealtimeBenchmarkPrediction
  /** Whether other work kept the computer busy when the benchmark began. Reports of earlier versions don't say. */
  wasBusyBefore?: boolean
}

export interface WhisperRunResult extends WhisperProbeResult {
  runKey: WhisperRunKey
  requestedProvider: BenchmarkProvider
  actualProvider: BenchmarkProvider
  didFallbackToCpu: boolean
}

export interface MlEngineProbeResult extends ProbeFigures {
  model: string
  provider: 'cpu'
  transcribeElapsedMs: number
  transcribeRtf: number
  averageCpuUsage: number
  peakCpuUsage: number
}

/** A failed run is an answer, never an error. */
export type BenchmarkActionResult<Result> = { ok: true; result: Result } | { ok: false; error: string }

export interface BenchmarkAssetsInfo {
  wavPath: string
  wavFileUrl: string
  txtPath: string
  exists: boolean
  expectedSha256: string
  actualSha256: string | null
  isHashValid: boolean
  sampleDurationSec: number
}
