import { isMlEngineAsrModel, resolveMlEngineAsrModelLanguage } from '@shared/models/ml-engine-models'
import { isSherpaOnnxModel, SherpaOnnxModelToLanguage } from '@shared/models/streaming-models'
import { isWhisperModel, type WhisperModelDataItem, WhisperModelToLanguage } from '@shared/models/whisper-models'
import { type WhisperLanguage, WhisperModel } from '@shared/types/enums'

/** Empty while none is chosen. */
type Model = string | null | undefined

export enum ModelTab {
  Official = 'Official',
  Community = 'Community',
  Realtime = 'Realtime',
  Other = 'Other',
}

export const WHISPER_PARALLEL_DECODING_VALUES = ['auto', '1', '2', '3', '4'] as const
export const WHISPER_VAD_MODE_VALUES = ['off', 'energy', 'silero'] as const

const LARGE_MULTILINGUAL_MODELS: readonly Model[] = [
  WhisperModel.LargeV2,
  WhisperModel.LargeV3,
  WhisperModel.LargeV3Turbo,
  WhisperModel.DistilLargeV3,
]

const GPU_HUNGRY_MODELS: readonly Model[] = [
  ...LARGE_MULTILINGUAL_MODELS,
  WhisperModel.DistilLargeV2English,
  WhisperModel.LargeV3Chinese,
  WhisperModel.LargeV3TurboChinese,
]

const fixedLanguageOf = (model: Model) => (isWhisperModel(model) ? WhisperModelToLanguage[model] : undefined)

/** True for the models that run on the ML engine, not on whisper. */
export const isAsrModel = (model: Model): boolean => isSherpaOnnxModel(model) || isMlEngineAsrModel(model)

/** A streaming model's language follows from the model. */
export const isLanguageSelectableForModel = (model: Model): boolean => !isSherpaOnnxModel(model)

/** The language choice is shown but locked for a model that knows only one. */
export const shouldDisabledLanguage = (model: Model): boolean => fixedLanguageOf(model) !== undefined

/** @public */
export const isValidModelAndLanguage = (model: Model, language: string): boolean =>
  (fixedLanguageOf(model) ?? language) === language

/**
 * A model with the only language that it knows, if there is one.
 * @public
 */
export function handleWhisperModel(whisperModel: WhisperModel): {
  whisperModel: WhisperModel
  whisperLanguage?: WhisperLanguage
} {
  const whisperLanguage = fixedLanguageOf(whisperModel)
  return whisperLanguage ? { whisperModel, whisperLanguage } : { whisperModel }
}

/** What the model is run with. The wanted language stays stored, for the next model may know it. */
export function languageForModel(model: Model, wanted: WhisperLanguage): WhisperLanguage {
  if (isMlEngineAsrModel(model)) return resolveMlEngineAsrModelLanguage(model, wanted) as WhisperLanguage
  return isSherpaOnnxModel(model) ? SherpaOnnxModelToLanguage[model] : (fixedLanguageOf(model) ?? wanted)
}

/** @public */
export const isWhisperModelData = (row: { model: unknown }): row is WhisperModelDataItem => isWhisperModel(row.model)

export const isAdviceToUseGpuModel = (model: Model): boolean => GPU_HUNGRY_MODELS.includes(model)

/** These models write Chinese in either script unless they are nudged. */
export const isEnabledTryOutputSimplified = (model: Model, language?: string): boolean =>
  language === 'zh' && LARGE_MULTILINGUAL_MODELS.includes(model)
