import type { CaptionFormat } from '@shared/export/formats'
import type { IpcMainSendType as Channel } from './ipc'
import { type WatchConfigPauseReason, type WatchConfigStatus, WatchTaskStatus } from './record-status'
import type { CommonRecord } from './records'
import type { Segment } from './segment'
import type { TranscribeParams } from './whisper'

/** A watched folder. */
export interface WatchConfig extends CommonRecord {
  spaceId: number
  folderPath: string
  name: string
  whisperParams: TranscribeParams
  recursive: boolean
  recursiveIncludeHidden: boolean
  autoExport: boolean
  /** A `CaptionFormat`; any other text exports plain text. */
  exportFormat: string | null
  /** Empty means the folder of the source file. */
  exportPath: string | null
  deleteSourceFile: boolean
  systemNotification: boolean
  status: WatchConfigStatus
  pauseReason: WatchConfigPauseReason | null
}

/** In all spaces together. */
export const MOST_WATCH_CONFIGS = 20

/** A media file that was found in a watched folder. */
export interface WatchTask extends CommonRecord {
  watchConfigId: number
  filePath: string
  fileName: string
  /** Stands for the sound that was heard (`main/core/same-file.ts`); empty when nobody could read it. */
  fileHash: string
  /** Bytes. */
  fileSize: number
  /** Seconds; 0 until the file has been converted. */
  fileDuration: number
  wavFilePath: string | null
  status: WatchTaskStatus
  /** Percent. */
  progress: number
  /** A translation key, or an English text. A completed task has one when its automatic export failed. */
  errorMessage: string | null
  duplicateTaskId: number | null
  startedAt: string | null
  completedAt: string | null
  /** What the automatic export wrote last. */
  exportedFilePath: string | null
  /** The folder may have other settings by now. Nothing until it is heard. */
  heardWith: TranscribeParams | null
  transcripts: Segment[] | null
}

/** As lists hold it. */
export type WatchTaskBrief = Omit<WatchTask, 'heardWith' | 'transcripts'>

const { Pending, Cancelling, Converting, Transcribing } = WatchTaskStatus
const { Cancelled, Completed, Failed, Duplicate, Skipped } = WatchTaskStatus

/** An engine or the converter is at work. */
export const RUNNING_WATCH_TASK_STATUSES: readonly WatchTaskStatus[] = [Converting, Transcribing]
/** Running, or about to stop. */
export const BUSY_WATCH_TASK_STATUSES: readonly WatchTaskStatus[] = [Cancelling, Converting, Transcribing]
export const ACTIVE_WATCH_TASK_STATUSES: readonly WatchTaskStatus[] = [Pending, Cancelling, Converting, Transcribing]
export const FINISHED_WATCH_TASK_STATUSES: readonly WatchTaskStatus[] = [
  Cancelled,
  Completed,
  Failed,
  Duplicate,
  Skipped,
]

/** Media that a look through a folder has found. */
export interface ScannedFile {
  path: string
  name: string
  /** Bytes. */
  size: number
}

/** A folder that got files while nobody watched it. It is watched again once the user has chosen among them. */
export interface StartupPendingConfig {
  config: WatchConfig
  newFiles: ScannedFile[]
}

export interface PreResumeCheckResult {
  newFiles: ScannedFile[]
  /** Waiting tasks that have just failed because their file cannot be used any more. */
  deletedTasks: { id: number; fileName: string }[]
}

export enum FileSystemErrorType {
  FolderNotFound = 'FOLDER_NOT_FOUND',
  FolderNoPermission = 'FOLDER_NO_PERMISSION',
  FolderNotAccessible = 'FOLDER_NOT_ACCESSIBLE',
  FileNotFound = 'FILE_NOT_FOUND',
  FileNoPermission = 'FILE_NO_PERMISSION',
  FileLocked = 'FILE_LOCKED',
  FileCorrupted = 'FILE_CORRUPTED',
  FileIsSymlink = 'FILE_IS_SYMLINK',
  ExportDirNotFound = 'EXPORT_DIR_NOT_FOUND',
  ExportDirNoPermission = 'EXPORT_DIR_NO_PERMISSION',
  ExportDiskFull = 'EXPORT_DISK_FULL',
  CacheFileNotFound = 'CACHE_FILE_NOT_FOUND',
  Unknown = 'UNKNOWN',
}

