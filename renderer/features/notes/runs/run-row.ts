/*
 * Turns a stored run into the texts and flags that the history shows. The parameters are
 * normalized first, and the streaming model, language, model name and GPU or CPU are all read from
 * that result. The segments and the translation come from the run itself, as the versions meant
 * for display.
 */
import type { Translate } from '@renderer/components/text/use-i18n'
import { resolveTranscribeModelLabel } from '@renderer/features/downloads/recommendation/model-label'
import { formatDataBaseDate, formatSecond } from '@renderer/utils/date'
import { normalizeFileEngineParamsForStorage } from '@shared/constants/transcribe/stored-params'
import { SherpaModelToLanguage, SherpaOnnxModelToLanguage } from '@shared/models/streaming-models'
import { displayedSegments, displayedTranslation, type RunHistory } from '@shared/types/records'
import {
  isMlEngineAsrTranscribeParamsV2,
  isSherpaOnnxTranscribeParamsV2,
  isSherpaRealtimeParams,
  type TranscribeParams,
} from '@shared/types/whisper'
import i18next from 'i18next'
import { formatLanguageLabel } from '../detail/summary-items'

const NOTHING = '--'
/**
 * If both tables list a model, the second one wins.
 */
const STREAMING_LANGUAGES = new Map(Object.entries({ ...SherpaModelToLanguage, ...SherpaOnnxModelToLanguage }))

/**
 * Undefined for a run without a streaming model. The label then falls back to `params.model`.
 */
function streamingModelOf(params: TranscribeParams): string | undefined {
  if (isSherpaOnnxTranscribeParamsV2(params)) return params.model
  return isSherpaRealtimeParams(params.realtime) ? params.realtime?.sherpaOnnxModel : undefined
}

/**
 * Each kind of parameters says it in its own way: a flag that may be absent and then means CPU, a
 * provider where any name but `cpu` means GPU, or a plain flag.
 */
function isUseGpu(params: TranscribeParams): boolean {
  if (isSherpaOnnxTranscribeParamsV2(params)) return params.useGPU ?? false
  return isMlEngineAsrTranscribeParamsV2(params)
    ? Boolean(params.provider && params.provider !== 'cpu')
    : params.isUseGPU
}

/** What the history says of a run, whatever the queue is doing. A streaming model knows its language better than the run. */
export function describeRun(run: RunHistory, t: Translate) {
  const params = normalizeFileEngineParamsForStorage(run.params)
  const streamingModel = streamingModelOf(params)
  // A model that is not in the map leaves the run's own language in place.
  const language = STREAMING_LANGUAGES.get(streamingModel ?? '') ?? params.language
  // With a list in every case, the length test below needs no check for null.
  const displayTranscripts = displayedSegments(run) ?? []
  return {
    id: run.id,
    language: formatLanguageLabel(language, i18next.language, t, NOTHING),
    model: resolveTranscribeModelLabel(streamingModel ?? params.model, t) ?? NOTHING,
    duration: formatSecond(run.runDuration),
    createdAt: formatDataBaseDate(run.createdAt),
    runtime: isUseGpu(params) ? 'GPU' : 'CPU',
    displayTranscripts,
    hasTranscription: displayTranscripts.length > 0,
    translation: displayedTranslation(run) ?? undefined,
    failedLog: run.failedLog,
  }
}
