import type { RealtimeClosePayload, RealtimeData } from '@shared/live/stream-group'
import type { IpcMainSendType as Channel } from '@shared/types/ipc'
import type { DictationRuntimeState } from './system'

export type DictationRunClose = RealtimeClosePayload
export interface DictationRunError extends DictationRunClose {
  /** May be a translation key. */
  error: string
}

/** What a change of state says beside the state itself. */
export interface DictationChangedState extends Partial<DictationRuntimeState> {
  /** May be a translation key. */
  error?: string
  /** The text could not be typed, and is on the clipboard. */
  fallbackToClipboard?: boolean
  /** The text has reached the user, typed or copied. */
  isDelivered?: boolean
  /** Nobody has typed the text yet: the main window does, once it is post-processed. */
  requiresTextInput?: boolean
  /** The dictation that such a text belongs to. */
  dictationId?: number
}

export interface DictationStateChange {
  type: 'started' | 'stopped' | 'cancelled' | 'start-failed' | 'error'
  /** Absent when the cancel key tells of its own work. */
  state?: DictationChangedState
  timestamp?: number
}

export enum DictationStatus {
  Idle = 'idle',
  Starting = 'starting',
  Recording = 'recording',
  Processing = 'processing',
  /** An AI service has the text. */
  Rewriting = 'rewriting',
  Inputting = 'inputting',
  /** The text could not be typed, and is on the clipboard. */
  Copied = 'copied',
  Error = 'error',
}

export interface DictationEvents {
  [Channel.DictationRunning]: undefined
  [Channel.DictationRunData]: RealtimeData
  [Channel.DictationRunPause]: RealtimeData | null
  [Channel.DictationRunError]: DictationRunError
  [Channel.DictationRunClose]: DictationRunClose
  [Channel.DictationStateChanged]: DictationStateChange
  /** To the main window alone, as is the next. */
  [Channel.StreamingInputError]: { sessionId: string; error: string }
  [Channel.StreamingInputAborted]: { sessionId: string }
  /** The main window's microphone records for that dictation until it is told to stop, and then says so. */
  [Channel.DictationMicrophone]: { dictationId: number; isOn: boolean }
  /** To the main window alone: the user sees that he is heard, or that he is heard no more. */
  [Channel.DictationHearing]: { isOn: boolean }
  /** To the main window alone: the user waits no longer for an AI service. */
  [Channel.DictationRewritingEnd]: undefined
  /** The ids of the shortcuts that are bound. */
  [Channel.ShortcutCustomRegistered]: string[]
  [Channel.ShortcutCustomError]: { error: string; shortcutId?: string }

  // To the dictation window alone.
  [Channel.DictationStatusChange]: { status: DictationStatus }
  [Channel.DictationRealtimeMode]: { realtimeDictation: boolean }
  [Channel.DictationRecordingStart]: undefined
  [Channel.DictationRecordingStop]: undefined
  [Channel.DictationTranscription]: { text: string }
  [Channel.DictationError]: { error: string }
  /** Of the microphone that is dictated into, from 0 to 100. */
  [Channel.DictationVolume]: { volume: number }
  [Channel.DictationDebugMode]: { enabled: boolean }
}
