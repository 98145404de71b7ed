/*
 * Checks the benchmark advice from the hardware to the applied settings: which tier and model a
 * machine gets, which whisper runs are planned and which one counts, how the score is made up, and
 * what the screens show. Machines, runs and reports come from the shared test helpers, and each
 * test changes only the figures it is about. Texts are compared in English. The applying test
 * works on the real stores with a bridge that answers for the main process, so the stores are
 * reset before each test.
 */
import '@renderer/testing/texts'
import { i18nT as t } from '@renderer/components/text/use-i18n'
import { usePerformanceStore } from '@renderer/store/benchmark.store'
import { useConfigStore } from '@renderer/store/config.store'
import { whisperStore } from '@renderer/store/whisper.store'
import { installBridge } from '@renderer/testing/bridge'
import { resolveBenchmarkProviderDecision, resolveDeviceProfile } from '@shared/benchmark/device-profile'
import { toHardwareInput } from '@shared/benchmark/hardware-hints'
import { SherpaOnnxModel, WhisperModel } from '@shared/types/enums'
import { beforeEach, expect, test } from 'vitest'
import { mlEngineProbe, type TestCard, testMachine, testReport, whisperRun } from '../testing'
import { applyBenchmarkRecommendation } from './apply-recommendation'
import { buildPerformanceScore } from './performance-score'
import { buildPerformanceBenchmarkRecommendationSummary as summarize } from './recommendation-summary'
import { buildTrendSeries, buildWhisperView, getProviderReasonText, resolveBenchmarkDeviceName } from './views'
import { buildBenchmarkExecutionPlan, resolvePrimaryWhisperRun } from './whisper-runs'

const INTEL = 'Intel Core i7'
const RTX: TestCard = ['NVIDIA', 'GeForce RTX 4090', 24_576]
const GTX: TestCard = ['NVIDIA', 'GeForce GTX 1080', 8192]
const RADEON: TestCard = ['AMD', 'AMD Radeon RX 6600', 8192]
/**
 * The third figure may be left out, as it is for this card and the next.
 */
const UHD: TestCard = ['Intel', 'Intel UHD Graphics 630']
const VMWARE: TestCard = ['VMware', 'SVGA II Adapter']

// The stores are module-wide and outlive a test. Without the reset, the models and the engine set
// in the applying test would carry over to whatever runs after it.
beforeEach(() => {
  useConfigStore.setState(useConfigStore.getInitialState())
  whisperStore.setState(whisperStore.getInitialState())
  usePerformanceStore.setState(usePerformanceStore.getInitialState())
})

// The best that a machine of each kind can get: both engines were fast and made few errors.
test.each([
  ['darwin', 'Apple M2', 16, [], 'L3 mainstream high', 'Medium Metal true', 100],
  ['darwin', 'Apple M3 Pro', 16, [], 'L3 pro high', 'LargeV3 Metal true', 100],
  ['darwin', 'Apple M6 Max', 64, [], 'L3 enthusiast high', 'LargeV3 Metal true', 100],
  ['darwin', INTEL, 16, [UHD], 'L2 entry high', 'Base CPU false', 57],
  ['win32', INTEL, 16, [RTX], 'L3 enthusiast high', 'LargeV3 CUDA true', 100],
  ['win32', INTEL, 16, [GTX], 'L2 mainstream medium', 'Base Vulkan true', 73],
  ['win32', INTEL, 16, [RADEON], 'L2 mainstream medium', 'Base Vulkan true', 73],
  ['win32', INTEL, 16, [UHD], 'L2 entry medium', 'Base CPU false', 55],
  ['linux', INTEL, 16, [], 'L2 mainstream medium', 'Base CPU false', 66],
  ['linux', INTEL, 16, [RTX], 'L2 mainstream medium', 'Base Vulkan true', 66],
  ['linux', INTEL, 16, [VMWARE], 'L2 entry low', 'Base CPU false', 53],
] as [string, string, number, TestCard[], string, string, number][])(
  '%s, %s, %d GB, %j: %s, %s, at most %d points',
  (platform, cpu, memory, cards, standing, advice, score) => {
    // The rows differ in one thing at a time to show what counts. The same RTX card gets CUDA and
    // up to 100 points on win32, but Vulkan and 66 on linux, where the score is the same as
    // without a card.
    const report = testReport(testMachine(platform, cpu, memory, ...cards), { mlEngineProbe: mlEngineProbe() })
    const { capabilityTier, hardwareBand, confidence, recommendationProfile } = report
    // Joined into one string, so that a failing row shows all three values at once.
    expect(`${capabilityTier} ${hardwareBand} ${confidence}`).toBe(standing)
    const { whisperPreferredModel, whisperPreferredProvider, whisperUseGpu } =
      recommendationProfile!.recommendedConfig.fileTranscribe
    expect(`${whisperPreferredModel} ${whisperPreferredProvider} ${whisperUseGpu}`).toBe(advice)
    // No time and no errors are the best figures a run can have, so the score that comes out is
    // the ceiling for this kind of machine. The run replaces the probe for the score alone; the
    // advice above rests on the report as it was built.
    const whisperProbe = whisperRun({ totalRtf: 0, wer: 0 })
    expect(buildPerformanceScore({ ...report, whisperProbe }, t)?.score).toBe(score)
  },
)

