/*
 * Holds the ML engine's live scenes as differences from one written-out default and tells whether
 * a configuration still equals a scene. That comparison decides if a model's own values may be
 * laid over the configuration: one changed preset field is enough to keep them out. The presets
 * are shared objects built at load, and the functions here read them without changing them.
 */
import { MlEngineAsrModel } from '@shared/models/ml-engine-models'
import { DEFAULT_SHERPA_REALTIME_STRATEGY_ID, type SherpaRealtimeConfig } from './strategies'

export type RealtimeScene = 'general' | 'meeting' | 'speech' | 'noisy' | 'custom'
export type MlEngineScenePreset = SherpaRealtimeConfig & { voiceEnhance: boolean }

/**
 * These values are also the whole custom scene. A change here moves each scene that does not set
 * the field itself, and with it what counts as untouched.
 */
export const DEFAULT_SHERPA_REALTIME_CONFIG: SherpaRealtimeConfig = {
  sherpaStrategyId: DEFAULT_SHERPA_REALTIME_STRATEGY_ID,
  stepMs: 1000,
  lengthMs: 5000,
  offlineMaxBacklogSec: 2.5,
  offlineBoundaryKeepMs: 200,
  silenceThresholdMs: 750,
  maxSegmentDurationMs: 12_000,
  sileroThreshold: 0.5,
  sileroMinSilenceDuration: 0.5,
  sileroMinSpeechDuration: 0.25,
  sileroMaxSpeechDuration: 15,
  minDecodeSeconds: 1,
}

/**
 * Differences replace defaults field by field: meeting sets sileroMaxSpeechDuration to 12 but
 * keeps stepMs 1000 from the default.
 */
const scene = (differences: Partial<SherpaRealtimeConfig>): MlEngineScenePreset => ({
  ...DEFAULT_SHERPA_REALTIME_CONFIG,
  ...differences,
  voiceEnhance: true,
})

export const REALTIME_SCENE_PRESETS = {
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

/**
 * Keyed by model id. A model without an entry gives undefined, which the resolver treats as having
 * no overrides.
 */
export const REALTIME_MODEL_OVERRIDES: Record<string, SceneOverrides | undefined> = {
  [MlEngineAsrModel.Parakeet]: PARAKEET_REALTIME_SCENE_OVERRIDES,
}

/**
 * A configuration must carry each field of the preset with the identical value; leaving one out
 * makes the match fail.
 */
export function matchesRealtimeScenePreset(config: SherpaRealtimeConfig, name: RealtimeScene): boolean {
  const { voiceEnhance, ...preset } = REALTIME_SCENE_PRESETS.mlEngine[name]
  return Object.entries(preset).every(([field, value]) => config[field as keyof SherpaRealtimeConfig] === value)
}

/** A model's own values apply only to an untouched scene: what the user changed is theirs. */
export function resolveModelOverrides(config: SherpaRealtimeConfig, model = ''): SherpaRealtimeConfig {
  const overrides = Object.entries(REALTIME_MODEL_OVERRIDES[model] ?? {})
  // The comparison uses the plain preset, not the one with the model's values. General therefore
  // matches with lengthMs 8000, and a configuration that already holds 10000 is left as it is.
  const match = overrides.find(([name]) => matchesRealtimeScenePreset(config, name as RealtimeScene))
  return match ? { ...config, ...match[1] } : config
}
