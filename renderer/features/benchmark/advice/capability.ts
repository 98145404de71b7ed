/*
 * Rates a machine: how well its kind is supported, what it can probably do, which hardware band it
 * belongs to and how far the advice can be relied on. The kind of machine gives a first guess, and
 * probe results then replace the tier and can lower the band. Tiers, bands and confidences are
 * handled as ranks in ordered lists, so limits are plain minimums and conflicts are distances. The
 * functions keep no state; the measured tier has to be worked out before confidence, which takes
 * it as input.
 */
import type { BenchmarkProviderDecision, DeviceProfile } from '@shared/benchmark/device-profile'
import type { ParsedHardwareHints } from '@shared/benchmark/hardware-hints'
import type { CapabilityTier, HardwareBand, RecommendationConfidence, SupportPosture } from '@shared/benchmark/report'
import type { BenchmarkTier, MlEngineProbeResult, WhisperRunResult } from '@shared/benchmark/runs'

export interface Probes {
  whisperProbe?: WhisperRunResult
  mlEngineProbe?: MlEngineProbeResult
}

// Each list is in rising order, so that a place in it is a rank.
const CAPABILITY_TIERS: CapabilityTier[] = ['L0', 'L1', 'L2', 'L3']
const HARDWARE_BANDS: HardwareBand[] = ['entry', 'mainstream', 'pro', 'enthusiast']
const CONFIDENCES: RecommendationConfidence[] = ['low', 'medium', 'high']
const BENCHMARK_TIERS: BenchmarkTier[] = ['unsupported', 'low', 'medium', 'high']

export const rankOfBenchmarkTier = (tier: BenchmarkTier): number => BENCHMARK_TIERS.indexOf(tier)

/**
 * Ranks outside the list are pulled to its nearest end, so callers may add and subtract freely. A
 * rank of -1, which "indexOf" gives for a value that is not in the list, ends at the first entry.
 */
const atRank = <Value>(values: Value[], rank: number) => values[Math.min(values.length - 1, Math.max(0, rank))] as Value

/** What each kind of machine gives before anything is measured. */
const KINDS: Record<DeviceProfile, [SupportPosture, CapabilityTier]> = {
  apple_silicon_base: ['validated', 'L2'],
  apple_silicon_pro: ['validated', 'L3'],
  apple_silicon_max_ultra: ['validated', 'L3'],
  windows_nvidia_modern: ['validated', 'L2'],
  intel_mac_amd_dgpu: ['conservative', 'L1'],
  windows_nvidia_legacy: ['conservative', 'L1'],
  windows_amd_dgpu: ['conservative', 'L1'],
  intel_mac_integrated: ['limited', 'L1'],
  windows_integrated: ['limited', 'L0'],
  virtual_machine: ['limited', 'L0'],
  unknown_mixed: ['unknown', 'Lx'],
}

/**
 * A profile that has no entry in the table is treated as an unknown machine.
 */
const kindOf = (deviceProfile: DeviceProfile) => KINDS[deviceProfile] ?? KINDS.unknown_mixed
export const resolveSupportPosture = (deviceProfile: DeviceProfile): SupportPosture => kindOf(deviceProfile)[0]
export const resolveInitialCapabilityTier = (deviceProfile: DeviceProfile): CapabilityTier => kindOf(deviceProfile)[1]

export function resolveHardwareBand(machine: {
  deviceProfile: DeviceProfile
  parsedHardwareHints: ParsedHardwareHints
  totalMemoryGb: number
}): HardwareBand {
  // A missing hint counts as 0 and so passes none of the thresholds below.
  const { appleSiliconGeneration: generation = 0, maxGpuVramGb: vram = 0 } = machine.parsedHardwareHints
  switch (machine.deviceProfile) {
    case 'apple_silicon_base':
      return generation >= 3 ? 'pro' : 'mainstream'
    case 'apple_silicon_pro':
      return machine.totalMemoryGb >= 48 || generation >= 6 ? 'enthusiast' : 'pro'
    case 'apple_silicon_max_ultra':
      return 'enthusiast'
    case 'windows_nvidia_modern':
      // The number of sizes reached is the rank: 6 GB reaches none and is "entry", 12 GB reaches 8
      // and 10 and is "pro", 24 GB reaches all three and is "enthusiast".
      return atRank(HARDWARE_BANDS, [8, 10, 24].filter((size) => vram >= size).length)
    case 'windows_nvidia_legacy':
    case 'windows_amd_dgpu':
      // With two sizes the rank ends at 2, so these cards get no higher than "pro", however much
      // memory they have.
      return atRank(HARDWARE_BANDS, [8, 16].filter((size) => vram >= size).length)
    case 'intel_mac_integrated':
    case 'windows_integrated':
    case 'virtual_machine':
      return 'entry'
    default:
      return 'mainstream'
  }
}

/** Newer than anything that was rated. */
export const isFutureGenerationHardware = ({ appleSiliconGeneration = 0, nvidiaSeries = 0 }: ParsedHardwareHints) =>
  appleSiliconGeneration >= 6 || nvidiaSeries >= 60

