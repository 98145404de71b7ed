/*
 * Determines which models a folder holds by looking for names, without opening a model file.
 * Whisper models are recognised by file name alone, whereas models that are folders count only
 * when their required files are present. `readModelFolder` lists the folder once for the whisper
 * and sherpa-onnx names and probes fixed paths for the others, with `satisfies` deciding whether a
 * folder is complete.
 */
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { pathExists } from '@main/core/files'
import {
  DTLN_MODEL_CONFIG,
  SPEAKER_DIARIZATION_MODEL_CONFIG,
  VOCAL_SEPARATION_MODEL_CONFIG,
} from '@shared/models/auxiliary-models'
import type { ModelFolderInventory } from '@shared/models/inventory'
import {
  getMlEngineAsrModelDirNames,
  ML_ENGINE_ASR_MODEL_CONFIGS,
  ML_ENGINE_ASR_MODEL_FILES,
  type MlEngineAsrModelConfig,
} from '@shared/models/ml-engine-models'
import { type RequiredFileSet, SHERPA_ONNX_REQUIRED_FILES } from '@shared/models/required-files'
import { isSherpaOnnxModel } from '@shared/models/streaming-models'
import { WhisperFileNameMapToModel, WhisperModelData } from '@shared/models/whisper-models'

/**
 * A filter for asynchronous tests. They all start at once, the order of `items` is kept, and one
 * rejection fails the whole call.
 */
async function keepWhere<Item>(items: readonly Item[], holds: (item: Item) => Promise<boolean>): Promise<Item[]> {
  const answers = await Promise.all(items.map(holds))
  return items.filter((_, index) => answers[index])
}

/**
 * Each group in `required` lists alternatives, and every group needs at least one hit: `[['a',
 * 'b'], ['c']]` is met by `b` and `c`, but not by `a` and `b`.
 */
async function satisfies(folder: string, required: RequiredFileSet): Promise<boolean> {
  const found = await Promise.all(required.map((names) => keepWhere(names, (name) => pathExists(join(folder, name)))))
  return found.every((names) => names.length > 0)
}

/**
 * Any of the config's folder names may hold any of the file sets for its architecture. One set
 * must be complete within one folder; files spread over two do not add up.
 */
async function hasRecogniser(folder: string, config: MlEngineAsrModelConfig): Promise<boolean> {
  const answers = getMlEngineAsrModelDirNames(config).flatMap((name) =>
    ML_ENGINE_ASR_MODEL_FILES[config.arch].map((required) => satisfies(join(folder, name), required)),
  )
  return (await Promise.all(answers)).includes(true)
}

/** Reads the folder afresh; the lock file has no say. A missing folder holds nothing, an unreadable one fails. */
export async function readModelFolder(folder: string): Promise<ModelFolderInventory> {
  const listed = (await pathExists(folder)) ? await readdir(folder) : []
  const names = await keepWhere(listed, (name) => pathExists(join(folder, name)))
  // Each file becomes a group of its own, so none can stand in for another.
  const hasFiles = ({ appDirName }: { appDirName: string }, ...files: string[]) =>
    satisfies(
      join(folder, appDirName),
      files.map((file) => [file]),
    )

  // Names that are no whisper model's file map to an empty list and vanish in the flattening.
  const models = names.flatMap((name) => WhisperFileNameMapToModel[name] ?? [])
  const recognisers = await keepWhere(Object.values(ML_ENGINE_ASR_MODEL_CONFIGS), (one) => hasRecogniser(folder, one))
  const [vocals, dtln, speakers] = [VOCAL_SEPARATION_MODEL_CONFIG, DTLN_MODEL_CONFIG, SPEAKER_DIARIZATION_MODEL_CONFIG]
  // A Core ML entry counts only beside its whisper model, because the list filtered for it is
  // `models`.
  return {
    models,
    coremlModels: models.filter((model) => names.includes(WhisperModelData[model].coreml?.fileName ?? '')),
    sherpaModels: [],
    sherpaOnnxModels: await keepWhere(names.filter(isSherpaOnnxModel), (model) =>
      satisfies(join(folder, model), SHERPA_ONNX_REQUIRED_FILES),
    ),
    mlEngineAsrModels: recognisers.map(({ id }) => id),
    isVocalSeparationModelDownloaded: await hasFiles(vocals, vocals.modelFileName),
    isDtlnModelDownloaded: await hasFiles(dtln, dtln.model1FileName, dtln.model2FileName),
    isSpeakerDiarizationModelDownloaded: await hasFiles(
      speakers,
      speakers.segmentationModelFileName,
      speakers.embeddingModelFileName,
    ),
  }
}
