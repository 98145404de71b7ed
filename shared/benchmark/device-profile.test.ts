/*
 * Checks how made-up machines are classified and which provider each one gets. Every row of the
 * table builds one input and sends it through both resolvers, so a profile and its decision are
 * tested together. The last test looks at the parsed hints that both rest on.
 */
import { expect, test } from 'vitest'
import { resolveBenchmarkProviderDecision, resolveDeviceProfile } from './device-profile'
import { type HardwareProfileInput, parseHardwareHints, resolveBenchmarkPlatformFlags } from './hardware-hints'

type Card = [vendor: string, model: string, bus?: string, vram?: number]

/**
 * Spreads the cards over the parallel lists of the input, one entry for each card in the same
 * order. A card given without memory leaves undefined in `gpuVram`, which the search for the
 * largest size skips.
 */
function machine(platform: string, cpuBrand: string, ...cards: Card[]): HardwareProfileInput {
  return {
    ...resolveBenchmarkPlatformFlags(platform),
    cpuBrand,
    gpuVendors: cards.map(([vendor]) => vendor),
    gpuModels: cards.map(([, model]) => model),
    gpuBuses: cards.map(([, , bus = '']) => bus),
    gpuVram: cards.map(([, , , vram]) => vram),
  }
}

const INTEL = 'Intel Core i7'
const UHD: Card = ['Intel Corporation', 'Intel(R) UHD Graphics 630', 'Built-In']
const RTX: Card = ['NVIDIA', 'NVIDIA GeForce RTX 3060']

// Several rows pin an order or a limit. "Apple M1" beside an adapter named "Apple M1 Pro" stays
// base, because the processor is read first. An NVIDIA card without a series is modern with 8192
// MB, but not with 1536 MB, which rounds to 2 GB.
test.each<[string, string, Card[], string, string, string]>([
  ['darwin', 'Apple M1', [['Apple', 'Apple M1 Pro']], 'apple_silicon_base', 'Metal', 'apple_silicon_gpu'],
  ['darwin', 'Apple M2 Pro', [], 'apple_silicon_pro', 'Metal', 'apple_silicon_gpu'],
  ['darwin', 'Apple M1 Ultra', [], 'apple_silicon_max_ultra', 'Metal', 'apple_silicon_gpu'],
  ['darwin', INTEL, [['AMD', 'Radeon Pro 5500M', 'PCIe']], 'intel_mac_amd_dgpu', 'CPU', 'intel_mac_cpu_only'],
  ['darwin', INTEL, [UHD], 'intel_mac_integrated', 'CPU', 'intel_mac_cpu_only'],
  ['win32', INTEL, [RTX], 'windows_nvidia_modern', 'Vulkan', 'nvidia_modern_cuda'],
  ['Windows', INTEL, [['NVIDIA', 'RTX 2080 Ti']], 'windows_nvidia_legacy', 'Vulkan', 'nvidia_legacy_vulkan'],
  ['win32', INTEL, [['NVIDIA', 'Quadro M1200']], 'windows_nvidia_legacy', 'Vulkan', 'nvidia_legacy_vulkan'],
  ['win32', INTEL, [['NVIDIA', 'Tesla', '', 8192]], 'windows_nvidia_modern', 'Vulkan', 'nvidia_modern_cuda'],
  ['win32', INTEL, [['NVIDIA', 'GeForce', '', 1536]], 'windows_nvidia_legacy', 'Vulkan', 'nvidia_legacy_vulkan'],
  ['win32', INTEL, [['AMD', 'AMD Radeon RX 6600']], 'windows_amd_dgpu', 'Vulkan', 'amd_discrete_vulkan'],
  ['win32', 'Intel Core m3', [UHD], 'windows_integrated', 'CPU', 'no_discrete_gpu'],
  ['win32', INTEL, [['Microsoft', 'Hyper-V Video'], RTX], 'virtual_machine', 'CPU', 'virtual_machine_cpu_only'],
  ['linux', INTEL, [RTX], 'unknown_mixed', 'Vulkan', 'discrete_gpu_vulkan'],
  ['linux', INTEL, [UHD], 'unknown_mixed', 'CPU', 'no_discrete_gpu'],
  ['linux', INTEL, [['VMware', 'SVGA II Adapter']], 'virtual_machine', 'CPU', 'virtual_machine_cpu_only'],
  ['', '', [], 'unknown_mixed', 'CPU', 'no_discrete_gpu'],
])('%s, %s, %j is %s', (platform, cpu, cards, profile, provider, reasonKey) => {
  const input = machine(platform, cpu, ...cards)
  expect(resolveDeviceProfile(input)).toBe(profile)
  expect(resolveBenchmarkProviderDecision(input)).toEqual({ provider, reasonKey })
})

test('hints tell the card, its series and its memory', () => {
  const quadro: Card = ['NVIDIA', 'Quadro RTX 4000']
  const gtx: Card = ['NVIDIA', 'GeForce GTX 970', 'PCIe', 4096]
  // The RTX pattern is tried before the Quadro one, so the family is "rtx", and 4000 / 100 gives
  // 40.
  expect(parseHardwareHints(machine('win32', INTEL, quadro))).toMatchObject({ nvidiaFamily: 'rtx', nvidiaSeries: 40 })
  expect(parseHardwareHints(machine('win32', INTEL, UHD, gtx))).toMatchObject({
    nvidiaFamily: 'gtx',
    nvidiaSeries: 9,
    isDiscreteGpu: true,
    maxGpuVramGb: 4,
  })
  // One virtual adapter is enough: the RTX 3060 beside it no longer counts as a discrete card.
  const besideVirtual = machine('win32', INTEL, ['VMware', ''], RTX)
  expect(parseHardwareHints(besideVirtual)).toMatchObject({ isVirtualMachine: true, isDiscreteGpu: false })
})
