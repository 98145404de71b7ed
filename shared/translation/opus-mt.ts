import { MODEL_HUB_URL } from '@shared/models/locations'
import { GoogleLanguage } from './languages'

/** Full weights, and weights of eight bits, which take a quarter of the room. */
export enum OpusMTType {
  Fp32 = 'fp32',
  Q8 = 'q8',
}

export interface OpusMtModelInfo {
  /** The catalogue's id: an owner, a slash, and the name of the model's folder. */
  model: string
  type: OpusMTType
}

export interface OpusMtCatalogueEntry {
  model: string
  title: string
  size: Record<OpusMTType, string>
  sourceLang: GoogleLanguage
  targetLang: GoogleLanguage
}

const OWNER = 'Xenova'
const SIZE = { [OpusMTType.Fp32]: '450MB', [OpusMTType.Q8]: '120MB' }

/** Every pair has a model into English and one out of it. */
const PARTNERS: [code: string, name: string, language: GoogleLanguage][] = [
  ['zh', 'Chinese', GoogleLanguage.ChineseSimplified],
  ['ar', 'Arabic', GoogleLanguage.Arabic],
  ['cs', 'Czech', GoogleLanguage.Czech],
  ['fr', 'French', GoogleLanguage.French],
  ['es', 'Spanish', GoogleLanguage.Spanish],
  ['de', 'German', GoogleLanguage.German],
  ['ru', 'Russian', GoogleLanguage.Russian],
  ['ko', 'Korean', GoogleLanguage.Korean],
  ['ja', 'Japanese', GoogleLanguage.Japanese],
  ['nl', 'Dutch', GoogleLanguage.Dutch],
  ['it', 'Italian', GoogleLanguage.Italian],
  ['hi', 'Hindi', GoogleLanguage.Hindi],
  ['pl', 'Polish', GoogleLanguage.Polish],
  ['th', 'Thai', GoogleLanguage.Thai],
  ['vi', 'Vietnamese', GoogleLanguage.Vietnamese],
  ['fi', 'Finnish', GoogleLanguage.Finnish],
  ['uk', 'Ukrainian', GoogleLanguage.Ukrainian],
]

export const ALL_OPUS_MT_MODELS: readonly OpusMtCatalogueEntry[] = PARTNERS.flatMap(([code, name, language]) => [
  {
    model: `${OWNER}/opus-mt-${code}-en`,
    title: `${name} to English`,
    size: SIZE,
    sourceLang: language,
    targetLang: GoogleLanguage.English,
  },
  {
    model: `${OWNER}/opus-mt-en-${code}`,
    title: `English to ${name}`,
    size: SIZE,
    sourceLang: GoogleLanguage.English,
    targetLang: language,
  },
])

export const OpusMTModelData: ReadonlyMap<string, OpusMtCatalogueEntry> = new Map(
  ALL_OPUS_MT_MODELS.map((entry) => [entry.model, entry]),
)

/** The model hub has no files for these. They work when the user puts their folder in place. */
const UNPUBLISHED = ['ja', 'ko', 'pl', 'th'].map((code) => `${OWNER}/opus-mt-en-${code}`)

export const isOpusMtPublished = (model: string, mirror: string) =>
  mirror !== MODEL_HUB_URL || !UNPUBLISHED.includes(model)

export const resolveOpusMTModelTitle = (model: string) => OpusMTModelData.get(model)?.title ?? model

/** Names a model together with its type, as records and choices keep it. */
export const toModelKey = ({ model, type }: OpusMtModelInfo) => `${model}|${type}`

/** Nothing for a text that names no model of the catalogue. */
export function parseModelKey(key: string | null | undefined): OpusMtModelInfo | undefined {
  const [model = '', type] = key?.split('|') ?? []
  const known = Object.values(OpusMTType).find((value) => value === type)
  return known && OpusMTModelData.has(model) ? { model, type: known } : undefined
}

export const isSameOpusModel = (one: OpusMtModelInfo | null, other: OpusMtModelInfo | null) =>
  one?.model === other?.model && one?.type === other?.type

/** Both types of a model share these. */
export const OpusMTCommonFiles = {
  config: 'config.json',
  generationConfig: 'generation_config.json',
  tokenizer: 'tokenizer.json',
  tokenizerConfig: 'tokenizer_config.json',
  specialTokensMap: 'special_tokens_map.json',
} as const

/** These lie in the folder "onnx" below the model's own. */
export const OpusMTFileName: Record<OpusMTType, { decoder: string; encoder: string }> = {
  [OpusMTType.Fp32]: { decoder: 'decoder_model_merged.onnx', encoder: 'encoder_model.onnx' },
  [OpusMTType.Q8]: { decoder: 'decoder_model_merged_quantized.onnx', encoder: 'encoder_model_quantized.onnx' },
}

/** Below the models' folder, and again below each model's own. */
export const ONNX_FOLDER_NAME = 'onnx'

export interface OpusMtFile {
  /** Names the download. */
  tag: string
  fileName: string
  /** Below the model's folder, with slashes. */
  path: string
  url: string
}

/** The seven files of one model and type, the two large ones first. */
export function opusMtFiles({ model, type }: OpusMtModelInfo, mirror: string): OpusMtFile[] {
  const { decoder, encoder } = OpusMTFileName[type]
  const file = (suffix: string, fileName: string, path = fileName): OpusMtFile => ({
    tag: `${model}-${type}-${suffix}`,
    fileName,
    path,
    url: `${mirror.replace(/\/+$/, '')}/${model}/resolve/main/${path}`,
  })
  return [
    file('decoder', decoder, `${ONNX_FOLDER_NAME}/${decoder}`),
    file('encoder', encoder, `${ONNX_FOLDER_NAME}/${encoder}`),
    ...Object.values(OpusMTCommonFiles).map((name) => file(name, name)),
  ]
}