const isVagueSupport = (posture: SupportPosture) => posture === 'conservative' || posture === 'unknown'

/**
 * Adjusts the Whisper rank by the second engine. A bad result there forces rank 0, strong results
 * from both on a GPU give rank 3, and otherwise the rank passed in stands.
 */
function measuredRank({ whisperProbe, mlEngineProbe }: Required<Probes>, isOnGpu: boolean, rank: number): number {
  const { tier, wer, averageCpuUsage, peakCpuUsage } = mlEngineProbe
  if (tier === 'unsupported' || wer > 0.22 || averageCpuUsage >= 95) return 0
  const isWhisperStrong = whisperProbe.tier === 'high' && whisperProbe.totalRtf <= 0.65 && whisperProbe.wer <= 0.15
  const isMlEngineStrong = tier === 'high' && averageCpuUsage < 75 && peakCpuUsage < 92 && wer <= 0.12
  return isWhisperStrong && isMlEngineStrong && isOnGpu ? 3 : rank
}

/** Never "Lx". The best tier needs both engines. */
export function resolveMeasuredCapabilityTier({
  initialCapabilityTier,
  providerDecision,
  supportPosture,
  whisperProbe,
  mlEngineProbe,
}: Probes & {
  initialCapabilityTier: CapabilityTier
  providerDecision: BenchmarkProviderDecision
  supportPosture: SupportPosture
}): CapabilityTier | undefined {
  if (!whisperProbe) return undefined
  // Whisper alone reaches L2 at most: a "high" probe has rank 3 and is cut to 2. L3 can come only
  // from the check of both engines.
  const ofWhisper = Math.min(2, rankOfBenchmarkTier(whisperProbe.tier))
  const isOnGpu = providerDecision.provider !== 'CPU'
  const rank = mlEngineProbe ? measuredRank({ whisperProbe, mlEngineProbe }, isOnGpu, ofWhisper) : ofWhisper
  // On machines with vague support even two strong probes stay at L2.
  const isCapped = isVagueSupport(supportPosture) || initialCapabilityTier === 'Lx'
  return atRank(CAPABILITY_TIERS, isCapped ? Math.min(2, rank) : rank)
}

export function hasProbeTierConflict(initial: CapabilityTier, measured: CapabilityTier | undefined): boolean {
  // "Lx" is not in the ordered list, so it has no rank to measure a distance from.
  if (!measured || initial === 'Lx') return false
  // Neighbouring tiers count as agreement. A guess of L2 against a measured L1 is fine, while L2
  // against L0 is a conflict.
  return Math.abs(CAPABILITY_TIERS.indexOf(initial) - CAPABILITY_TIERS.indexOf(measured)) >= 2
}

/** No machine belongs to a higher band than its probe allows. */
export function resolveAdjustedHardwareBand(
  initialHardwareBand: HardwareBand,
  probe: Pick<WhisperRunResult, 'tier' | 'provider'> | undefined,
): HardwareBand {
  if (!probe) return initialHardwareBand
  const ceiling =
    probe.tier === 'medium' && probe.provider !== 'CPU' ? 2 : [0, 1, 1, 3][rankOfBenchmarkTier(probe.tier)]
  // A "low" probe allows "mainstream", a "medium" one "pro" on a GPU but "mainstream" on the
  // processor, and "high" sets no limit. The minimum means a probe can lower a band but not raise
  // it.
  return atRank(HARDWARE_BANDS, Math.min(HARDWARE_BANDS.indexOf(initialHardwareBand), ceiling ?? 0))
}

/** The probe's tier that a capability tier stands for. */
export const benchmarkTierOf = (tier: CapabilityTier): BenchmarkTier =>
  atRank(BENCHMARK_TIERS, CAPABILITY_TIERS.indexOf(tier))

export function resolveRecommendationConfidence({
  deviceProfile,
  parsedHardwareHints,
  supportPosture,
  initialCapabilityTier,
  measuredCapabilityTier,
  whisperProbe,
  mlEngineProbe,
}: Probes & {
  deviceProfile: DeviceProfile
  parsedHardwareHints: ParsedHardwareHints
  supportPosture: SupportPosture
  initialCapabilityTier: CapabilityTier
  measuredCapabilityTier?: CapabilityTier
}): RecommendationConfidence {
  // Comes first, so no probe result can lift a virtual machine above "low".
  if (deviceProfile === 'virtual_machine') return 'low'
  const ofKind = isFutureGenerationHardware(parsedHardwareHints) ? 1 : 2
  let score = deviceProfile === 'unknown_mixed' ? 0 : ofKind
  if (!whisperProbe) return atRank(CONFIDENCES, score)
  // The score may pass the end of the list here, and that matters for the next step: a known
  // machine with both probes has 2 + 1 = 3, and a conflict brings it to 1, "medium". With Whisper
  // alone it is held at 1, and a conflict gives -1, which ends as "low".
  score = mlEngineProbe ? score + 1 : Math.min(1, score)
  if (hasProbeTierConflict(initialCapabilityTier, measuredCapabilityTier)) score -= 2
  return atRank(CONFIDENCES, isVagueSupport(supportPosture) ? Math.min(1, score) : score)
}
