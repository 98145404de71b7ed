import type { WhisperModel } from '@shared/types/enums'
import type { SystemInfo } from '@shared/types/system-info'
import type { BenchmarkProvider, BenchmarkProviderDecision, DeviceProfile, ProviderReasonKey } from './device-profile'
import type { ParsedHardwareHints } from './hardware-hints'
import type { BenchmarkAssetsInfo, BenchmarkTier, MlEngineProbeResult, WhisperRunKey, WhisperRunResult } from './runs'

/** How well this kind of machine is known. */
export type SupportPosture = 'validated' | 'conservative' | 'limited' | 'unknown'
/** Lx stands for a machine that is neither classified nor measured. */
export type CapabilityTier = 'L0' | 'L1' | 'L2' | 'L3' | 'Lx'
export type HardwareBand = 'entry' | 'mainstream' | 'pro' | 'enthusiast'
export type RecommendationConfidence = 'low' | 'medium' | 'high'
export type BenchmarkMode = 'quick'
export type RecommendedEngine = 'whisper' | 'sherpa-onnx'

export type RecommendationReasonCode =
  | `provider.${ProviderReasonKey}`
  | `support.${Exclude<SupportPosture, 'validated'>}`
  | 'hardware.future_generation'
  | `probe.${'whisper' | 'ml_engine'}.${BenchmarkTier}`
  | 'probe.conflict'
  | 'benchmark.quick'
  | 'benchmark.extended'

/** What a benchmark advises, for each kind of work. */
export interface RecommendationProfile {
  version: 1
  deviceProfile: DeviceProfile
  supportPosture: SupportPosture
  capabilityTier: CapabilityTier
  hardwareBand: HardwareBand
  confidence: RecommendationConfidence
  benchmarkMode: BenchmarkMode
  shouldOfferExtendedBenchmark: boolean
  extendedBenchmarkReasons: string[]
  reasons: RecommendationReasonCode[]
  recommendedConfig: {
    fileTranscribe: {
      preferredEngine: RecommendedEngine
      /** Only beside the engine "sherpa-onnx". */
      sherpaPreferredModel?: string
      whisperUseGpu: boolean
      whisperPreferredProvider: BenchmarkProvider
      whisperPreferredModel: WhisperModel
    }
    homeRealtime: {
      preferredEngine: RecommendedEngine
      whisperUseGpu: boolean
      whisperPreset: 'speech' | 'meeting' | 'general'
      sherpaPreferredModel: string
    }
    globalRealtime: { preferredEngine: RecommendedEngine; preferredModel: string }
    gpuEngine: { preferredProvider: BenchmarkProvider }
  }
}

/** All that a finished benchmark leaves behind. Only the latest is kept. Saved ones may lack what is optional here. */
export interface BenchmarkReport {
  timestamp: number
  deviceSnapshot: SystemInfo
  assetVerification: Pick<
    BenchmarkAssetsInfo,
    'wavPath' | 'txtPath' | 'expectedSha256' | 'actualSha256' | 'isHashValid'
  >
  providerDecision: BenchmarkProviderDecision
  deviceProfile: DeviceProfile
  supportPosture: SupportPosture
  capabilityTier: CapabilityTier
  hardwareBand: HardwareBand
  parsedHardwareHints: ParsedHardwareHints
  confidence: RecommendationConfidence
  benchmarkMode: BenchmarkMode
  /** In the order of the plan. */
  whisperRuns: WhisperRunResult[]
  primaryWhisperRunKey?: WhisperRunKey
  /** The run of `whisperRuns` that stands for this machine. */
  whisperProbe?: WhisperRunResult
  /** Absent when the second engine could not be measured. */
  mlEngineProbe?: MlEngineProbeResult
  /** Why it could not, in words for the user. */
  mlEngineSkipReason?: string
  recommendationProfile?: RecommendationProfile
  lastAppliedRecommendationVersion?: number
  lastAppliedAt?: number
  lastAppliedStatus?: 'full' | 'partial'
}
