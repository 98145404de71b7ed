/*
 * Builds, once at load, the table that tells which names in the model folder belong to which
 * model. Deletion goes by this table, so a name left out of it would stay on the disk. A download
 * called `m.zip` contributes `m.zip`, `m.zip.part`, `m.zip.part.json` and `m.zip.parts`, next to
 * the names of the installed model.
 */
import {
  DTLN_MODEL_CONFIG,
  SPEAKER_DIARIZATION_MODEL_CONFIG,
  VOCAL_SEPARATION_MODEL_CONFIG,
} from '@shared/models/auxiliary-models'
import { getMlEngineAsrModelDirNames, ML_ENGINE_ASR_MODEL_CONFIGS } from '@shared/models/ml-engine-models'
import { SherpaOnnxModelData } from '@shared/models/streaming-models'
import { WhisperModelData } from '@shared/models/whisper-models'

/**
 * It describes the folder and belongs to no single model, so `MODEL_ENTRIES` does not list it.
 */
export const MODEL_LOCK_FILE_NAME = 'manifest.lock.json'

const AUXILIARY_MODELS = [DTLN_MODEL_CONFIG, SPEAKER_DIARIZATION_MODEL_CONFIG, VOCAL_SEPARATION_MODEL_CONFIG]

/** The download itself, and what an unfinished one leaves. */
const withLeftovers = (download: string) => ['', '.part', '.part.json', '.parts'].map((end) => download + end)

/** By model id: every name in the model folder that belongs to the model. */
export const MODEL_ENTRIES = new Map<string, string[]>([
  ...Object.values(WhisperModelData).map(({ model, fileName, coreml }): [string, string[]] => [
    model,
    [...withLeftovers(fileName), ...(coreml ? [coreml.fileName, ...withLeftovers(`ggml-${coreml.fileName}.zip`)] : [])],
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
