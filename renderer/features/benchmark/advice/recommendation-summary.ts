/*
 * Turns one benchmark report into translated texts for display: how capable the machine is, which
 * models and compute to use, what was measured, the reasons, and the settings that would change.
 * The last function gathers the parts, and the smaller builders can also be called alone. Parts
 * that need the recommendation profile come back empty without one, while the measured figures
 * depend only on the runs and probes in the report. The list of changes also reads the current
 * settings from two stores at the moment of the call, so it is a snapshot and must be built again
 * after a setting changes.
 */
import type { Translate } from '@renderer/components/text/use-i18n'
import { formatPerformanceRecommendationModelLabel as formatModelLabel } from '@renderer/features/downloads/recommendation/model-label'
import { useConfigStore } from '@renderer/store/config.store'
import { whisperStore } from '@renderer/store/whisper.store'
import type { BenchmarkReport, CapabilityTier } from '@shared/benchmark/report'
import type { WhisperRunResult } from '@shared/benchmark/runs'
import { I18nKey } from '@shared/i18n/keys'
import { WhisperModel } from '@shared/types/enums'
import { buildApplyRecommendationPatch, isModelDownloaded } from './apply-recommendation'
import { RECOMMENDATION_REASON_LABEL_KEY } from './reasons'
import { resolveRecommendedRealtimeModel } from './recommendation-profile'

export interface SummaryEntry {
  label: string
  value: string
  /**
   * `warning` marks a recommended model that is not downloaded yet; entries without a tone have
   * nothing to warn of.
   */
  tone?: 'default' | 'warning'
}

export interface CapabilityHero {
  label: string
  description: string
  /** From 1 to 4. */
  rank: number
}

export interface WorkloadRecommendation {
  id: 'file_transcribe' | 'model_guidance'
  title: string
  recommendation: string
  detail: string
  sourceLabel: string
  /**
   * Follows the evidence: `recommended` goes with a measured source and `secondary` with an
   * inferred one.
   */
  sourceTone: 'recommended' | 'secondary'
  caution?: string
}

/** A recommendation in the user's words. */
export interface RecommendationSummary {
  title: string
  description: string
  statusLabel: string
  isApplied: boolean
  isPartiallyApplied: boolean
  appliedAtLabel?: string
  heroCapability: CapabilityHero
  workloadRecommendations: WorkloadRecommendation[]
  coverageSummary: string
  recommendedDefaults: SummaryEntry[]
  evidenceEntries: SummaryEntry[]
  reasons: string[]
  changeTitle: string
  changeDescription: string
  changes: SummaryEntry[]
}

const TEXTS = I18nKey.performanceBenchmark
const { recommendation } = TEXTS
const SEPARATOR = ' · '

/**
 * Typed as plain strings so that `includes` accepts whatever model name the profile holds. A large
 * model left out of this list is shown under its own label instead of the shared series label.
 */
const LARGE_WHISPER_MODELS: string[] = [
  WhisperModel.LargeV2,
  WhisperModel.LargeV3,
  WhisperModel.LargeV3Turbo,
  WhisperModel.LargeV3TurboQ5,
  WhisperModel.LargeV3Chinese,
  WhisperModel.LargeV3TurboChinese,
  WhisperModel.BelleLargeV3TurboChinese,
  WhisperModel.BelleLargeV3TurboChineseQ5,
]

const { constrained, daily, advanced, professional } = recommendation.capabilityBands
/**
 * `Lx` shares the very object of `L0`, so both get the same texts and the same rank.
 */
const BANDS = { L0: constrained, L1: daily, L2: advanced, L3: professional, Lx: constrained }
/**
 * From weakest to strongest. The rank is the position in this list, so a new band has to be put in
 * at its right place.
 */
const BAND_ORDER = [constrained, daily, advanced, professional]

/**
 * Looks the tier up and derives the rank from the band's position: `L2` gives the advanced band at
 * index 2, hence rank 3. A tier that is not in the table falls back to the constrained band and
 * rank 1, which keeps `indexOf` from yielding -1 and a rank of 0.
 */
export function resolveCapabilityHeroMeta(tier: CapabilityTier, t: Translate): CapabilityHero {
  const band = BANDS[tier] ?? constrained
  return { label: t(band.label), description: t(band.description), rank: BAND_ORDER.indexOf(band) + 1 }
}

const formatComputeLabel = (useGpu: boolean, provider: string, t: Translate) =>
  useGpu ? `GPU (${provider})` : t(recommendation.cpuOnly)

/**
 * Joins engine, model and compute into one line, for example "Whisper · model · GPU (Metal)". The
 * members of the large series collapse into one label here, so this line does not tell them apart.
 */
