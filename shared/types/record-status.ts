// The values of the status columns. They are stored, so they never change.

export enum LinkTranscriptionTaskStatus {
  Recognizing = 'recognizing',
  PrepareDownload = 'prepareDownload',
  Downloading = 'downloading',
  PrepareTranscription = 'prepareTranscription',
  Transcribing = 'transcribing',
  Completed = 'completed',
  Cancelled = 'cancelled',
  Error = 'error',
}

export enum LinkTranscriptionTranscriptStatus {
  Processing = 'processing',
  Completed = 'completed',
  Error = 'error',
}

export enum WatchConfigStatus {
  Active = 'active',
  Paused = 'paused',
}

export enum WatchConfigPauseReason {
  /** Only new files are left alone. */
  User = 'user',
  /** The files that waited are to wait as well. */
  UserWithTasks = 'user_tasks',
  SpaceSwitch = 'space_switch',
  Error = 'error',
}

export enum WatchTaskStatus {
  Pending = 'pending',
  Duplicate = 'duplicate',
  Converting = 'converting',
  Transcribing = 'transcribing',
  Cancelling = 'cancelling',
  Cancelled = 'cancelled',
  Completed = 'completed',
  Failed = 'failed',
  Skipped = 'skipped',
}
