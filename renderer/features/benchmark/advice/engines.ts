/*
 * Chooses the provider, the Whisper model and the preferred engine for files and for live speech.
 * The choices rest on probe results together with the capability tier and hardware band found
 * earlier. In both engine choices the order of the checks is part of the rule, since the first one
 * that matches decides.
 */
import type { BenchmarkProvider, BenchmarkProviderDecision } from '@shared/benchmark/device-profile'
import type { CapabilityTier, HardwareBand, RecommendedEngine } from '@shared/benchmark/report'
import type { WhisperRunResult } from '@shared/benchmark/runs'
import { WhisperModel } from '@shared/types/enums'
import { type Probes, rankOfBenchmarkTier } from './capability'

/** The processor, where a GPU turned out to be slower than the recording itself. */
export function resolveRecommendedProvider(
  { provider, reasonKey }: BenchmarkProviderDecision,
  whisperProbe: WhisperRunResult | undefined,
): BenchmarkProvider {
  // A real-time factor of 1.5 means 90 seconds of work for 60 seconds of sound. Without a probe
  // this is false, and the provider decided earlier stands.
  const isSlow = whisperProbe?.tier === 'low' && whisperProbe.totalRtf >= 1.5 && whisperProbe.provider !== 'CPU'
  if (provider !== 'CPU' && isSlow) return 'CPU'
  return reasonKey === 'nvidia_modern_cuda' ? 'CUDA' : provider
}

export function resolveWhisperPreferredModel(tier: CapabilityTier, band: HardwareBand): WhisperModel {
  // An "entry" band is left out here, so L3 on such a machine falls through to the Base model.
  if (tier === 'L3' && band !== 'entry') return band === 'mainstream' ? WhisperModel.Medium : WhisperModel.LargeV3
  return tier === 'L3' || tier === 'L2' ? WhisperModel.Base : WhisperModel.Tiny
}

export function resolvePreferredFileEngine({
  whisperProbe: whisper,
  mlEngineProbe: mlEngine,
  capabilityTier,
}: Probes & { capabilityTier: CapabilityTier }): RecommendedEngine {
  if (!mlEngine) return 'whisper'
  if (!whisper) return 'sherpa-onnx'
  const isWhisperStrong = whisper.tier === 'high' && capabilityTier === 'L3' && whisper.totalRtf <= 0.75
  // Whisper must be ahead by more than 0.03 in word error rate: 0.05 against 0.10 wins, 0.08
  // against 0.10 does not.
  if (isWhisperStrong && whisper.wer + 0.03 < mlEngine.wer) return 'whisper'
  if (mlEngine.tier === 'unsupported' || mlEngine.wer > 0.22) return 'whisper'

  // One of three is enough: a higher tier, a Whisper run slower than 1.15 times the recording, or
  // a clear lead in speed at nearly equal accuracy.
  const isClearlyBetter =
    rankOfBenchmarkTier(mlEngine.tier) > rankOfBenchmarkTier(whisper.tier) ||
    whisper.totalRtf >= 1.15 ||
    (mlEngine.totalRtf + 0.2 < whisper.totalRtf && mlEngine.wer <= whisper.wer + 0.04)
  const isBetterOnBalance =
    mlEngine.tier !== 'low' && mlEngine.totalRtf <= whisper.totalRtf && mlEngine.wer <= whisper.wer + 0.05
  return isClearlyBetter || isBetterOnBalance ? 'sherpa-onnx' : 'whisper'
}

export function resolvePreferredRealtimeEngine({
  whisperProbe: whisper,
  mlEngineProbe: mlEngine,
  capabilityTier,
}: Probes & { capabilityTier: CapabilityTier }): RecommendedEngine {
  if (!whisper) return capabilityTier === 'L2' || capabilityTier === 'L3' ? 'whisper' : 'sherpa-onnx'
  const isStrong = capabilityTier === 'L3' && whisper.tier === 'high' && whisper.totalRtf <= 0.65 && whisper.wer <= 0.12
  // A missing probe counts as room, so it does not rule Whisper out.
  const hasRoom =
    !mlEngine || (mlEngine.tier !== 'unsupported' && mlEngine.averageCpuUsage < 75 && mlEngine.peakCpuUsage < 92)
  return isStrong && whisper.prediction.stability === 'stable' && hasRoom ? 'whisper' : 'sherpa-onnx'
}