function whisperSummary({ recommendationProfile }: BenchmarkReport, t: Translate): string {
  if (!recommendationProfile) return ''
  const { whisperPreferredModel, whisperUseGpu, whisperPreferredProvider } =
    recommendationProfile.recommendedConfig.fileTranscribe
  const model = LARGE_WHISPER_MODELS.includes(whisperPreferredModel)
    ? t(recommendation.whisperLargeSeries)
    : formatModelLabel(whisperPreferredModel, t)
  return ['Whisper', model, formatComputeLabel(whisperUseGpu, whisperPreferredProvider, t)].join(SEPARATOR)
}

const realtimeSummary = (label: string, model: string, t: Translate) =>
  [label, formatModelLabel(model, t)].join(SEPARATOR)

/**
 * Both rates arrive as fractions, but only the word error rate is shown in percent: an `rtf` of
 * 0.254 and a `wer` of 0.012 become "RTF 0.25" and "WER 1.2%".
 */
const formatMeasured = (provider: string, rtf: number, wer: number) =>
  [provider, `RTF ${rtf.toFixed(2)}`, `WER ${(wer * 100).toFixed(1)}%`].join(SEPARATOR)

/**
 * The whisper entry is there whenever a profile is. The realtime entry is added only if a model
 * can be resolved from the report.
 */
export function buildRecommendedDefaultEntries(report: BenchmarkReport, t: Translate): SummaryEntry[] {
  if (!report.recommendationProfile) return []
  const entries = [{ label: t(TEXTS.whisper.adviceTitle), value: whisperSummary(report, t) }]
  const model = resolveRecommendedRealtimeModel(report)
  const label = t(TEXTS.labels.mlEngineModel)
  return model ? [...entries, { label, value: realtimeSummary(label, model, t) }] : entries
}

/**
 * Lists up to three measurements in fixed order: the preferred whisper run, the processor
 * baseline, the second engine. This needs no recommendation profile. A report without a run keyed
 * `preferred` shows its `whisperProbe` in the first place.
 */
export function buildMeasurementEntries(report: BenchmarkReport, t: Translate): SummaryEntry[] {
  const { whisperRuns, whisperProbe, mlEngineProbe } = report
  const runOf = (key: WhisperRunResult['runKey']) => whisperRuns.find(({ runKey }) => runKey === key)
  const { fields } = recommendation
  // Answers an empty list for a missing run, so that spreading it adds no row. The provider that
  // really computed is named before the one the run was planned for.
  const ofWhisper = (label: string, run: WhisperRunResult | undefined) =>
    run ? [{ label: t(label), value: formatMeasured(run.actualProvider ?? run.provider, run.totalRtf, run.wer) }] : []
  return [
    ...ofWhisper(fields.whisperPreferredMeasured, runOf('preferred') ?? whisperProbe),
    ...ofWhisper(fields.whisperCpuMeasured, runOf('cpu_baseline')),
    ...(mlEngineProbe
      ? [
          {
            label: t(fields.realtimeMeasured),
            value: formatMeasured('CPU', mlEngineProbe.transcribeRtf, mlEngineProbe.wer),
          },
        ]
      : []),
  ]
}

/**
 * Codes starting with `benchmark.` are dropped first, then those without a label, since `flatMap`
 * flattens the empty list away. Of `benchmark.x`, `a` and `b`, where only `a` has a label, one
 * text remains.
 */
export function buildReasonEntries({ recommendationProfile }: BenchmarkReport, t: Translate): string[] {
  const codes = recommendationProfile?.reasons.filter((code) => !code.startsWith('benchmark.')) ?? []
  // A report of another release may hold codes without a label.
  return codes.flatMap((code) => RECOMMENDATION_REASON_LABEL_KEY[code] ?? []).map((key) => t(key))
}

/**
 * The presence of the second engine's probe alone decides: without it, part of the advice is
 * inferred, even if whisper was measured.
 */
export function buildCoverageSummary({ recommendationProfile, mlEngineProbe }: BenchmarkReport, t: Translate): string {
  if (!recommendationProfile) return ''
  const { currentCombinationMeasured, containsInferredRecommendation } = recommendation.coverageSummary
  return t(mlEngineProbe ? currentCombinationMeasured : containsInferredRecommendation)
}

/**
 * Answers a text key, not a text; the caller translates it.
 */
function cautionFor({ whisperProbe, mlEngineProbe }: BenchmarkReport): string | undefined {
  const { avoidAccurateBacklog, fallbackBalanced } = recommendation.workloadCautions
  // A real-time factor of 1 means that an hour of audio takes an hour, so 1 and above count as
  // slow. Without a whisper probe the tier of the second engine decides instead.
  const isSlow = whisperProbe
    ? whisperProbe.totalRtf >= 1
    : mlEngineProbe?.tier === 'low' || mlEngineProbe?.tier === 'unsupported'
  if (isSlow) return avoidAccurateBacklog
  // Reached only when not slow. A factor of 0.3 with tier `high` gives no caution; the same factor
  // with a lower tier, or no whisper probe at all, gives the balanced one.
  return whisperProbe?.tier === 'high' ? undefined : fallbackBalanced
}

