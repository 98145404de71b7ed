import type { BenchmarkReport } from '@shared/benchmark/report'
import { isRecord } from '@shared/utils/is-record'
import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { useShallow } from 'zustand/react/shallow'
import { savedAs } from './persistence'

interface PerformanceStore {
  latestReport: BenchmarkReport | null
  actions: {
    setLatestReport(report: BenchmarkReport): void
    clearLatestReport(): void
  }
}

const isProbe = (probe: unknown) =>
  isRecord(probe) &&
  [probe.totalRtf, probe.wer, probe.totalElapsedMs].every(Number.isFinite) &&
  Array.isArray(probe.resourceSamples)

const isProfile = (profile: unknown) =>
  isRecord(profile) &&
  Array.isArray(profile.reasons) &&
  isRecord(profile.recommendedConfig) &&
  ['fileTranscribe', 'homeRealtime', 'globalRealtime', 'gpuEngine'].every((section) =>
    isRecord((profile.recommendedConfig as Record<string, unknown>)[section]),
  )

/** The screens read deep into a report, so a damaged one counts as none. */
function isReport(saved: unknown): boolean {
  if (!isRecord(saved) || !isRecord(saved.deviceSnapshot) || !isRecord(saved.providerDecision)) return false
  const { cpu, gpu, os } = saved.deviceSnapshot
  const isAbsentOr = (test: (value: unknown) => boolean, value: unknown) => value === undefined || test(value)
  return (
    [cpu, gpu, os].every(isRecord) &&
    Array.isArray(saved.whisperRuns) &&
    saved.whisperRuns.every(isProbe) &&
    isAbsentOr(isProbe, saved.whisperProbe) &&
    isAbsentOr(isProbe, saved.mlEngineProbe) &&
    isAbsentOr(isProfile, saved.recommendationProfile)
  )
}

/** The latest benchmark of this machine. A finished run replaces it; a failed or stopped one leaves it alone. */
export const usePerformanceStore = create<PerformanceStore>()(
  persist(
    (set): PerformanceStore => ({
      latestReport: null,
      actions: {
        setLatestReport: (latestReport) => set({ latestReport }),
        clearLatestReport: () => set({ latestReport: null }),
      },
    }),
    savedAs<PerformanceStore>('performance-benchmark-storage', { checks: { latestReport: isReport } }),
  ),
)

/** What the latest benchmark advises, for the hints beside models and switches. */
export const useRecommendationProfile = () => usePerformanceStore((store) => store.latestReport?.recommendationProfile)
export const usePerformanceData = () => usePerformanceStore(useShallow(({ actions, ...data }) => data))
/** @public */
export const usePerformanceActions = () => usePerformanceStore((store) => store.actions)
