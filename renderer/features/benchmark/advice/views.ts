/*
 * Turns raw benchmark data into what the screens show: labels for a whisper run, lines for the
 * resource chart, the reason for a provider and a name for the machine. These are plain functions
 * that keep no state and take the translate function where they need words. Missing input leads to
 * a placeholder, an empty series or a general text rather than an error.
 */
import type { Translate } from '@renderer/components/text/use-i18n'
import type { BenchmarkProviderDecision, ProviderReasonKey } from '@shared/benchmark/device-profile'
import type { BenchmarkResourceSample, BenchmarkTier, WhisperRunResult } from '@shared/benchmark/runs'
import { I18nKey } from '@shared/i18n/keys'
import type { SystemInfo } from '@shared/types/system-info'

/** What the screens show of one whisper run. */
export interface BenchmarkWhisperView {
  totalElapsedLabel: string
  initElapsedLabel: string
  totalRtfLabel: string
  werLabel: string
  whisperAdvice: string
}

/** `x` in seconds, `y` in percent. */
export interface TrendPoint {
  x: number
  y: number
}

export interface TrendSeries {
  id: 'cpu' | 'memory' | 'gpu'
  label: string
  color: string
  points: TrendPoint[]
}

const { copy, labels } = I18nKey.performanceBenchmark

const PROVIDER_REASONS: Record<ProviderReasonKey, string> = {
  apple_silicon_gpu: copy.providerReason.apple,
  intel_mac_cpu_only: copy.providerReason.intelMac,
  nvidia_modern_cuda: copy.providerReason.cuda,
  nvidia_legacy_vulkan: copy.providerReason.vulkan,
  amd_discrete_vulkan: copy.providerReason.vulkan,
  discrete_gpu_vulkan: copy.providerReason.vulkan,
  virtual_machine_cpu_only: copy.providerReason.virtualMachine,
  no_discrete_gpu: copy.providerReason.cpuOnly,
}

/**
 * Falls back twice: without a decision the reason for a missing discrete GPU is used, and a key
 * that the table does not know, which data read at runtime may hold, gets the processor-only text.
 */
export function getProviderReasonText(decision: BenchmarkProviderDecision | undefined, t: Translate): string {
  return t(PROVIDER_REASONS[decision?.reasonKey ?? 'no_discrete_gpu'] ?? copy.providerReason.cpuOnly)
}

export const getWhisperAdvice = (tier: BenchmarkTier, t: Translate): string =>
  t(copy.whisperAdvice[tier] ?? copy.whisperAdvice.high)

/**
 * Takes milliseconds and keeps one decimal: 34512 becomes "34.5s".
 */
const toSecondsLabel = (durationMs: number) => `${(durationMs / 1000).toFixed(1)}s`
export const formatBenchmarkAudioDuration = (seconds: number): string => toSecondsLabel(seconds * 1000)

/**
 * Without a result the four figures read "--" and the advice is the default text, so the screen
 * can keep its layout before the first run.
 */
export function buildWhisperView(result: WhisperRunResult | undefined, t: Translate): BenchmarkWhisperView {
  return {
    totalElapsedLabel: result ? toSecondsLabel(result.totalElapsedMs) : '--',
    initElapsedLabel: result ? toSecondsLabel(result.initElapsedMs) : '--',
    totalRtfLabel: result?.totalRtf.toFixed(2) ?? '--',
    werLabel: result ? `${(result.wer * 100).toFixed(1)}%` : '--',
    whisperAdvice: result ? getWhisperAdvice(result.tier, t) : t(copy.whisperAdvice.default),
  }
}

/**
 * `field` names the property of a sample that feeds the line, and the order here is the order of
 * the lines.
 */
const SERIES = [
  { id: 'cpu', label: labels.cpu, color: '#2563eb', field: 'cpuUsage' },
  { id: 'memory', label: labels.memory, color: '#16a34a', field: 'memoryUsage' },
  { id: 'gpu', label: labels.gpu, color: '#ea580c', field: 'gpuUsage' },
] as const

export const buildEmptyTrendSeries = (t: Translate): TrendSeries[] =>
  SERIES.map(({ id, label, color }) => ({ id, label: t(label), color, points: [] }))

/** The GPU's line is there only when it was ever measured. */
export function buildTrendSeries(samples: BenchmarkResourceSample[], t: Translate): TrendSeries[] {
  if (samples.length === 0) return buildEmptyTrendSeries(t)
  // One sample with a reading is enough. A reading of 0 counts as measured; only null does not.
  const hasGpu = samples.some(({ gpuUsage }) => gpuUsage !== null)
  // Time is rounded to hundredths of a second: 1234 ms gives 123.4, then 123, then 1.23. Once the
  // GPU line is shown, samples without a reading are drawn as 0, so each line has one point per
  // sample.
  return SERIES.filter(({ id }) => id !== 'gpu' || hasGpu).map(({ id, label, color, field }) => ({
    id,
    label: t(label),
    color,
    points: samples.map((sample) => ({ x: Math.round(sample.timestampMs / 10) / 100, y: sample[field] ?? 0 })),
  }))
}

/** What makers write where no name was filled in. */
const PLACEHOLDER_NAMES = ['', 'none', 'unknown', 'system product name', 'to be filled by o.e.m.']

/**
 * Trims and lowers the case before comparing, so " Unknown " counts as no name. Entries of the
 * list must therefore be in lower case, or they would never match.
 */
export const isMeaningfulSystemLabel = (text: string | null | undefined): boolean =>
  !PLACEHOLDER_NAMES.includes((text ?? '').trim().toLowerCase())

/**
 * Shortens one exact spelling; other names are only trimmed.
 */
export function normalizeDeviceManufacturer(text: string | null | undefined): string {
  const name = (text ?? '').trim()
  return name === 'Apple Inc.' ? 'Apple' : name
}

/**
 * Goes from the most telling name to the most general: the version, then maker and model, then the
 * processor's brand, then the text for the current device.
 */
export function resolveBenchmarkDeviceName(machine: SystemInfo | null | undefined, t: Translate): string {
  if (!machine) return t(copy.currentDevice)
  const { version, manufacturer, model } = machine.system
  if (isMeaningfulSystemLabel(version)) return version.trim()
  // Filtering before joining means that a placeholder model leaves the maker alone instead of
  // "Maker unknown".
  const names = [normalizeDeviceManufacturer(manufacturer), (model ?? '').trim()].filter(isMeaningfulSystemLabel)
  return names.join(' ') || machine.cpu.brand || t(copy.currentDevice)
}
