import { computeWER } from '@shared/asr/word-errors'
import type { ResourceMetricsMeta, WhisperRunResult } from '@shared/benchmark/runs'
import { expect, test } from 'vitest'
import {
  aggregateWhisperRunAttempts,
  buildRealtimeBenchmarkPrediction,
  classifyMlEngineTier,
  classifyWhisperProbe,
  shouldRepeatWhisperRunAttempt,
} from './grading'
import { calculateHighCpuUsageRatio, roundMetric } from './load'
import { collectScopedProcessMetrics, parseNvidiaSmiUsage } from './process-usage'
import { chooseComparableSamples, getGraphicsUsage, mergeWhisperResourceSamples } from './resource-sampler'
import { readComputedOn } from './whisper-process'

test.each([
  ['Hello, world!', 'hello world', 0],
  ["don't stop", 'don t go', 1 / 3],
  ['one two three four', '', 1],
  ['one two three four', 'one two three four one two three four', 1],
  ['one two three four', 'two three for', 0.5],
  ['', 'anything', 0],
  ['one', 'a b c', 3],
])('the word errors of "%s", heard as "%s"', (reference, transcript, errors) => {
  expect(computeWER(reference, transcript)).toBe(errors)
})

const good = { provider: 'Metal' as const, totalRtf: 0.5, wer: 0.1, averageCpuUsage: 40, highCpuUsageRatio: 0 }

test.each([
  [{}, 'high'],
  [{ provider: 'CPU' as const }, 'medium'],
  [{ averageCpuUsage: 90, highCpuUsageRatio: 0.5 }, 'medium'],
  [{ averageCpuUsage: 90, highCpuUsageRatio: 0.7 }, 'low'],
  [{ totalRtf: 1.21 }, 'low'],
  [{ wer: 0.26 }, 'low'],
  [{ hasTranscript: false }, 'unsupported'],
])('a whisper run with %j is %s', (change, tier) => {
  expect(classifyWhisperProbe({ ...good, hasTranscript: true, ...change })).toMatchObject({
    tier,
    realtimeRecommendation: tier === 'high' ? 'optional' : 'recommended',
  })
})

test('the second engine is graded by its speed', () => {
  expect([0.3, 0.31, 0.8, 0.81, 1.5, 1.51].map(classifyMlEngineTier)).toEqual([
    'high',
    'medium',
    'medium',
    'low',
    'low',
    'unsupported',
  ])
})

test.each([
  ['high', 40, 0.5, 'stable', 20],
  ['medium', 72, 0.5, 'fairly_stable', 50],
  ['medium', 40, 0.95, 'fairly_stable', 50],
  ['medium', 40, 0.9, 'stable', 40],
  ['low', 40, 0.5, 'not_recommended', 65],
  ['high', 85, 0.5, 'not_recommended', 65],
] as const)(
  'live transcription after a %s run at %d %% and factor %d is %s',
  (tier, load, totalRtf, stability, from) => {
    const prediction = buildRealtimeBenchmarkPrediction({ tier, averageCpuUsage: load, totalRtf })
    expect(prediction).toMatchObject({ stability, cpuUsageRange: [from, expect.any(Number)] })
  },
)

const samples = (...times: number[]) =>
  times.map((timestampMs) => ({ timestampMs, cpuUsage: 10, memoryUsage: 10, gpuUsage: null }))

const attempt = (totalRtf: number, change: Partial<WhisperRunResult> = {}) =>
  ({
    totalRtf,
    tier: 'high',
    requestedProvider: 'Vulkan',
    actualProvider: 'Vulkan',
    resourceSamples: samples(0, 1000, 2000, 2500),
    ...change,
  }) as WhisperRunResult

test('a fast GPU runs again until the curve has enough samples, and the middling attempt counts', () => {
  const [fast, slow, middling] = [attempt(0.1), attempt(0.24), attempt(0.2)]
  const asked = [[fast], [fast, slow], [fast, slow, middling]]
  expect(asked.map(shouldRepeatWhisperRunAttempt)).toEqual([true, true, false])
  expect(shouldRepeatWhisperRunAttempt([attempt(0.1, { actualProvider: 'CPU' })])).toBe(false)
  expect(shouldRepeatWhisperRunAttempt([attempt(0.1, { tier: 'medium' })])).toBe(false)

  const result = aggregateWhisperRunAttempts([fast, slow, middling])
  expect([result.totalRtf, result.resourceSamples.length]).toEqual([0.2, 12])
  expect(aggregateWhisperRunAttempts([fast, slow]).totalRtf).toBe(0.24)
})

test('samples of several attempts follow each other in time', () => {
  const runs = [samples(0, 1000, 2000), [], samples(0, 1000)].map((resourceSamples) => ({ resourceSamples }))
  expect(mergeWhisperResourceSamples(runs).map(({ timestampMs }) => timestampMs)).toEqual([0, 1000, 2000, 3000, 4000])
})

test('what the whole machine does after a run does not count as the load of the run', () => {
  const measured = (cpuScope: ResourceMetricsMeta['cpuScope'], cpuUsage: number) => ({
    sample: { timestampMs: 0, cpuUsage, gpuUsage: null, memoryUsage: 0 },
    metricsMeta: { cpuScope, memoryScope: cpuScope, gpuTelemetryAvailable: false },
  })
  const [own, all] = [measured('benchmark_process', 40), measured('system', 99)]
  expect(chooseComparableSamples([own, all])).toEqual({ samples: [own.sample], metricsMeta: own.metricsMeta })
  expect(chooseComparableSamples([all, all]).samples).toEqual([all.sample, all.sample])
})

test('loads', async () => {
  expect([123.4, -3, 43.756].map(roundMetric)).toEqual([100, 0, 43.76])
  expect(calculateHighCpuUsageRatio([{ cpuUsage: 85 }, { cpuUsage: 84 }, { cpuUsage: 90 }], 85)).toBe(0.67)
  expect(['12\r\n 87\n', '[N/A]\n', ''].map(parseNvidiaSmiUsage)).toEqual([87, null, null])
  const cards = [{ vendor: 'Intel' }, { vendor: 'NVIDIA', utilizationGpu: 0 }]
  expect(await getGraphicsUsage({ controllers: cards }, 'win32')).toBe(0)

  const own = { trackedPids: [process.pid, undefined], totalMemoryBytes: 2 ** 40, logicalCpuCount: 8 }
  const usage = await collectScopedProcessMetrics({ ...own, platform: 'linux' })
  expect(usage?.memoryUsage).toBeCloseTo((process.memoryUsage.rss() / 2 ** 40) * 100, 1)
  expect(await collectScopedProcessMetrics({ ...own, platform: 'win32' })).toBeUndefined()
  expect(await collectScopedProcessMetrics({ ...own, platform: 'linux', trackedPids: [2 ** 30] })).toBeUndefined()
})

test.each([
  ['no GPU found', 'CPU'],
  ['using CUDA0 backend', 'CUDA'],
  ['using Vulkan0 backend', 'Vulkan'],
  ['using Metal backend', 'Metal'],
  ['using Vulkan0 backend\nwhisper_backend_init_gpu: failed to initialize Vulkan0 backend', 'CPU'],
])('a runner that says "%s" computed on %s', (said, provider) => {
  expect(readComputedOn(`whisper_init: gpu = 1\nwhisper_backend_init_gpu: ${said}\n`)).toBe(provider)
})
