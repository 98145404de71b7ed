import type { AudioArchivePreset } from '@shared/constants/audio-archive'
import type { RecordingMode } from './enums'
import type { IpcMainSendType as Channel } from './ipc'
import type { LiveScope } from './live-scope'

/** What is recorded, and by which screen. */
export const RECORDING_SCENES = [
  'microphone-record',
  'app-record',
  'realtime-microphone',
  'realtime-app',
  'global-realtime',
] as const
export type RecordingScene = (typeof RECORDING_SCENES)[number]

/** Where a recording lies until it is saved. Without a strategy that is its save folder. */
export const TEMP_FILE_STRATEGIES = ['central-recovery-dir', 'save-location-temp-dir'] as const
export type TempFileStrategy = (typeof TEMP_FILE_STRATEGIES)[number]

/** Where and how a recording is saved. A window makes it, and the main process checks it. */
export interface SaveInfo {
  /** False: nothing is written or checked. */
  isSave: boolean
  /** The folder of the final file. */
  saveLocation: string
  /** Both names are plain file names. */
  tempFileName: string
  saveFileName: string
  recordingMode: RecordingMode
  /** "balanced" when absent. */
  audioArchivePreset?: AudioArchivePreset
  /** Frames per second of a film that the capture engine makes. */
  frameRate?: number
  /** The one that the capture engine hears from the first moment on. */
  microphone?: string
  /** Without it, an interrupted recording is not offered at the next start. */
  recovery?: { scene: RecordingScene; tempFileStrategy?: TempFileStrategy }
}

/** Samples without a header. */
export interface RawPcm {
  sampleRate: number
  channels: number
  /** Anything but "s16le" is read as 32-bit floats. */
  sampleFormat: string
}

export type RecordingStorageReason =
  | 'target_not_directory'
  | 'target_not_writable'
  | 'recovery_not_directory'
  | 'recovery_not_writable'
  | 'disk_space_insufficient'
  | 'unknown'

/** Whether the folders of a recording can take it. */
export type RecordingStorageResult =
  | { valid: true; requiredBytes?: number; spaceCheckSkipped?: boolean }
  | {
      valid: false
      reason: RecordingStorageReason
      /** A translation key. */
      messageKey: string
      /** The folder that failed. */
      path: string
      availableBytes?: number
      requiredBytes?: number
    }

/** The record of a recording whose final file is not made yet. Times are ISO-8601. */
export interface RecordingRecoverySession {
  sessionId: string
  scene: RecordingScene
  recordingMode: RecordingMode
  status: 'recording' | 'finalizing' | 'failed'
  startedAt: string
  updatedAt: string
  saveLocation: string
  /** A folder that belongs to this recording alone. */
  tempDirPath?: string
  tempFilePath: string
  tempFileName: string
  finalFileName: string
  finalFilePath: string
  /** Where it is being recovered to. */
  outputFolder?: string
  sessionFilePath: string
  mimeType: string | null
  lastStopReason: string | null
  lastError: string | null
  audioArchivePreset?: AudioArchivePreset
  /** Set when the temporary file holds bare samples. */
  rawPcm?: RawPcm
}

export interface PendingRecording extends RecordingRecoverySession {
  /** Bytes. 0 when only the words of a live session are left. */
  tempFileSize: number
}

export interface FailedRecovery {
  sessionId: string
  message: string
}

export interface RecoveryResult {
  recovered: { sessionId: string; outputPath: string; outputDirectoryPath: string; mediaId: number }[]
  failed: FailedRecovery[]
}

export interface DiscardResult {
  discarded: string[]
  failed: FailedRecovery[]
}

/** The answer to a start: who captures, and what the window has to do. */
export interface ActiveRecording {
  /** "legacy": the window's media recorder makes the chunks. */
  recordPath: 'capture-engine' | 'legacy'
  /** "display-video-only": the window shows a picture of its own, and sends nothing. */
  previewStrategy: 'display-video-only' | 'renderer-media-recorder'
  sessionId: string
}

/** A screen or window that can be recorded. Pictures are data addresses. */
export interface DesktopSource {
  /** "screen:N:0" or "window:N:0". A program that only its sound tells of is "app:PROCESS:0". */
  id: string
  name: string
  isScreen: boolean
  isApp: boolean
  /** The same source as the capture engine calls it. */
  captureEngineSourceId: string
  img: string
  /** Empty when the window has no icon. */
  appIcon: string
  isImgEmpty: boolean
  isAppIconEmpty: boolean
  bundleId?: string
  /** The desktop asks what to film once recording starts. This only says whose sound goes with it. */
  isFilmedByDesktop?: boolean
}

/** Why the capture engine stopped recording before anybody asked it to. What it wrote until then is there to be saved. */
export interface NativeRecordingEnd {
  /** That of the `ActiveRecording`. */
  sessionId: string
  reason: 'source-closed' | 'engine-failed' | 'disk-full'
  /** For the log. */
  detail: string
}

/** "capture-engine.mic-volume": how loud the microphone of a running capture is, from 0 to 1. */
export interface CaptureMicVolume {
  scope: LiveScope
  rms: number
  peak: number
}

export type MicrophoneState = 'started' | 'stopped' | 'muted' | 'unmuted'

/** "capture-engine.mic-state-changed" */
export interface CaptureMicState {
  scope: LiveScope
  sessionId: string
  state: MicrophoneState
  uid?: string
}

export interface RecordingEvents {
  [Channel.CaptureEngineMicVolume]: CaptureMicVolume
  [Channel.CaptureEngineMicStateChanged]: CaptureMicState
  /** One came or went, or another is the system's choice now. */
  [Channel.MicrophonesChanged]: undefined
  [Channel.RecordingNativeStateChanged]: NativeRecordingEnd
}
