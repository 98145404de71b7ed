/*
 * Turns a manifest into the rows by which sherpa models are shown and downloaded, and answers
 * questions about their ids. The language table is the root: the list of ids, the set behind the
 * type guard and the capabilities are all derived from it, in that order, as the module loads. The
 * ids of older versions have an enum and a table of their own, and one function leads from them to
 * the present ids.
 */
import { SherpaOnnxModel, WhisperLanguage } from '@shared/types/enums'
import type { ModelSource } from './locations'
import { formatFileSize, type ModelBadge, type ModelManifest, ModelStatus } from './manifest'
import { DEFAULT_REALTIME_MANIFEST } from './realtime-manifest'

/** Each model speaks one language. The order is the one in which they are offered. */
export const SherpaOnnxModelToLanguage: Record<SherpaOnnxModel, WhisperLanguage> = {
  [SherpaOnnxModel.ChineseEnglishZipformer]: WhisperLanguage.Chinese,
  [SherpaOnnxModel.EnglishZipformer]: WhisperLanguage.English,
  [SherpaOnnxModel.ChineseZipformer]: WhisperLanguage.Chinese,
  [SherpaOnnxModel.RussianZipformer]: WhisperLanguage.Russian,
  [SherpaOnnxModel.KoreanZipformer]: WhisperLanguage.Korean,
  [SherpaOnnxModel.JapaneseZipformer]: WhisperLanguage.Japanese,
}

/**
 * Keeps the order of the rows above, so moving a row there moves the model here.
 */
export const AllSherpaOnnxModel = Object.keys(SherpaOnnxModelToLanguage) as SherpaOnnxModel[]
/**
 * Holds `unknown` so that the guard below can ask about a value of any type without a cast.
 */
export const SHERPA_ONNX_MODEL_VALUES: ReadonlySet<unknown> = new Set(AllSherpaOnnxModel)

export const SHERPA_ONNX_MODEL_CAPABILITIES = Object.fromEntries(
  AllSherpaOnnxModel.map((model) => [model, { offline: true, streaming: true }]),
) as Record<SherpaOnnxModel, { offline: boolean; streaming: boolean }>

export function isSherpaOnnxModel(model: unknown): model is SherpaOnnxModel {
  return SHERPA_ONNX_MODEL_VALUES.has(model)
}

/**
 * The guard has to come first: for a foreign name the lookup would give undefined, and reading
 * `offline` from that throws.
 */
export function sherpaOnnxSupportsOffline(model: string): boolean {
  return isSherpaOnnxModel(model) && SHERPA_ONNX_MODEL_CAPABILITIES[model].offline
}

/** The ids, and folder names, under which older versions knew three of the models. */
export enum SherpaModel {
  EnglishZipformer = 'en-zipformer',
  ChineseZipformer = 'zh-zipformer',
  ChineseEnglishZipformer = 'zh-en-zipformer',
}

export const SherpaModelToLanguage: Record<SherpaModel, WhisperLanguage> = {
  [SherpaModel.ChineseEnglishZipformer]: WhisperLanguage.Chinese,
  [SherpaModel.EnglishZipformer]: WhisperLanguage.English,
  [SherpaModel.ChineseZipformer]: WhisperLanguage.Chinese,
}

export const AllSherpaModel = Object.keys(SherpaModelToLanguage) as SherpaModel[]

export function isLegacySherpaModel(model: unknown): model is SherpaModel {
  return AllSherpaModel.includes(model as SherpaModel)
}

/**
 * "en-zipformer" becomes "en-zipformer-onnx". The cast keeps the compiler from checking the
 * result, so the values of both enums must go on differing by just this suffix. Whatever is no old
 * id gives undefined.
 */
export function mapLegacySherpaModelToOnnxModel(model: unknown): SherpaOnnxModel | undefined {
  return isLegacySherpaModel(model) ? (`${model}-onnx` as SherpaOnnxModel) : undefined
}

export interface SherpaOnnxModelDataItem {
  model: SherpaOnnxModel
  /** Translation keys, both. */
  title: string
  desc?: string
  /** The archive's name in the model folder; the model's own folder is named by its id. */
  fileName: string
  downloadFileName: string
  url: string
  sources: ModelSource[]
  size: string
  sizeBytes?: number
  sha256?: string
  badges?: ModelBadge[]
}

/**
 * Takes `url` from the first source, so the order of an entry's sources matters. The answer is
 * partial because a manifest need not name every model.
 */
export function buildModelDataFromManifest(
  manifest: ModelManifest = DEFAULT_REALTIME_MANIFEST,
): Partial<Record<SherpaOnnxModel, SherpaOnnxModelDataItem>> {
  const rows: Partial<Record<SherpaOnnxModel, SherpaOnnxModelDataItem>> = {}
  for (const entry of manifest.models) {
    const { id, title, desc, appFileName, downloadFileName, sources, sizeBytes, sha256, badges } = entry
    // Entries made by `recogniser` drop out here, having no `appFileName`. The guard also narrows
    // `id`, which lets it index the rows. If an id occurs twice, the later entry wins.
    if (!appFileName || entry.status === ModelStatus.Hidden || !isSherpaOnnxModel(id)) continue
    rows[id] = {
      model: id,
      title,
      desc,
      fileName: appFileName,
      downloadFileName,
      url: sources[0]?.url ?? '',
      sources,
      size: sizeBytes && sizeBytes > 0 ? formatFileSize(sizeBytes) : '',
      sizeBytes,
      sha256,
      badges,
    }
  }
  return rows
}

/**
 * The cast removes the `Partial`. That holds while the default manifest has an active entry for
 * each of the six models; hiding one there would leave undefined behind a type that denies it.
 */
export const SherpaOnnxModelData = buildModelDataFromManifest() as Record<SherpaOnnxModel, SherpaOnnxModelDataItem>
