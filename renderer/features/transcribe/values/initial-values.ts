/*
 * Builds the values with which a file's form opens, from the defaults and, where there is one, the
 * record of an earlier run. The defaults are first fitted to the file; the record is then brought
 * to the V2 shape and laid over them. A whisper record is spread over them as a whole, while an
 * ASR record replaces a few fields and leaves the whisper options at their defaults. Whisper
 * results pass through a last step that works out the scene from the options.
 */
import { normalizeAsrFileAdvances, pickAsrVadAdvances } from '@shared/constants/transcribe/asr-advances'
import {
  normalizeAsrHistoryParamsToV2,
  normalizeFileEngineParamsForStorage,
} from '@shared/constants/transcribe/stored-params'
import { resolveWhisperScenePresetStrict } from '@shared/constants/transcribe/whisper-scenes'
import {
  isTranscribeParamsV2,
  type MlEngineAsrTranscribeParamsV2,
  type SherpaOnnxTranscribeParamsV2,
  type TranscribeParams,
} from '@shared/types/whisper'
import { resolveWhisperCustomBasePresetFromForm, whisperOptionsOf } from '../scenes/scene-rules'
import type { FileFacts } from './default-values'
import { DEFAULT_ASR_FILE_PARAMS, type TranscribeFormValues } from './form-values'

interface InitialValuesInput {
  defaultFormValues: TranscribeFormValues
  file: FileFacts
  /** The parameters of an earlier run, of any age and engine. */
  initParams?: TranscribeParams | null
  /** Tells whether a model can be chosen. Without one that can, the default model takes its place. */
  hasModel?: (model: string) => boolean
}

export function resolveFileTranscribeInitialValues(input: InitialValuesInput): TranscribeFormValues {
  const { hasModel = () => true, ...values } = input
  // A function cannot go through structuredClone, which is why hasModel is split off above. The
  // copy lets the record be changed further down without touching the caller's objects.
  const { defaultFormValues, file, initParams } = structuredClone(values)
  const ofFile = { file: file.filePath, name: file.fileName }
  const fresh: TranscribeFormValues = { ...defaultFormValues, ...ofFile, offsetRange: [0, file.duration] }
  const stored =
    initParams && (normalizeAsrHistoryParamsToV2(initParams) ?? normalizeFileEngineParamsForStorage(initParams))
  if (!stored || !isTranscribeParamsV2(stored)) return withRecognisedScene(fresh)

  if (!hasModel(stored.model ?? '')) {
    // With the model gone, the record's options survive only from whisper to whisper, where the
    // default model and its language are put in. In the other pairings the whole record is
    // dropped.
    if (stored.engine !== 'whisper' || fresh.engine !== 'whisper') return withRecognisedScene(fresh)
    Object.assign(stored, { model: fresh.model, language: fresh.language })
  }
  const audio = {
    vocalSeparation: stored.vocalSeparation ?? fresh.vocalSeparation,
    fileAudioDenoise: stored.fileAudioDenoise ?? fresh.fileAudioDenoise,
  }
  if (stored.engine !== 'whisper') return { ...withRecognisedScene(fresh), ...audio, ...asrValuesOf(stored, fresh) }
  // A record without a range is completed with one of no length.
  const offsetRange = stored.offsetRange?.[1] ? stored.offsetRange : fresh.offsetRange
  // The order counts: ofFile follows the record, so a run of /old.mp3 still opens with the path
  // and name of the present file.
  return withRecognisedScene({ ...fresh, ...stored, ...audio, ...ofFile, offsetRange })
}

function withRecognisedScene(values: TranscribeFormValues): TranscribeFormValues {
  if (values.engine !== 'whisper') return values
  // The scene follows from the options, not from the stored label, so speech options that were
  // saved as noisy open as speech.
  const scene = resolveWhisperScenePresetStrict(whisperOptionsOf(values))
  return {
    ...values,
    fileScenePreset: scene,
    fileSceneCustom: scene === 'custom',
    fileSceneBasePreset: scene === 'custom' ? resolveWhisperCustomBasePresetFromForm(values) : scene,
  }
}

function asrValuesOf(
  stored: SherpaOnnxTranscribeParamsV2 | MlEngineAsrTranscribeParamsV2,
  fresh: TranscribeFormValues,
) {
  const { engine, model, language } = stored
  const threads = stored.threads ?? fresh.asr.threads
  // VAD fields that the record lacks are completed from the constant defaults, not from the saved
  // ones in fresh, which give the preset alone.
  const advances = normalizeAsrFileAdvances({
    preset: fresh.asr.advances.vadPreset,
    advances: { ...DEFAULT_ASR_FILE_PARAMS.advances, ...pickAsrVadAdvances(stored.advances) },
    unmatchedAsCustom: true,
  })
  const sherpaOnnxModel = stored.engine === 'sherpa-onnx' ? stored.model : fresh.asr.sherpaOnnxModel
  // A sherpa-onnx language comes with the model and is no choice of the user, so asr.language then
  // keeps the default one.
  const chosen = engine === 'ml-engine-asr' ? language : fresh.asr.language
  const asr = { ...fresh.asr, language: chosen, sherpaOnnxModel, threads, advances }
  return { engine, model, language, threads, asr }
}
