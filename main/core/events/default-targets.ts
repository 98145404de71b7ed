/*
 * Decides which windows get an event when its sender names none. Rows of windows and channels are
 * flattened once, at load, into a map from channel to windows, which `dispatch` consults for each
 * event. The windows listed are a preference, not a limit: when none of them is open, `dispatch`
 * turns to every window.
 */
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { Windows } from '@shared/types/windows'

const { MainWindow: Main, CaptionWindow: Caption, DictationWindow: Dictation, GlobalRealtimeWindow: Global } = Windows

/**
 * `family` can be called above its declaration because function declarations are hoisted; as a
 * `const` arrow it would throw here at load.
 */
const MAIN_WINDOW_EVENTS = [
  Channel.WhisperRunData,
  Channel.WhisperRunProgress,
  Channel.WhisperRunClose,
  Channel.WhisperRunError,
  Channel.TranscriptionSlotAvailable,
  Channel.DownloadProgress,
  Channel.LinkTranscriptionSessionCreated,
  Channel.LinkTranscriptionRecognitionStart,
  Channel.LinkTranscriptionRecognitionError,
  Channel.LinkTranscriptionRecognitionComplete,
  Channel.LinkTranscriptionDownloadQueued,
  Channel.LinkTranscriptionQueueStateUpdate,
  Channel.LinkTranscriptionTaskStatusUpdate,
  Channel.LinkTranscriptionDownloadError,
  Channel.LinkTranscriptionDownloadProgress,
  Channel.LinkTranscriptionDownloadComplete,
  Channel.LinkTranscriptionDownloadStart,
  Channel.LinkTranscriptionSessionStatusUpdate,
  Channel.TranslationManualJobUpdated,
  Channel.PerformanceBenchmarkSample,
  Channel.MicrophonesChanged,
  ...family('user.', 'shortcut.custom.', 'ytdlp.', 'updater.'),
]

/** Every channel whose name begins with one of the prefixes. */
function family(...prefixes: string[]): Channel[] {
  // The closing dot of a prefix matters: "updater." does not match a name that begins with
  // "updater-". A prefix that matches nothing adds no route and raises no error.
  return Object.values(Channel).filter((channel) => prefixes.some((prefix) => channel.startsWith(prefix)))
}

/**
 * A channel belongs in one row. If two rows hold it, the later one replaces the windows of the
 * earlier; they are not merged.
 */
const ROUTES: [Windows[], Channel[]][] = [
  [[Main], MAIN_WINDOW_EVENTS],
  [[Main, Caption], family('whisper.stream.', 'realtime-microphone.', 'realtime-app.')],
  [[Main, Global], family('global-realtime.')],
  [
    [Main, Dictation],
    [...family('dictation.run.'), Channel.DictationRunning],
  ],
  [[Caption, Global], [Channel.TranslationStateChanged]],
  [
    [Main, Caption, Global],
    [
      Channel.RealtimeSessionContentDelta,
      Channel.RealtimeTranslationResult,
      Channel.RealtimeTranslationError,
      Channel.TranslationOpusMtRuntimeStateChanged,
    ],
  ],
]

/** A channel without an entry goes to every window. */
export const CHANNEL_DEFAULT_TARGETS: ReadonlyMap<string, readonly Windows[]> = new Map(
  ROUTES.flatMap(([targets, channels]) => channels.map((channel) => [channel, targets] as const)),
)