/**
 * Gives two cards, or none without a profile. Each card is judged by its own probe, so one may be
 * marked measured while the other is inferred.
 */
export function buildWorkloadRecommendations(report: BenchmarkReport, t: Translate): WorkloadRecommendation[] {
  if (!report.recommendationProfile) return []
  const { workloadDetails, sources } = recommendation
  // Keeps detail, source label and tone in step, as all three hang on one flag. `as const` keeps
  // the tone a union of two literals, which the return type requires.
  const sourceOf = (isMeasured: boolean, detailWhenMeasured: string) =>
    ({
      detail: t(isMeasured ? detailWhenMeasured : workloadDetails.realtimeWhisperInferred),
      sourceLabel: t(isMeasured ? sources.measured : sources.inferred),
      sourceTone: isMeasured ? 'recommended' : 'secondary',
    }) as const
  const caution = cautionFor(report)
  const model = resolveRecommendedRealtimeModel(report)
  const guidance = t(TEXTS.labels.mlEngineModel)
  return [
    {
      id: 'file_transcribe',
      title: t(TEXTS.whisper.adviceTitle),
      recommendation: whisperSummary(report, t),
      ...sourceOf(Boolean(report.whisperProbe), workloadDetails.fileWhisperMeasured),
      caution: caution && t(caution),
    },
    {
      id: 'model_guidance',
      title: guidance,
      recommendation: model ? realtimeSummary(guidance, model, t) : t(TEXTS.copy.prediction.pending),
      ...sourceOf(Boolean(report.mlEngineProbe), workloadDetails.realtimeSherpaMeasured),
    },
  ]
}

/** The settings that applying the recommendation would change. */
export function buildChangeEntries({ recommendationProfile }: BenchmarkReport, t: Translate): SummaryEntry[] {
  if (!recommendationProfile) return []
  const { config, whisperDefaults } = buildApplyRecommendationPatch(recommendationProfile)
  // `getState` reads once and does not subscribe, so a component calling this is not rendered
  // again by a later change in the stores.
  const { defaultTranscribeModel: currentModel, whisperGPUEngine: currentEngine } = useConfigStore.getState()
  const { changeFields, changeValues } = recommendation
  const changes: SummaryEntry[] = []
  const { defaultTranscribeModel: model, whisperGPUEngine: engine } = config
  // A model that the patch leaves out, or that is already set, is no change and gets no row.
  if (model && model !== currentModel) {
    // A recommended model that is not on disk is still listed, but with the text for a retained
    // model and a warning tone.
    const [name, isDownloaded] = [formatModelLabel(model, t), isModelDownloaded(model)]
    changes.push({
      label: t(changeFields.defaultTranscribeModel),
      value: isDownloaded ? name : t(changeValues.modelRetained, { model: name }),
      tone: isDownloaded ? 'default' : 'warning',
    })
  }
  if (engine && engine !== currentEngine) changes.push({ label: t(changeFields.whisperGpuEngine), value: engine })
  // Compares only whether the GPU is used. A different provider alone shows up in the engine row
  // above, not here.
  if (whisperDefaults.isUseGPU !== whisperStore.getState().defaultParams.isUseGPU) {
    const { preferredProvider } = recommendationProfile.recommendedConfig.gpuEngine
    const value = formatComputeLabel(whisperDefaults.isUseGPU, preferredProvider, t)
    changes.push({ label: t(changeFields.fileWhisperCompute), value })
  }
  return changes
}

export function buildPerformanceBenchmarkRecommendationSummary(
  report: BenchmarkReport | null | undefined,
  t: Translate,
): RecommendationSummary | undefined {
  // Callers can pass a report that is not there yet; undefined tells them that there is nothing to
  // show.
  if (!report?.recommendationProfile) return undefined
  return {
    title: t(recommendation.title),
    description: t(recommendation.description),
    statusLabel: t(TEXTS.resultPage.title),
    isApplied: false,
    isPartiallyApplied: false,
    heroCapability: resolveCapabilityHeroMeta(report.capabilityTier, t),
    workloadRecommendations: buildWorkloadRecommendations(report, t),
    coverageSummary: buildCoverageSummary(report, t),
    recommendedDefaults: buildRecommendedDefaultEntries(report, t),
    evidenceEntries: buildMeasurementEntries(report, t),
    reasons: buildReasonEntries(report, t),
    changeTitle: t(recommendation.changeTitle),
    changeDescription: t(recommendation.changeDescription),
    changes: buildChangeEntries(report, t),
  }
}
