const MEDIA_WAV_CACHE_VERSION = 'v1'

/** Of the WAV that the engines read, in the cache folder, without its extension. */
export function buildMediaWavCacheName(id: number): string {
  return `media-${id}-${MEDIA_WAV_CACHE_VERSION}`
}

const WATCH_WAV_CACHE_VERSION = 'v1'

export function buildWatchTaskWavCacheName(taskId: number): string {
  return `watch-${taskId}-${WATCH_WAV_CACHE_VERSION}`
}
