/*
 * Holds the facts about the ML engine's speech models in one table and derives from it what other
 * code reads: capabilities, download profiles, configs and catalogue rows. All of these are built
 * while the module loads, each with one row per model. The functions below answer questions about
 * a model given as a plain string. Being known and being offered are different things: lookups
 * answer for every model in the table, while isMlEngineAsrModel accepts only those offered on the
 * running platform.
 */
import { type PlatformFlags, runtimePlatformFlags } from '@shared/runtime-platform'
import { ML_ENGINE_DOWNLOAD_URL, type ModelSource, officialSources } from './locations'
import type { ModelBadge } from './manifest'
import {
  COHERE_ONNX_MODEL_FILE_SETS,
  QWEN3_ONNX_MODEL_FILES,
  type RequiredFileSet,
  SHERPA_ONNX_REQUIRED_FILES,
} from './required-files'

export enum MlEngineAsrModelArch {
  /**
   * No model below has this architecture; resolveModelArchitecture gives it to the streaming
   * models.
   */
  Transducer = 'transducer',
  Qwen3Asr = 'qwen3-asr',
  CohereTranscribe = 'cohere',
  Parakeet = 'parakeet',
}

/**
 * The values serve as model ids and as keys of every table here.
 */
export enum MlEngineAsrModel {
  Qwen3Asr = 'qwen3-asr',
  CohereTranscribeMultilingual = 'cohere-transcribe-multilingual',
  Parakeet = 'parakeet',
}

export interface MlEngineAsrModelCapability {
  arch: MlEngineAsrModelArch
  offline: boolean
  streaming: boolean
  /** The first is the one used for a language that the model lacks. */
  languages: readonly string[]
  maxSegmentSeconds: number
}

export interface MlEngineAsrDownloadProfile {
  downloadFileName: string
  appDirName: string
  /** Approximate, for display. */
  size: string
  sources: ModelSource[]
  legacyAppDirNames?: string[]
}

export interface MlEngineAsrModelConfig extends MlEngineAsrDownloadProfile {
  id: MlEngineAsrModel
  arch: MlEngineAsrModelArch
  title: string
  maxSegmentSeconds: number
}

export interface MlEngineAsrModelDataItem extends MlEngineAsrDownloadProfile {
  model: MlEngineAsrModel
  /** Translation keys, both. */
  title: string
  desc: string
  url: string
  fileName: string
  badges: ModelBadge[]
}

/**
 * The only place to edit a model's facts. The folder name also makes the archive's name and
 * address, so changing it changes where the model is looked for and what is downloaded. An enum
 * member without a row here fails to compile at ModelFacts.
 */
const MODELS = {
  [MlEngineAsrModel.Qwen3Asr]: {
    arch: MlEngineAsrModelArch.Qwen3Asr,
    name: 'Qwen3-ASR',
    textKey: 'qwen3Asr',
    folder: 'qwen3-asr',
    size: '~940MB',
    maxSegmentSeconds: 25,
    languages: 'zh en ja ko fr de es ru ar yue',
    badges: ['chinese', 'high-quality'] as ModelBadge[],
  },
  [MlEngineAsrModel.CohereTranscribeMultilingual]: {
    arch: MlEngineAsrModelArch.CohereTranscribe,
    name: 'Cohere Transcribe (Multilingual)',
    textKey: 'cohere',
    folder: 'cohere-transcribe-multilingual',
    size: '~2.7GB',
    maxSegmentSeconds: 30,
    languages: 'en zh ja ko fr de es pt it nl ru pl uk tr',
    badges: ['high-quality'] as ModelBadge[],
  },
  [MlEngineAsrModel.Parakeet]: {
    arch: MlEngineAsrModelArch.Parakeet,
    name: 'Parakeet TDT',
    textKey: 'parakeet',
    folder: 'parakeet-tdt-0.6b-v3-int8-onnx',
    size: '~456MB',
    maxSegmentSeconds: 30,
    languages: 'en de es fr it pt nl pl ru uk sv da fi nb ro cs hu el bg hr sk sl lt lv et',
    badges: ['compact'] as ModelBadge[],
  },
}

type ModelFacts = (typeof MODELS)[MlEngineAsrModel]

/**
 * Goes through the enum, so no model can be left out of a table. Object.fromEntries loses the
 * exact type here, so the declared return type is taken on trust by the compiler.
 */
function byModel<Row>(rowOf: (facts: ModelFacts, model: MlEngineAsrModel) => Row): Record<MlEngineAsrModel, Row> {
  const rows = Object.values(MlEngineAsrModel).map((model) => [model, rowOf(MODELS[model], model)])
  return Object.fromEntries(rows)
}

/**
 * The name may be any string. Without the check for an own key, "constructor" would return a
 * function that the table inherits.
 */
function lookUp<Row>(table: Record<MlEngineAsrModel, Row>, model: string): Row | undefined {
  return Object.hasOwn(table, model) ? table[model as MlEngineAsrModel] : undefined
}

