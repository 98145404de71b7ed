/*
 * Converts stored file parameters, and live sessions, into records that the file engines can run.
 * A record is first sorted by engine: whisper has its own conversion, streaming models are rebuilt
 * field by field, and other ML models keep their fields with engine, model and language set anew.
 * A live session inside the record can supply what the record lacks. Normalising a result again is
 * meant to change nothing, which the tests check.
 */
import { isMlEngineAsrModel, resolveMlEngineAsrModelLanguage } from '@shared/models/ml-engine-models'
import {
  isSherpaOnnxModel,
  mapLegacySherpaModelToOnnxModel,
  SherpaOnnxModelToLanguage,
} from '@shared/models/streaming-models'
import { type SherpaOnnxModel, WhisperLanguage } from '@shared/types/enums'
import {
  isSherpaOnnxTranscribeParamsV2,
  isSherpaRealtimeEngineParams,
  isSherpaRealtimeParams,
  isWhisperParamsV1,
  type MlEngineAsrTranscribeParamsV2,
  namesLegacySherpaModel,
  type RealtimeParams,
  resolveFileTranscribeEngine,
  type SherpaOnnxTranscribeParamsV2,
  type TranscribeParams,
  type WhisperParams,
  WhisperParamsVersion,
} from '@shared/types/whisper'
import { normalizeSherpaOnnxAdvancesForStorage } from './asr-advances'
import { resolveFileAudioDenoiseLevel } from './scenes'
import { defaultWhisperParams, normalizeWhisperParamsToV2 } from './whisper-params'

/**
 * Other live sessions give undefined, so their model and advances play no part in the conversions
 * below.
 */
const sherpaSessionOf = (params: TranscribeParams) =>
  isSherpaRealtimeEngineParams(params) ? params.realtime : undefined

/**
 * Brings parameters of any age into the second version of the engine that will run them. A record whose model cannot
 * be placed, such as one of another platform, comes back unchanged.
 */
export function normalizeFileEngineParamsForStorage(params: TranscribeParams): TranscribeParams {
  if (resolveFileTranscribeEngine(params) === 'whisper') return normalizeWhisperParamsToV2(params)

  const session = sherpaSessionOf(params)
  const models: unknown[] = [params.model, session?.sherpaOnnxModel]
  // Streaming models are tried first, because the record itself may name another model while its
  // session or its old sherpaModel field names the streaming one.
  if (models.some(isSherpaOnnxModel) || namesLegacySherpaModel(params)) {
    const streaming = normalizeAsrHistoryParamsToV2(params)
    if (streaming) return streaming
  }

  const model = models.find(isMlEngineAsrModel)
  if (!model) return params
  // The session's language is preferred to the record's. The resolver then fits it to the model:
  // for qwen3-asr, 'pt' becomes 'auto'.
  const language = resolveMlEngineAsrModelLanguage(model, session?.language || params.language)
  return { ...params, engine: 'ml-engine-asr', model, language } as MlEngineAsrTranscribeParamsV2
}

/** Answers nothing when the record names no streaming model. */
export function normalizeAsrHistoryParamsToV2(params: TranscribeParams): SherpaOnnxTranscribeParamsV2 | undefined {
  const session = sherpaSessionOf(params)
  const own = isSherpaOnnxTranscribeParamsV2(params) ? params : undefined
  const legacyModel = isWhisperParamsV1(params) ? mapLegacySherpaModelToOnnxModel(params.sherpaModel) : undefined
  // A record already in the second version decides for itself; then comes its session, and last an
  // old model name translated to its new id.
  const model = own?.model ?? session?.sherpaOnnxModel ?? legacyModel
  if (!model || isMlEngineAsrModel(model)) return undefined

  // The model's own language beats what was stored: a Japanese model saved with 'en' gets 'ja'.
  // The stored ones count where the model has none listed.
  const language = streamingLanguageOf(model) ?? own?.language ?? session?.language ?? params.language
  // Normalising drops threads and useGPU, as they are not tuning fields. That is why the two lists
  // below read them from the raw advances.
  const advances = normalizeSherpaOnnxAdvancesForStorage({ ...session?.advances, ...own?.advances })
  const settled = { language: language ?? WhisperLanguage.Auto, advances }
  const threadChoices = [own?.threads, session?.advances?.threads, own?.advances?.threads]
  // The first boolean ends the search, so a stored false is respected even if a later place says
  // true.
  const gpuChoices = [own?.useGPU, session?.advances?.useGPU, own?.advances?.useGPU]
  // Built from named fields instead of a spread, so leftovers such as sherpaModel do not survive.
  // The settled language and advances go into both the record and its session, which keeps the two
  // in step.
  return {
    version: WhisperParamsVersion.V2,
    engine: 'sherpa-onnx',
    file: params.file,
    name: params.name,
    fileAudioDenoise: resolveFileAudioDenoiseLevel(params.fileAudioDenoise),
    vocalSeparation: params.vocalSeparation,
    model,
    threads: threadChoices.find((choice) => typeof choice === 'number'),
    useGPU: gpuChoices.find((choice) => typeof choice === 'boolean') ?? false,
    ...settled,
    realtime: session ? { ...session, ...settled, sherpaOnnxModel: model } : params.realtime,
  }
}

function streamingLanguageOf(model: SherpaOnnxModel | string | undefined): WhisperLanguage | undefined {
  return isSherpaOnnxModel(model) ? SherpaOnnxModelToLanguage[model] : undefined
}

/** Describes a live session as file parameters. The caller adds `realtime` and normalises them for storage. */
export function mapRealtimeParamsToFileParams(session: RealtimeParams): WhisperParams {
  const { sherpaModel, advances } = session
  const legacyLanguage = streamingLanguageOf(mapLegacySherpaModelToOnnxModel(sherpaModel))
  const defaults = defaultWhisperParams
  // The session's streaming model is not copied into model, which keeps the whisper default; it
  // reaches the stored record through the realtime field that the caller adds.
  if (isSherpaRealtimeParams(session)) {
    return { ...defaults, sherpaModel, language: legacyLanguage ?? session.language ?? defaults.language }
  }
  // Once an old streaming model is named, the session's language is ignored: the model's language
  // applies, or else the default.
  const language = sherpaModel ? (legacyLanguage ?? streamingLanguageOf(sherpaModel)) : session.language
  // The fallbacks use ??, so a false or a 0 chosen in the session is kept.
  return {
    ...defaults,
    sherpaModel,
    model: session.model ?? defaults.model,
    language: language ?? defaults.language,
    isTranslateToEnglish: session.isTranslateToEnglish ?? defaults.isTranslateToEnglish,
    isUseGPU: advances?.useGPU ?? defaults.isUseGPU,
    threads: advances?.threads ?? defaults.threads,
    flashAttn: advances?.flashAttn ?? defaults.flashAttn,
  }
}
