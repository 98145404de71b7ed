/*
 * Gives the window addresses and types for media. Local files get a custom protocol address and a
 * type guessed from the name alone, without opening the file; captions and link thumbnails come
 * from the local server.
 */
import { CONFIG } from '@renderer/config/config'
import { toCustomProtocolMediaUrl } from '@shared/utils/media-address'

export interface LocalMediaSource {
  mediaType: 'audio' | 'video'
  mimeType: string
}

/** WebM counts as sound: it is what the recorders write. */
const MIME_TYPES = new Map(
  Object.entries({
    mp3: 'audio/mpeg',
    m4a: 'audio/mp4',
    wav: 'audio/wav',
    flac: 'audio/flac',
    ogg: 'audio/ogg',
    oga: 'audio/ogg',
    opus: 'audio/opus',
    aac: 'audio/aac',
    webm: 'audio/webm',
    aif: 'audio/aiff',
    aiff: 'audio/aiff',
    wma: 'audio/x-ms-wma',
    mp4: 'video/mp4',
    mkv: 'video/x-matroska',
    mov: 'video/quicktime',
    m4v: 'video/mp4',
    avi: 'video/x-msvideo',
  }),
)

export { toCustomProtocolMediaUrl }

export const toPlayableLocalMediaUrl = toCustomProtocolMediaUrl

/**
 * Takes what follows the last dot, in lower case. A name without a dot looks up an empty key and
 * finds nothing, which lets the caller try its next guess.
 */
const mimeTypeOf = (path: string) => MIME_TYPES.get(/\.([^.]*)$/.exec(path)?.[1]?.toLowerCase() ?? '')

export function inferLocalMediaSourceFromPath(
  filePath: string,
  { fallbackMediaType }: { fallbackMediaType?: LocalMediaSource['mediaType'] } = {},
): LocalMediaSource {
  // "?" and "#" may be part of a file's name, so they start a query only where the whole name tells nothing.
  const mimeType =
    mimeTypeOf(filePath) ??
    mimeTypeOf(filePath.replace(/[?#].*/s, '')) ??
    (fallbackMediaType === 'audio' ? 'audio/mpeg' : 'video/mp4')
  // The kind is read off the MIME type, so the two cannot disagree; the fallback kind counts just
  // when both lookups fail.
  return { mediaType: mimeType.startsWith('audio/') ? 'audio' : 'video', mimeType }
}

/**
 * Reads the port at each call, so the config must be loaded before an address is asked for, not
 * before this module is imported.
 */
const api = (path: string) => `http://localhost:${CONFIG.server.localServerPort}/api${path}`

export const localServer = {
  getCaptionsUrl: (runHistoryId: number | string) => api(`/captions/default/${runHistoryId}.vtt`),
  getCaptionsBilingualismUrl: (runHistoryId: number | string) => api(`/captions/bilingualism/${runHistoryId}.vtt`),
  // URLSearchParams encodes the link, so an "&" inside it does not start another parameter.
  getLinkTranscriptionThumbnailUrl: (url: string) =>
    api(`/link-transcription/thumbnail?${new URLSearchParams({ url })}`),
}
