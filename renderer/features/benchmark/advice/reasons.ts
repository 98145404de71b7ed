/*
 * Explains a recommendation as a list of reason codes and maps those codes to translation keys.
 * The codes are put together from the provider decision, the support posture and the probe tiers,
 * so the values of those types are also the endings of the codes. A code can thus be stored in a
 * profile independently of language and turned into text when it is shown.
 */
import type { BenchmarkProvider, BenchmarkProviderDecision } from '@shared/benchmark/device-profile'
import type { ParsedHardwareHints } from '@shared/benchmark/hardware-hints'
import type { CapabilityTier, RecommendationReasonCode, SupportPosture } from '@shared/benchmark/report'
import { I18nKey } from '@shared/i18n/keys'
import { hasProbeTierConflict, isFutureGenerationHardware, type Probes } from './capability'

const { reasonCatalog } = I18nKey.performanceBenchmark.recommendation

/**
 * Typed as a full record, so a new reason code does not compile until it has a text here. Two
 * codes may share one text, as "low" and "unsupported" of the second engine do.
 */
export const RECOMMENDATION_REASON_LABEL_KEY: Record<RecommendationReasonCode, string> = {
  'provider.apple_silicon_gpu': reasonCatalog.appleSiliconGpu,
  'provider.intel_mac_cpu_only': reasonCatalog.intelMacCpuOnly,
  'provider.nvidia_modern_cuda': reasonCatalog.nvidiaModernCuda,
  'provider.nvidia_legacy_vulkan': reasonCatalog.nvidiaLegacyVulkan,
  'provider.amd_discrete_vulkan': reasonCatalog.amdDiscreteVulkan,
  'provider.discrete_gpu_vulkan': reasonCatalog.discreteGpuVulkan,
  'provider.virtual_machine_cpu_only': reasonCatalog.virtualMachineCpuOnly,
  'provider.no_discrete_gpu': reasonCatalog.noDiscreteGpu,
  'support.conservative': reasonCatalog.conservativeSupport,
  'support.limited': reasonCatalog.limitedSupport,
  'support.unknown': reasonCatalog.unknownSupport,
  'hardware.future_generation': reasonCatalog.futureGeneration,
  'probe.whisper.unsupported': reasonCatalog.whisperUnsupported,
  'probe.whisper.low': reasonCatalog.whisperLow,
  'probe.whisper.medium': reasonCatalog.whisperMedium,
  'probe.whisper.high': reasonCatalog.whisperHigh,
  'probe.ml_engine.high': reasonCatalog.realtimeStable,
  'probe.ml_engine.medium': reasonCatalog.realtimeFairlyStable,
  'probe.ml_engine.low': reasonCatalog.realtimeNotRecommended,
  'probe.ml_engine.unsupported': reasonCatalog.realtimeNotRecommended,
  'probe.conflict': reasonCatalog.probeConflict,
  'benchmark.quick': reasonCatalog.quickBenchmark,
  'benchmark.extended': reasonCatalog.extendedBenchmark,
}

export function buildRecommendationReasons({
  providerDecision,
  recommendedProvider,
  supportPosture,
  parsedHardwareHints,
  initialCapabilityTier,
  measuredCapabilityTier,
  whisperProbe,
  mlEngineProbe,
}: Probes & {
  providerDecision: BenchmarkProviderDecision
  recommendedProvider: BenchmarkProvider
  supportPosture: SupportPosture
  parsedHardwareHints: ParsedHardwareHints
  initialCapabilityTier: CapabilityTier
  measuredCapabilityTier?: CapabilityTier
}): RecommendationReasonCode[] {
  // The provider's reason always comes first, so the list is never empty.
  const reasons: RecommendationReasonCode[] = [`provider.${providerDecision.reasonKey}`]
  // Full support needs no explanation, and there is no text for it in the table above.
  if (supportPosture !== 'validated') reasons.push(`support.${supportPosture}`)
  if (isFutureGenerationHardware(parsedHardwareHints)) reasons.push('hardware.future_generation')
  // A probe that did not run adds no reason, which keeps "not measured" distinct from
  // "unsupported".
  if (whisperProbe) reasons.push(`probe.whisper.${whisperProbe.tier}`)
  if (mlEngineProbe) reasons.push(`probe.ml_engine.${mlEngineProbe.tier}`)
  // True when the processor is recommended although neither the decision nor the probe used it.
  // For example, a Vulkan decision with a "low" Vulkan probe at a factor of 1.8 ends at the
  // processor.
  const wasGpuDropped =
    recommendedProvider === 'CPU' && ![providerDecision.provider, whisperProbe?.provider].includes('CPU')
  // Both kinds of contradiction share one code, so they are joined in a single condition and the
  // code is added once.
  if (wasGpuDropped || hasProbeTierConflict(initialCapabilityTier, measuredCapabilityTier)) {
    reasons.push('probe.conflict')
  }
  return reasons
}
