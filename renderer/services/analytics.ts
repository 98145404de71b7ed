/*
 * Names the analytics events, reduces parameters to what an event may carry, and hands events to
 * the main process. Sending does no filtering of its own: a caller with mixed parameters has to
 * pass them through resolveAnalyticsParams first, and one with transcription parameters through
 * describeTranscription, which keeps only engine, model and version. Nothing here holds state
 * between calls.
 */
import { ipcAction } from '@renderer/ipc/action'
import { ANALYTICS_SURFACE, type AnalyticsParams } from '@shared/analytics'
import { isRecord } from '@shared/utils/is-record'

/**
 * trackAnalyticsEvent takes any string, so the compiler does not catch a name that is missing from
 * this table.
 */
export const ANALYTICS_EVENT = {
  HOME_HEADER_PERFORMANCE_BENCHMARK_CLICK: 'home_header_performance_benchmark_click',
  HOME_DROPZONE_FILES_DROPPED: 'home_dropzone_files_dropped',
  HOME_MAIN_CARD_CLICK: 'home_main_card_click',
  TRANSCRIBE_TASK_QUEUED: 'transcribe_task_queued',
  TRANSCRIBE_TASK_COMPLETED: 'transcribe_task_completed',
  TRANSCRIBE_TASK_FAILED: 'transcribe_task_failed',
  BATCH_TRANSCRIPTION_MODAL_OPENED: 'batch_transcription_modal_opened',
  BATCH_TRANSCRIPTION_FILES_ADDED: 'batch_transcription_files_added',
  BATCH_TRANSCRIPTION_STARTED: 'batch_transcription_started',
  REALTIME_MICROPHONE_SESSION_STARTED: 'realtime_microphone_session_started',
  REALTIME_MICROPHONE_SESSION_STOPPED: 'realtime_microphone_session_stopped',
  REALTIME_MICROPHONE_SESSION_COMPLETED: 'realtime_microphone_session_completed',
  REALTIME_MICROPHONE_SESSION_FAILED: 'realtime_microphone_session_failed',
  REALTIME_APP_SESSION_STARTED: 'realtime_app_session_started',
  REALTIME_APP_SESSION_STOPPED: 'realtime_app_session_stopped',
  REALTIME_APP_SESSION_COMPLETED: 'realtime_app_session_completed',
  REALTIME_APP_SESSION_FAILED: 'realtime_app_session_failed',
  GLOBAL_REALTIME_SESSION_STARTED: 'global_realtime_session_started',
  GLOBAL_REALTIME_SESSION_STOPPED: 'global_realtime_session_stopped',
  GLOBAL_REALTIME_SESSION_COMPLETED: 'global_realtime_session_completed',
  GLOBAL_REALTIME_SESSION_FAILED: 'global_realtime_session_failed',
  WATCH_CONFIG_CREATED: 'watch_config_created',
  WATCH_CONFIG_DELETED: 'watch_config_deleted',
  WATCH_CONFIG_PAUSED: 'watch_config_paused',
  WATCH_CONFIG_RESUMED: 'watch_config_resumed',
  WATCH_STARTUP_PENDING_CONFIRMED: 'watch_startup_pending_confirmed',
  WATCH_STARTUP_PENDING_SKIPPED: 'watch_startup_pending_skipped',
  WATCH_RESUME_PENDING_CONFIRMED: 'watch_resume_pending_confirmed',
  WATCH_RESUME_PENDING_SKIPPED: 'watch_resume_pending_skipped',
  WATCH_TASK_COMPLETED: 'watch_task_completed',
  WATCH_TASK_FAILED: 'watch_task_failed',
  LINK_TRANSCRIPTION_TASK_CREATED: 'link_transcription_task_created',
  LINK_TRANSCRIPTION_RECOGNITION_STARTED: 'link_transcription_recognition_started',
  LINK_TRANSCRIPTION_DOWNLOAD_STARTED: 'link_transcription_download_started',
  LINK_TRANSCRIPTION_DOWNLOAD_CANCELED: 'link_transcription_download_canceled',
  LINK_TRANSCRIPTION_DOWNLOAD_RETRIED: 'link_transcription_download_retried',
  LINK_TRANSCRIPTION_TRANSCRIPTION_STARTED: 'link_transcription_transcription_started',
  LINK_TRANSCRIPTION_TRANSCRIPTION_SKIPPED: 'link_transcription_transcription_skipped',
  LINK_TRANSCRIPTION_TASK_COMPLETED: 'link_transcription_task_completed',
  LINK_TRANSCRIPTION_TASK_FAILED: 'link_transcription_task_failed',
} as const

/**
 * A function is called only when the parameters are resolved, and may return undefined to give
 * none.
 */
export type AnalyticsParamsSource = Record<string, unknown> | (() => Record<string, unknown> | undefined)

/**
 * The engine is always set, since whisper is the fallback. Model and version stay undefined when
 * the parameters do not carry them in the expected type.
 */
export interface TranscribeAnalyticsMeta {
  engine: 'sherpa-onnx' | 'whisper'
  model?: string
  paramsVersion?: number
}

/** Never waits and never fails: nothing that a user does may depend on it. */
export function trackAnalyticsEvent(event: string, params?: AnalyticsParams): void {
  // The promise is not returned, so no caller can wait for it, and the empty catch keeps a failed
  // call from becoming an unhandled rejection.
  ipcAction.utils.trackAnalyticsEvent({ event, params, surface: ANALYTICS_SURFACE.APP_DESKTOP }).catch(() => {})
}

/** What every event about a transcription tells of its parameters. */
export function describeTranscription(transcribeParams?: unknown): AnalyticsParams {
  const { engine, model, paramsVersion } = resolveTranscribeAnalyticsMeta(transcribeParams)
  return { engine, model, params_version: paramsVersion }
}

/**
 * null and undefined count as plain, so an empty parameter keeps its key. Arrays and records both
 * have the type object and drop out.
 */
const isPlainValue = (value: unknown) => value == null || ['string', 'number', 'boolean'].includes(typeof value)
const textOrNothing = (value: unknown) => (typeof value === 'string' ? value : undefined)

/** Keeps only plain values, so that no list of files or other record slips into an event. */
export function resolveAnalyticsParams(source?: AnalyticsParamsSource): AnalyticsParams | undefined {
  const params = typeof source === 'function' ? source() : source
  return params && (Object.fromEntries(Object.entries(params).filter(([, v]) => isPlainValue(v))) as AnalyticsParams)
}

/** Reads transcription parameters of any version. */
export function resolveTranscribeAnalyticsMeta(transcribeParams?: unknown): TranscribeAnalyticsMeta {
  // Whatever is not a record is read as an empty one, which ends as whisper without a model or
  // version.
  const params = isRecord(transcribeParams) ? transcribeParams : {}
  const legacyModel = textOrNothing(params.sherpaModel)
  // The second entry is false when there is no realtime record, and false matches no engine. A
  // realtime engine of sherpa-onnx is enough, even if the outer engine is absent.
  const engines = [params.engine, isRecord(params.realtime) && params.realtime.engine]
  // An unknown engine falls back to whisper: ml-engine-asr with model qwen3-asr and version 1
  // gives whisper, qwen3-asr and 1. A text in sherpaModel alone decides for sherpa-onnx, but as
  // the name of the model it yields to params.model.
  return {
    engine: engines.includes('sherpa-onnx') || legacyModel !== undefined ? 'sherpa-onnx' : 'whisper',
    model: textOrNothing(params.model) ?? legacyModel,
    paramsVersion: typeof params.version === 'number' ? params.version : undefined,
  }
}
