import {
  type WaitsFor,
  type WatchConfigPauseReason,
  WatchConfigStatus,
  WatchTaskStatus,
} from '@shared/types/record-status'
import type { Segment } from '@shared/types/segment'
import type { TranscribeParams } from '@shared/types/whisper'
import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { CommonColumn, flagColumn, jsonColumn, nullableDateColumn, spaceIdColumn } from './columns'

export const watchConfigSchema = sqliteTable('watch_config', {
  ...CommonColumn,
  spaceId: spaceIdColumn(),
  /** Unique among removed rows too. */
  folderPath: text('folder_path', { length: 5000 }).notNull().unique(),
  name: text('name', { length: 255 }).notNull(),
  whisperParams: jsonColumn<TranscribeParams>('whisper_params').notNull(),
  recursive: flagColumn('recursive'),
  recursiveIncludeHidden: flagColumn('recursive_include_hidden'),
  autoExport: flagColumn('auto_export'),
  exportFormat: text('export_format').default('Text'),
  exportPath: text('export_path', { length: 5000 }).default(''),
  deleteSourceFile: flagColumn('delete_source_file'),
  systemNotification: flagColumn('system_notification'),
  status: text('status').$type<WatchConfigStatus>().notNull().default(WatchConfigStatus.Active),
  pauseReason: text('pause_reason').$type<WatchConfigPauseReason>(),
  /**
   * Nobody has chosen among the files that were found there, as far as is known. One that is renamed or converted
   * meanwhile comes in as a new one.
   */
  isUndecided: flagColumn('is_undecided'),
})

export const watchTaskSchema = sqliteTable(
  'watch_task',
  {
    ...CommonColumn,
    watchConfigId: integer('watch_config_id').notNull(),
    filePath: text('file_path', { length: 5000 }).notNull(),
    fileName: text('file_name', { length: 255 }).notNull(),
    fileHash: text('file_hash', { length: 64 }).notNull(),
    fileSize: integer('file_size').notNull().default(0),
    fileDuration: integer('file_duration').notNull().default(0),
    wavFilePath: text('wav_file_path', { length: 5000 }).default(''),
    status: text('status').$type<WatchTaskStatus>().notNull().default(WatchTaskStatus.Pending),
    progress: integer('progress').notNull().default(0),
    errorMessage: text('error_message'),
    /** A completed one waits to have its words exported, and then its source cleared away. */
    waitsFor: text('waits_for').$type<WaitsFor>(),
    duplicateTaskId: integer('duplicate_task_id'),
    startedAt: nullableDateColumn('started_at'),
    completedAt: nullableDateColumn('completed_at'),
    exportedFilePath: text('exported_file_path', { length: 5000 }),
    /** SHA-256 of what was written there. Another digest tells that somebody has worked on the file since. */
    exportedFileHash: text('exported_file_hash', { length: 64 }),
    /** How often the application has ended without notice while this was being transcribed. */
    crashes: integer('crashes').notNull().default(0),
    /** When the file was created, in milliseconds since the epoch; its inode where the disk keeps no such time. */
    fileOrigin: integer('file_origin'),
    /** Milliseconds since the epoch. */
    fileModifiedAt: integer('file_modified_at'),
    /** When its disk last noted a change of any kind, which nobody can set. Nothing in tasks of earlier versions. */
    fileTouchedAt: integer('file_touched_at'),
    /** Its folder or disk, as no other card has it. */
    fileHome: text('file_home'),
    /**
     * Nothing of it was to stay: this program has thrown the file away, or heard no words in it. Some of what earlier
     * versions have deleted counts as kept.
     */
    isCleared: flagColumn('is_cleared'),
    /** With what settings the words were heard. For older ones, those of the folder at the update. */
    heardWith: jsonColumn<TranscribeParams>('heard_with'),
    transcripts: jsonColumn<Segment[]>('transcripts'),
  },
  (table) => [
    index('watch_task_config_id_idx').on(table.watchConfigId, table.status),
    index('watch_task_newest_idx').on(table.updatedAt),
    index('watch_task_waits_for_idx').on(table.waitsFor),
    index('watch_task_file_hash_idx').on(table.fileHash),
    index('watch_task_status_idx').on(table.status),
    index('watch_task_file_path_idx').on(table.filePath),
    index('watch_task_known_file_idx').on(table.fileName, table.fileSize, table.watchConfigId),
    index('watch_task_file_origin_idx').on(table.fileOrigin),
  ],
)
