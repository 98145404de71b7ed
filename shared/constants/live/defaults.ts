/*
 * Gives the starting values for live transcription, one set for dictation and one for the whisper
 * stream. The type of the stream's advanced settings is derived from the second set, so a field
 * added to its `advances` becomes an optional setting too.
 */
import { WhisperLanguage, WhisperModel } from '@shared/types/enums'

/**
 * The `finalVad` values equal their `vad` counterparts in the whisper stream below but are
 * separate copies, so a change to one set does not reach the other.
 */
export const DEFAULT_DICTATION_REALTIME_CONFIG = {
  stepMs: 1000,
  lengthMs: 5000,
  offlineSilenceThresholdMs: 700,
  offlineRmsFrameMs: 200,
  offlineRmsSilenceFactor: 1.8,
  silenceThresholdMs: 700,
  maxSegmentDurationMs: 12_000,
  finalVadThreshold: 0.5,
  finalVadMinSpeechDurationMs: 250,
  finalVadMinSilenceDurationMs: 100,
  finalVadMaxSpeechDurationS: 30,
  finalVadSpeechPadMs: 30,
  finalVadSamplesOverlap: 0.1,
  finalIdleTotalTimeoutMs: 30_000,
  finalIdleThresholdMs: 600,
}

export const defaultWhisperStreamParams = {
  model: WhisperModel.Tiny,
  language: WhisperLanguage.Auto,
  deviceIndex: -1,
  isTranslateToEnglish: false,
  advances: {
    useGPU: false,
    useVad: false,
    vadThreshold: 0.5,
    vadMinSpeechDurationMs: 250,
    vadMinSilenceDurationMs: 100,
    vadMaxSpeechDurationS: 30,
    vadSpeechPadMs: 30,
    vadSamplesOverlap: 0.1,
    vadFrameMs: 200,
    vadUseGpu: false,
    threads: 4,
    length: 5000,
    step: 1500,
    flashAttn: false,
    autoPunct: true,
    voiceEnhance: true,
  },
}

/** Windows know a cancelled start from a failed one by this message. */
export const REALTIME_SESSION_START_CANCELLED_MESSAGE = 'Realtime session start cancelled'

/** How whisper listens live. Names ending in "Ms" are milliseconds, in "S" or "Seconds" seconds. */
export interface RealtimeWhisperAdvances extends Partial<typeof defaultWhisperStreamParams.advances> {
  /**
   * From here on the fields have no default above and stay undefined until something sets them.
   */
  segmentationMode?: 'off' | 'rms' | 'silero'
  keep?: number
  ingressLookahead?: number
  startupWarmup?: number
  resetSilence?: number
  rmsFrameMs?: number
  vadEnergyThreshold?: number
  minDecodeSeconds?: number
}
