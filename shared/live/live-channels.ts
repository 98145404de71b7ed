/*
 * Maps the same five session events (data, running, overload, close and error) to the IPC channels
 * of each live group. Code that is handed one of these groups can subscribe by event name without
 * knowing which session type or engine is behind it.
 */
import { IpcMainSendType as Channel } from '@shared/types/ipc'

const microphone = {
  data: Channel.RealtimeMicrophoneData,
  running: Channel.RealtimeMicrophoneRunning,
  overload: Channel.RealtimeMicrophoneOverload,
  close: Channel.RealtimeMicrophoneClose,
  error: Channel.RealtimeMicrophoneError,
} as const

/**
 * Overload shares its channel with the other microphone engine, so a listener there cannot tell
 * the two apart by channel alone.
 */
const whisperMicrophone = {
  data: Channel.WhisperStreamData,
  running: Channel.WhisperStreamRunning,
  overload: Channel.RealtimeMicrophoneOverload,
  close: Channel.WhisperStreamClose,
  error: Channel.WhisperStreamError,
} as const

const app = {
  data: Channel.RealtimeAppData,
  running: Channel.RealtimeAppRunning,
  overload: Channel.RealtimeAppOverload,
  close: Channel.RealtimeAppClose,
  error: Channel.RealtimeAppError,
} as const

const global = {
  data: Channel.GlobalRealtimeData,
  running: Channel.GlobalRealtimeRunning,
  overload: Channel.GlobalRealtimeOverload,
  close: Channel.GlobalRealtimeClose,
  error: Channel.GlobalRealtimeError,
} as const

/** Where the sessions of each group are told of. Only the microphone's two engines have events of their own. */
export const LIVE_CHANNELS = { microphone, whisperMicrophone, app, global }

export type LiveChannels = (typeof LIVE_CHANNELS)[keyof typeof LIVE_CHANNELS]
