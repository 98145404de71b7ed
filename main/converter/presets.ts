const pcm = (channels: number, rate: number) => ['-acodec', 'pcm_s16le', '-ac', String(channels), '-ar', String(rate)]

/** Two channels, because the same file serves as the lossless archive. The engines mix them down. */
export const WHISPER_TRANSCRIBE_FFMPEG: readonly string[] = pcm(2, 16_000)
export const WHISPER_REALTIME_FFMPEG: readonly string[] = pcm(1, 16_000)
export const SPEAKER_DIARIZATION_FFMPEG: readonly string[] = pcm(1, 16_000)
export const VOCAL_SEPARATION_FFMPEG: readonly string[] = pcm(2, 44_100)
export const FFMPEG_IGNORE_LOG: readonly string[] = ['-loglevel', 'quiet', '-v', 'error']
