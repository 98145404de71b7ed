import { RecordingStatus } from '@shared/types/enums'
import type { MediaRow } from '@shared/types/records'

export interface SavedRecording {
  media: MediaRow | null
  /** For the player; empty until there is a file. */
  recordedUrl: string
}

/** What the recording dialogs show of a recording. */
export interface RecordingFields {
  recordingStatus: RecordingStatus
  /** As in "01:05". Pauses don't count. */
  recordingTime: string
  saveRecordingResult: SavedRecording
  /** The recording is over, and its file is being made. */
  processSaveLoading: boolean
}

export const NOTHING_SAVED: SavedRecording = { media: null, recordedUrl: '' }

export const noRecording: RecordingFields = {
  recordingStatus: RecordingStatus.Stopped,
  recordingTime: '00:00',
  saveRecordingResult: NOTHING_SAVED,
  processSaveLoading: false,
}

export const recordingSetters = (set: (change: Partial<RecordingFields>) => void) => ({
  setRecordingStatus: (recordingStatus: RecordingStatus) => set({ recordingStatus }),
  setRecordingTime: (recordingTime: string) => set({ recordingTime }),
  setSaveRecordingResult: (saveRecordingResult: SavedRecording) => set({ saveRecordingResult }),
  setProcessSaveLoading: (processSaveLoading: boolean) => set({ processSaveLoading }),
})
