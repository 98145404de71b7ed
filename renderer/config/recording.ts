import { type AudioArchivePreset, resolveAudioArchiveOutputFormat } from '@shared/constants/audio-archive'

export const REALTIME_APP_SAVE_MODES = { Audio: 'audio', AudioAndVideo: 'audio-and-video' } as const
export type RealtimeAppSaveMode = (typeof REALTIME_APP_SAVE_MODES)[keyof typeof REALTIME_APP_SAVE_MODES]
export const DEFAULT_REALTIME_APP_SAVE_MODE: RealtimeAppSaveMode = REALTIME_APP_SAVE_MODES.Audio

export const APP_RECORDING_FRAME_RATES = [15, 30, 60, 90, 120] as const
export const DEFAULT_APP_RECORDING_FRAME_RATE = 30
export const REALTIME_APP_VIDEO_FRAME_RATES = [15, 30] as const
export const DEFAULT_REALTIME_APP_VIDEO_FRAME_RATE = 15
export const DETECT_FRAME_RATE_TIMEOUT_MS = 30_000

export const DEFAULT_REDUCE_SPEAKER_ECHO = false
/** Raise it to show the notice about recording microphone and system sound together once more. */
export const DUAL_AUDIO_CAPTURE_RISK_NOTICE_VERSION = 1

export const DEFAULT_MEDIA_RECORDER_TIMESLICE_MS = 500
export const REALTIME_MEDIA_RECORDER_TIMESLICE_MS = { microphone: 200, app: 300, global: 300 } as const
export const REALTIME_BROWSER_PCM_SAMPLE_RATE = 16_000
export const REALTIME_BROWSER_PCM_CHUNK_DURATION_MS = 100

/** Automatic gain would turn up the loudspeakers' echo whenever the user is silent. */
export function resolveAppRecorderMicrophoneAudioConfig(reduceSpeakerEcho: boolean): MediaTrackConstraints {
  return {
    sampleRate: 16_000,
    channelCount: 1,
    echoCancellation: true,
    noiseSuppression: true,
    autoGainControl: !reduceSpeakerEcho,
  }
}

export const resolveAudioArchiveExtension = resolveAudioArchiveOutputFormat

export const buildAudioArchiveSaveFileName = (fileStem: string, preset: AudioArchivePreset): string =>
  `${fileStem}.${resolveAudioArchiveExtension(preset)}`

export const isVideoArchivePath = (path: string): boolean => /\.(mp4|mov|mkv|webm)$/i.test(path)

export const getFeatureMaxRecordAppFps = (): number => Math.max(...APP_RECORDING_FRAME_RATES)

export const clampRealtimeAppVideoFrameRate = (requested: number): number =>
  REALTIME_APP_VIDEO_FRAME_RATES.findLast((rate) => rate <= requested) ?? DEFAULT_REALTIME_APP_VIDEO_FRAME_RATE

export function shouldShowDualAudioCaptureRiskNotice(
  microphoneDeviceId: string | null | undefined,
  reduceSpeakerEcho: boolean,
  acknowledgedVersion: number,
): boolean {
  return !!microphoneDeviceId && !reduceSpeakerEcho && acknowledgedVersion < DUAL_AUDIO_CAPTURE_RISK_NOTICE_VERSION
}

export const createDisplayFrameRateTimeoutError = (): DOMException =>
  new DOMException('Display frame rate detection timed out', 'AbortError')
