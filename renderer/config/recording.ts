import {
  AUDIO_ARCHIVE_PRESETS,
  type AudioArchivePreset,
  resolveAudioArchiveOutputFormat,
} from '@shared/constants/audio-archive'
import { I18nKey } from '@shared/i18n/keys'
import { RecordingMode } from '@shared/types/enums'
import type { RecordingScene, SaveInfo } from '@shared/types/recording'

export const REALTIME_APP_SAVE_MODES = { Audio: 'audio', AudioAndVideo: 'audio-and-video' } as const
export type RealtimeAppSaveMode = (typeof REALTIME_APP_SAVE_MODES)[keyof typeof REALTIME_APP_SAVE_MODES]
export const DEFAULT_REALTIME_APP_SAVE_MODE: RealtimeAppSaveMode = REALTIME_APP_SAVE_MODES.Audio

/** Every platform can film what a live session listens to. */
export const canUseRealtimeAppVideoArchive = (): boolean => true
export const resolveRealtimeAppSaveMode = (requested: RealtimeAppSaveMode): RealtimeAppSaveMode =>
  canUseRealtimeAppVideoArchive() ? requested : DEFAULT_REALTIME_APP_SAVE_MODE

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

/** What a screen asks of recovery. Recordings wait in the recovery folder unless it names another place. */
export type RecoveryRequest = Partial<NonNullable<SaveInfo['recovery']>>

export const recoveryOf = (request: RecoveryRequest | undefined, scene: RecordingScene): SaveInfo['recovery'] => ({
  scene: request?.scene ?? scene,
  tempFileStrategy: request?.tempFileStrategy ?? 'central-recovery-dir',
})

interface AudioRecording {
  saveLocation: string
  /** The name of the final file without its extension. */
  fileStem: string
  preset: AudioArchivePreset
  recoveryScene: RecordingScene
  recovery?: RecoveryRequest
  isSave?: boolean
}

export function buildAudioArchiveRecorderInfo(recording: AudioRecording): SaveInfo {
  const { saveLocation, fileStem, preset, recoveryScene, recovery, isSave = true } = recording
  return {
    saveLocation,
    tempFileName: `${fileStem}.webm`,
    saveFileName: buildAudioArchiveSaveFileName(fileStem, preset),
    recordingMode: RecordingMode.Audio,
    isSave,
    audioArchivePreset: preset,
    recovery: isSave ? recoveryOf(recovery, recoveryScene) : undefined,
  }
}

/** @public */
export const getFeatureMaxRecordAppFps = (): number => Math.max(...APP_RECORDING_FRAME_RATES)

/** The next allowed rate below the requested one. A senseless request gets the usual rate, not the lowest. */
export const clampRecordingFrameRate = (requested: number): number =>
  APP_RECORDING_FRAME_RATES.findLast((rate) => rate <= requested) ?? DEFAULT_APP_RECORDING_FRAME_RATE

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

/** What to say while a stopped recording is turned into its final file. */
export function resolveRealtimeStopSaveNotificationKey(
  audioArchivePreset: AudioArchivePreset,
  realtimeAppSaveMode?: RealtimeAppSaveMode,
): string {
  const { processingAudioVideo, processingAudio, processingCompressedAudio } = I18nKey.notification.saveRecording
  if (realtimeAppSaveMode === REALTIME_APP_SAVE_MODES.AudioAndVideo) return processingAudioVideo
  return audioArchivePreset === AUDIO_ARCHIVE_PRESETS.Lossless ? processingAudio : processingCompressedAudio
}

/** The sections of the settings for recordings, for screens that open them there. */
export const SETTING_RECORDING_AND_SAVE_ANCHORS = {
  audioArchive: 'recording-and-save-audio-archive',
  captureAudio: 'recording-and-save-capture-audio',
  realtimeApp: 'recording-and-save-realtime-app',
  recordApp: 'recording-and-save-record-app',
} as const
