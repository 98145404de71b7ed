/*
 * Builds the default manifest of the speech models that run in "ml-engine", once, as the module
 * loads. Sherpa archives get their file name from the id and their translation keys from a short
 * text key; the other models are looked up by id in the tables of ml-engine-models. An entry with
 * a platform stands beside a twin for the other one.
 */
import { SherpaOnnxModel } from '@shared/types/enums'
import { ONNX_DOWNLOAD_URL, officialSources } from './locations'
import { type ModelBadge, type ModelManifest, type ModelManifestEntry, ModelStatus } from './manifest'
import { ML_ENGINE_ASR_MODEL_CONFIGS, MlEngineAsrModel, MlEngineAsrModelData } from './ml-engine-models'

/**
 * Sets `appFileName`, without which buildModelDataFromManifest passes over an entry.
 */
function zipformer(id: SherpaOnnxModel, textKey: string, sizeBytes: number, badges?: ModelBadge[]): ModelManifestEntry {
  const archive = `${id}.zip`
  return {
    id,
    title: `models.sherpa.${textKey}`,
    desc: `models.sherpa.${textKey}Desc`,
    engine: 'ml-engine',
    downloadFileName: archive,
    appFileName: archive,
    sizeBytes,
    sources: officialSources(`${ONNX_DOWNLOAD_URL}/${archive}`),
    status: ModelStatus.Active,
    ...(badges && { badges }),
  }
}

/**
 * Needs a row for the id in both tables, or the destructuring throws while the module loads.
 */
function recogniser(id: MlEngineAsrModel, sizeBytes: number, status = ModelStatus.Active): ModelManifestEntry {
  const { title, desc, downloadFileName, appDirName, sources, badges } = MlEngineAsrModelData[id]
  const { arch } = ML_ENGINE_ASR_MODEL_CONFIGS[id]
  const engine = 'ml-engine'
  return { id, title, desc, engine, arch, downloadFileName, appDirName, sizeBytes, sources, status, badges }
}

/** Linux reads the "mac" entries. */
function forBothPlatforms(entry: ModelManifestEntry): ModelManifestEntry[] {
  // Both copies keep the same id, so an id alone does not single out an entry.
  return [
    { ...entry, platform: 'mac' },
    { ...entry, platform: 'win' },
  ]
}

/**
 * Comes to eleven entries for nine models, since two of them are doubled.
 */
export const DEFAULT_REALTIME_MANIFEST: ModelManifest = {
  version: '1.0.0',
  updatedAt: '2026-07-01T00:00:00Z',
  models: [
    zipformer(SherpaOnnxModel.EnglishZipformer, 'english', 121_966_179),
    zipformer(SherpaOnnxModel.ChineseZipformer, 'chinese', 54_297_314, ['compact']),
    zipformer(SherpaOnnxModel.ChineseEnglishZipformer, 'chineseEnglish', 59_863_026, ['recommended']),
    zipformer(SherpaOnnxModel.RussianZipformer, 'russian', 56_400_441),
    zipformer(SherpaOnnxModel.KoreanZipformer, 'korean', 59_298_599),
    zipformer(SherpaOnnxModel.JapaneseZipformer, 'japanese', 125_945_891),
    ...forBothPlatforms(recogniser(MlEngineAsrModel.Qwen3Asr, 985_661_440)),
    recogniser(MlEngineAsrModel.CohereTranscribeMultilingual, 2_899_102_925, ModelStatus.Hidden),
    ...forBothPlatforms(recogniser(MlEngineAsrModel.Parakeet, 477_666_708)),
  ],
}
