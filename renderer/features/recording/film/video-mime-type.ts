/**
 * Infers a video's MIME type from its file extension, with MP4 for whatever the table lacks.
 */
const MIME_TYPES: Record<string, string> = {
  webm: 'video/webm',
  mov: 'video/quicktime',
  mkv: 'video/x-matroska',
  avi: 'video/x-msvideo',
}

export function inferVideoMimeType(filePath = ''): string {
  // Query and fragment are cut first: clip.MOV?t=3 gives mov.
  const extension = /\.([^.]*)$/.exec(filePath.replace(/[?#].*/s, ''))?.[1]?.toLowerCase() ?? ''
  return MIME_TYPES[extension] ?? 'video/mp4'
}
