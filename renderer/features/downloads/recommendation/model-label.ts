/*
 * Turns a model id into the name a user reads, by trying the guards of three model tables in turn
 * and falling back to the id itself.
 */
import type { Translate } from '@renderer/components/text/use-i18n'
import { isMlEngineAsrModel, MlEngineAsrModelData } from '@shared/models/ml-engine-models'
import { isSherpaOnnxModel, SherpaOnnxModelData } from '@shared/models/streaming-models'
import { isWhisperModel, WhisperModelData } from '@shared/models/whisper-models'

/** A model that this platform does not know is shown by its id. */
export function formatPerformanceRecommendationModelLabel(model: string, t: Translate): string {
  if (isMlEngineAsrModel(model)) return t(MlEngineAsrModelData[model].title)
  if (isSherpaOnnxModel(model)) return t(SherpaOnnxModelData[model].title)
  // Whisper titles are shown as stored, while the titles of the other two tables are text keys for
  // `t`.
  return isWhisperModel(model) ? WhisperModelData[model].title : model
}

/**
 * An empty string counts as no model and gives undefined.
 */
export function resolveTranscribeModelLabel(model: string | null | undefined, t: Translate): string | undefined {
  return model ? formatPerformanceRecommendationModelLabel(model, t) : undefined
}
