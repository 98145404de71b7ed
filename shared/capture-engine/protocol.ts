import type { MicrophoneState, RawPcm } from '@shared/types/recording'

// What the main process and the program "quillmere-capture-engine" say to each other: one JSON object on each line.
// "serve" answers requests on its standard output. "capture" writes samples there, events to its standard error,
// and takes commands from its standard input.

export type CaptureMethod =
  | 'health.ping'
  | 'capabilities.get'
  | 'permissions.get'
  | 'permissions.request'
  | 'permissions.openSettings'
  | 'sources.list'
  | 'sources.resolve'
  | 'sources.preview'
  | 'capture.preflight'
  | 'microphones.list'

export interface ImageAsset {
  mimeType: string
  dataBase64: string
  width: number
  height: number
}

export interface CaptureEngineSource {
  /** "screen:N", "window:N", "app:PROCESS", or "app:PROCESS:NAME" for one in a sandbox, as "--source" takes it. */
  uiSourceId: string
  sourceKind: 'screen' | 'window' | 'app'
  displayName: string
  appName?: string
  nativeTargetRef: { bundleId?: string; processId?: number }
  logo?: ImageAsset
  thumbnail?: ImageAsset
}

export interface SourceListOptions {
  'include-logo'?: boolean
  'include-thumbnail'?: boolean
  /** Only the programs that play something, which the sound server knows on any desktop. */
  'only-playing'?: boolean
}

export interface CaptureMicrophone {
  uid: string
  name: string
  manufacturer: string
  isDefault: boolean
  /** In the system's settings, or by a key of the headset. */
  isMuted: boolean
}

export const MICROPHONES_CHANGED = 'microphone.devicesChanged'
/** The server that was lost answers again, or another one in its place. `clients` are the processes that it serves. */
export const SOUND_SERVER_RETURNED = 'soundServer.returned'

/** What one capture is started with. The target is the first of `micOnly`, `global` and `sourceId` that is set. */
export interface CaptureOptions {
  sourceId?: string
  global?: boolean
  micOnly?: boolean
  /** A window whose program cannot be told brings the whole system's sound, not silence. */
  allowFallback?: boolean
  outputFormat?: RawPcm
  micUID?: string
  /** Where a Wayland desktop shows what its user has chosen: the number of a stream of PipeWire. */
  pictureNode?: number
  /** A film of the source is written here while it is captured. */
  recordingOutputPath?: string
  /** Frames per second of that film. */
  frameRate?: number
}

export function captureArguments(options: CaptureOptions): string[] {
  const {
    sourceId,
    global,
    micOnly,
    allowFallback,
    outputFormat,
    micUID,
    pictureNode,
    recordingOutputPath,
    frameRate,
  } = options
  const target = micOnly ? ['--mic-only'] : global ? ['--global'] : sourceId ? ['--source', sourceId] : []
  return [
    'capture',
    ...target,
    ...(allowFallback ? ['--allow-fallback'] : []),
    ...(outputFormat
      ? [
          ...['--sample-rate', String(outputFormat.sampleRate)],
          ...['--channels', String(outputFormat.channels)],
          ...['--format', outputFormat.sampleFormat],
        ]
      : []),
    ...(micUID ? ['--mic-uid', micUID] : []),
    ...(pictureNode === undefined ? [] : ['--picture-node', String(pictureNode)]),
    ...(recordingOutputPath ? ['--record-output', recordingOutputPath] : []),
    ...(frameRate ? ['--frame-rate', String(frameRate)] : []),
  ]
}

export const CAPTURE_SWITCHES = ['--mic-only', '--global', '--allow-fallback']

export interface CaptureCommands {
  stop: Record<never, never>
  /** What is filmed has gone. */
  'picture.end': Record<never, never>
  pause: Record<never, never>
  resume: Record<never, never>
  'mic.start': { uid?: string }
  'mic.stop': Record<never, never>
  'mic.switch': { uid: string }
  'mic.mute': Record<never, never>
  'mic.unmute': Record<never, never>
}
export type CaptureCommandName = keyof CaptureCommands

export interface CaptureError {
  type: string
  retryable: boolean
  fallbackAvailable: boolean
  details?: { reason?: string; error?: string }
}

interface MicrophoneChange {
  sessionId: string
  uid?: string
}

/** The events of a capture, and what each carries. */
export interface CaptureEvents extends Record<`mic.${MicrophoneState}`, MicrophoneChange> {
  'capture.ready': { sessionId: string; [detail: string]: unknown }
  'capture.metrics': Record<string, unknown>
  /** All that was recorded before the pause has been written. */
  'capture.paused': { sessionId: string }
  /** `rms` and `peak` run from 0 to 1. */
  'capture.micVolume': { sessionId: string; rms: number; peak: number }
  /** Comes before "capture.ended", when the film is whole. */
  'capture.recordingFinished': { sessionId: string; outputPath: string }
  'capture.ended': { sessionId: string; reason: 'stopped' | 'source-closed' }
  'capture.error': CaptureError
  'capture.warning': { type: string; message: string }
}
export type CaptureEventName = keyof CaptureEvents
