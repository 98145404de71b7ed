/*
 * Turns the names, buses and memory sizes that a system reports into hints about its hardware.
 * `toHardwareInput` reshapes system information into the input, and `parseHardwareHints` runs the
 * separate parsers over it, then hands their results to `inferDiscreteGpu`, which depends on them.
 * Matching is done on lowercase text, so a new pattern must be lowercase too.
 */
import type { SystemInfo } from '@shared/types/system-info'

export interface BenchmarkPlatformFlags {
  isMac: boolean
  isWindows: boolean
  isLinux: boolean
}

/** One entry in each list for each graphics adapter; `gpuVram` is in MB. */
export interface HardwareProfileInput extends BenchmarkPlatformFlags {
  cpuBrand?: string
  cpuManufacturer?: string
  gpuVendors: string[]
  gpuModels: string[]
  gpuBuses: string[]
  gpuVram?: (number | null | undefined)[]
  osRelease?: string
  deviceModel?: string
}

type AppleSiliconTier = 'base' | 'pro' | 'max' | 'ultra'
type NvidiaFamily = 'rtx' | 'gtx' | 'quadro' | 'nvidia_a'
type AmdFamily = 'radeon_rx' | 'radeon_pro' | 'radeon'

/** What the names of the processor and the graphics adapters give away. */
export interface ParsedHardwareHints {
  isVirtualMachine: boolean
  /** 1 for M1. */
  appleSiliconGeneration?: number
  /**
   * Set whenever an Apple chip is found, to "base" when no suffix follows, so its presence alone
   * marks Apple silicon.
   */
  appleSiliconTier?: AppleSiliconTier
  /** The model number in hundreds: 30 for RTX 3060. */
  nvidiaSeries?: number
  nvidiaFamily?: NvidiaFamily
  amdFamily?: AmdFamily
  isDiscreteGpu: boolean
  maxGpuVramGb?: number
}

const DISCRETE_GPU_VENDOR_PATTERNS = ['nvidia', 'amd']
const MAC_PLATFORM_PATTERNS = ['darwin', 'mac']
const LINUX_PLATFORM_PATTERNS = ['linux']
const VM_PATTERNS = [
  'vmware',
  'parallels',
  'virtualbox',
  'hyper-v',
  'virtual machine',
  'virtual platform',
  'qemu',
  'kvm',
  'xen',
]
export const INTEGRATED_GPU_PATTERNS = ['integrated', 'built-in', 'builtin', 'iris', 'uhd', 'xe', 'vega']

/**
 * Tried from the top for each model, so "Quadro RTX 4000" counts as an RTX and never reaches the
 * Quadro pattern.
 */
const NVIDIA_MODEL_PATTERNS: [NvidiaFamily, RegExp][] = [
  ['rtx', /\brtx\s*(\d{4,5})\b/],
  ['gtx', /\bgtx\s*(\d{3,5})\b/],
  ['quadro', /\bquadro\b.*?(\d{3,5})\b/],
  ['nvidia_a', /nvidia\s+a(\d{3,4})\b/],
]

export const normalizeText = (text?: string | null): string => (text ?? '').trim().toLowerCase()
export const normalizeTexts = (texts: (string | null | undefined)[]): string[] => texts.map(normalizeText)
export const hasPattern = (text: string, patterns: string[]): boolean =>
  patterns.some((pattern) => text.includes(pattern))

export const hasDiscreteGpu = (vendors: string[]): boolean =>
  normalizeTexts(vendors).some((vendor) => hasPattern(vendor, DISCRETE_GPU_VENDOR_PATTERNS))

export function resolveBenchmarkPlatformFlags(platform: string): BenchmarkPlatformFlags {
  const name = platform.toLowerCase()
  return {
    isMac: hasPattern(name, MAC_PLATFORM_PATTERNS),
    isWindows: name.startsWith('win') || name.includes('windows'),
    isLinux: hasPattern(name, LINUX_PLATFORM_PATTERNS),
  }
}

export function toHardwareInput({ os, cpu, gpu }: SystemInfo): HardwareProfileInput {
  return {
    ...resolveBenchmarkPlatformFlags(os.platform),
    cpuBrand: cpu.brand,
    cpuManufacturer: cpu.manufacturer,
    gpuVendors: gpu.vendor,
    gpuModels: gpu.model,
    gpuBuses: gpu.bus,
    gpuVram: gpu.vram,
    osRelease: os.release,
  }
}

