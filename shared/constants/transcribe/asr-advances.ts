/*
 * Defines the voice detection values of the file scenes and turns stored or partial advances into
 * complete ones. Stored data first passes a filter that keeps valid fields; the gaps are then
 * filled from the scene it names, and the outcome is compared with the scenes to decide its final
 * name. A record that fits no scene becomes custom or takes a fallback, as the caller asks. The
 * key lists come from the tuning table, so a new row there is filtered and compared too.
 */
import type { AsrFileAdvances, AsrVadTuning, FileScenePreset, NamedScenePreset } from '@shared/types/whisper'
import { isRecord } from '@shared/utils/is-record'
import {
  FILE_SCENE_PRESET_VALUES,
  isFileScenePreset,
  isNamedScenePreset,
  NAMED_SCENE_PRESETS,
  sceneTable,
  VAD_MODE_VALUES,
} from './scenes'

/** @public */
export const ASR_FILE_VAD_PRESET_VALUES = FILE_SCENE_PRESET_VALUES

export const LEGACY_ASR_FILE_VAD_PRESET_MAP = {
  responsive: 'dialogue',
  balanced: 'general',
  accurate: 'speech',
} as const satisfies Record<string, NamedScenePreset>

/**
 * A row is either one value for each scene or seven values in the column order below. That order
 * must stay the same as in NAMED_SCENE_PRESETS, because columns are read by position: the sixth
 * entry of a row belongs to noisy.
 */
const TUNING = {
  // general, dialogue, speech, meeting, course, noisy, media
  sileroPositiveThreshold: [0.5, 0.45, 0.5, 0.5, 0.5, 0.6, 0.6],
  sileroNegativeThreshold: [0.35, 0.3, 0.35, 0.35, 0.35, 0.45, 0.4],
  sileroRedemptionFrames: [3, 2, 4, 3, 4, 5, 4],
  sileroMinSpeechDuration: [0.25, 0.25, 0.25, 0.25, 0.25, 0.5, 0.5],
  sileroMaxSpeechDuration: [15, 10, 20, 15, 20, 10, 12],
  vadMinSegmentMs: [300, 300, 500, 300, 500, 500, 500],
  vadMaxSegmentMs: [6000, 6000, 8000, 8000, 8000, 6000, 6000],
  vadSplitSearchWindowMs: [1200, 1000, 1500, 1500, 1500, 1200, 1200],
  vadPaddingMs: 300,
  sileroStartBacktrackMs: 240,
  energyThreshold: [0.02, 0.018, 0.02, 0.025, 0.02, 0.04, 0.035],
  energyMinSilenceMs: [300, 250, 350, 300, 400, 350, 350],
} as const

export const asrFileVadPresetValues = sceneTable<AsrVadTuning>(TUNING)
export const ASR_FILE_VAD_TUNING_KEYS = Object.keys(TUNING) as (keyof AsrVadTuning)[]
/**
 * The denoise level is not among these keys, so a different level never makes a record custom.
 */
export const ASR_FILE_SCENE_MATCH_KEYS = ['vadMode', ...ASR_FILE_VAD_TUNING_KEYS] as const

/**
 * Scenes always use silero, so a record with vadMode 'energy' cannot match one.
 */
function advancesOf(scene: NamedScenePreset): AsrFileAdvances {
  return {
    vadPreset: scene,
    vadCustom: false,
    vadBasePreset: scene,
    vadMode: 'silero',
    ...asrFileVadPresetValues[scene],
  }
}

export const defaultAsrFileAdvances = advancesOf('general')

/** Accepts the scene names of older versions too. */
export function resolveAsrFileVadPreset(value: unknown): FileScenePreset | undefined {
  if (isFileScenePreset(value)) return value
  // Searching the entries, not indexing the map, means that inherited names such as 'toString' and
  // values that are not strings find nothing.
  return Object.entries(LEGACY_ASR_FILE_VAD_PRESET_MAP).find(([oldName]) => oldName === value)?.[1]
}

export function resolveAsrFileAdvancesByPreset(value: unknown): AsrFileAdvances {
  const scene = resolveAsrFileVadPreset(value) ?? 'general'
  // Custom has no values of its own and starts from those of general; an unknown name gives plain
  // general.
  return scene === 'custom' ? { ...defaultAsrFileAdvances, vadPreset: 'custom', vadCustom: true } : advancesOf(scene)
}

