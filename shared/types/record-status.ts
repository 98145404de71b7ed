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

/**
 * What a file in line, a watched file or a link can't go on without. It goes on by itself once that is there, and what the
 * user reads is made from this.
 */
export enum WaitsFor {
  /** The recording itself, which has gone or can't be read. */
  File = 'file',
  /** The watched folder, or the one for downloads. */
  Folder = 'folder',
  ExportFolder = 'export_folder',
  /** On the disk of the application's own files. */
  Room = 'room',
  Model = 'model',
  Connection = 'connection',
}
