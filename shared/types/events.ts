import type { BenchmarkSampleEvent } from '@shared/benchmark/runs'
import type { DictationEvents } from '@shared/dictation/events'
import type { LinkEvents } from '@shared/link/events'
import type { RealtimeEvents } from '@shared/live/stream-group'
import type { MenuActionEvent } from '@shared/menu/menu-action'
import type { TrayRuntimeRequest, TrayRuntimeResponse } from '@shared/menu/runtime-state'
import type { TranslationEvents } from '@shared/translation/events'
import type { DownloadProgressEvent } from './download'
import type { DrawnMenuItem } from './drawn-menu'
import type { TranscriptionStage } from './enums'
import type { IpcMainSendType as Channel, CRASH_REPORT_CHANNEL, LOG_CHANNEL } from './ipc'
import type { RecordingEvents } from './recording'
import type { Segment } from './segment'
import type { StoreStateRequest, StoreSyncMessage } from './store-sync'
import type { WatchEvents } from './watch'
import type { Windows } from './windows'

/** The number 7 and the text "7" name the same run. */
export type RunId = number | string

export interface RunProgressEvent {
  runningId: RunId
  /** From 0 to 100. */
  progress: number
  stage?: TranscriptionStage
  /** A translation key, with what it needs. */
  messageKey?: string
  messageParams?: Record<string, unknown>
}

export interface RunMetaEvent {
  runningId: RunId
  segmentationFinalizationMode?: string
  effectiveProcessors?: number
}

export interface RunErrorEvent {
  runId: RunId
  isManualStop: boolean
  /** In the engine's own words. */
  message?: string
  /** Set where the user can do something about the cause. */
  messageKey?: string
  exitCode?: number | null
  log?: string
}

/** Files that the user chose become text. */
interface RunEvents {
  [Channel.WhisperRunData]: (Segment & { runningId: RunId })[]
  [Channel.WhisperRunProgress]: RunProgressEvent
  [Channel.WhisperRunMeta]: RunMetaEvent
  [Channel.WhisperRunLanguageDetect]: { runningId: RunId; language: string; probability: number }
  [Channel.WhisperRunClose]: { runId: RunId; code: number | null; signal: string | null }
  [Channel.WhisperRunError]: RunErrorEvent
  [Channel.TranscriptionSlotAvailable]: undefined
  [Channel.SpeakerDiarizationProgress]: { runHistoryId: number; progress: number }
  [Channel.SpeakerDiarizationComplete]: { runHistoryId: number; speakerCount: number; turnCount: number }
  [Channel.SpeakerDiarizationError]: { runHistoryId: number; error: string }
}

/** Signing in and out, and the answers of the built-in AI service. */
interface AccountEvents {
  [Channel.UserLoginStart]: undefined
  [Channel.UserLoginSuccess]: undefined
  [Channel.UserLoginFailed]: undefined
  [Channel.UserLogout]: undefined
  [Channel.OfficialAiChatChunk]: { requestId: string; chunk: string }
  [Channel.OfficialAiChatClose]: { requestId: string }
  [Channel.OfficialAiChatError]: { requestId: string; error: string }
}

interface ShellEvents {
  [Channel.WindowFocus]: boolean
  [Channel.WindowMax]: boolean
  [Channel.WindowClosed]: Windows
  [Channel.MenuAction]: MenuActionEvent
  [Channel.MenuStateUpdate]: DrawnMenuItem[]
  [Channel.MenuLanguageChange]: string
  [Channel.TrayRuntimeStateRequest]: TrayRuntimeRequest
  [Channel.TrayRuntimeStateResponse]: TrayRuntimeResponse
  [Channel.PendingSavesRequest]: undefined
  [Channel.PendingSavesResponse]: undefined
  [Channel.DownloadProgress]: DownloadProgressEvent
  [Channel.DownloadCUDAProgress]: DownloadProgressEvent
  [Channel.UpdaterAvailable]: { version: string }
  [Channel.UpdaterNotAvailable]: { version: string }
  [Channel.UpdaterDownloadProgress]: { percent: number; transferred: number; total: number }
  [Channel.UpdaterDownloadFinish]: { version: string }
  [Channel.UpdaterError]: { message: string }
}

interface BenchmarkEvents {
  [Channel.PerformanceBenchmarkSample]: BenchmarkSampleEvent
}

/** Also from pages to the main process. */
interface StoreEvents {
  [Channel.StoreStateBroadcast]: StoreSyncMessage | { namespace: string; state: unknown }
  [Channel.StoreStateSync]: StoreSyncMessage
  [Channel.StoreStateRequest]: StoreStateRequest
  [Channel.StoreStateResponse]: StoreSyncMessage
  [LOG_CHANNEL]: string
  [CRASH_REPORT_CHANNEL]: string | Uint8Array
}

/**
 * What each event carries: one value, or `undefined` for nothing. An event can be sent and heard only once it has its
 * row here, so a feature begins by adding its own.
 */
export interface EventPayloads
  extends AccountEvents,
    BenchmarkEvents,
    DictationEvents,
    RunEvents,
    ShellEvents,
    StoreEvents,
    LinkEvents,
    RealtimeEvents,
    RecordingEvents,
    TranslationEvents,
    WatchEvents {}

export type EventChannel = keyof EventPayloads

type ArgumentsByChannel = {
  [Name in EventChannel]: EventPayloads[Name] extends undefined ? [] : [payload: EventPayloads[Name]]
}

export type EventArguments<Name extends EventChannel> = ArgumentsByChannel[Name]

/** An event as it travels: its channel, then what it carries. */
export type AppEvent = { [Name in EventChannel]: [channel: Name, ...ArgumentsByChannel[Name]] }[EventChannel]

export type SendEvent = (...event: AppEvent) => void
