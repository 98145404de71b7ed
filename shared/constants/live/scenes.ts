/*
 * Builds the ready-made values of the live scenes, one table for whisper and one for the ML
 * engine, and recognises a configuration that still equals a scene. The tables are made once at
 * load by laying differences over shared defaults, so a changed default reaches the scenes that do
 * not set that field. Later, resolveModelOverrides compares a configuration with the plain ML
 * presets and, on a match, lays the model's own values on top.
 */
import { MlEngineAsrModel } from '@shared/models/ml-engine-models'
import { defaultWhisperStreamParams, type RealtimeWhisperAdvances } from './defaults'
import { createSherpaRealtimeRuntimeConfig, type SherpaRealtimeConfig } from './strategies'

export type RealtimeScene = 'general' | 'meeting' | 'speech' | 'noisy' | 'custom'
export type MlEngineScenePreset = SherpaRealtimeConfig & { voiceEnhance: boolean }

export const DEFAULT_SHERPA_REALTIME_CONFIG = createSherpaRealtimeRuntimeConfig()

/**
 * voiceEnhance is set last, and the type of the differences has no such key, so an ML scene cannot
 * turn it off here.
 */
const scene = (differences: Partial<SherpaRealtimeConfig>): MlEngineScenePreset => ({
  ...DEFAULT_SHERPA_REALTIME_CONFIG,
  ...differences,
  voiceEnhance: true,
})

const whisperAdvances = defaultWhisperStreamParams.advances

/** The three ways in which whisper cuts live sound: in windows of one length, at quiet places, or where speech ends. */
export const WHISPER_REALTIME_FIXED_WINDOW_ADVANCE_BASE: RealtimeWhisperAdvances = {
  segmentationMode: 'off',
  useVad: false,
  useGPU: true,
  keep: 200,
  ingressLookahead: 200,
  startupWarmup: 0,
  resetSilence: 0,
}
export const WHISPER_REALTIME_RMS_ADVANCE_BASE: RealtimeWhisperAdvances = {
  segmentationMode: 'rms',
  useVad: false,
  keep: 200,
  rmsFrameMs: 100,
  vadEnergyThreshold: 0.02,
  vadMinSilenceDurationMs: 300,
  minDecodeSeconds: 1,
}
export const WHISPER_REALTIME_SILERO_ADVANCE_BASE: RealtimeWhisperAdvances = {
  segmentationMode: 'silero',
  useVad: true,
  keep: 200,
  vadThreshold: 0.5,
  vadMinSpeechDurationMs: 250,
  vadMinSilenceDurationMs: 500,
  vadMaxSpeechDurationS: 15,
  vadSpeechPadMs: 30,
  vadSamplesOverlap: 0.1,
  vadFrameMs: 200,
  minDecodeSeconds: 1,
}

/**
 * Later layers win over earlier ones, and step, length, flashAttn and autoPunct win over the
 * layers. What a layer leaves out stays as in the fixed-window base: the silero scenes keep useGPU
 * true and ingressLookahead 200. The RMS base is recognised by object identity, so a copy of it
 * would leave autoPunct false.
 */
const whisperScene = (...layers: RealtimeWhisperAdvances[]): RealtimeWhisperAdvances => ({
  ...WHISPER_REALTIME_FIXED_WINDOW_ADVANCE_BASE,
  ...Object.assign({}, ...layers),
  step: 1000,
  length: 5000,
  flashAttn: true,
  autoPunct: layers.includes(WHISPER_REALTIME_RMS_ADVANCE_BASE),
})

/** Tried in this order when values are matched with a scene. */
export const NON_CUSTOM_REALTIME_PRESETS = ['general', 'meeting', 'speech', 'noisy'] as const

/**
 * The custom whisper entry does not go through whisperScene, so step and length are not forced to
 * 1000 and 5000 there.
 */
export const REALTIME_SCENE_PRESETS = {
  whisper: {
    general: whisperScene(),
    meeting: whisperScene(WHISPER_REALTIME_SILERO_ADVANCE_BASE),
    speech: whisperScene(WHISPER_REALTIME_RMS_ADVANCE_BASE),
    noisy: { ...whisperScene(WHISPER_REALTIME_SILERO_ADVANCE_BASE), voiceEnhance: true },
    custom: { ...whisperAdvances, ...WHISPER_REALTIME_FIXED_WINDOW_ADVANCE_BASE },
  } satisfies Record<RealtimeScene, RealtimeWhisperAdvances>,
  mlEngine: {
    general: scene({
      stepMs: 1200,
      lengthMs: 8000,
      offlineMaxBacklogSec: 3,
      offlineBoundaryKeepMs: 300,
      sileroMinSpeechDuration: 0.3,
      minDecodeSeconds: 1.2,
    }),
    meeting: scene({
      offlineBoundaryKeepMs: 300,
      sileroMinSilenceDuration: 0.45,
      sileroMaxSpeechDuration: 12,
      minDecodeSeconds: 1.1,
    }),
    speech: scene({
      stepMs: 1200,
      offlineMaxBacklogSec: 3.5,
      sileroThreshold: 0.45,
      sileroMinSilenceDuration: 0.6,
      sileroMinSpeechDuration: 0.3,
      sileroMaxSpeechDuration: 20,
      minDecodeSeconds: 1.6,
    }),
    noisy: scene({
      stepMs: 1400,
      offlineMaxBacklogSec: 3,
      offlineBoundaryKeepMs: 400,
      sileroThreshold: 0.6,
      sileroMinSilenceDuration: 0.6,
      sileroMinSpeechDuration: 0.3,
      minDecodeSeconds: 1.4,
    }),
    custom: scene({}),
  } satisfies Record<RealtimeScene, MlEngineScenePreset>,
}

type SceneOverrides = Partial<Record<RealtimeScene, Partial<SherpaRealtimeConfig>>>

const PARAKEET_REALTIME_SCENE_OVERRIDES: SceneOverrides = {
  general: { lengthMs: 10_000, sileroMinSilenceDuration: 0.4 },
}

export const REALTIME_MODEL_OVERRIDES: Record<string, SceneOverrides | undefined> = {
  [MlEngineAsrModel.Parakeet]: PARAKEET_REALTIME_SCENE_OVERRIDES,
}

/**
 * Compares by strict equality, field by field. A preset field missing from the configuration
 * counts as a difference, while fields that the preset lacks, such as vadFrameMs, are not looked
 * at.
 */
export function matchesRealtimeScenePreset(config: SherpaRealtimeConfig, name: RealtimeScene): boolean {
  // voiceEnhance is taken out because it is no part of SherpaRealtimeConfig; left in, it would be
  // compared with a field the type does not have.
  const { voiceEnhance, ...preset } = REALTIME_SCENE_PRESETS.mlEngine[name]
  return Object.entries(preset).every(([field, value]) => config[field as keyof SherpaRealtimeConfig] === value)
}

/** A model's own values apply only to an untouched scene: what the user changed is theirs. */
export function resolveModelOverrides(config: SherpaRealtimeConfig, model = ''): SherpaRealtimeConfig {
  const overrides = Object.entries(REALTIME_MODEL_OVERRIDES[model] ?? {})
  const match = overrides.find(([name]) => matchesRealtimeScenePreset(config, name as RealtimeScene))
  // For Parakeet, an untouched general scene goes from lengthMs 8000 to 10000 and from 0.5 to 0.4
  // seconds of silence. The result no longer equals general, so a second pass changes nothing.
  // Without a match the same object comes back, not a copy.
  return match ? { ...config, ...match[1] } : config
}
