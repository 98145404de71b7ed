/** Raised when the conversion changes: copies of an earlier version are made anew. */
const MEDIA_WAV_CACHE_VERSION = 'v3'

// The names of the WAVs that the engines read, in the cache folder, without their extension.

export function buildMediaWavCacheName(id: number): string {
  return `media-${id}-${MEDIA_WAV_CACHE_VERSION}`
}

export function buildWatchTaskWavCacheName(taskId: number): string {
  return `watch-${taskId}-${MEDIA_WAV_CACHE_VERSION}`
}

export function buildLinkWavCacheName(taskId: string): string {
  return `link-transcription-${taskId}-${MEDIA_WAV_CACHE_VERSION}`
}
