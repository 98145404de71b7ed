import type { TranscribeModel } from '@renderer/store/config/config-data'
import { defaultAsrFileAdvances } from '@shared/constants/transcribe/asr-advances'
import { defaultWhisperParams, normalizeWhisperParamsToV2 } from '@shared/constants/transcribe/whisper-params'
import { isMlEngineAsrModel } from '@shared/models/ml-engine-models'
import { isSherpaOnnxModel } from '@shared/models/streaming-models'
import { type SherpaOnnxModel, WhisperLanguage } from '@shared/types/enums'
import type { StoredAsrAdvances, TranscribeEngine, WhisperOptions, WhisperParamsVersion } from '@shared/types/whisper'
import { generatePathKey } from '@shared/utils/path-key'

/** What the form keeps for the models that do not run on whisper. */
export interface AsrFileParams {
  engine: 'sherpa-onnx'
  /** The one that was chosen, also while the model has only another. */
  language: WhisperLanguage
  sherpaOnnxModel?: SherpaOnnxModel
  threads: number
  advances: StoredAsrAdvances
}

/** What the fields edit. The saved defaults, which the settings edit with the same fields, have no `asr`. */
export interface ParamsFormValues extends Omit<WhisperOptions, 'model'> {
  version: WhisperParamsVersion.V2
  engine: TranscribeEngine
  model: TranscribeModel
  asr?: AsrFileParams
}

/** The values of one file. They hold the options of every engine, so that trying another model loses nothing. */
export interface TranscribeFormValues extends ParamsFormValues {
  asr: AsrFileParams
}

export const DEFAULT_ASR_FILE_PARAMS: AsrFileParams = {
  engine: 'sherpa-onnx',
  language: WhisperLanguage.Auto,
  sherpaOnnxModel: undefined,
  threads: 2,
  advances: { ...defaultAsrFileAdvances },
}

export const defaultTranscribeParamsFormValues: TranscribeFormValues = {
  ...normalizeWhisperParamsToV2(defaultWhisperParams),
  asr: DEFAULT_ASR_FILE_PARAMS,
}

export const TranscribeParamsFormKeyPath = generatePathKey(defaultTranscribeParamsFormValues)

export function engineOfModel(model: string): TranscribeEngine {
  if (isMlEngineAsrModel(model)) return 'ml-engine-asr'
  return isSherpaOnnxModel(model) ? 'sherpa-onnx' : 'whisper'
}
