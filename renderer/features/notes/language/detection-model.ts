/*
 * Chooses the model that detects a language. The requested one is taken if it is multilingual and
 * its file exists; otherwise the downloaded ones are tried from the largest down. Sizes come as
 * text from the model data and are turned into megabytes for the sorting.
 */
import { isWhisperModel, WhisperModelData, WhisperModelToLanguage } from '@shared/models/whisper-models'
import { WhisperLanguage, type WhisperModel } from '@shared/types/enums'

type SizeMap = Partial<Record<string, string>>

export const WhisperModelSizeMap: SizeMap = Object.fromEntries(
  Object.entries(WhisperModelData).map(([model, { size }]) => [model, size]),
)

const MEGABYTES_PER: Record<string, number> = { KB: 1 / 1024, MB: 1, GB: 1024 }

/** NaN for whatever is no size. */
export function parseWhisperModelSizeToMB(text: string): number {
  // Without a match `amount` is undefined and `Number` makes it NaN. With "1.5 gb" the result is
  // 1.5 × 1024 = 1536.
  const [, amount, unit = ''] = /^(\d+(?:\.\d+)?) *(KB|MB|GB)$/i.exec(text.trim()) ?? []
  return Number(amount) * (MEGABYTES_PER[unit.toUpperCase()] ?? Number.NaN)
}

export function sortWhisperModelsBySizeDesc(models: readonly WhisperModel[], sizes = WhisperModelSizeMap) {
  function sizeOf(model: WhisperModel): number {
    // An unknown size becomes -1 and sorts behind every real one. Left as NaN, the difference
    // would be falsy and the names would decide.
    const megabytes = parseWhisperModelSizeToMB(sizes[model] ?? '')
    return Number.isNaN(megabytes) ? -1 : megabytes
  }
  return models.toSorted((a, b) => sizeOf(b) - sizeOf(a) || a.localeCompare(b, 'en'))
}

interface DetectionModelRequest {
  requestedModel?: string
  downloadedModels: readonly WhisperModel[]
  modelExists: (model: WhisperModel) => Promise<boolean>
  modelSizeMap?: SizeMap
}

interface DetectionModel {
  resolvedModel: WhisperModel | null
  fallbackUsed: boolean
  fallbackReason?: 'requested-missing' | 'requested-unsupported' | 'no-eligible-model'
}

/** English-only models hear everything as English. */
const canDetect = (model?: string): model is WhisperModel =>
  isWhisperModel(model) && WhisperModelToLanguage[model] !== WhisperLanguage.English

/** The run's own model if it can serve, else the largest one on disk that can. */
export async function resolveLanguageDetectModel(request: DetectionModelRequest): Promise<DetectionModel> {
  const { requestedModel, modelExists } = request
  if (canDetect(requestedModel) && (await modelExists(requestedModel))) {
    return { resolvedModel: requestedModel, fallbackUsed: false }
  }
  // A request without a model counts as missing, not as unsupported.
  const fallbackReason = requestedModel && !canDetect(requestedModel) ? 'requested-unsupported' : 'requested-missing'
  const candidates = [...new Set(request.downloadedModels)].filter(canDetect)
  // One check at a time, so the search ends at the first file found. Being listed as downloaded is
  // not enough.
  for (const model of sortWhisperModelsBySizeDesc(candidates, request.modelSizeMap)) {
    if (await modelExists(model)) return { resolvedModel: model, fallbackUsed: true, fallbackReason }
  }
  // `fallbackUsed` is false here as well, so only `resolvedModel` tells success from failure.
  return { resolvedModel: null, fallbackUsed: false, fallbackReason: 'no-eligible-model' }
}