const archiveUrl = (folder: string) => `${ML_ENGINE_DOWNLOAD_URL}/${folder}.zip`

export const ML_ENGINE_ASR_MODEL_CAPABILITIES = byModel<MlEngineAsrModelCapability>((facts) => ({
  arch: facts.arch,
  offline: true,
  streaming: false,
  languages: facts.languages.split(' '),
  maxSegmentSeconds: facts.maxSegmentSeconds,
}))

/**
 * Must stand before the two tables below, which read it while the module loads.
 */
const DOWNLOAD_PROFILES = byModel<MlEngineAsrDownloadProfile>(({ folder, size }) => ({
  downloadFileName: `${folder}.zip`,
  appDirName: folder,
  size,
  sources: officialSources(archiveUrl(folder)),
}))

/**
 * The title here is the plain name, such as "Qwen3-ASR"; the catalogue rows below carry
 * translation keys instead.
 */
export const ML_ENGINE_ASR_MODEL_CONFIGS = byModel<MlEngineAsrModelConfig>(({ arch, name, maxSegmentSeconds }, id) => ({
  ...DOWNLOAD_PROFILES[id],
  id,
  arch,
  title: name,
  maxSegmentSeconds,
}))

/**
 * The url is the same address as the profile's only source. publishers.ts finds a model's files by
 * comparing it letter for letter.
 */
export const MlEngineAsrModelData = byModel<MlEngineAsrModelDataItem>(({ textKey, folder, badges }, model) => ({
  ...DOWNLOAD_PROFILES[model],
  model,
  title: `models.mlEngine.${textKey}Title`,
  desc: `models.mlEngine.${textKey}Desc`,
  url: archiveUrl(folder),
  fileName: DOWNLOAD_PROFILES[model].downloadFileName,
  badges,
}))

/** A folder is complete when it satisfies one of its architecture's sets. */
export const ML_ENGINE_ASR_MODEL_FILES: Record<MlEngineAsrModelArch, readonly RequiredFileSet[]> = {
  [MlEngineAsrModelArch.Transducer]: [SHERPA_ONNX_REQUIRED_FILES],
  [MlEngineAsrModelArch.Qwen3Asr]: [QWEN3_ONNX_MODEL_FILES],
  [MlEngineAsrModelArch.CohereTranscribe]: COHERE_ONNX_MODEL_FILE_SETS,
  [MlEngineAsrModelArch.Parakeet]: [SHERPA_ONNX_REQUIRED_FILES],
}

/** Cohere is offered nowhere, though a folder of it is still recognised. */
export function resolveAvailableMlEngineAsrModels(flags: PlatformFlags): MlEngineAsrModel[] {
  return flags.isMacPlatform || flags.isWindowsPlatform
    ? [MlEngineAsrModel.Qwen3Asr, MlEngineAsrModel.Parakeet]
    : [MlEngineAsrModel.Qwen3Asr]
}

/**
 * Fixed on import for the running platform. Pass flags to the function above to ask about another
 * one.
 */
export const AllMlEngineAsrModels = resolveAvailableMlEngineAsrModels(runtimePlatformFlags)

/** True only for the models that this platform offers. */
export function isMlEngineAsrModel(model: unknown): model is MlEngineAsrModel {
  return AllMlEngineAsrModels.includes(model as MlEngineAsrModel)
}

/** @public */
export function resolveMlEngineAsrDownloadProfile(model: string): MlEngineAsrDownloadProfile | undefined {
  // Also answers for models that aren't offered here, Cohere among them; undefined means the name
  // isn't in the table.
  return lookUp(DOWNLOAD_PROFILES, model)
}

export function getMlEngineAsrModelConfig(model: string): MlEngineAsrModelConfig | undefined {
  return lookUp(ML_ENGINE_ASR_MODEL_CONFIGS, model)
}

/** The names under which the model's folder may exist, the current one first. */
export function getMlEngineAsrModelDirNames(
  config: Pick<MlEngineAsrDownloadProfile, 'appDirName' | 'legacyAppDirNames'>,
): string[] {
  // The set keeps the order of insertion and drops an old name that equals the current one.
  return [...new Set([config.appDirName, ...(config.legacyAppDirNames ?? [])])]
}

export function getMlEngineAsrModelSupportedLanguages(model: string): readonly string[] {
  // An unknown model has an empty list, which makes the function below answer "auto" for it.
  return lookUp(ML_ENGINE_ASR_MODEL_CAPABILITIES, model)?.languages ?? []
}

export function resolveMlEngineAsrModelLanguage(model: string, language?: string | null): string {
  // Null, undefined and an empty string all count as no choice.
  if (!language || language === 'auto') return 'auto'
  const supported = getMlEngineAsrModelSupportedLanguages(model)
  // Codes must match exactly: "yue" passes for Qwen3-ASR, while "zh-CN" is not found and ends as
  // "auto".
  if (supported.includes(language)) return language
  // We call Norwegian "no"; Parakeet knows it as Bokmål.
  if (language === 'no' && supported.includes('nb')) return 'nb'
  return 'auto'
}
