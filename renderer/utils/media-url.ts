import { CONFIG } from '@renderer/config/config'
import { CUSTOM_PROTOCOL_MEDIA } from '@renderer/config/resources'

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

function decodeOrKeep(path: string): string {
  try {
    return decodeURIComponent(path)
  } catch {
    return path
  }
}

/** Takes a path, a file address or a media address, and answers the path with forward slashes and a leading one. */
function normalizeMediaProtocolPath(text: string): string {
  const isAddress = /^file:\/\//i.test(text) || text.startsWith(`${CUSTOM_PROTOCOL_MEDIA}/`)
  const path = (isAddress ? decodeOrKeep(new URL(text).pathname) : text).replaceAll('\\', '/')
  return path.startsWith('/') ? path : `/${path}`
}

/** Decoding the address's path gives the file's path back, also when a name holds "%", "#" or "?". */
export function toCustomProtocolMediaUrl(filePath?: string | null): string {
  const text = filePath?.trim()
  if (!text) return ''
  const address = new URL(CUSTOM_PROTOCOL_MEDIA)
  address.pathname = normalizeMediaProtocolPath(text).replace(/[%\t\n\r]/g, encodeURIComponent)
  return address.href
}

export const toPlayableLocalMediaUrl = toCustomProtocolMediaUrl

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
  return { mediaType: mimeType.startsWith('audio/') ? 'audio' : 'video', mimeType }
}

const api = (path: string) => `http://localhost:${CONFIG.server.localServerPort}/api${path}`

export const localServer = {
  getCaptionsUrl: (runHistoryId: number | string) => api(`/captions/default/${runHistoryId}.vtt`),
  getCaptionsBilingualismUrl: (runHistoryId: number | string) => api(`/captions/bilingualism/${runHistoryId}.vtt`),
  getLinkTranscriptionThumbnailUrl: (url: string) =>
    api(`/link-transcription/thumbnail?${new URLSearchParams({ url })}`),
}
