import type { BenchmarkProvider } from '@shared/benchmark/device-profile'
import type {
  BenchmarkTier,
  RealtimeBenchmarkPrediction,
  WhisperProbeClassification,
  WhisperRunResult,
} from '@shared/benchmark/runs'
import { mergeWhisperResourceSamples } from './resource-sampler'

export const HIGH_CPU_USAGE = 85
const MAX_ADAPTIVE_WHISPER_ATTEMPTS = 3
const MIN_ADAPTIVE_RESOURCE_SAMPLE_COUNT = 10
const FAST_WHISPER_RTF_THRESHOLD = 0.25

interface WhisperProbeFigures {
  provider: BenchmarkProvider
  totalRtf: number
  wer: number
  averageCpuUsage: number
  highCpuUsageRatio: number
  hasTranscript: boolean
}

function whisperTier(figures: WhisperProbeFigures): BenchmarkTier {
  const { provider, totalRtf, wer, averageCpuUsage, highCpuUsageRatio, hasTranscript } = figures
  if (!hasTranscript) return 'unsupported'
  const isSaturated = averageCpuUsage >= HIGH_CPU_USAGE && highCpuUsageRatio >= 0.7
  if (totalRtf > 1.2 || wer > 0.25 || isSaturated) return 'low'
  const isStrong = provider !== 'CPU' && totalRtf <= 0.65 && wer <= 0.15 && averageCpuUsage < 75
  return isStrong ? 'high' : 'medium'
}

export function classifyWhisperProbe(figures: WhisperProbeFigures): WhisperProbeClassification {
  const tier = whisperTier(figures)
  return {
    tier,
    whisperRecommendation: 'Tiny',
    realtimeRecommendation: tier === 'high' ? 'optional' : 'recommended',
  }
}

/** By speed alone: what it heard shows in the word errors. */
export function classifyMlEngineTier(transcribeRtf: number): BenchmarkTier {
  if (transcribeRtf <= 0.3) return 'high'
  if (transcribeRtf <= 0.8) return 'medium'
  return transcribeRtf <= 1.5 ? 'low' : 'unsupported'
}

type Outlook = Omit<RealtimeBenchmarkPrediction, 'gpuDependency'>

function outlookOf(tier: BenchmarkTier, averageCpuUsage: number, totalRtf: number): Outlook {
  const parallelFriendliness = 'close_heavy_apps'
  if (tier === 'unsupported' || tier === 'low' || averageCpuUsage >= HIGH_CPU_USAGE || totalRtf > 1.2) {
    return { stability: 'not_recommended', cpuUsageRange: [65, 90], parallelFriendliness }
  }
  if (tier === 'high') {
    return { stability: 'stable', cpuUsageRange: [20, 40], parallelFriendliness: 'work_while_transcribing' }
  }
  return averageCpuUsage >= 70 || totalRtf >= 0.95
    ? { stability: 'fairly_stable', cpuUsageRange: [50, 75], parallelFriendliness }
    : { stability: 'stable', cpuUsageRange: [40, 65], parallelFriendliness }
}

export function buildRealtimeBenchmarkPrediction(run: {
  tier: BenchmarkTier
  averageCpuUsage: number
  totalRtf: number
}): RealtimeBenchmarkPrediction {
  return { ...outlookOf(run.tier, run.averageCpuUsage, run.totalRtf), gpuDependency: 'usually_not_required' }
}

/** A GPU can be so fast that one run gives too few samples for a curve. */
export function shouldRepeatWhisperRunAttempt(attempts: WhisperRunResult[]): boolean {
  const latest = attempts.at(-1)
  const sampleCount = attempts.reduce((count, { resourceSamples }) => count + resourceSamples.length, 0)
  return (
    latest !== undefined &&
    attempts.length < MAX_ADAPTIVE_WHISPER_ATTEMPTS &&
    ![latest.requestedProvider, latest.actualProvider].includes('CPU') &&
    latest.tier === 'high' &&
    latest.totalRtf < FAST_WHISPER_RTF_THRESHOLD &&
    sampleCount < MIN_ADAPTIVE_RESOURCE_SAMPLE_COUNT
  )
}

/** The attempt of middling speed, of two the slower one, with the samples of all. */
export function aggregateWhisperRunAttempts(attempts: WhisperRunResult[]): WhisperRunResult {
  const bySpeed = attempts.toSorted((a, b) => a.totalRtf - b.totalRtf)
  const median = bySpeed[Math.floor(bySpeed.length / 2)]
  if (!median) throw new Error('No Whisper benchmark result')
  if (attempts.length === 1) return median
  // The later attempts find the load of those before them.
  const wasBusyBefore = attempts[0]?.wasBusyBefore
  return { ...median, wasBusyBefore, resourceSamples: mergeWhisperResourceSamples(attempts) }
}
