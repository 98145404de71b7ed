import { ONNX_FOLDER_NAME } from '@shared/translation/opus-mt'
import { DTLN_MODEL_CONFIG, SPEAKER_DIARIZATION_MODEL_CONFIG, VOCAL_SEPARATION_MODEL_CONFIG } from './auxiliary-models'
import { getMlEngineAsrModelDirNames, ML_ENGINE_ASR_MODEL_CONFIGS } from './ml-engine-models'
import { SherpaOnnxModelData } from './streaming-models'
import { WhisperModelData } from './whisper-models'

export const MODEL_LOCK_FILE_NAME = 'manifest.lock.json'

const AUXILIARY_MODELS = [DTLN_MODEL_CONFIG, SPEAKER_DIARIZATION_MODEL_CONFIG, VOCAL_SEPARATION_MODEL_CONFIG]

/** The download itself, and what an unfinished one leaves. */
export const withLeftovers = (download: string) => ['', '.part', '.part.json', '.parts'].map((end) => download + end)

/** By model id: every name in the model folder that belongs to the model. */
export const MODEL_ENTRIES = new Map<string, string[]>([
  ...Object.values(WhisperModelData).map(({ model, fileName, coreml }): [string, string[]] => [
    model,
    [
      ...withLeftovers(fileName),
      // Unpacked, it bears the archive's name for a moment.
      ...(coreml ? [coreml.fileName, `ggml-${coreml.fileName}`, ...withLeftovers(`ggml-${coreml.fileName}.zip`)] : []),
    ],
  ]),
  ...Object.values(SherpaOnnxModelData).map(({ model, fileName }): [string, string[]] => [
    model,
    [model, ...withLeftovers(fileName)],
  ]),
  ...[...Object.values(ML_ENGINE_ASR_MODEL_CONFIGS), ...AUXILIARY_MODELS].map((config): [string, string[]] => [
    config.id,
    [...getMlEngineAsrModelDirNames(config), ...withLeftovers(config.downloadFileName)],
  ]),
])

/** The model folder may be one that the user keeps other things in. Only these are ours. */
export const MODEL_FOLDER_ENTRIES: ReadonlySet<string> = new Set([
  ...[...MODEL_ENTRIES.values()].flat(),
  MODEL_LOCK_FILE_NAME,
  ONNX_FOLDER_NAME,
])
