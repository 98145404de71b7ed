/*
 * Translates between what the scope stores for live transcription and what the dialogs edit, and
 * tells which scene a set of values amounts to. For whisper, stored advances are filled up into
 * form values, and a confirmed form is cut down to the fields that its way of cutting uses. To
 * find the scene, the form and each preset are reduced to the same kind of signature and compared.
 * The ML engine's values go through the shared strategy code instead.
 */
import { without } from '@renderer/store/without'
import { defaultWhisperStreamParams, type RealtimeWhisperAdvances } from '@shared/constants/live/defaults'
import {
  createPresetWhisperParams,
  type RealtimeSherpaParams,
  type RealtimeWhisperParams,
} from '@shared/constants/live/engine-params'
import {
  type MlEngineScenePreset,
  matchesRealtimeScenePreset,
  NON_CUSTOM_REALTIME_PRESETS,
  type RealtimeScene,
  WHISPER_REALTIME_FIXED_WINDOW_ADVANCE_BASE,
  WHISPER_REALTIME_RMS_ADVANCE_BASE,
  WHISPER_REALTIME_SILERO_ADVANCE_BASE,
} from '@shared/constants/live/scenes'
import { createSherpaRealtimeRuntimeConfig, type SherpaRealtimeConfig } from '@shared/constants/live/strategies'
import { deepEqual } from '@shared/utils/deep-equal'

type SegmentationMode = NonNullable<RealtimeWhisperAdvances['segmentationMode']>

/** What the whisper dialog edits. */
export interface RealtimeWhisperSceneValues extends Omit<RealtimeWhisperAdvances, 'segmentationMode' | 'useVad'> {
  /**
   * Replaces both `segmentationMode` and `useVad`, so the two cannot contradict each other in the
   * form.
   */
  vadMode: SegmentationMode
}

/** What the ML engine's dialog edits. */
export type RealtimeSherpaSceneValues = MlEngineScenePreset

const MODE_BASES: Record<SegmentationMode, RealtimeWhisperAdvances> = {
  off: WHISPER_REALTIME_FIXED_WINDOW_ADVANCE_BASE,
  rms: WHISPER_REALTIME_RMS_ADVANCE_BASE,
  silero: WHISPER_REALTIME_SILERO_ADVANCE_BASE,
}

/** What an older record lacks comes from its way of cutting, then from the defaults. */
export function buildRealtimeWhisperSceneFormValues(params: RealtimeWhisperParams): RealtimeWhisperSceneValues {
  const { segmentationMode, useVad, ...stored } = params.advances
  // Without a stored mode, `useVad` decides: true gives silero, false or unset gives off. Cutting
  // by level is never inferred.
  const vadMode = segmentationMode ?? (useVad ? 'silero' : 'off')
  // Later spreads win. The off and rms bases supply what the defaults lack, while the base of the
  // current mode overrides the defaults.
  const known = { ...MODE_BASES.off, ...MODE_BASES.rms, ...defaultWhisperStreamParams.advances, ...MODE_BASES[vadMode] }
  return { ...without(without(known, 'segmentationMode'), 'useVad'), ...stored, vadMode }
}

const COMMON_FIELDS = ['useGPU', 'flashAttn', 'step', 'length', 'autoPunct', 'voiceEnhance'] as const
const ENERGY_FIELDS = ['rmsFrameMs', 'vadEnergyThreshold'] as const
const PAUSE_FIELDS = ['vadMinSilenceDurationMs', 'minDecodeSeconds'] as const
/**
 * A new field of one mode must be listed here, or changing it neither makes a scene custom nor
 * gets stored.
 */
const MODE_FIELDS = {
  off: ['keep', 'ingressLookahead', 'startupWarmup', 'resetSilence'],
  rms: [...ENERGY_FIELDS, ...PAUSE_FIELDS],
  silero: [
    ...PAUSE_FIELDS,
    'vadThreshold',
    'vadMinSpeechDurationMs',
    'vadMaxSpeechDurationS',
    'vadSpeechPadMs',
    'vadSamplesOverlap',
    'vadFrameMs',
  ],
} as const

function pick<Values extends object, Field extends keyof Values>(values: Values, fields: readonly Field[]) {
  return Object.fromEntries(fields.map((field) => [field, values[field]])) as Pick<Values, Field>
}

/** What tells one scene from another. The processor's threads only count where it does the work. */
function toRealtimeWhisperSceneSignature(values: RealtimeWhisperSceneValues) {
  // With the GPU on, 2 and 8 threads give the same signature; with it off they differ. Silero is
  // also compared by the energy fields.
  const { useGPU, vadMode } = values
  return {
    vadMode,
    ...pick(values, [...COMMON_FIELDS, ...MODE_FIELDS[vadMode]]),
    ...(vadMode === 'silero' && pick(values, ENERGY_FIELDS)),
    ...(!useGPU && pick(values, ['threads'])),
  }
}

export function matchRealtimeWhisperPresetByValues(values: RealtimeWhisperSceneValues): RealtimeScene {
  const signature = toRealtimeWhisperSceneSignature(values)
  // Presets take the same path as the draft, so the defaults filled in are the same on both sides.
  const signatureOf = (scene: RealtimeScene) =>
    toRealtimeWhisperSceneSignature(buildRealtimeWhisperSceneFormValues(createPresetWhisperParams(scene)))
  return NON_CUSTOM_REALTIME_PRESETS.find((scene) => deepEqual(signature, signatureOf(scene))) ?? 'custom'
}

/** What a confirmed dialog stores. The fields of the other ways of cutting stay as they were. */
export function toRealtimeWhisperAdvances(values: RealtimeWhisperSceneValues): RealtimeWhisperAdvances {
  const { vadMode } = values
  // `vadThreshold` and `threads` are stored in each mode, even where the signature passes over
  // them. For rms the result has `segmentationMode` rms and `useVad` false.
  return {
    ...pick(values, [...COMMON_FIELDS, ...MODE_FIELDS[vadMode], 'vadThreshold', 'threads']),
    segmentationMode: vadMode,
    useVad: vadMode === 'silero',
  }
}

export function buildRealtimeSherpaSceneFormValues(
  config: SherpaRealtimeConfig,
  { advances }: Pick<RealtimeSherpaParams, 'advances'>,
): RealtimeSherpaSceneValues {
  // An unset `voiceEnhance` becomes false, so the form has a definite value.
  return { ...createSherpaRealtimeRuntimeConfig(config), voiceEnhance: advances.voiceEnhance === true }
}

/** The fields of the energy strategy, which a scope always keeps, are no part of any scene. */
export function matchRealtimeSherpaPresetByValues(values: RealtimeSherpaSceneValues): RealtimeScene {
  const match = NON_CUSTOM_REALTIME_PRESETS.find((scene) => matchesRealtimeScenePreset(values, scene))
  // Without voice enhancement even a full match is custom.
  return (values.voiceEnhance && match) || 'custom'
}
