import type { DownloadProgressEvent } from '@shared/types/download'
import type { IpcMainSendType as Channel } from '@shared/types/ipc'
import type { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import type { YtDlpErrorEvent } from './downloader'
import type {
  FormatWarmupStatus,
  LinkDownloadProgress,
  LinkQueueState,
  LinkRecognitionResult,
  LinkRetranscriptionState,
  LinkSession,
  LinkTask,
  LinkTranscriptionProgress,
} from './task'
import type { LinkTaskError } from './task-error'

/** What the engine tells the windows about link tasks. */
export interface LinkEvents {
  [Channel.LinkTranscriptionSessionCreated]: { sessionId: string; taskCount: number }
  [Channel.LinkTranscriptionRecognitionStart]: { taskId: string; url: string }
  /** Comes twice: with the title, and again with the formats. */
  [Channel.LinkTranscriptionRecognitionComplete]: {
    taskId: string
    recognition: LinkRecognitionResult
    status: Status
    recognitionAt: number
    formatWarmupStatus: FormatWarmupStatus
  }
  [Channel.LinkTranscriptionRecognitionError]: { taskId: string; error: LinkTaskError }
  /** The file may still have its extension to come. */
  [Channel.LinkTranscriptionDownloadStart]: {
    taskId: string
    filename: string
    filepath: string
    retryAttempts: number
  }
  [Channel.LinkTranscriptionDownloadProgress]: { taskId: string; progress: LinkDownloadProgress }
  [Channel.LinkTranscriptionTranscriptionProgress]: {
    taskId: string
    progress: LinkTranscriptionProgress
    attemptId: string
  }
  [Channel.LinkTranscriptionDownloadComplete]: { taskId: string; filepath: string; retryAttempts: number }
  /** No further retry follows. */
  [Channel.LinkTranscriptionDownloadError]: { taskId: string; error: LinkTaskError; retryAttempts: number }
  [Channel.LinkTranscriptionDownloadQueued]: { taskId: string; queuePosition: number }
  /** Without a state, the task has left its queue. */
  [Channel.LinkTranscriptionQueueStateUpdate]: { taskId: string; queueState?: LinkQueueState }
  [Channel.LinkTranscriptionTaskStatusUpdate]: {
    taskId: string
    status: Status
    retryAttempts?: number
    attemptId?: string
    transcriptId?: string
    error?: LinkTaskError
  }
  /** Without a state, the new transcript has been stored. */
  [Channel.LinkTranscriptionRetranscriptionStateUpdate]: {
    taskId: string
    state?: LinkRetranscriptionState
    attemptId?: string
  }
  [Channel.LinkTranscriptionSessionStatusUpdate]: {
    sessionId: string
    status: LinkSession['status']
    tasks: Pick<LinkTask, 'id' | 'status' | 'error' | 'retryAttempts'>[]
  }
  [Channel.LinkTranscriptionTaskDeleted]: { taskId: string; sessionId: string; remainingTasks: number }

  /** The program that fetches links is being installed. */
  [Channel.YtDlpDownloadProgress]: DownloadProgressEvent
  [Channel.YtDlpDownloadFinish]: { success: true }
  [Channel.YtDlpError]: YtDlpErrorEvent
}
