/*
 * Decides which whisper runs a benchmark makes and, afterwards, which of them counts. The plan is
 * built before measuring and holds a preferred run, sometimes followed by a processor baseline.
 * Once results exist, one run is picked to represent the machine, and the provider decision is
 * corrected to what was really used.
 */
import type { BenchmarkProviderDecision, DeviceProfile } from '@shared/benchmark/device-profile'
import type { BenchmarkPlanStep, WhisperRunResult } from '@shared/benchmark/runs'
import { rankOfBenchmarkTier, resolveSupportPosture } from './capability'

/** Where a GPU is no sure gain, the processor is measured too. */
export function buildBenchmarkExecutionPlan({
  deviceProfile,
  providerDecision,
}: {
  deviceProfile: DeviceProfile
  providerDecision: BenchmarkProviderDecision
}): BenchmarkPlanStep[] {
  const provider = deviceProfile === 'intel_mac_amd_dgpu' ? 'Metal' : providerDecision.provider
  const preferred: BenchmarkPlanStep = { kind: 'whisper', runKey: 'preferred', provider }
  // Only the postures `conservative` and `unknown` call for the second run. A plan already on the
  // processor needs none, since it would measure the same thing twice.
  const isSure = !['conservative', 'unknown'].includes(resolveSupportPosture(deviceProfile))
  return provider === 'CPU' || isSure
    ? [preferred]
    : [preferred, { kind: 'whisper', runKey: 'cpu_baseline', provider: 'CPU' }]
}

/**
 * The tier weighs most: one rank is worth as much as 10 in real-time factor or 1.0 in word error
 * rate.
 */
const scoreOf = ({ tier, totalRtf, wer }: WhisperRunResult) =>
  rankOfBenchmarkTier(tier) * 1000 - totalRtf * 100 - wer * 1000

/** Zero or less puts `a` first. */
export const compareWhisperRuns = (a: WhisperRunResult, b: WhisperRunResult): number => scoreOf(b) - scoreOf(a)

function isBaselineBetter(
  preferred: WhisperRunResult,
  baseline: WhisperRunResult,
  providerDecision: BenchmarkProviderDecision,
): boolean {
  if (preferred.didFallbackToCpu && baseline.actualProvider === 'CPU') return true
  const wasOnGpu = providerDecision.provider !== 'CPU' && preferred.actualProvider !== 'CPU'
  if (wasOnGpu && preferred.tier === 'low' && baseline.tier !== 'low') return true
  // With equal tiers, a baseline at 0.30 is clearly faster than a preferred run at 0.50, as 0.42 <
  // 0.50. If its error rate is 0.05 against 0.02, it exceeds the allowed 0.04, and the scores
  // decide: it loses 80 points against 70, so the preferred run stays. A tie keeps the preferred
  // run too.
  const isFaster = baseline.totalRtf + 0.12 < preferred.totalRtf
  return (isFaster && baseline.wer <= preferred.wer + 0.02) || compareWhisperRuns(preferred, baseline) > 0
}

/** The run that stands for the machine. */
export function resolvePrimaryWhisperRun({
  providerDecision,
  whisperRuns,
}: {
  providerDecision: BenchmarkProviderDecision
  whisperRuns: WhisperRunResult[]
}): WhisperRunResult | undefined {
  // With no run keyed `preferred` the first one stands in; an empty list gives undefined.
  const preferred = whisperRuns.find(({ runKey }) => runKey === 'preferred') ?? whisperRuns[0]
  const baseline = whisperRuns.find(({ runKey }) => runKey === 'cpu_baseline')
  return preferred && baseline && isBaselineBetter(preferred, baseline, providerDecision) ? baseline : preferred
}

/** The runner may have computed on something else than it was asked to. The advice must not name what it cannot use. */
export function resolveMeasuredProviderDecision(
  providerDecision: BenchmarkProviderDecision,
  whisperRuns: WhisperRunResult[],
): BenchmarkProviderDecision {
  const preferred = whisperRuns.find(({ runKey }) => runKey === 'preferred')
  if (!preferred || preferred.actualProvider === preferred.requestedProvider) return providerDecision
  const provider = preferred.actualProvider
  // After a fall back to the processor the old reason would no longer fit, so it is replaced;
  // another GPU provider keeps it.
  return provider === 'CPU' ? { provider, reasonKey: 'no_discrete_gpu' } : { ...providerDecision, provider }
}
