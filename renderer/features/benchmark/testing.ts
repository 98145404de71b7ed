/*
 * Supplies sample machines, assets and run results for benchmark tests. testReport joins them by
 * sending the machine through the real provider decision and the real report builder, so what it
 * returns follows the application's own logic instead of a fixed copy. The defaults fit together
 * as one successful run, and a test overrides only the fields it is about.
 */
import { resolveBenchmarkProviderDecision } from '@shared/benchmark/device-profile'
import { toHardwareInput } from '@shared/benchmark/hardware-hints'
import type { BenchmarkReport } from '@shared/benchmark/report'
import type { BenchmarkAssetsInfo, MlEngineProbeResult, WhisperRunResult } from '@shared/benchmark/runs'
import type { SystemInfo } from '@shared/types/system-info'
import { buildBenchmarkReport } from './run/build-report'

/** An adapter: its maker, its name, and its memory in MB. */
export type TestCard = [vendor: string, model: string, vram?: number]

/**
 * The cards are split into parallel arrays, so one index in vendor, model, bus and vram stands for
 * the same adapter. No cards give four empty arrays, and a card without memory gets null.
 */
export const testMachine = (
  platform = 'linux',
  cpu = 'Intel Core i7',
  memory = 16,
  ...cards: TestCard[]
): SystemInfo => ({
  system: { manufacturer: 'Acme', model: 'Desk 1', version: '' },
  cpu: { manufacturer: cpu, brand: cpu, physicalCores: 4, cores: 8, processors: 1, speed: 3, speedMax: 4 },
  memory,
  gpu: {
    vendor: cards.map(([vendor]) => vendor),
    model: cards.map(([, model]) => model),
    bus: cards.map(() => ''),
    vram: cards.map(([, , vram]) => vram ?? null),
  },
  os: { platform, release: '1.0', arch: 'x64' },
  deviceId: 'device',
})

/**
 * The hashes and isHashValid agree only because they are written so; nothing here computes the
 * flag, so a test that alters one has to alter the other.
 */
export const testAssets: BenchmarkAssetsInfo = {
  wavPath: '/app/static/benchmarks/audio/audio.wav',
  wavFileUrl: 'quillmere://media/app/static/benchmarks/audio/audio.wav',
  txtPath: '/app/static/benchmarks/audio/audio.txt',
  exists: true,
  expectedSha256: 'a',
  actualSha256: 'a',
  isHashValid: true,
  sampleDurationSec: 34.536,
}

/**
 * Shared by both kinds of run, and consistent in itself: 10 s over 34.54 s of audio gives the 0.29
 * of totalRtf, and the 6000 ms of start-up plus the 4000 ms each builder adds make up the total.
 */
const figures = {
  totalElapsedMs: 10_000,
  initElapsedMs: 6000,
  audioSec: 34.54,
  totalRtf: 0.29,
  wer: 0.01,
  text: 'The morning was quiet.',
  resourceMetricsMeta: { cpuScope: 'system', memoryScope: 'system', gpuTelemetryAvailable: false } as const,
  resourceSamples: [],
}

export const whisperRun = (fields: Partial<WhisperRunResult> = {}): WhisperRunResult => {
  // The provider that really ran comes first, then the requested one. It fills all three provider
  // fields and sets the tier before the overrides are spread. A run that requested a GPU but names
  // 'CPU' as actual is therefore 'medium', while didFallbackToCpu stays false unless the test sets
  // it.
  const provider = fields.actualProvider ?? fields.requestedProvider ?? 'CPU'
  return {
    ...figures,
    tier: provider === 'CPU' ? 'medium' : 'high',
    stableElapsedMs: 4000,
    classification: { tier: 'medium', whisperRecommendation: 'Tiny', realtimeRecommendation: 'recommended' },
    prediction: {
      stability: 'stable',
      gpuDependency: 'usually_not_required',
      cpuUsageRange: [40, 65],
      parallelFriendliness: 'close_heavy_apps',
    },
    runKey: 'preferred',
    provider,
    requestedProvider: provider,
    actualProvider: provider,
    didFallbackToCpu: false,
    ...fields,
  }
}

export const mlEngineProbe = (fields: Partial<MlEngineProbeResult> = {}): MlEngineProbeResult => ({
  ...figures,
  model: 'en-zipformer-onnx',
  provider: 'cpu',
  tier: 'high',
  transcribeElapsedMs: 4000,
  transcribeRtf: 0.12,
  averageCpuUsage: 30,
  peakCpuUsage: 50,
  ...fields,
})

/** What a run that went well leaves behind on this machine. */
export function testReport(
  machine = testMachine(),
  measured: { whisperRuns?: WhisperRunResult[]; mlEngineProbe?: MlEngineProbeResult; mlEngineSkipReason?: string } = {},
): BenchmarkReport {
  const providerDecision = resolveBenchmarkProviderDecision(toHardwareInput(machine))
  // Requests the provider decided for this machine, so the default run matches the decision in the
  // report.
  const whisperRuns = [whisperRun({ requestedProvider: providerDecision.provider })]
  // Spread last, so a whisperRuns in measured replaces the default list as a whole and is not
  // merged with it.
  return buildBenchmarkReport({ machine, assets: testAssets, providerDecision, whisperRuns, ...measured })
}
