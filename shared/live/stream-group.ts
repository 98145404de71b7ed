import type { IpcMainSendType as Channel } from '@shared/types/ipc'
import type { Media } from '@shared/types/records'
import type { RealtimeParams } from '@shared/types/whisper'
import type { LiveFailure, RealtimeSessionContentDelta } from './session-content'
import type { RealtimeSessionControlCommand } from './session-control'

/** Where words lie in the sound, in milliseconds. */
export interface SoundSpan {
  startMs: number
  endMs: number
}

/** Recognised text: a preview replaces the one before it, new text is there to stay. */
export interface RealtimeData {
  text: string
  isNew: boolean
  /** Of new text that went through the aggregator. */
  commitId?: string
  /** Of new text, where the engine knows it. */
  span?: SoundSpan
}

type RealtimeSendAudioReason = 'paused' | 'error' | 'closed' | 'capture-engine-bypass'

export interface RealtimeSendAudioResult {
  accepted: boolean
  reason?: RealtimeSendAudioReason
}

/** What a page knows of the note that a session will become. */
export interface LiveNote {
  params: RealtimeParams
  /** The scene that it is listened to with. */
  realtimePreset?: string
  spaceId?: number
}

/** Without a stage, the session is live. */
export type RealtimeRunningPayload = { stage: string } | null

export interface RealtimeOverloadPayload {
  type: 'overload_warning'
  backlogSec: number
  thresholdSec: number
  maxBacklogSec: number
  /** Old sound has been left out. */
  droppedAudio: boolean
}

export interface RealtimeClosePayload {
  log: string
  latestRealtimeData: RealtimeData
  /** Absent when nothing was saved. */
  saveFilePath?: string
  /** The recording failed before the session ended, which went on without it. */
  isCutShort?: boolean
  /** Absent when none was made: what there is of the session is then among the interrupted recordings. */
  newMedia?: Media
  args?: string[]
}

export interface RealtimeErrorPayload extends RealtimeClosePayload, LiveFailure {}

export interface RealtimeEvents {
  [Channel.WhisperStreamData]: RealtimeData
  [Channel.WhisperStreamRunning]: RealtimeRunningPayload
  [Channel.WhisperStreamClose]: RealtimeClosePayload
  [Channel.WhisperStreamError]: RealtimeErrorPayload
  [Channel.RealtimeMicrophoneData]: RealtimeData
  [Channel.RealtimeMicrophoneRunning]: RealtimeRunningPayload
  [Channel.RealtimeMicrophoneOverload]: RealtimeOverloadPayload
  [Channel.RealtimeMicrophoneClose]: RealtimeClosePayload
  [Channel.RealtimeMicrophoneError]: RealtimeErrorPayload
  [Channel.RealtimeAppData]: RealtimeData
  [Channel.RealtimeAppRunning]: RealtimeRunningPayload
  [Channel.RealtimeAppOverload]: RealtimeOverloadPayload
  [Channel.RealtimeAppClose]: RealtimeClosePayload
  [Channel.RealtimeAppError]: RealtimeErrorPayload
  [Channel.GlobalRealtimeData]: RealtimeData
  [Channel.GlobalRealtimeRunning]: RealtimeRunningPayload
  [Channel.GlobalRealtimeOverload]: RealtimeOverloadPayload
  [Channel.GlobalRealtimeClose]: RealtimeClosePayload
  [Channel.GlobalRealtimeError]: RealtimeErrorPayload
  [Channel.RealtimeSessionContentDelta]: RealtimeSessionContentDelta
  [Channel.RealtimeSessionControlCommand]: RealtimeSessionControlCommand
}
