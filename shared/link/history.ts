import type {
  LinkTranscriptionTaskStatus,
  LinkTranscriptionTranscriptStatus,
  WaitsFor,
} from '@shared/types/record-status'
import type { Segment } from '@shared/types/segment'
import type { TranscribeParams } from '@shared/types/whisper'
import type { LinkMediaFormat, LinkRecognitionResult } from './task'

// The link history's rows, as pages get them. Times are exact to the second.

export interface LinkHistoryTask {
  id: string
  createdAt: Date
  updatedAt: Date
  /** The last change that found the task completed. */
  completedAt: Date | null
  url: string
  platform: string | null
  videoId: string | null
  title: string | null
  thumbnail: string | null
  /** Seconds. */
  duration: number | null
  uploader: string | null
  recognitionAt: Date | null
  recognition: LinkRecognitionResult | null
  selectedFormat: LinkMediaFormat | null
  /** Of the last transcription that succeeded. */
  transcriptionParamsSnapshot: TranscribeParams | null
  /** Empty without a file. */
  downloadedFilePath: string | null
  status: LinkTranscriptionTaskStatus
  errorType: string | null
  /** To be read with `parseStoredTaskError`. */
  errorMessage: string | null
  waitsFor: WaitsFor | null
  retryAttempts: number
  skipTranscription: boolean
  /** Empty without a transcript. */
  transcriptId: string | null
  spaceId: number
}

export interface LinkTranscript {
  id: string
  createdAt: Date
  updatedAt: Date
  taskId: string
  status: LinkTranscriptionTranscriptStatus
  language: string | null
  wordCount: number
  /** Seconds. */
  duration: number | null
  excerpt: string | null
  /** The note that this transcript was last exported to. */
  mediaId: number | null
  runHistoryId: number | null
  schemaVersion: number
  segments: Segment[]
  fullText: string | null
}

export interface LinkHistoryFilter {
  spaceId?: number
  status?: LinkTranscriptionTaskStatus[]
  platform?: string[]
  startDate?: Date
  endDate?: Date
  /** Looked for in links and titles. "%" and "_" stand for any text and any character. */
  search?: string
  limit?: number
  offset?: number
}

/** The groups that have rows, in this order. */
export type LinkHistoryDateGroup = 'today' | 'yesterday' | 'thisWeek' | 'earlierThisMonth' | 'older'

export interface LinkHistoryStats {
  total: number
  completed: number
  /** Cancelled ones included. */
  failed: number
  inProgress: number
  byPlatform: Record<string, number>
}
