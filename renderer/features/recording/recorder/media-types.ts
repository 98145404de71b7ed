/*
 * Picks the first WebM type that the browser can encode, preferring H.264 unless the picture is
 * too large for it or the profile asks for VP9.
 */
import { RecordingMode } from '@shared/types/enums'

const H264 = 'video/webm; codecs=h264'
const VP9 = 'video/webm; codecs=vp9'
const ANY_VIDEO = 'video/webm'

export const VIDEO_MIME_CANDIDATES = [H264, VP9, ANY_VIDEO] as const
/** 4096 x 2304. The browser's own H.264 encoder takes no larger picture. */
export const OPEN_H264_MAX_VIDEO_PIXELS = 9_437_184

export type VideoCodecProfile = 'default' | 'realtime-vp9-first'

interface VideoFacts {
  width?: number
  height?: number
  profile?: VideoCodecProfile
}

export function resolveVideoMimeType({ width = 0, height = 0, profile = 'default' }: VideoFacts = {}): string {
  // 5120 x 2880 is 14,745,600 pixels and too large; 3840 x 2160 is 8,294,400 and fits. An unknown
  // size counts as fitting.
  const isTooLarge = width > 0 && height > 0 && width * height > OPEN_H264_MAX_VIDEO_PIXELS
  const candidates =
    profile === 'realtime-vp9-first' || isTooLarge ? [VP9, ANY_VIDEO, H264] : [...VIDEO_MIME_CANDIDATES]
  // Runs while the module loads, too, where a missing `MediaRecorder` must not throw; the answer
  // is then plain WebM.
  const isSupported = (type: string) => globalThis.MediaRecorder?.isTypeSupported(type) ?? false
  return candidates.find(isSupported) ?? ANY_VIDEO
}

export const RecorderMimeType = {
  [RecordingMode.Audio]: 'audio/webm',
  [RecordingMode.Video]: resolveVideoMimeType(),
}
