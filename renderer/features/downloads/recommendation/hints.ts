/*
 * Compares a model, the GPU setting or a GPU engine with what a benchmark recommends. The
 * resolveRecommended functions read one value from the profile, and the others set the user's
 * choice against it and return a hint, or undefined when there is nothing to say. Hints carry no
 * text, only a tone, a kind and the recommended value, so that the wording can be made elsewhere.
 */
import type { RecommendationProfile as BenchmarkVerdict } from '@shared/benchmark/report'
import { isSherpaOnnxModel } from '@shared/models/streaming-models'
import { isHeavierThanRecommendedWhisperModel } from '@shared/models/whisper-models'
import { WhisperGPUEngine, type WhisperModel } from '@shared/types/enums'

/** What the hints read of a benchmark's verdict on this machine. */
export type RecommendationProfile = Pick<BenchmarkVerdict, 'recommendedConfig'>

/** Without a profile there are no hints. */
export interface WithProfile {
  /**
   * Missing and null mean the same to the functions below.
   */
  recommendationProfile?: RecommendationProfile | null
}

type Profile = WithProfile['recommendationProfile']
type ModelQuestion = WithProfile & { model: string }

export type RecommendationTone = 'recommended' | 'warning'
/**
 * The tone picks the colour, the kind the text, and the payload holds the value that the text can
 * name.
 */
type Hint<Kind, Payload> = { tone: RecommendationTone; kind: Kind } & Payload

export type ModelLibraryHint = Hint<
  'recommended_whisper_model' | 'recommended_realtime_model' | 'heavier_than_recommended_whisper_model',
  { recommendedModel: string }
>
export type DefaultModelHint = Hint<
  'selected_model_matches_recommendation' | 'selected_model_heavier_than_recommended',
  { recommendedModel: string }
>
export type ComputeHint = Hint<
  `selected_compute_${'matches' | 'mismatches'}_recommendation`,
  { recommendedUseGpu: boolean }
>
export type GpuEngineHint = Hint<
  `selected_gpu_engine_${'matches' | 'mismatches'}_recommendation`,
  { recommendedEngine: WhisperGPUEngine }
>

export function resolveRecommendedWhisperModel(profile: Profile): WhisperModel | undefined {
  return profile?.recommendedConfig.fileTranscribe.whisperPreferredModel
}

/**
 * The home page's settings go before the global ones. The result is a plain string, as the global
 * model may belong to another engine.
 */
export function resolveRecommendedSherpaModel(profile: Profile): string | undefined {
  if (!profile) return undefined
  const { homeRealtime, globalRealtime } = profile.recommendedConfig
  if (homeRealtime.sherpaPreferredModel) return homeRealtime.sherpaPreferredModel
  // Home uses this engine but names no model. The search ends here, so the global model is not
  // taken in its place.
  if (homeRealtime.preferredEngine === 'sherpa-onnx') return undefined
  // The global model counts only when its engine is this one; otherwise the name would be that of
  // a different kind of model.
  return globalRealtime.preferredEngine === 'sherpa-onnx' ? globalRealtime.preferredModel : undefined
}

/** The streaming models differ in language, not in load, so a recommendation of one holds for all. */
export function belongsToRecommendedSherpaFamily({ model, recommendationProfile }: ModelQuestion): boolean {
  return isSherpaOnnxModel(model) && isSherpaOnnxModel(resolveRecommendedSherpaModel(recommendationProfile))
}

export const shouldRecommendSherpaRealtimeModel = belongsToRecommendedSherpaFamily

/**
 * The order decides: an exact whisper match, then the streaming family, then the warning. With
 * Base recommended, Base itself gets the recommended tone, a heavier whisper model the warning,
 * and a lighter one no hint.
 */
export function resolveModelLibraryRecommendation(question: ModelQuestion): ModelLibraryHint | undefined {
  const { model } = question
  const recommendedModel = resolveRecommendedWhisperModel(question.recommendationProfile)
  // Without a profile the recommended model is undefined, which no model name equals, so this does
  // not match by accident.
  if (model === recommendedModel) return { tone: 'recommended', kind: 'recommended_whisper_model', recommendedModel }
  if (shouldRecommendSherpaRealtimeModel(question)) {
    // Names the model that was asked about, not the one in the profile, because the whole family
    // counts as recommended.
    return { tone: 'recommended', kind: 'recommended_realtime_model', recommendedModel: model }
  }
  if (!recommendedModel || !isHeavierThanRecommendedWhisperModel({ model, recommendedModel })) return undefined
  return { tone: 'warning', kind: 'heavier_than_recommended_whisper_model', recommendedModel }
}

/**
 * Applies the library's rules and changes only the kind. Both recommended kinds, whisper and
 * realtime, become the one for a match.
 */
export function resolveSelectedDefaultModelRecommendation(question: ModelQuestion): DefaultModelHint | undefined {
  const hint = resolveModelLibraryRecommendation(question)
  if (!hint) return undefined
  const isMatch = hint.tone === 'recommended'
  // The kind must follow the spread, or the library's kind would overwrite it.
  return {
    ...hint,
    kind: isMatch ? 'selected_model_matches_recommendation' : 'selected_model_heavier_than_recommended',
  }
}

export function resolveWhisperComputeRecommendation(
  question: WithProfile & { useGpu?: boolean },
): ComputeHint | undefined {
  // Tests the profile and not the value, since false is a recommendation too: it advises against
  // the GPU.
  if (!question.recommendationProfile) return undefined
  const recommendedUseGpu = question.recommendationProfile.recommendedConfig.fileTranscribe.whisperUseGpu
  // An unset useGpu equals neither true nor false, so it counts as a mismatch.
  return question.useGpu === recommendedUseGpu
    ? { tone: 'recommended', kind: 'selected_compute_matches_recommendation', recommendedUseGpu }
    : { tone: 'warning', kind: 'selected_compute_mismatches_recommendation', recommendedUseGpu }
}

/**
 * Narrows the provider to the two engines that can be chosen. Any other provider, or no profile,
 * gives undefined. Searching the list yields the enum's type without a cast.
 */
export function resolveRecommendedGpuEngine(profile: Profile): WhisperGPUEngine | undefined {
  const provider = profile?.recommendedConfig.gpuEngine.preferredProvider
  return [WhisperGPUEngine.CUDA, WhisperGPUEngine.Vulkan].find((engine) => engine === provider)
}

export function resolveWhisperGpuEngineRecommendation(
  question: WithProfile & { engine: WhisperGPUEngine },
): GpuEngineHint | undefined {
  const recommendedEngine = resolveRecommendedGpuEngine(question.recommendationProfile)
  // A provider outside those two says nothing about the engine, so there is no hint rather than a
  // mismatch. With Vulkan recommended, CUDA gets the warning.
  if (!recommendedEngine) return undefined
  return question.engine === recommendedEngine
    ? { tone: 'recommended', kind: 'selected_gpu_engine_matches_recommendation', recommendedEngine }
    : { tone: 'warning', kind: 'selected_gpu_engine_mismatches_recommendation', recommendedEngine }
}
