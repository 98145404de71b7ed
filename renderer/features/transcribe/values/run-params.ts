/*
 * Turns the form's values into the parameters that are stored with a run. The model picks one of
 * three shapes, and the options of the other engines are left out of it. Parameters that already
 * name an engine skip that step, and both ways end in the same normalization for storage.
 */
import { defaultAsrFileAdvances, pickAsrVadAdvances } from '@shared/constants/transcribe/asr-advances'
import { normalizeFileEngineParamsForStorage } from '@shared/constants/transcribe/stored-params'
import { isMlEngineAsrModel } from '@shared/models/ml-engine-models'
import { isSherpaOnnxModel, SherpaOnnxModelToLanguage } from '@shared/models/streaming-models'
import { type TranscribeParams, WhisperParamsVersion } from '@shared/types/whisper'
import type { TranscribeFormValues } from './form-values'

export function isTranscribeParamsFormValues(values: object): values is TranscribeFormValues {
  // The key alone decides, even with an undefined value, so run parameters must not carry an own
  // `asr`.
  return Object.hasOwn(values, 'asr')
}

/** The model decides the engine, and the engine gets only its own options. */
function engineParamsOf({ model, asr, ...base }: TranscribeFormValues): TranscribeParams {
  const version = WhisperParamsVersion.V2
  const { file, name, fileAudioDenoise, vocalSeparation } = base
  const threads = asr.threads ?? base.threads
  const common = { version, file, name, fileAudioDenoise, vocalSeparation, threads } as const
  const tuning = { ...defaultAsrFileAdvances, ...pickAsrVadAdvances(asr.advances) }

  if (isMlEngineAsrModel(model)) {
    return { ...common, engine: 'ml-engine-asr', model, language: base.language, advances: tuning }
  }
  // The engine is written after the spread, so a form that still names another engine cannot
  // override what the model says.
  if (!isSherpaOnnxModel(model)) return { ...base, version, engine: 'whisper', model, realtime: undefined }

  const engine = 'sherpa-onnx'
  // The form's language is not used here: en-zipformer-onnx with ja in the form is stored as en.
  const language = SherpaOnnxModelToLanguage[model]
  const advances = { ...tuning, useGPU: false }
  // The same settings once more in the shape of a live session, where the thread count sits inside
  // the advances.
  const realtime = { engine, sherpaOnnxModel: model, language, advances: { ...advances, threads } } as const
  return { ...common, engine, model, language, useGPU: false, advances, realtime }
}

export function convertTranscribeFormValuesToRunHistoryParams(values: TranscribeFormValues) {
  return normalizeFileEngineParamsForStorage(engineParamsOf(values))
}

/** The parameters to store with a run, from the form's values or from parameters that already name an engine. */
export function assembleFileTranscribeRunHistoryParams(values: TranscribeFormValues | TranscribeParams) {
  return isTranscribeParamsFormValues(values)
    ? convertTranscribeFormValuesToRunHistoryParams(values)
    : normalizeFileEngineParamsForStorage(values)
}
