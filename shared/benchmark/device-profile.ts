/*
 * Sorts a machine into one device profile and picks from it the provider to benchmark with. The
 * input is parsed into hints, a chain of early returns gives the first profile that fits, and a
 * table maps that profile to a provider and a reason. Only `unknown_mixed` has no entry there and
 * is settled by the vendors of the graphics adapters.
 */
import {
  type HardwareProfileInput,
  hasDiscreteGpu,
  hasPattern,
  INTEGRATED_GPU_PATTERNS,
  normalizeTexts,
  parseHardwareHints,
} from './hardware-hints'

export type DeviceProfile =
  | 'virtual_machine'
  | 'apple_silicon_base'
  | 'apple_silicon_pro'
  | 'apple_silicon_max_ultra'
  | 'intel_mac_amd_dgpu'
  | 'intel_mac_integrated'
  | 'windows_nvidia_modern'
  | 'windows_nvidia_legacy'
  | 'windows_amd_dgpu'
  | 'windows_integrated'
  | 'unknown_mixed'

export type BenchmarkProvider = 'Metal' | 'CPU' | 'CUDA' | 'Vulkan'

export type ProviderReasonKey =
  | 'apple_silicon_gpu'
  | 'virtual_machine_cpu_only'
  | 'intel_mac_cpu_only'
  | 'nvidia_modern_cuda'
  | 'nvidia_legacy_vulkan'
  | 'amd_discrete_vulkan'
  | 'discrete_gpu_vulkan'
  | 'no_discrete_gpu'

/** With which processor the whisper runner is measured, and why. */
export interface BenchmarkProviderDecision {
  provider: BenchmarkProvider
  reasonKey: ProviderReasonKey
}

const AMD_PATTERNS = ['amd', 'advanced micro devices', 'ati', 'radeon']
const NVIDIA_PATTERNS = ['nvidia']
const INTEL_PATTERN = ['intel']
/**
 * Compared with the model number in hundreds: an RTX 3060 gives 30 and is modern, an RTX 2080
 * gives 20 and is not.
 */
const MODERN_NVIDIA_SERIES = 30

const someHas = (texts: (string | undefined)[], patterns: string[]) =>
  normalizeTexts(texts).some((text) => hasPattern(text, patterns))

const isIntelMac = ({ isMac, cpuBrand, cpuManufacturer }: HardwareProfileInput) =>
  isMac && someHas([cpuBrand, cpuManufacturer], INTEL_PATTERN)

export function resolveDeviceProfile(input: HardwareProfileInput): DeviceProfile {
  const { gpuVendors, gpuModels } = input
  const hints = parseHardwareHints(input)
  // Has to come first: a virtual machine can also list a real card, such as an RTX 3060 beside a
  // Hyper-V adapter, and a later branch would then choose Vulkan.
  if (hints.isVirtualMachine) return 'virtual_machine'
  if (hints.appleSiliconTier === 'pro') return 'apple_silicon_pro'
  if (hints.appleSiliconTier)
    return hints.appleSiliconTier === 'base' ? 'apple_silicon_base' : 'apple_silicon_max_ultra'
  if (isIntelMac(input)) {
    const hasAmdCard = hints.isDiscreteGpu && someHas([...gpuVendors, ...gpuModels], AMD_PATTERNS)
    return hasAmdCard ? 'intel_mac_amd_dgpu' : 'intel_mac_integrated'
  }
  // Linux stops here whatever card it has, and so does a Mac on which neither an Apple chip nor an
  // Intel processor was recognised.
  if (!input.isWindows) return 'unknown_mixed'
  if (hints.nvidiaFamily || someHas(gpuVendors, NVIDIA_PATTERNS)) {
    // When the model name gives no series, 8 GB of memory or another sign of a discrete card
    // decides.
    const isModern = hints.nvidiaFamily
      ? (hints.nvidiaSeries ?? 0) >= MODERN_NVIDIA_SERIES
      : (hints.maxGpuVramGb ?? 0) >= 8 || hints.isDiscreteGpu
    return isModern ? 'windows_nvidia_modern' : 'windows_nvidia_legacy'
  }
  if (hints.amdFamily && hints.isDiscreteGpu) return 'windows_amd_dgpu'
  const isIntegrated = someHas(gpuModels, INTEGRATED_GPU_PATTERNS) || someHas(gpuVendors, ['intel', 'amd'])
  return isIntegrated ? 'windows_integrated' : 'unknown_mixed'
}

/**
 * Being partial, the table compiles even when a new profile has no entry; such a profile falls
 * through to the vendor check below.
 */
const DECISIONS: Partial<Record<DeviceProfile, BenchmarkProviderDecision>> = {
  apple_silicon_base: { provider: 'Metal', reasonKey: 'apple_silicon_gpu' },
  apple_silicon_pro: { provider: 'Metal', reasonKey: 'apple_silicon_gpu' },
  apple_silicon_max_ultra: { provider: 'Metal', reasonKey: 'apple_silicon_gpu' },
  virtual_machine: { provider: 'CPU', reasonKey: 'virtual_machine_cpu_only' },
  intel_mac_amd_dgpu: { provider: 'CPU', reasonKey: 'intel_mac_cpu_only' },
  intel_mac_integrated: { provider: 'CPU', reasonKey: 'intel_mac_cpu_only' },
  // Measured with Vulkan, which needs no download. The reason is what makes the advice name CUDA.
  windows_nvidia_modern: { provider: 'Vulkan', reasonKey: 'nvidia_modern_cuda' },
  windows_nvidia_legacy: { provider: 'Vulkan', reasonKey: 'nvidia_legacy_vulkan' },
  windows_amd_dgpu: { provider: 'Vulkan', reasonKey: 'amd_discrete_vulkan' },
  windows_integrated: { provider: 'CPU', reasonKey: 'no_discrete_gpu' },
}

export function resolveBenchmarkProviderDecision(input: HardwareProfileInput): BenchmarkProviderDecision {
  const decision = DECISIONS[resolveDeviceProfile(input)]
  if (decision) return decision
  // Goes by vendor names alone: Linux with an NVIDIA card gets Vulkan, with Intel graphics the
  // CPU.
  return hasDiscreteGpu(input.gpuVendors)
    ? { provider: 'Vulkan', reasonKey: 'discrete_gpu_vulkan' }
    : { provider: 'CPU', reasonKey: 'no_discrete_gpu' }
}
