import { isMlEngineAsrModel, ML_ENGINE_ASR_MODEL_CAPABILITIES, MlEngineAsrModelArch } from './ml-engine-models'
import { isSherpaOnnxModel } from './streaming-models'

export type ModelArchitecture = 'whisper' | MlEngineAsrModelArch

/** A model that is unknown, or not offered on this platform, counts as a whisper model. @public */
export function resolveModelArchitecture(model?: string | null): ModelArchitecture {
  if (isSherpaOnnxModel(model)) return MlEngineAsrModelArch.Transducer
  return isMlEngineAsrModel(model) ? ML_ENGINE_ASR_MODEL_CAPABILITIES[model].arch : 'whisper'
}
