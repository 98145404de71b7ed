/*
 * Puts recommendation hints into words, for tooltips and badges. The kind or tone of a hint picks
 * the text key, a model id becomes a title first, and `t` fills the title or compute mode into the
 * sentence. Most texts pass through a fallback that shows the key when the translation is blank;
 * the default model texts call `t` directly.
 */
import type { Placeholders, Translate } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import { isSherpaOnnxModel } from '@shared/models/streaming-models'
import type { ComputeHint, DefaultModelHint, ModelLibraryHint, RecommendationTone } from './hints'
import { formatPerformanceRecommendationModelLabel as labelOf } from './model-label'

const { badges, downloads, transcription } = I18nKey.settings.recommendation

/**
 * The record type demands an entry for each kind, so a new kind does not compile until it has a
 * text.
 */
const LIBRARY_TEXTS: Record<ModelLibraryHint['kind'], string> = {
  recommended_whisper_model: downloads.recommendedWhisperModel,
  recommended_realtime_model: downloads.recommendedRealtimeModel,
  heavier_than_recommended_whisper_model: downloads.heavierThanRecommendedWhisperModel,
}

/**
 * A text of spaces alone counts as blank. Other texts are returned untrimmed.
 */
export function translateWithFallback(t: Translate, key: string, placeholders?: Placeholders): string {
  const text = t(key, placeholders)
  return text.trim() ? text : key
}

export function formatModelLibraryRecommendation({ hint, t }: { hint: ModelLibraryHint; t: Translate }): string {
  return translateWithFallback(t, LIBRARY_TEXTS[hint.kind], { model: labelOf(hint.recommendedModel, t) })
}

export function formatDefaultModelOptionRecommendation({ hint, t }: { hint: DefaultModelHint; t: Translate }): string {
  const model = labelOf(hint.recommendedModel, t)
  // The warning takes the title as a placeholder, while the recommendation below puts it in front,
  // as in `Base · Recommended Whisper model.`
  if (hint.tone === 'warning') return t(transcription.defaultModelHeavierThanRecommended, { model })
  const isRealtime = isSherpaOnnxModel(hint.recommendedModel)
  return `${model} · ${t(isRealtime ? downloads.recommendedRealtimeModel : downloads.recommendedWhisperModel)}`
}

export function formatWhisperComputeRecommendation({ hint, t }: { hint: ComputeHint; t: Translate }): string {
  const { whisperComputeMatchesRecommendation: matches, whisperComputeMismatch: differs } = transcription
  // This is the recommended mode, not the one in use: with GPU recommended and CPU chosen, the
  // text says GPU.
  const mode = hint.recommendedUseGpu ? 'GPU' : 'CPU'
  return translateWithFallback(t, hint.tone === 'recommended' ? matches : differs, { mode })
}

export function buildRecommendationBadgeLabelKey(tone: RecommendationTone): string {
  return tone === 'recommended' ? badges.recommended : badges.highLoad
}

/**
 * The tone serves directly as the badge variant, so the two sets of names have to agree.
 */
export function resolveModelLibraryRecommendationBadgeMeta({ tone }: { tone: RecommendationTone }, t: Translate) {
  return { label: translateWithFallback(t, buildRecommendationBadgeLabelKey(tone)), variant: tone }
}

/** @public */
export const resolveDefaultModelRecommendationBadgeMeta = resolveModelLibraryRecommendationBadgeMeta
