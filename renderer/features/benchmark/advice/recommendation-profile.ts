/*
 * Builds the complete recommendation from the hardware facts and the probe results. The kind of
 * machine gives a first tier, which a measured one replaces; tier and band then decide the
 * suggested settings. The provider chosen for those settings also goes into the reasons, so
 * explanation and advice agree. Nothing is stored or changed here: the caller gets a new profile
 * object.
 */
import type { BenchmarkProviderDecision, DeviceProfile } from '@shared/benchmark/device-profile'
import type { ParsedHardwareHints } from '@shared/benchmark/hardware-hints'
import type { BenchmarkMode, BenchmarkReport, CapabilityTier, RecommendationProfile } from '@shared/benchmark/report'
import { SherpaOnnxModel } from '@shared/types/enums'
import {
  benchmarkTierOf,
  type Probes,
  resolveAdjustedHardwareBand,
  resolveHardwareBand,
  resolveInitialCapabilityTier,
  resolveMeasuredCapabilityTier,
  resolveRecommendationConfidence,
  resolveSupportPosture,
} from './capability'
import {
  resolvePreferredFileEngine,
  resolvePreferredRealtimeEngine,
  resolveRecommendedProvider,
  resolveWhisperPreferredModel,
} from './engines'
import { buildRecommendationReasons } from './reasons'

const DEFAULT_RECOMMENDED_SHERPA_MODEL = SherpaOnnxModel.EnglishZipformer

/**
 * Typed over all tiers, "Lx" included, since a machine that was not measured can keep that tier.
 */
const PRESETS: Record<CapabilityTier, 'speech' | 'meeting' | 'general'> = {
  L0: 'meeting',
  L1: 'general',
  L2: 'general',
  L3: 'speech',
  Lx: 'meeting',
}

interface ProfileInput extends Probes {
  deviceProfile: DeviceProfile
  parsedHardwareHints: ParsedHardwareHints
  benchmarkMode: BenchmarkMode
  providerDecision: BenchmarkProviderDecision
  totalMemoryGb: number
}

function recommendConfig(
  { providerDecision, whisperProbe, mlEngineProbe }: ProfileInput,
  { capabilityTier, hardwareBand }: Pick<RecommendationProfile, 'capabilityTier' | 'hardwareBand'>,
): RecommendationProfile['recommendedConfig'] {
  const provider = resolveRecommendedProvider(providerDecision, whisperProbe)
  // Both conditions are needed: on L0 or L1 the GPU stays off for Whisper even though a GPU
  // provider is still named in the result.
  const useGpu = provider !== 'CPU' && ['L2', 'L3'].includes(capabilityTier)
  const whisperModel = resolveWhisperPreferredModel(capabilityTier, hardwareBand)
  // An empty model name falls back to the default as well, which "??" would not do.
  const sherpaModel = mlEngineProbe?.model || DEFAULT_RECOMMENDED_SHERPA_MODEL
  const fileEngine = resolvePreferredFileEngine({ whisperProbe, mlEngineProbe, capabilityTier })
  const realtimeEngine = resolvePreferredRealtimeEngine({ whisperProbe, mlEngineProbe, capabilityTier })
  // The file section names a sherpa model only when that engine is preferred; spreading false adds
  // no field. The home section names one in either case, so switching engines there finds a model
  // ready.
  return {
    fileTranscribe: {
      preferredEngine: fileEngine,
      ...(fileEngine === 'sherpa-onnx' && { sherpaPreferredModel: sherpaModel }),
      whisperUseGpu: useGpu,
      whisperPreferredProvider: provider,
      whisperPreferredModel: whisperModel,
    },
    homeRealtime: {
      preferredEngine: realtimeEngine,
      whisperUseGpu: realtimeEngine === 'whisper' && useGpu,
      whisperPreset: PRESETS[capabilityTier],
      sherpaPreferredModel: sherpaModel,
    },
    globalRealtime: {
      preferredEngine: realtimeEngine,
      preferredModel: realtimeEngine === 'sherpa-onnx' ? DEFAULT_RECOMMENDED_SHERPA_MODEL : whisperModel,
    },
    gpuEngine: { preferredProvider: provider },
  }
}

export function buildRecommendationProfile(input: ProfileInput): RecommendationProfile {
  const { deviceProfile, benchmarkMode, whisperProbe } = input
  const supportPosture = resolveSupportPosture(deviceProfile)
  const initialCapabilityTier = resolveInitialCapabilityTier(deviceProfile)
  // Needs the posture and the first tier from the lines above, because both can cap the result.
  const measuredCapabilityTier = resolveMeasuredCapabilityTier({ ...input, initialCapabilityTier, supportPosture })
  // The measured tier is undefined without a Whisper probe, and the guess from the kind of machine
  // then stands.
  const capabilityTier = measuredCapabilityTier ?? initialCapabilityTier
  // The band is limited by the final tier, not by the probe's own. If Whisper was "high" but the
  // second engine had a word error rate of 0.3, the tier is L0, which stands for "unsupported",
  // and the band drops to "entry". Without a probe this is undefined and the band is not lowered.
  const judged = whisperProbe && { provider: whisperProbe.provider, tier: benchmarkTierOf(capabilityTier) }
  const hardwareBand = resolveAdjustedHardwareBand(resolveHardwareBand(input), judged)
  const recommendedConfig = recommendConfig(input, { capabilityTier, hardwareBand })
  const recommendedProvider = recommendedConfig.gpuEngine.preferredProvider
  // Shared by confidence and reasons, so both judge a conflict between the tiers from the same
  // values.
  const tiers = { supportPosture, initialCapabilityTier, measuredCapabilityTier }
  return {
    version: 1,
    deviceProfile,
    supportPosture,
    capabilityTier,
    hardwareBand,
    confidence: resolveRecommendationConfidence({ ...input, ...tiers }),
    benchmarkMode,
    shouldOfferExtendedBenchmark: false,
    extendedBenchmarkReasons: [],
    reasons: buildRecommendationReasons({ ...input, ...tiers, recommendedProvider }),
    recommendedConfig,
  }
}

/**
 * Prefers the home realtime model, even where Whisper is the preferred engine there. The global
 * model is a fallback and counts only under sherpa-onnx, since it otherwise names a Whisper model.
 */
export function resolveRecommendedRealtimeModel({
  recommendationProfile: profile,
}: Pick<BenchmarkReport, 'recommendationProfile'>): string | undefined {
  if (!profile) return undefined
  const { homeRealtime, globalRealtime } = profile.recommendedConfig
  if (homeRealtime.sherpaPreferredModel) return homeRealtime.sherpaPreferredModel
  return globalRealtime.preferredEngine === 'sherpa-onnx' ? globalRealtime.preferredModel : undefined
}