// The reason for skipping must come through word for word, and the second workload has to be
// marked as secondary instead of vanishing: toMatchObject also compares the length of an array.
test('without the second engine the advice stays, and is less sure', () => {
  const report = testReport(testMachine(), { mlEngineSkipReason: 'No network.' })
  expect(report).toMatchObject({ capabilityTier: 'L2', confidence: 'low', mlEngineSkipReason: 'No network.' })
  expect(summarize(report, t)).toMatchObject({
    coverageSummary: expect.stringContaining('inferred'),
    workloadRecommendations: [{ sourceTone: 'recommended' }, { sourceTone: 'secondary' }],
  })
})

test('a second engine that misheard holds the whole machine back', () => {
  const machine = testMachine('darwin', 'Apple M2 Pro')
  // Only the second engine gets a bad error rate; the whisper figures stay at their defaults. Even
  // so, whisper's own advice drops to the Tiny model without the GPU.
  const report = testReport(machine, { mlEngineProbe: mlEngineProbe({ wer: 0.23 }) })
  const { reasons, recommendedConfig } = report.recommendationProfile!
  expect([report.capabilityTier, recommendedConfig.fileTranscribe]).toMatchObject([
    'L0',
    { preferredEngine: 'whisper', whisperPreferredModel: 'Tiny', whisperUseGpu: false },
  ])
  // The full list in its order. Both probes are still listed as high, so the conflict entry is the
  // one that tells of the disagreement.
  expect(reasons).toEqual([
    'provider.apple_silicon_gpu',
    'probe.whisper.high',
    'probe.ml_engine.high',
    'probe.conflict',
  ])
})

test('a card that the runner cannot use is neither advised nor given as the reason', () => {
  // Vulkan was asked for, but the run ended on the processor. That outcome has to outweigh the
  // card that the hardware lists.
  const fallback = whisperRun({ requestedProvider: 'Vulkan', actualProvider: 'CPU', didFallbackToCpu: true })
  const baseline = whisperRun({ runKey: 'cpu_baseline' })
  // The fallback run comes first in the list, yet the baseline must be picked as the primary one.
  const report = testReport(testMachine('linux', INTEL, 16, RTX), { whisperRuns: [fallback, baseline] })
  expect(report).toMatchObject({
    providerDecision: { provider: 'CPU', reasonKey: 'no_discrete_gpu' },
    primaryWhisperRunKey: 'cpu_baseline',
    recommendationProfile: { recommendedConfig: { gpuEngine: { preferredProvider: 'CPU' } } },
  })
  expect(getProviderReasonText(report.providerDecision, t)).toMatch(/uses the processor/)
})

// A processor baseline goes with the preferred run where the graphics path is to be compared. The
// linux machine without a card prefers the CPU already, so a second run would only repeat the
// first; the RTX card on win32 goes without one too.
test.each([
  ['linux', [RTX], ['preferred Vulkan', 'cpu_baseline CPU']],
  ['linux', [], ['preferred CPU']],
  ['win32', [GTX], ['preferred Vulkan', 'cpu_baseline CPU']],
  ['win32', [RTX], ['preferred Vulkan']],
  ['darwin', [['AMD', 'Radeon Pro 5500M']], ['preferred Metal', 'cpu_baseline CPU']],
] as [string, TestCard[], string[]][])('on %s with %j, whisper runs as %j', (platform, cards, steps) => {
  const input = toHardwareInput(testMachine(platform, INTEL, 16, ...cards))
  const plan = buildBenchmarkExecutionPlan({
    deviceProfile: resolveDeviceProfile(input),
    providerDecision: resolveBenchmarkProviderDecision(input),
  })
  // The order matters as well: the preferred run comes before the baseline.
  expect(plan.map(({ runKey, provider }) => `${runKey} ${provider}`)).toEqual(steps)
})

