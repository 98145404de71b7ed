/**
 * Defines the presets for archived audio, their bitrates and the file format each leads to.
 */
export const AUDIO_ARCHIVE_PRESETS = { Compact: 'compact', Balanced: 'balanced', Lossless: 'lossless' } as const

export type AudioArchivePreset = (typeof AUDIO_ARCHIVE_PRESETS)[keyof typeof AUDIO_ARCHIVE_PRESETS]

export const AUDIO_ARCHIVE_BITRATE = { compact: '64k', balanced: '128k' } as const

/**
 * Any value but "lossless", undefined included, gives "m4a".
 */
export function resolveAudioArchiveOutputFormat(preset: unknown): 'wav' | 'm4a' {
  return preset === AUDIO_ARCHIVE_PRESETS.Lossless ? 'wav' : 'm4a'
}

export const DEFAULT_AUDIO_ARCHIVE_PRESET: AudioArchivePreset = AUDIO_ARCHIVE_PRESETS.Balanced
