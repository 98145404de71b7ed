import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import type { TranscribeParams } from '@shared/types/whisper'
import type { LinkTaskError } from './task-error'

// A link task as the engine keeps it and as pages get it. Times are milliseconds since the epoch, sizes are bytes.

export enum DownloadProgressType {
  /** Nothing was reported yet. */
  Initializing = 'initializing',
  SingleDownload = 'single-download',
  VideoDownload = 'video-download',
  AudioDownload = 'audio-download',
  /** A broadcast, which has no size. */
  Recording = 'recording',
  /** Its site cannot be reached, or shows nothing of it at the moment. */
  Reconnecting = 'reconnecting',
  /** Picture and sound are being joined; the percentage is then at least 95. */
  MergeProcessing = 'merge-processing',
}

export interface LinkDownloadProgress {
  percentage: number
  downloadedBytes: number
  totalBytes?: number
  /** Bytes a second. */
  speed?: number
  /** Seconds, both. */
  elapsedTime: number
  estimatedTime?: number
  progressType?: DownloadProgressType
}

export interface LinkMediaFormat {
  formatId: string
  displayName: string
  ext: string
  filesize?: number
  /** The total bit rate, in kbit/s. */
  tbr?: number
  height?: number
  width?: number
  hasAudio: boolean
  hasVideo: boolean
  audioLanguage?: string
  audioLanguageName?: string
  /** The sound to be joined with a picture that has none. */
  selectedAudioFormat?: LinkMediaFormat
}

export interface LinkRecognitionResult {
  supported: boolean
  title?: string
  /** Seconds. */
  duration?: number
  thumbnail?: string
  uploader?: string
  /** One of the known services, else the link's host. */
  platform?: string
  /** It was still being broadcast when the link was read, and its recording has not ended. */
  isLive?: true
  /** The folders in which its recording lies, until that has ended. */
  recordedIn?: string[]
  /** Absent until the list of formats is known. */
  formats?: LinkMediaFormat[]
  error?: LinkTaskError
}

export interface LinkQueueState {
  stage: 'download' | 'transcription'
  /** 1 for the next to start. */
  position: number
}

export interface LinkTranscriptionProgress {
  percentage: number
  stage: 'preparing' | 'transcribing' | 'finalizing'
}

export interface LinkRetranscriptionState {
  status: 'running' | 'cancelled' | 'failed'
  error?: LinkTaskError
}

export interface LinkInitialTranscriptionPlan {
  /** Keep only the downloaded file. */
  skipTranscription: boolean
  transcriptionParams?: Partial<TranscribeParams>
}

/** "idle": the list of formats is not fetched, since the best sound is downloaded without it. */
export type FormatWarmupStatus = 'idle' | 'loading' | 'ready' | 'error'

export interface LinkTask {
  id: string
  url: string
  status: Status
  /** Automatic retries of the download under way. */
  retryAttempts: number
  skipTranscription: boolean
  /** True until somebody has decided what happens after the download. */
  pendingInitialTranscriptionConfig: boolean
  initialTranscriptionPlan?: LinkInitialTranscriptionPlan
  createdAt: number
  updatedAt: number
  recognition?: LinkRecognitionResult
  recognitionAt?: number
  formatWarmupStatus?: FormatWarmupStatus
  selectedFormat?: LinkMediaFormat
  error?: LinkTaskError
  downloadProgress?: LinkDownloadProgress
  downloadedFilePath?: string
  queueState?: LinkQueueState
  transcriptionProgress?: LinkTranscriptionProgress
  /** The run whose events count. */
  transcriptionAttemptId?: string
  /** A task that has a transcript is transcribed anew, and keeps the old one until the new one is stored. */
  transcriptId?: string
  retranscriptionState?: LinkRetranscriptionState
}

/** A task as the windows hold it. */
export interface LinkTranscriptionTask extends LinkTask {
  /** Changes when there is a new transcript to show. */
  transcriptionPreviewRefreshToken?: number
}