test('the better of two runs stands for the machine; a tie goes to the preferred one', () => {
  const providerDecision = { provider: 'Vulkan', reasonKey: 'nvidia_legacy_vulkan' } as const
  // Both runs start out equal at the medium tier, so each case below names only what sets them
  // apart.
  const primaryOf = (gpu: object, cpu: object) =>
    resolvePrimaryWhisperRun({
      providerDecision,
      whisperRuns: [
        whisperRun({ requestedProvider: 'Vulkan', tier: 'medium', ...gpu }),
        whisperRun({ runKey: 'cpu_baseline', tier: 'medium', ...cpu }),
      ],
    })?.runKey
  expect(primaryOf({}, {})).toBe('preferred')
  // A lower tier alone is enough to lose the preference.
  expect(primaryOf({ tier: 'low' }, {})).toBe('cpu_baseline')
  // The higher tier does not save the preferred run when the processor takes three quarters of its
  // time, 0.375 against 0.5.
  expect(primaryOf({ tier: 'high', totalRtf: 0.5 }, { totalRtf: 0.375 })).toBe('cpu_baseline')
  // The same lead in speed no longer counts once the faster run makes more errors.
  expect(primaryOf({ tier: 'high', totalRtf: 0.5 }, { totalRtf: 0.375, wer: 0.05 })).toBe('preferred')
})

test('the score is 86 and 65 for the same run on a rated and on a vague kind of machine', () => {
  // The change is spread last, so it can override the fixed tier and confidence as well. Those are
  // fixed to keep the score apart from how the report rates this machine.
  const scoreOf = (totalRtf: number, wer: number, change: object) => {
    const { recommendationProfile: profile, ...report } = testReport(testMachine('darwin', 'Apple M3 Pro'))
    const recommendationProfile = { ...profile!, capabilityTier: 'L3', confidence: 'high', ...change } as typeof profile
    return buildPerformanceScore({ ...report, recommendationProfile, whisperProbe: whisperRun({ totalRtf, wer }) }, t)
  }
  expect(scoreOf(0.5, 0.05, {})).toMatchObject({ score: 86, label: 'Excellent performance' })
  const vague = scoreOf(0.5, 0.05, { supportPosture: 'conservative', capabilityTier: 'L2' })
  expect(vague).toMatchObject({ score: 65, label: 'Fair performance' })
  // The two factors account for the drop: 0.82 × 0.92 is about 0.754, and 86 × 0.754 is about 65.
  expect(vague?.parts.at(-1)?.value).toBe('82% × 92%')
  // More errors than words are no small percentage.
  expect(scoreOf(0.5, 1.3, {})?.parts[2]?.value).toBe('0% (WER: 100.0%)')
})

test('a summary in words, with the settings that it would change', () => {
  const report = testReport(testMachine('win32', INTEL, 16, RTX), { mlEngineProbe: mlEngineProbe({ wer: 0.1 }) })
  // The evidence lists what was measured, here Vulkan, while the advice names CUDA for the same
  // machine. An error rate of 0.1 reads as 10.0%. The arrays must match in length, so exactly
  // three changes are expected.
  expect(summarize(report, t)).toMatchObject({
    heroCapability: { rank: 4 },
    recommendedDefaults: [{ value: 'Whisper · Large series · GPU (CUDA)' }, { value: 'Realtime model · English' }],
    evidenceEntries: [{ value: 'Vulkan · RTF 0.29 · WER 1.0%' }, { value: 'CPU · RTF 0.12 · WER 10.0%' }],
    changes: [{ tone: 'warning' }, { value: 'CUDA' }, { value: 'GPU (CUDA)' }],
  })
  // A report without a recommendation has no summary at all, so callers must be ready for
  // undefined.
  expect(summarize({ ...report, recommendationProfile: undefined }, t)).toBeUndefined()
})

