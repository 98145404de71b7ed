/*
 * Builds complete parameters for the two live engines by laying overrides over the shared whisper
 * defaults. The scene functions call the same builders with the values of a scene. Each call makes
 * new objects, so changing a result leaves the defaults as they were.
 */
import type { WhisperLanguage, WhisperModel } from '@shared/types/enums'
import { defaultWhisperStreamParams, type RealtimeWhisperAdvances } from './defaults'
import { REALTIME_SCENE_PRESETS, type RealtimeScene } from './scenes'

export interface RealtimeWhisperParams {
  engine: 'whisper-realtime'
  model: WhisperModel | string
  language: WhisperLanguage
  deviceIndex: number
  isTranslateToEnglish: boolean
  sherpaModel?: string
  sherpaOnnxModel?: string
  advances: RealtimeWhisperAdvances
}

export interface RealtimeSherpaAdvances {
  useVad?: boolean
  vadThreshold?: number
  autoPunct?: boolean
  voiceEnhance?: boolean
}

export interface RealtimeSherpaParams {
  engine: 'sherpa-onnx'
  language: WhisperLanguage
  sherpaModel?: string
  sherpaOnnxModel?: string
  advances: RealtimeSherpaAdvances
}

/**
 * Drops undefined but keeps 0, false and null: a `deviceIndex` of 0 replaces the default -1, an
 * undefined one does not.
 */
const withValues = <Fields extends object>(fields: Fields): Partial<Fields> =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as Partial<Fields>

/** A field that is there without a value keeps its default. */
export function createWhisperEnginePreset(overrides: Partial<RealtimeWhisperParams> = {}): RealtimeWhisperParams {
  const { advances: defaults, ...params } = defaultWhisperStreamParams
  // `engine` is taken out so that an override can't replace the fixed name, `advances` so that it
  // is merged field by field.
  const { engine, advances, ...own } = overrides
  return { engine: 'whisper-realtime', ...params, ...withValues(own), advances: { ...defaults, ...advances } }
}

export function createSherpaEnginePreset(
  { engine, advances, ...own }: Partial<RealtimeSherpaParams> = {},
  { advancesDefaults }: { advancesDefaults?: RealtimeSherpaAdvances } = {},
): RealtimeSherpaParams {
  const { language, advances: whisper } = defaultWhisperStreamParams
  // Only these two whisper settings carry over; `advancesDefaults` goes over them, and the
  // caller's `advances` over both.
  const defaults = { vadThreshold: whisper.vadThreshold, autoPunct: whisper.autoPunct, ...advancesDefaults }
  return { engine: 'sherpa-onnx', language, ...withValues(own), advances: { ...defaults, ...advances } }
}

export const createPresetWhisperParams = (preset: RealtimeScene): RealtimeWhisperParams =>
  createWhisperEnginePreset({ advances: REALTIME_SCENE_PRESETS.whisper[preset] })

/**
 * Of the scene only `voiceEnhance` is used, and it enters as a default.
 */
export const createPresetSherpaParams = (preset: RealtimeScene): RealtimeSherpaParams =>
  createSherpaEnginePreset(undefined, {
    advancesDefaults: { voiceEnhance: REALTIME_SCENE_PRESETS.mlEngine[preset].voiceEnhance },
  })