/**
 * Each size is rounded to whole GB before the largest is taken: 8192 MB gives 8 and 1536 MB gives
 * 2. Missing, null and zero sizes are dropped, and when none remain the answer is undefined, where
 * `Math.max` would give -Infinity.
 */
export function getMaxGpuVramGb(vram: HardwareProfileInput['gpuVram'] = []): number | undefined {
  const sizes = vram.filter((size) => typeof size === 'number').filter((size) => size > 0)
  return sizes.length > 0 ? Math.max(...sizes.map((size) => Math.round(size / 1024))) : undefined
}

/** Looked for on macOS alone: elsewhere a "Core m3" or a "Quadro M1200" would pass for an Apple chip. */
export function parseAppleSilicon({
  isMac,
  cpuBrand,
  gpuModels,
}: HardwareProfileInput): Pick<ParsedHardwareHints, 'appleSiliconGeneration' | 'appleSiliconTier'> {
  if (!isMac) return {}
  // The processor is looked at before the adapters, and the first match wins.
  for (const source of normalizeTexts([cpuBrand, ...gpuModels])) {
    // "apple m2 pro" gives generation 2 and tier "pro". A failed match is null, hence the empty
    // list to destructure.
    const [match, generation, tier] = source.match(/\bm(\d+)\b(?:\s*(pro|max|ultra))?/) ?? []
    if (match) {
      return { appleSiliconGeneration: Number(generation), appleSiliconTier: (tier as AppleSiliconTier) ?? 'base' }
    }
  }
  return {}
}

/**
 * The first adapter with a known name decides: UHD graphics listed before a GTX 970 are passed
 * over, and 970 / 100, rounded down, gives 9.
 */
export function parseNvidiaHints(models: string[]): Pick<ParsedHardwareHints, 'nvidiaFamily' | 'nvidiaSeries'> {
  for (const model of normalizeTexts(models)) {
    for (const [nvidiaFamily, pattern] of NVIDIA_MODEL_PATTERNS) {
      const number = model.match(pattern)?.[1]
      if (number) return { nvidiaFamily, nvidiaSeries: Math.floor(Number(number) / 100) }
    }
  }
  return {}
}

export function parseAmdFamily(models: string[]): AmdFamily | undefined {
  // The bare "radeon" stands last, because the other two names contain it and would never be
  // reached after it.
  const families: AmdFamily[] = ['radeon_rx', 'radeon_pro', 'radeon']
  for (const model of normalizeTexts(models)) {
    const family = families.find((name) => model.includes(name.replace('_', ' ')))
    if (family) return family
  }
  return undefined
}

function isVirtualMachine(input: HardwareProfileInput): boolean {
  const { cpuBrand, cpuManufacturer, deviceModel, osRelease, gpuVendors, gpuModels } = input
  const names = [cpuBrand, cpuManufacturer, deviceModel, osRelease, ...gpuVendors, ...gpuModels]
  return hasPattern(normalizeTexts(names).join(' '), VM_PATTERNS)
}

export function inferDiscreteGpu(
  { gpuBuses, gpuModels }: HardwareProfileInput,
  hints: Omit<ParsedHardwareHints, 'isDiscreteGpu'>,
): boolean {
  // Comes before the NVIDIA check, so that a card seen inside a virtual machine is not counted.
  if (hints.isVirtualMachine) return false
  if (hints.nvidiaFamily) return true
  const vram = hints.maxGpuVramGb ?? 0
  const hasBus = (patterns: string[]) => normalizeTexts(gpuBuses).some((bus) => hasPattern(bus, patterns))
  if (hints.amdFamily) {
    // Goes through all models again, since `amdFamily` tells only of the first one that matched.
    // An RX 6600 passes by its name even when bus and memory are unknown.
    const isCard = normalizeTexts(gpuModels).some((model) => hasPattern(model, ['radeon rx', 'radeon pro']))
    return hasBus(['pci']) || vram >= 6 || isCard
  }
  // For other adapters 8 GB is enough; a PCI bus counts only while no adapter reports an
  // integrated one.
  return vram >= 8 || (hasBus(['pci']) && !hasBus(INTEGRATED_GPU_PATTERNS))
}

export function parseHardwareHints(input: HardwareProfileInput): ParsedHardwareHints {
  const hints = {
    isVirtualMachine: isVirtualMachine(input),
    ...parseAppleSilicon(input),
    ...parseNvidiaHints(input.gpuModels),
    amdFamily: parseAmdFamily(input.gpuModels),
    maxGpuVramGb: getMaxGpuVramGb(input.gpuVram),
  }
  return { ...hints, isDiscreteGpu: inferDiscreteGpu(input, hints) }
}
