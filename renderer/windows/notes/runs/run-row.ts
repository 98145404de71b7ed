/*
 * Turns a stored run into the texts and flags that a history row shows. The run's parameters are
 * normalized first, and the helpers then read the streaming model and the GPU use from that
 * result, since each engine keeps them in different fields. Language and model fall back to a dash
 * pair when no name is found.
 */
import type { Translate } from '@renderer/components/text/use-i18n'
import { formatDataBaseDate, formatSecond } from '@renderer/utils/date'
import { resolveTranscribeModelLabel } from '@renderer/windows/downloads/recommendation/model-label'
import { normalizeFileEngineParamsForStorage } from '@shared/constants/transcribe/stored-params'
import { SherpaModelToLanguage, SherpaOnnxModelToLanguage } from '@shared/models/streaming-models'
import { WhisperLanguage } from '@shared/types/enums'
import { displayedSegments, type RunHistory } from '@shared/types/records'
import {
  isMlEngineAsrTranscribeParamsV2,
  isSherpaOnnxTranscribeParamsV2,
  isSherpaRealtimeParams,
  type TranscribeParams,
} from '@shared/types/whisper'

const NOTHING = '--'
/**
 * Turns the enum round, from name and code to code and name. If two names shared a code, the later
 * one would win.
 */
const LANGUAGE_NAMES = new Map<unknown, string>(Object.entries(WhisperLanguage).map(([name, code]) => [code, name]))
/**
 * On a model name found in both tables, the Sherpa ONNX entry wins, being spread last.
 */
const STREAMING_LANGUAGES = new Map(Object.entries({ ...SherpaModelToLanguage, ...SherpaOnnxModelToLanguage }))

/**
 * The engine's own model comes before the realtime settings. Other runs give undefined, and the
 * caller then uses params.model.
 */
function streamingModelOf(params: TranscribeParams): string | undefined {
  if (isSherpaOnnxTranscribeParamsV2(params)) return params.model
  return isSherpaRealtimeParams(params.realtime) ? params.realtime?.sherpaOnnxModel : undefined
}

/**
 * For the ML engine the provider decides: 'cpu' or none at all means CPU, and any other name
 * counts as GPU.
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
  // A run without segments gets an empty list, so hasTranscription comes out false and callers
  // need no null check.
  const displayTranscripts = displayedSegments(run) ?? []
  return {
    id: run.id,
    language: LANGUAGE_NAMES.get(STREAMING_LANGUAGES.get(streamingModel ?? '') ?? params.language) ?? NOTHING,
    model: resolveTranscribeModelLabel(streamingModel ?? params.model, t) ?? NOTHING,
    duration: formatSecond(run.runDuration),
    createdAt: formatDataBaseDate(run.createdAt),
    runtime: isUseGpu(params) ? 'GPU' : 'CPU',
    displayTranscripts,
    hasTranscription: displayTranscripts.length > 0,
    translation: run.translation ?? undefined,
    failedLog: run.failedLog,
  }
}