/** Keeps the valid fields of any stored value. The denoise level is left out: it follows the scene. */
export function pickAsrVadAdvances(stored: unknown): Partial<AsrFileAdvances> {
  if (!isRecord(stored)) return {}
  const picked: Partial<AsrFileAdvances> = {}
  const scene = resolveAsrFileVadPreset(stored.vadPreset)
  const baseScene = resolveAsrFileVadPreset(stored.vadBasePreset)
  const mode = VAD_MODE_VALUES.find((known) => known === stored.vadMode)
  if (scene) picked.vadPreset = scene
  if (typeof stored.vadCustom === 'boolean') picked.vadCustom = stored.vadCustom
  // A base must be a scene with values, so 'custom' is dropped here although it is accepted as
  // vadPreset.
  if (isNamedScenePreset(baseScene)) picked.vadBasePreset = baseScene
  if (mode) picked.vadMode = mode
  for (const key of ASR_FILE_VAD_TUNING_KEYS) {
    const number = stored[key]
    // Infinity, NaN and numbers written as text are dropped, so that the scene's value can fill
    // the gap.
    if (typeof number === 'number' && Number.isFinite(number)) picked[key] = number
  }
  return picked
}

export interface SceneRecognitionOptions {
  unmatchedAsCustom?: boolean
  fallbackPreset?: FileScenePreset
}

/** A record keeps the scene it names only while none of its values contradicts that scene. */
export function resolveAsrScenePresetStrict(
  advances: Partial<AsrFileAdvances> | null | undefined,
  { unmatchedAsCustom, fallbackPreset = 'general' }: SceneRecognitionOptions = {},
): FileScenePreset {
  const unmatched = unmatchedAsCustom ? 'custom' : fallbackPreset
  if (!advances) return unmatched
  // The custom mark wins even when the values equal a scene exactly.
  if (advances.vadCustom === true) return 'custom'

  const agrees = (scene: NamedScenePreset, keys: readonly (keyof AsrFileAdvances)[]) => {
    const values = advancesOf(scene)
    return keys.every((key) => advances[key] === values[key])
  }
  const named = resolveAsrFileVadPreset(advances.vadPreset)
  // Missing fields are no contradiction for a named scene: { vadPreset: 'speech' } alone is
  // speech. Without a fitting name, the search below asks for vadMode and all the tuning fields.
  const givenKeys = ASR_FILE_SCENE_MATCH_KEYS.filter((key) => ['number', 'string'].includes(typeof advances[key]))
  if (isNamedScenePreset(named) && agrees(named, givenKeys)) return named
  return NAMED_SCENE_PRESETS.find((scene) => agrees(scene, ASR_FILE_SCENE_MATCH_KEYS)) ?? unmatched
}

export interface AsrAdvancesInput extends SceneRecognitionOptions {
  /** The scene to assume when the advances name none. */
  preset?: unknown
  advances?: unknown
}

/** Completes any advances. Tuned values survive, and a custom record remembers the scene it started from. */
export function normalizeAsrFileAdvances(input: AsrAdvancesInput = {}): AsrFileAdvances {
  const picked = pickAsrVadAdvances(input.advances)
  const hint = picked.vadPreset ?? resolveAsrFileVadPreset(input.preset)
  const namedHint = isNamedScenePreset(hint) ? hint : undefined
  // The named scene fills the gaps before the comparison. Speech with energyMinSilenceMs 400 then
  // equals course in each compared field and is renamed to it.
  const hintedValues = namedHint && advancesOf(namedHint)
  const fallbackPreset = input.fallbackPreset ?? namedHint ?? 'general'

  const scene = resolveAsrScenePresetStrict(
    { ...hintedValues, ...(hint === 'custom' && { vadCustom: true }), ...picked },
    { unmatchedAsCustom: input.unmatchedAsCustom ?? true, fallbackPreset },
  )
  // Later lines win: defaults, scene values, then the stored fields. Media with vadPaddingMs 400
  // becomes custom, keeps media's energyThreshold 0.035 and gets media as its base. The name and
  // the mark come last so that they agree with each other whatever was stored.
  return {
    ...defaultAsrFileAdvances,
    ...(scene === 'custom' ? hintedValues : advancesOf(scene)),
    ...picked,
    vadBasePreset: picked.vadBasePreset ?? [scene, fallbackPreset].find(isNamedScenePreset) ?? 'general',
    vadPreset: scene,
    vadCustom: scene === 'custom',
  }
}

export function normalizeDefaultAsrFileAdvances(input: Pick<AsrAdvancesInput, 'preset' | 'advances'>): AsrFileAdvances {
  return normalizeAsrFileAdvances({ ...input, unmatchedAsCustom: true })
}

export function normalizeSherpaOnnxAdvancesForStorage(advances: unknown): AsrFileAdvances {
  return normalizeAsrFileAdvances({ advances, unmatchedAsCustom: true, fallbackPreset: 'general' })
}
