/*
 * Supplies live dictation with its tuning for each scene, by giving two tables and two builder
 * functions to a shared state factory. One table holds timing and voice detection values laid over
 * the dictation defaults; the other holds engine choices, from which the Whisper and Sherpa
 * parameters are built on request. Both tables are keyed by the same scenes, so the compiler asks
 * for an entry in each when a scene is added. Both engines begin with the `general` scene.
 */
import { DEFAULT_DICTATION_REALTIME_CONFIG, type RealtimeWhisperAdvances } from '@shared/constants/live/defaults'
import {
  createSherpaEnginePreset,
  createWhisperEnginePreset,
  type RealtimeSherpaParams,
  type RealtimeWhisperParams,
} from '@shared/constants/live/engine-params'
import type { RealtimeScene } from '@shared/constants/live/scenes'
import { createRealtimeStateFactory, type RealtimeState } from '../live/state-factory'

export type DictationRealtimeConfig = typeof DEFAULT_DICTATION_REALTIME_CONFIG

const FIRM = { finalIdleTotalTimeoutMs: 30_000, finalIdleThresholdMs: 600 }

/** What a preset doesn't name stays as it was. */
const DICTATION_REALTIME_PRESETS: Record<RealtimeScene, Partial<DictationRealtimeConfig>> = {
  general: DEFAULT_DICTATION_REALTIME_CONFIG,
  meeting: {
    ...FIRM,
    stepMs: 800,
    lengthMs: 4000,
    offlineSilenceThresholdMs: 550,
    silenceThresholdMs: 550,
    maxSegmentDurationMs: 9000,
    finalVadThreshold: 0.45,
    finalVadMinSpeechDurationMs: 220,
    finalVadMinSilenceDurationMs: 80,
  },
  speech: {
    ...FIRM,
    stepMs: 1200,
    lengthMs: 8000,
    offlineSilenceThresholdMs: 850,
    silenceThresholdMs: 850,
    maxSegmentDurationMs: 16_000,
    finalVadThreshold: 0.55,
    finalVadMinSpeechDurationMs: 300,
    finalVadMinSilenceDurationMs: 120,
    finalVadMaxSpeechDurationS: 45,
  },
  noisy: DEFAULT_DICTATION_REALTIME_CONFIG,
  custom: DEFAULT_DICTATION_REALTIME_CONFIG,
}

/**
 * Shared base for the scenes other than `custom`. A scene spreads it first and then names its own
 * values, so the later ones win: `meeting` ends with length 6000 and step 1000 in place of 8000
 * and 1500, and keeps `useGPU` and `flashAttn` on.
 */
const quick: RealtimeWhisperAdvances = { useGPU: true, flashAttn: true, voiceEnhance: false, length: 8000, step: 1500 }

/**
 * The outer `voiceEnhance` is read for Sherpa, the one inside `whisper` for Whisper. A change
 * meant for both engines has to be made in both places.
 */
const DICTATION_REALTIME_ENGINE_PRESETS: Record<
  RealtimeScene,
  { whisper: RealtimeWhisperAdvances; voiceEnhance?: boolean }
> = {
  general: { whisper: quick, voiceEnhance: false },
  meeting: { whisper: { ...quick, voiceEnhance: true, length: 6000, step: 1000 }, voiceEnhance: true },
  speech: { whisper: { ...quick, useVad: true, length: 10_000, step: 2200 }, voiceEnhance: false },
  noisy: { whisper: { ...quick, voiceEnhance: true }, voiceEnhance: true },
  custom: { whisper: {} },
}

export type DictationRealtimeState = RealtimeState<
  DictationRealtimeConfig,
  RealtimeScene,
  RealtimeWhisperParams,
  RealtimeSherpaParams
>

export const dictationRealtime = createRealtimeStateFactory<
  DictationRealtimeConfig,
  RealtimeScene,
  RealtimeWhisperParams,
  RealtimeSherpaParams
>({
  defaults: DEFAULT_DICTATION_REALTIME_CONFIG,
  presets: DICTATION_REALTIME_PRESETS,
  createWhisperParams: (preset) =>
    createWhisperEnginePreset({ advances: DICTATION_REALTIME_ENGINE_PRESETS[preset].whisper }),
  createSherpaParams(preset) {
    const { voiceEnhance } = DICTATION_REALTIME_ENGINE_PRESETS[preset]
    // The key is added when the scene states a value, and `false` counts as one. `custom` states
    // none, so its advances are just `{ useVad: true }`, without an undefined `voiceEnhance` that
    // could overwrite a default when spread.
    return createSherpaEnginePreset({
      advances: { useVad: true, ...(voiceEnhance !== undefined && { voiceEnhance }) },
    })
  },
  initialPreset: { whisper: 'general', sherpa: 'general' },
  customPresetKey: 'custom',
})
