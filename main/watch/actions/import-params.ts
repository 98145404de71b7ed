/*
 * Turns the transcription parameters of a watched folder into live-session parameters, filling
 * what the folder does not have from the live defaults.
 */
import { defaultWhisperStreamParams } from '@shared/constants/live/defaults'
import { SherpaOnnxModelToLanguage } from '@shared/models/streaming-models'
import {
  isSherpaOnnxTranscribeParamsV2,
  isWhisperTranscribeParamsV2,
  type RealtimeParams,
  type TranscribeParams,
} from '@shared/types/whisper'

/** Describes a folder's parameters as those of a live session, the form in which an imported run is stored. */
export function buildWatchImportRealtimeParams(params?: TranscribeParams): RealtimeParams {
  const { advances, ...defaults } = defaultWhisperStreamParams
  if (params && isSherpaOnnxTranscribeParamsV2(params)) {
    // The folder's parameters supply threads and GPU use; these two come from the live defaults.
    const { vadThreshold, autoPunct } = advances
    // The model's own language wins, then the folder's, then the default.
    return {
      engine: 'sherpa-onnx',
      language: SherpaOnnxModelToLanguage[params.model] ?? params.language ?? defaults.language,
      sherpaOnnxModel: params.model,
      advances: {
        vadThreshold,
        autoPunct,
        threads: params.threads,
        useGPU: params.useGPU,
      } as RealtimeParams['advances'],
    }
  }
  // Parameters that neither guard recognises end up here too, so their model is not carried over.
  if (!params || !isWhisperTranscribeParamsV2(params)) return { engine: 'whisper-realtime', ...defaults, advances }
  const { model, language, isTranslateToEnglish, isUseGPU: useGPU, useVad, vadThreshold, threads, flashAttn } = params
  // Later fields win, so a folder value that is undefined also replaces its default.
  return {
    engine: 'whisper-realtime',
    ...defaults,
    model,
    language,
    isTranslateToEnglish,
    advances: { ...advances, useGPU, useVad, vadThreshold, threads, flashAttn } as RealtimeParams['advances'],
  }
}
