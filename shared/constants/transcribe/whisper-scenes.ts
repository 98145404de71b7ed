/*
 * Keeps the option values of each named scene and works in both directions: it recognises the
 * scene from a record's values, and gives the fields that apply a scene to a record. Recognition
 * first flattens the record into a profile, then compares it key by key with the table. The
 * table's keys also drive the comparison, so table, profile and the function that applies a scene
 * have to change together.
 */
import {
  type FileAudioDenoiseLevel,
  type FileScenePreset,
  type WhisperOptions,
  WhisperStrategy,
} from '@shared/types/whisper'
import { FILE_SCENE_PRESET_VALUES, NAMED_SCENE_PRESETS, resolveFileAudioDenoiseLevel, sceneTable } from './scenes'
import { defaultWhisperParams, resolveWhisperVadState, type WhisperVadState } from './whisper-params'

/** @public */
export const WHISPER_FILE_SCENE_PRESET_VALUES = FILE_SCENE_PRESET_VALUES

/** The values by which a whisper scene is recognised, flat. */
interface WhisperSceneValues extends WhisperVadState {
  noSpeechThreshold: number
  vadThreshold: number
  vadMinSpeechDurationMs: number
  vadMinSilenceDurationMs: number
  vadMaxSpeechDurationS: number
  vadSpeechPadMs: number
  vadMergeGapMs: number
  energyThreshold: number
  energyMinSilenceMs: number
  isLimitSegment: boolean
  /**
   * Nested options are flattened because the comparison uses `===`, which would tell two equal
   * `segment` or `strategy` objects apart.
   */
  segmentMaxLen: number
  segmentSplitOnWord: boolean
  maxContext: number
  strategyType: WhisperStrategy
  strategyBestOf: number
  strategyBeamSize: number
}

/**
 * The denoise level travels with the profile but is not among the match keys, so changing it does
 * not turn a scene into "custom".
 */
export type WhisperSceneProfile = WhisperSceneValues & { fileAudioDenoise: FileAudioDenoiseLevel }

const { Greedy, BeamSearch } = WhisperStrategy

/**
 * A list has one value per scene in the order below, and a single value holds for all of them. The
 * sixth place is noisy: voice threshold 0.65 and beam search with a beam of 6.
 */
const VALUES = {
  // general, dialogue, speech, meeting, course, noisy, media
  vadMode: 'silero',
  useVad: true,
  noSpeechThreshold: [0.6, 0.55, 0.6, 0.6, 0.65, 0.6, 0.7],
  vadThreshold: [0.5, 0.5, 0.45, 0.54, 0.5, 0.65, 0.6],
  vadMinSpeechDurationMs: [250, 200, 320, 300, 300, 420, 500],
  vadMinSilenceDurationMs: [100, 120, 220, 240, 240, 260, 300],
  vadMaxSpeechDurationS: [30, 14, 55, 70, 70, 25, 25],
  vadSpeechPadMs: 150,
  vadMergeGapMs: 0,
  energyThreshold: 0.02,
  energyMinSilenceMs: 300,
  isLimitSegment: false,
  segmentMaxLen: [60, 45, 130, 160, 160, 70, 80],
  segmentSplitOnWord: true,
  maxContext: [160, 160, 224, 224, 320, 160, 224],
  strategyType: [Greedy, Greedy, Greedy, Greedy, Greedy, BeamSearch, Greedy],
  strategyBestOf: [3, 5, 3, 5, 5, 5, 5],
  strategyBeamSize: [5, 5, 5, 5, 5, 6, 5],
} as const

export const whisperFileScenePresetValues = sceneTable<WhisperSceneValues>(VALUES)
/**
 * A key added to the table must also be filled in by `toWhisperSceneProfile`; otherwise no profile
 * is whole and every record comes out as "custom".
 */
export const WHISPER_FILE_SCENE_MATCH_KEYS = Object.keys(VALUES) as (keyof WhisperSceneValues)[]