export type PathConflict =
  | { hasConflict: false }
  | {
      hasConflict: true
      conflictType: 'exact' | 'child_of_existing' | 'parent_of_existing'
      conflictingConfig: WatchConfig
      /** A translation key. */
      message: string
    }

interface WatchSettings {
  name: string
  whisperParams: TranscribeParams
  recursive: boolean
  recursiveIncludeHidden: boolean
  autoExport: boolean
  exportFormat: CaptionFormat
  exportPath: string
  deleteSourceFile: boolean
  systemNotification: boolean
}

type Obligatory = 'name' | 'whisperParams'

export interface NewWatchConfig extends Pick<WatchSettings, Obligatory>, Partial<Omit<WatchSettings, Obligatory>> {
  folderPath: string
  spaceId: number
  selectedFilePaths?: string[]
  /** Those that are not selected are never offered again. */
  allScannedFiles?: ScannedFile[]
}

/** What is left out stays as it is. */
export interface WatchConfigChange extends Partial<WatchSettings> {
  id: number
  status?: WatchConfigStatus
}

export interface WatchTaskFilter {
  mode?: 'both' | 'active' | 'finished'
  watchConfigId?: number
  /** Part of the file's name. */
  search?: string
  /** Creation times, as ISO text. */
  startDate?: string
  endDate?: string
  /** For each of the two lists. */
  limit?: number
  offset?: number
  /** The last task of the piece before. Tasks that change between two pieces would make an offset skip others. */
  after?: Pick<WatchTask, 'id' | 'updatedAt'>
}

/** A folder, or one of its tasks. */
export interface WatchLossQuery {
  watchConfigId?: number
  taskId?: number
}

/** What goes when a folder or a task is removed. */
export interface WatchLosses {
  transcripts: number
  /** Of these, the ones that nobody could make again: the recording is gone, and no note has its words. */
  lastWords: number
  /** Files that wait or are at work. */
  unfinished: number
}

/** Each list has the most recently updated first. */
export interface WatchTaskBriefList {
  active: WatchTaskBrief[]
  finished: WatchTaskBrief[]
}

/** "Ignore" keeps the file from ever being taken in again. */
export type WatchTaskAction = 'retry' | 'continue' | 'stop' | 'stopAndIgnore' | 'remove' | 'removeAndIgnore'

export interface WatchCopyToMediaSummary {
  success: number
  failed: number
  /** English lines. */
  errors: string[]
}

export type WatchExportToNoteMode = 'default' | 'overwrite' | 'reExport'

export interface WatchExportToNoteResult {
  /** "conflict" has written nothing, and names the earlier note. */
  type: 'conflict' | 'created' | 'overwritten' | 'reExported'
  mediaId: number
  runHistoryId: number
}

export interface WatchExportResult {
  /** "conflict" has written nothing: another file lies at the path, and the user has to be asked. */
  type: 'written' | 'conflict'
  path: string
}

/** What a change of space would interrupt in the space that is left. */
export interface SpaceSwitchPrecheck {
  activeWatcherCount: number
  watchRunningTaskIds: number[]
  watchRunningTaskCount: number
  /** These keep the user in their space. */
  linkBlockingTaskIds: string[]
  linkBlockingTaskCount: number
}

export interface WatchFolderErrorEvent {
  configId: number
  folderPath: string
  errorType: FileSystemErrorType
  /** A translation key, or an English text. */
  errorMessage: string
}

export interface WatchFolderRecoveredEvent {
  configId: number
  folderPath: string
}

/** A new file that is no media, or that is hidden where hidden files are left out. */
export interface WatchFileLeftOutEvent {
  configId: number
  filePath: string
  fileName: string
}

/** None brings a transcript, which can be long. */
export interface WatchEvents {
  /** At every entry into the queue, so also for a task that is tried again. */
  [Channel.WatchTaskCreated]: WatchTaskBrief
  [Channel.WatchTaskUpdated]: WatchTaskBrief
  [Channel.WatchTaskProgress]: WatchTaskBrief
  [Channel.WatchTaskCompleted]: WatchTaskBrief
  [Channel.WatchTaskFailed]: WatchTaskBrief
  [Channel.WatchTaskDuplicate]: { task: WatchTaskBrief; original: WatchTaskBrief }
  [Channel.WatchFolderError]: WatchFolderErrorEvent
  [Channel.WatchFolderRecovered]: WatchFolderRecoveredEvent
  [Channel.WatchFileUnsupported]: WatchFileLeftOutEvent
  [Channel.WatchFileHiddenFiltered]: WatchFileLeftOutEvent
}