/** The tasks that one request created. */
export interface LinkSession {
  sessionId: string
  tasks: LinkTask[]
  status: 'active' | 'completed' | 'cancelled'
  createdAt: number
}

/** "task" ends the whole task; "currentOperation" takes it back a step, where it waits for the user. */
export type LinkCancelIntent = 'task' | 'currentOperation'

export interface LinkCancelResult {
  outcome: 'cancelled' | 'noop' | 'alreadyCompleted'
  /** Null for a task that the engine does not hold. */
  status: Status | null
  reason?: 'downloadCompleted'
}

export interface LinkReconciliationSummary {
  scanned: number
  markedError: number
  skippedActive: number
  transcriptMarkedError: number
  failed: number
  /** Those that go on by themselves. */
  resumed: number
}

export type LinkExportMode = 'default' | 'overwrite' | 'reExport'

export interface LinkExportResult {
  /** "conflict": exported before, and nothing was written. */
  type: 'conflict' | 'overwritten' | 'reExported' | 'created'
  mediaId: number
  runHistoryId: number
}

export const LINK_TRANSCRIPTION_RUNNING_STATUSES: readonly Status[] = [
  Status.Recognizing,
  Status.Downloading,
  Status.Transcribing,
]

/** The task waits for the user. */
export const MANUAL_PENDING_STATUSES: readonly Status[] = [Status.PrepareDownload, Status.PrepareTranscription]

export function isLinkTranscriptionRunningStatus(status: Status): boolean {
  return LINK_TRANSCRIPTION_RUNNING_STATUSES.includes(status)
}

type RunningFields = Pick<LinkTask, 'status' | 'retranscriptionState'>

/** A task that only waits for its turn to download does not count. */
export function isLinkTranscriptionTaskRunning({ status, retranscriptionState }: RunningFields): boolean {
  return isLinkTranscriptionRunningStatus(status) || retranscriptionState?.status === 'running'
}

/** It lacks something, and the engine goes on with it once that is there again. */
export function isHeldUp({ status, error }: { status: Status; error?: Pick<LinkTaskError, 'waitsFor'> }): boolean {
  return status === Status.Error && error?.waitsFor !== undefined
}

/** Somebody works on the task, or it waits for its turn or for what holds it up. After a restart it is taken up again. */
export function goesOnByItself(task: LinkTask): boolean {
  return isLinkTranscriptionTaskRunning(task) || task.queueState !== undefined || isHeldUp(task)
}

export function hasRunningLinkTranscriptionTasks(tasks: Iterable<RunningFields>): boolean {
  return [...tasks].some(isLinkTranscriptionTaskRunning)
}

/** With these the engine refuses to start a transcription, before it has changed anything. */
export const LINK_TRANSCRIPTION_START_TRANSCRIPTION_ERROR_MESSAGE = {
  TASK_NOT_FOUND: 'Task not found',
  TASK_NOT_READY: 'Task is not ready for transcription',
  DOWNLOADED_FILE_NOT_FOUND: 'Downloaded file not found',
  ALREADY_RUNNING: 'Transcription already running',
} as const

export const LINK_TRANSCRIPTION_START_TRANSCRIPTION_IMMEDIATE_ERROR_SET: ReadonlySet<string> = new Set(
  Object.values(LINK_TRANSCRIPTION_START_TRANSCRIPTION_ERROR_MESSAGE),
)

export function isLinkTranscriptionStartTranscriptionImmediateError(failure: unknown): boolean {
  const message = failure instanceof Error ? failure.message : String(failure)
  return LINK_TRANSCRIPTION_START_TRANSCRIPTION_IMMEDIATE_ERROR_SET.has(message)
}

export function createTranscriptionAttemptId(): string {
  // Only secure pages have the first.
  return globalThis.crypto?.randomUUID?.() ?? `${Date.now()}-${Math.random().toString(36).slice(2)}`
}
