const pcm = (channels: number, rate: number) => ['-acodec', 'pcm_s16le', '-ac', String(channels), '-ar', String(rate)]

/** Two channels, because the same file serves as the lossless archive. The engines mix them down. */
export const WHISPER_TRANSCRIBE_FFMPEG: readonly string[] = pcm(2, 16_000)
/** Silence fills the time before a film's sound begins, and its gaps: the engines know time only by what they hear. */
const IN_STEP_WITH_FILM = ['-af', 'aresample=async=1:first_pts=0']
export const ENGINE_COPY_FFMPEG: readonly string[] = [...IN_STEP_WITH_FILM, ...WHISPER_TRANSCRIBE_FFMPEG]
export const WHISPER_REALTIME_FFMPEG: readonly string[] = pcm(1, 16_000)
export const SPEAKER_DIARIZATION_FFMPEG: readonly string[] = [...IN_STEP_WITH_FILM, ...pcm(1, 16_000)]
export const VOCAL_SEPARATION_FFMPEG: readonly string[] = pcm(2, 44_100)
export const FFMPEG_IGNORE_LOG: readonly string[] = ['-loglevel', 'quiet', '-v', 'error']
