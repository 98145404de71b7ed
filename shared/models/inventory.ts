import type { SherpaOnnxModel, WhisperModel } from '@shared/types/enums'
import type { MlEngineAsrModel } from './ml-engine-models'
import type { SherpaModel } from './streaming-models'

/** The models that lie complete in the model folder. */
export interface ModelFolderInventory {
  models: WhisperModel[]
  /** Those of `models` whose CoreML encoder is there too. */
  coremlModels: WhisperModel[]
  /** Always empty: no engine runs this older family any more. */
  sherpaModels: SherpaModel[]
  sherpaOnnxModels: SherpaOnnxModel[]
  mlEngineAsrModels: MlEngineAsrModel[]
  isVocalSeparationModelDownloaded: boolean
  isDtlnModelDownloaded: boolean
  isSpeakerDiarizationModelDownloaded: boolean
}

export interface ModelFolderState extends ModelFolderInventory {
  /** The user chose this folder, and it isn't there: its disk may be missing. */
  isMissing: boolean
  /** Bytes that unfinished downloads have left, by the model's id or, of a translation model, its key. */
  unfinished: Record<string, number>
}
