/*
 * Derives the tables about Whisper models from one source, WHISPER_MODEL_FACTS. `byModel` walks
 * the enum and makes a row for each model; from the full rows come the map of file names and the
 * default manifest, while languages and ranks are read straight from the facts. These constants
 * are computed as the module loads, so each must stand below those it reads. The two lists of
 * models are kept by hand, and the type guard goes by them.
 */
import { type WhisperLanguage, WhisperModel } from '@shared/types/enums'
import { officialSources } from './locations'
import { type ModelBadge, type ModelManifest, type ModelManifestEntry, ModelStatus } from './manifest'
import { WHISPER_MODEL_FACTS, type WhisperModelFacts } from './whisper-facts'

export interface WhisperModelDataItem {
  model: WhisperModel
  /** A plain name. */
  title: string
  /** A translation key. */
  desc: string
  /** The file's name in the model folder. */
  fileName: string
  /**
   * The last part of the URL, which may differ from `fileName`.
   */
  downloadFileName: string
  url: string
  size: string
  sizeBytes: number
  /** For macOS: the encoder's archive, and its folder beside the model file. */
  coreml?: { url: string; fileName: string }
  badges?: ModelBadge[]
}

export const WhisperOfficialModel: WhisperModel[] = [
  WhisperModel.Tiny,
  WhisperModel.TinyEnglish,
  WhisperModel.Base,
  WhisperModel.BaseEnglish,
  WhisperModel.Small,
  WhisperModel.SmallEnglish,
  WhisperModel.Medium,
  WhisperModel.MediumEnglish,
  WhisperModel.LargeV2,
  WhisperModel.LargeV3,
  WhisperModel.LargeV3Turbo,
]

export const WhisperCommunityModel: WhisperModel[] = [
  WhisperModel.BelleLargeV3TurboChinese,
  WhisperModel.LargeV3TurboQ5,
  WhisperModel.BelleLargeV3TurboChineseQ5,
  WhisperModel.DistilSmallEnglish,
  WhisperModel.DistilMediumEnglish,
  WhisperModel.DistilLargeV2English,
  WhisperModel.DistilLargeV3,
  WhisperModel.TinyChinese,
  WhisperModel.BaseChinese,
  WhisperModel.SmallChinese,
  WhisperModel.MediumChinese,
  WhisperModel.LargeV3Chinese,
  WhisperModel.LargeV3TurboChinese,
]

/**
 * A new model must join one of the two lists as well as the enum and the facts. Otherwise it has a
 * row, but `isWhisperModel` denies it and its rank resolves to undefined.
 */
export const AllWhisperModels = [...WhisperOfficialModel, ...WhisperCommunityModel]

export function isWhisperModel(model: unknown): model is WhisperModel {
  return AllWhisperModels.includes(model as WhisperModel)
}

/**
 * Gives the rows in the order of the enum, not in that of the lists above.
 */
function byModel<Row>(rowOf: (facts: WhisperModelFacts, model: WhisperModel) => Row): Record<WhisperModel, Row> {
  const rows = Object.values(WhisperModel).map((model) => [model, rowOf(WHISPER_MODEL_FACTS[model], model)])
  return Object.fromEntries(rows)
}

/**
 * With the stem "tiny" the model is kept as "tiny.bin". Its encoder, where `coremlAt` is given, is
 * fetched as "ggml-tiny-encoder.mlmodelc.zip" and has the folder "tiny-encoder.mlmodelc". The
 * spreads leave the keys `coreml` and `badges` out altogether when there is nothing to put there.
 */
export const WhisperModelData = byModel<WhisperModelDataItem>(
  ({ title, descKey, stem, url, size, sizeBytes, coremlAt, badges }, model) => ({
    model,
    title,
    desc: `models.whisper.${descKey}`,
    fileName: `${stem}.bin`,
    downloadFileName: url.slice(url.lastIndexOf('/') + 1),
    url,
    size,
    sizeBytes,
    ...(coremlAt && {
      coreml: { url: `${coremlAt}/ggml-${stem}-encoder.mlmodelc.zip`, fileName: `${stem}-encoder.mlmodelc` },
    }),
    ...(badges && { badges }),
  }),
)

/** @public */
export const WhisperOfficialModelData: Partial<Record<WhisperModel, WhisperModelDataItem>> = Object.fromEntries(
  WhisperOfficialModel.map((model) => [model, WhisperModelData[model]]),
)

/** Has no prototype, since it is asked about the names of any files. */
export const WhisperFileNameMapToModel: Record<string, WhisperModel | undefined> = Object.assign(
  Object.create(null),
  Object.fromEntries(Object.values(WhisperModelData).map((row) => [row.fileName, row.model])),
)

/** The language of the models that speak only one. */
export const WhisperModelToLanguage = byModel<WhisperLanguage | undefined>((facts) => facts.language)

export const WHISPER_MODEL_RANK = byModel((facts) => facts.rank)

/**
 * Undefined stands for an unknown model, so that it cannot be mistaken for one of a low rank.
 */
export function resolveWhisperModelRank(model: unknown): number | undefined {
  return isWhisperModel(model) ? WHISPER_MODEL_RANK[model] : undefined
}

export function isHeavierThanRecommendedWhisperModel(pair: { model: unknown; recommendedModel: unknown }): boolean {
  const rank = resolveWhisperModelRank(pair.model)
  const recommendedRank = resolveWhisperModelRank(pair.recommendedModel)
  // Ranks 5 against 3 give true, 3 against 3 false. Comparing with undefined, rather than testing
  // for truth, lets a rank of 0 count; a model without a rank on either side gives false.
  return rank !== undefined && recommendedRank !== undefined && rank > recommendedRank
}

/**
 * Answers with an array so that `flatMap` drops the unpublished models, which give an empty one.
 */
function manifestEntries(row: WhisperModelDataItem): ModelManifestEntry[] {
  const { published } = WHISPER_MODEL_FACTS[row.model]
  if (!published) return []
  // Either is enough: an encoder in the row, or a published id that begins with "distil-", even if
  // the row names no encoder.
  const requiresCoreML = row.coreml !== undefined || published.id.startsWith('distil-')
  return [
    {
      id: published.id,
      title: row.title,
      engine: 'whisper.cpp',
      downloadFileName: row.downloadFileName,
      appFileName: row.fileName,
      sizeBytes: row.sizeBytes,
      sources: officialSources(row.url),
      status: ModelStatus.Active,
      ...(row.badges && { badges: row.badges }),
      platformCapabilities: { windows: { requiresCoreML: false }, macOS: { requiresCoreML } },
    },
  ]
}

export const DEFAULT_WHISPER_MANIFEST: ModelManifest = {
  version: '1.0.0',
  updatedAt: '2026-03-13T00:00:00Z',
  models: Object.values(WhisperModelData).flatMap(manifestEntries),
}
