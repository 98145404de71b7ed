/*
 * Puts together the report of a finished benchmark run from the machine snapshot, the asset check
 * and the measured runs. The machine is reduced to one hardware input, which yields both the hints
 * and the device profile. These join the provider decision and the primary whisper run in the
 * recommendation profile, four of whose fields are also copied to the top level of the report.
 */
import { type BenchmarkProviderDecision, resolveDeviceProfile } from '@shared/benchmark/device-profile'
import { parseHardwareHints, toHardwareInput } from '@shared/benchmark/hardware-hints'
import type { BenchmarkReport } from '@shared/benchmark/report'
import type { BenchmarkAssetsInfo, MlEngineProbeResult, WhisperRunResult } from '@shared/benchmark/runs'
import type { SystemInfo } from '@shared/types/system-info'
import { buildRecommendationProfile } from '../advice/recommendation-profile'
import { resolveMeasuredProviderDecision, resolvePrimaryWhisperRun } from '../advice/whisper-runs'

interface Measurements {
  machine: SystemInfo
  assets: BenchmarkAssetsInfo
  /** As it was before anything was measured. */
  providerDecision: BenchmarkProviderDecision
  whisperRuns: WhisperRunResult[]
  mlEngineProbe?: MlEngineProbeResult
  mlEngineSkipReason?: string
}

export function buildBenchmarkReport(measured: Measurements): BenchmarkReport {
  const { machine, assets, whisperRuns, mlEngineProbe, mlEngineSkipReason } = measured
  // Both this call and the next start from the decision made before measuring. The adjusted one
  // goes only into the profile and the report, so it has no say in which run counts as primary.
  const providerDecision = resolveMeasuredProviderDecision(measured.providerDecision, whisperRuns)
  const whisperProbe = resolvePrimaryWhisperRun({ providerDecision: measured.providerDecision, whisperRuns })
  const input = toHardwareInput(machine)
  const parsedHardwareHints = parseHardwareHints(input)
  const deviceProfile = resolveDeviceProfile(input)
  const benchmarkMode = 'quick'
  const recommendationProfile = buildRecommendationProfile({
    deviceProfile,
    parsedHardwareHints,
    benchmarkMode,
    providerDecision,
    totalMemoryGb: machine.memory,
    whisperProbe,
    mlEngineProbe,
  })
  // Picked by name, so that other asset details, such as `exists` and `sampleDurationSec`, stay
  // out of the report.
  const { wavPath, txtPath, expectedSha256, actualSha256, isHashValid } = assets
  const { supportPosture, capabilityTier, hardwareBand, confidence } = recommendationProfile
  return {
    timestamp: Date.now(),
    deviceSnapshot: machine,
    assetVerification: { wavPath, txtPath, expectedSha256, actualSha256, isHashValid },
    providerDecision,
    deviceProfile,
    supportPosture,
    capabilityTier,
    hardwareBand,
    parsedHardwareHints,
    confidence,
    benchmarkMode,
    whisperRuns,
    primaryWhisperRunKey: whisperProbe?.runKey,
    whisperProbe,
    mlEngineProbe,
    mlEngineSkipReason,
    recommendationProfile,
  }
}