test('applying sets what can be used, and an engine only once the main process has agreed', async () => {
  // The CUDA libraries are in place, but the main process declines the change of engine.
  const bridge = installBridge({
    'whisperUtils.isNeedDownloadCudaLibs': () => false,
    'whisperUtils.setWhisperGPUEngine': () => false,
  })
  // Only the realtime model is downloaded. The whisper model that the advice names is missing,
  // which gives the third result below.
  useConfigStore.setState({ downloadedSherpaOnnxModels: [SherpaOnnxModel.EnglishZipformer] })
  const report = testReport(testMachine('win32', INTEL, 16, RTX), { mlEngineProbe: mlEngineProbe() })
  // Prefers the reason to the bare status, so a failed step shows why it failed.
  const apply = async () =>
    (await applyBenchmarkRecommendation(report))?.operations.map(({ status, reason }) => reason ?? status)
  // The steps are independent: the last one is still applied after two that failed.
  expect(await apply()).toEqual(['applied', 'apply_failed', 'model_not_downloaded', 'applied'])
  // The model was stored, but the engine was not switched to CUDA, since the main process had
  // declined.
  expect(useConfigStore.getState()).toMatchObject({
    defaultTranscribeModel: 'en-zipformer-onnx',
    whisperGPUEngine: 'Vulkan',
  })

  // Replacing an answer on the installed bridge takes effect for the next call, so the same report
  // can be applied again under new conditions.
  bridge.answers['whisperUtils.setWhisperGPUEngine'] = () => true
  useConfigStore.setState({ downloadedModels: [WhisperModel.LargeV3] })
  expect(await apply()).toEqual(Array(4).fill('applied'))
  expect(useConfigStore.getState().whisperGPUEngine).toBe('CUDA')
  // The outcome is also noted on the latest report in the store, and counts as full once all four
  // steps went through.
  expect(usePerformanceStore.getState().latestReport).toMatchObject({ lastAppliedStatus: 'full' })
  bridge.answers['whisperUtils.isNeedDownloadCudaLibs'] = () => true
  // Looks for this one reason only; what the other steps answer does not matter here.
  expect(await apply()).toContain('cuda_runtime_missing')
})

test('figures as the screens show them', () => {
  // A missing run gives placeholders instead of an error, so a screen can draw before there are
  // any results.
  expect(buildWhisperView(undefined, t)).toMatchObject({ totalElapsedLabel: '--', werLabel: '--' })
  // Here an error rate above 1 is shown as it is, 130.0%, while the parts of the score stop at
  // 100.0%.
  expect(buildWhisperView(whisperRun({ wer: 1.3, totalElapsedMs: 2500 }), t)).toMatchObject({
    totalElapsedLabel: '2.5s',
    totalRtfLabel: '0.29',
    werLabel: '130.0%',
  })
  // The odd figures are chosen on purpose for the checks below: 1234 ms must become 1.23 s, a load
  // of 101 must not be cut to 100, and the GPU has no reading.
  const sample = { timestampMs: 1234, cpuUsage: 101, memoryUsage: 5, gpuUsage: null }
  const seriesOf = (...samples: (typeof sample | { gpuUsage: number })[]) =>
    buildTrendSeries(
      samples.map((one) => ({ ...sample, ...one })),
      t,
    ).map(({ id, points }) => [id, points])
  // If no sample has a GPU reading, that series is left out instead of being drawn as a flat line.
  expect(seriesOf(sample)).toEqual([
    ['cpu', [{ x: 1.23, y: 101 }]],
    ['memory', [{ x: 1.23, y: 5 }]],
  ])
  // One reading is enough to bring the series back, and the sample without one then counts as 0.
  expect(seriesOf(sample, { gpuUsage: 7 })[2]).toMatchObject(['gpu', [{ y: 0 }, { y: 7 }]])
  // Without samples all three series are there, unlike the case of samples that lack a GPU
  // reading.
  expect(seriesOf().map(([id]) => id)).toEqual(['cpu', 'memory', 'gpu'])

  // The changes go over the system data of the test machine, and the brand is that of its
  // processor, which serves as a later fallback.
  const nameOf = (system: object, brand = 'Apple M1') => {
    const machine = testMachine('darwin', brand)
    return resolveBenchmarkDeviceName({ ...machine, system: { ...machine.system, ...system } }, t)
  }
  // Filler texts that stand in for a real name must be passed over like missing ones.
  const unnamed = { version: 'To Be Filled By O.E.M.', model: 'Unknown' }
  // The cases go down the line of fallbacks: the trimmed version, then the maker without its
  // "Inc.", then the processor brand, and at last a fixed text. A maker made of spaces counts as
  // none.
  expect(nameOf({ version: ' ThinkPad X1 ' })).toBe('ThinkPad X1')
  expect(nameOf({ ...unnamed, manufacturer: 'Apple Inc.' })).toBe('Apple')
  expect(nameOf({ ...unnamed, manufacturer: ' ' })).toBe('Apple M1')
  expect(nameOf({ ...unnamed, manufacturer: ' ' }, '')).toBe('This computer')
})
