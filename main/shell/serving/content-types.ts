import { extname } from 'node:path'
import { getMimeType } from 'hono/utils/mime'

export const UNKNOWN_CONTENT_TYPE = 'application/octet-stream'

const MEDIA_EXTENSION_MIME_MAP: Record<string, string> = {
  '.mp3': 'audio/mpeg',
  '.m4a': 'audio/mp4',
  '.wav': 'audio/wav',
  '.flac': 'audio/flac',
  '.ogg': 'audio/ogg',
  '.oga': 'audio/ogg',
  '.opus': 'audio/opus',
  '.aac': 'audio/aac',
  '.webm': 'audio/webm',
  '.mp4': 'video/mp4',
  '.m4v': 'video/mp4',
  '.mkv': 'video/x-matroska',
  '.mov': 'video/quicktime',
  '.avi': 'video/x-msvideo',
}

export function inferMediaContentType(filePath: string): string {
  return MEDIA_EXTENSION_MIME_MAP[extname(filePath).toLowerCase()] ?? UNKNOWN_CONTENT_TYPE
}

/** For any file: media, scripts, pictures, fonts. */
export function inferContentType(filePath: string): string {
  return (
    MEDIA_EXTENSION_MIME_MAP[extname(filePath).toLowerCase()] ??
    getMimeType(filePath.toLowerCase()) ??
    UNKNOWN_CONTENT_TYPE
  )
}

/** Whatever these routes send shares the pages' origin. Opened as a document, it must not get to run a script there. */
export const INERT_HEADERS = { 'content-security-policy': 'sandbox', 'x-content-type-options': 'nosniff' }
