/*
 * Builds link tasks for tests, each complete on its own so that a test names just the fields it
 * cares about. The running task and the stored one share an address pattern and a creation moment,
 * but the first keeps times as numbers and the second as Date objects.
 */
import type { LinkHistoryTask } from '@shared/link/history'
import type { LinkTranscriptionTask } from '@shared/link/task'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'

const CREATED = Date.UTC(2020, 0, 1)

/**
 * Overrides are spread last, so they win over the id and address too, and an explicit undefined
 * replaces a default.
 */
export const aLink = (id: string, fields: Partial<LinkTranscriptionTask> = {}): LinkTranscriptionTask => ({
  id,
  url: `https://media.example/${id}`,
  status: Status.Recognizing,
  retryAttempts: 0,
  skipTranscription: false,
  pendingInitialTranscriptionConfig: false,
  createdAt: CREATED,
  updatedAt: CREATED,
  ...fields,
})

/**
 * Both dates are made anew on each call, so changing one in place leaves other tasks alone.
 */
export const aStoredLink = (id: string, fields: Partial<LinkHistoryTask> = {}): LinkHistoryTask => ({
  id,
  createdAt: new Date(CREATED),
  updatedAt: new Date(CREATED),
  completedAt: null,
  url: `https://media.example/${id}`,
  platform: null,
  videoId: null,
  title: null,
  thumbnail: null,
  duration: null,
  uploader: null,
  recognitionAt: null,
  recognition: null,
  selectedFormat: null,
  transcriptionParamsSnapshot: null,
  downloadedFilePath: '',
  status: Status.Completed,
  errorType: null,
  errorMessage: null,
  waitsFor: null,
  retryAttempts: 0,
  skipTranscription: false,
  transcriptId: '',
  spaceId: 1,
  ...fields,
})
