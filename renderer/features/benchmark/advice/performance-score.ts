/*
 * Condenses a benchmark report into one score from 0 to 100 with a label and an explanation of its
 * parts. Speed, accuracy, load and confidence are each brought to a 0 to 100 scale and added up by
 * weight. The sum is then scaled down by factors for platform support and capability tier. The
 * texts come from the translation function that is passed in.
 */
import type { Translate } from '@renderer/components/text/use-i18n'
import type { BenchmarkReport, CapabilityTier, SupportPosture } from '@shared/benchmark/report'
import type { BenchmarkResourceSample } from '@shared/benchmark/runs'
import { I18nKey } from '@shared/i18n/keys'

export interface PerformanceScore {
  /** From 0 to 100. */
  score: number
  label: string
  /** First how the score is made, then each factor. */
  parts: { label: string; value: string }[]
}

const SUPPORT_POSTURE_SCORE_MODIFIER: Record<SupportPosture, number> = {
  validated: 1,
  conservative: 0.82,
  limited: 0.62,
  unknown: 0.74,
}

const CAPABILITY_TIER_SCORE_MODIFIER: Record<CapabilityTier, number> = { L0: 0.72, L1: 0.82, L2: 0.92, L3: 1, Lx: 0.78 }
const CONFIDENCE_SCORES = { high: 100, medium: 75, low: 50 }

const { radial } = I18nKey.performanceBenchmark
/**
 * Must stay in falling order, because the first limit the score reaches gives the label. A score
 * below the last limit gets the "limited" label.
 */
const LABELS: [from: number, key: string][] = [
  [85, radial.scoreLabelExcellent],
  [70, radial.scoreLabelGood],
  [50, radial.scoreLabelFair],
]

const clampScore = (value: number) => Math.min(100, Math.max(0, value))
/** 100 for nothing, 0 from `limit` on. */
const scoreBelow = (limit: number, value: number) => clampScore((1 - value / limit) * 100)

/**
 * Averages processor and memory scores. No samples means no load was seen, which counts as 100.
 */
function scoreOfLoad(samples: BenchmarkResourceSample[]): number {
  if (samples.length === 0) return 100
  const scoreOf = (field: 'cpuUsage' | 'memoryUsage') => {
    const mean = samples.reduce((sum, sample) => sum + sample[field], 0) / samples.length
    // Falls twice as fast as the load rises: a mean of 20 gives 60, and from 50 on the score is 0.
    return Math.max(0, 100 - 2 * mean)
  }
  return (scoreOf('cpuUsage') + scoreOf('memoryUsage')) / 2
}

export function buildPerformanceScore(
  report: Partial<BenchmarkReport> | null | undefined,
  t: Translate,
): PerformanceScore | undefined {
  // The Whisper run is preferred, and the two probes are never mixed. Without either there is no
  // score.
  const source = report?.whisperProbe ?? report?.mlEngineProbe
  if (!source) return undefined
  // The profile is taken as a whole if there is one; the report's own fields are used only in its
  // absence.
  const { supportPosture, capabilityTier } = report?.recommendationProfile ?? report ?? {}
  const supportFactor = supportPosture ? SUPPORT_POSTURE_SCORE_MODIFIER[supportPosture] : 1
  const tierFactor = capabilityTier ? CAPABILITY_TIER_SCORE_MODIFIER[capabilityTier] : 1

  const { totalRtf, wer, resourceSamples } = source
  // The rate is a fraction and can be above 1 when many words are inserted, hence the clamp.
  const errorPercent = clampScore(wer * 100)
  const speed = scoreBelow(2, totalRtf)
  const accuracy = scoreBelow(30, errorPercent)
  const resources = scoreOfLoad(resourceSamples)
  const confidence = CONFIDENCE_SCORES[report?.recommendationProfile?.confidence ?? 'medium']
  // The weights add up to 1. Speed 75, accuracy 80, resources 50 and confidence 100 give 26.25 +
  // 24 + 10 + 15 = 75.25; on a validated L2 machine that times 0.92 is rounded to 69, just under
  // the limit for "good".
  const base = 0.35 * speed + 0.3 * accuracy + 0.2 * resources + 0.15 * confidence
  const score = clampScore(Math.round(base * supportFactor * tierFactor))

  const percent = (value: number) => `${Math.round(value)}%`
  const factors: [string, string][] = [
    [radial.scoreFormulaTitle, t(radial.scoreFormulaDescription)],
    [radial.speedContribution, `${percent(speed)} (RTF: ${totalRtf.toFixed(2)})`],
    [radial.accuracyContribution, `${percent(accuracy)} (WER: ${errorPercent.toFixed(1)}%)`],
    [radial.resourceContribution, percent(resources)],
    [radial.confidenceContribution, percent(confidence)],
    [radial.platformFitContribution, `${percent(supportFactor * 100)} × ${percent(tierFactor * 100)}`],
  ]
  return {
    score,
    label: t(LABELS.find(([from]) => score >= from)?.[1] ?? radial.scoreLabelLimited),
    parts: factors.map(([label, value]) => ({ label: t(label), value })),
  }
}