/** Answers nothing when a value is missing or of the wrong type. */
export function toWhisperSceneProfile(params: Partial<WhisperOptions>): WhisperSceneProfile | undefined {
  const profile: Partial<WhisperSceneProfile> = {
    ...resolveWhisperVadState(params),
    noSpeechThreshold: params.noSpeechThreshold,
    vadThreshold: params.vadThreshold,
    vadMinSpeechDurationMs: params.vadMinSpeechDurationMs,
    vadMinSilenceDurationMs: params.vadMinSilenceDurationMs,
    vadMaxSpeechDurationS: params.vadMaxSpeechDurationS,
    vadSpeechPadMs: params.vadSpeechPadMs,
    // Older records lack these three.
    vadMergeGapMs: params.vadMergeGapMs ?? defaultWhisperParams.vadMergeGapMs,
    energyThreshold: params.energyThreshold ?? defaultWhisperParams.energyThreshold,
    energyMinSilenceMs: params.energyMinSilenceMs ?? defaultWhisperParams.energyMinSilenceMs,
    isLimitSegment: params.isLimitSegment,
    segmentMaxLen: params.segment?.maxLen,
    segmentSplitOnWord: params.segment?.splitOnWord,
    maxContext: params.maxContext,
    strategyType: params.strategy?.type,
    strategyBestOf: params.strategy?.bestOf,
    strategyBeamSize: params.strategy?.beamSize,
    fileAudioDenoise: resolveFileAudioDenoiseLevel(params.fileAudioDenoise),
  }
  const { general } = whisperFileScenePresetValues
  // The general scene serves only as a model of the types here; its values are not compared. This
  // check is what justifies the cast below.
  const isWhole = WHISPER_FILE_SCENE_MATCH_KEYS.every((key) => typeof profile[key] === typeof general[key])
  return isWhole ? (profile as WhisperSceneProfile) : undefined
}

export function matchWhisperScenePresetByValues(params: Partial<WhisperOptions>): FileScenePreset {
  const profile = toWhisperSceneProfile(params)
  if (!profile) return 'custom'
  // All keys must be strictly equal, so a single changed threshold is enough for "custom". The
  // default params match general in everything but voice detection, which is off, and therefore
  // come out as "custom".
  const match = NAMED_SCENE_PRESETS.find((scene) =>
    WHISPER_FILE_SCENE_MATCH_KEYS.every((key) => profile[key] === whisperFileScenePresetValues[scene][key]),
  )
  return match ?? 'custom'
}

/** The values decide, whatever scene the record names, unless it is marked as custom. */
export function resolveWhisperScenePresetStrict(params: Partial<WhisperOptions>): FileScenePreset {
  const isMarkedCustom = params.fileSceneCustom === true || params.fileScenePreset === 'custom'
  return isMarkedCustom ? 'custom' : matchWhisperScenePresetByValues(params)
}

/** The fields to lay over a record in order to apply a scene. */
export function resolveWhisperParamsByScenePreset(scene: FileScenePreset): Partial<WhisperOptions> {
  // Only the marks change: the record keeps its values and the scene it was based on.
  if (scene === 'custom') return { fileScenePreset: 'custom', fileSceneCustom: true }
  // The names taken out exist only in the flat form; the rest, including both voice detection
  // fields, are named as in the options and can be spread as they are.
  const { strategyType, strategyBestOf, strategyBeamSize, segmentMaxLen, segmentSplitOnWord, ...plainValues } =
    whisperFileScenePresetValues[scene]
  // The custom mark has to be cleared, or `resolveWhisperScenePresetStrict` would go on answering
  // "custom" whatever the values. Options outside the table, such as `vadPerSegment` and the
  // segment limits in milliseconds, are left as the record has them.
  return {
    fileScenePreset: scene,
    fileSceneBasePreset: scene,
    fileSceneCustom: false,
    ...plainValues,
    strategy: { type: strategyType, bestOf: strategyBestOf, beamSize: strategyBeamSize },
    segment: { maxLen: segmentMaxLen, splitOnWord: segmentSplitOnWord },
  }
}
