/*
 * Names the scenes for file transcription and supplies the checks and lookups that turn loose
 * values into them. The order of NAMED_SCENE_PRESETS carries meaning: it settles ties and gives
 * the columns that sceneTable reads. Each record that sceneTable makes also receives the denoise
 * level of its scene, which is kept apart from the tables.
 */
import type { FileAudioDenoiseLevel, FileScenePreset, NamedScenePreset } from '@shared/types/whisper'

/** When values fit several scenes, the first in this order wins. */
export const NAMED_SCENE_PRESETS = ['general', 'dialogue', 'speech', 'meeting', 'course', 'noisy', 'media'] as const

/** Both engines offer the same scenes. */
export const FILE_SCENE_PRESET_VALUES = [...NAMED_SCENE_PRESETS, 'custom'] as const

export const VAD_MODE_VALUES = ['energy', 'silero'] as const
export const FILE_AUDIO_DENOISE_VALUES = ['off', 'light', 'strong'] as const

const SCENE_DENOISE: Record<NamedScenePreset, FileAudioDenoiseLevel> = {
  general: 'off',
  dialogue: 'off',
  speech: 'off',
  meeting: 'off',
  course: 'off',
  noisy: 'light',
  media: 'light',
}

/**
 * The live scene 'custom' has no entry, so looking it up gives undefined and the caller must
 * choose.
 */
export const REALTIME_TO_FILE_SCENE_PRESET_MAP = {
  general: 'general',
  meeting: 'meeting',
  speech: 'speech',
  noisy: 'noisy',
} as const satisfies Record<string, NamedScenePreset>

export function isNamedScenePreset(value: unknown): value is NamedScenePreset {
  return NAMED_SCENE_PRESETS.includes(value as NamedScenePreset)
}

export function isFileScenePreset(value: unknown): value is FileScenePreset {
  return value === 'custom' || isNamedScenePreset(value)
}

export function resolveFileAudioDenoiseLevel(value: unknown): FileAudioDenoiseLevel {
  return FILE_AUDIO_DENOISE_VALUES.find((level) => level === value) ?? 'off'
}

/** @public */
export function resolveFileAudioDenoiseByScenePreset(scene: unknown): FileAudioDenoiseLevel | undefined {
  return isNamedScenePreset(scene) ? SCENE_DENOISE[scene] : undefined
}

export function resolveFileScenePresetFromRealtimePreset(liveScene?: string | null): NamedScenePreset | undefined {
  return Object.entries(REALTIME_TO_FILE_SCENE_PRESET_MAP).find(([name]) => name === liveScene)?.[1]
}

/**
 * The fixed length lets the compiler reject a row with a value too few or too many.
 */
type ForEachScene<Value> = readonly [Value, Value, Value, Value, Value, Value, Value]

/** Turns a table with a column for each scene, in the order of `NAMED_SCENE_PRESETS`, into a record for each scene. */
export function sceneTable<Row extends object>(
  columns: { [Key in keyof Row]: Row[Key] | ForEachScene<Row[Key]> },
): Record<NamedScenePreset, Row & { fileAudioDenoise: FileAudioDenoiseLevel }> {
  const scenes = NAMED_SCENE_PRESETS.map((scene, column) => {
    // An array is read as one value for each scene, so a row's own value must not be an array. For
    // noisy, at column 5, [0.5, 0.45, 0.5, 0.5, 0.5, 0.6, 0.6] gives 0.6, while a plain 300 is
    // repeated for each scene.
    const values = Object.entries(columns).map(([key, cell]) => [key, Array.isArray(cell) ? cell[column] : cell])
    return [scene, { ...Object.fromEntries(values), fileAudioDenoise: SCENE_DENOISE[scene] }]
  })
  return Object.fromEntries(scenes)
}
