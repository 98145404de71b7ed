/*
 * Keeps the tasks that turn a link into text, and the transcripts that come of them. A task is
 * inserted first, since a transcript must carry its taskId; the task's transcriptId can then point
 * back. The database checks neither reference, so whoever deletes one row has to look after the
 * other. Ids are random UUIDs made by drizzle in code, so a raw SQL insert has to bring its own,
 * whereas SQLite itself fills in both times.
 */
import { randomUUID } from 'node:crypto'
import type { LinkInitialTranscriptionPlan, LinkMediaFormat, LinkRecognitionResult } from '@shared/link/task'
import {
  LinkTranscriptionTaskStatus,
  LinkTranscriptionTranscriptStatus,
  type WaitsFor,
} from '@shared/types/record-status'
import type { Segment } from '@shared/types/segment'
import type { TranscribeParams } from '@shared/types/whisper'
import { sql } from 'drizzle-orm'
import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { epochColumn, flagColumn, jsonColumn, spaceIdColumn } from './columns'

/** Link rows are only ever deleted outright, and whoever updates one sets `updatedAt` too. */
const LinkColumn = {
  id: text('id', { length: 36 })
    .primaryKey()
    .$defaultFn(() => randomUUID()),
  createdAt: epochColumn('created_at').notNull().default(sql`(unixepoch())`),
  updatedAt: epochColumn('updated_at').notNull().default(sql`(unixepoch())`),
}

/**
 * An insert needs nothing but the url: the other columns have a default or may be null, and a task
 * begins as Recognizing. The type of status exists in TypeScript only, so the table accepts other
 * text too. Times are whole seconds and ids are random, so neither tells which of two tasks from
 * the same second came first. A change of status rewrites entries in four indexes, while those
 * that pair spaceId with createdAt or status let one space be listed or filtered without reading
 * the tasks of others.
 */
export const linkTranscriptionTaskSchema = sqliteTable(
  'link_transcription_task',
  {
    ...LinkColumn,
    completedAt: epochColumn('completed_at'),
    url: text('url', { length: 2048 }).notNull(),
    platform: text('platform', { length: 50 }),
    videoId: text('video_id', { length: 100 }),
    title: text('title', { length: 500 }),
    thumbnail: text('thumbnail', { length: 2048 }),
    duration: integer('duration'),
    uploader: text('uploader', { length: 255 }),
    recognitionAt: epochColumn('recognition_at'),
    recognition: jsonColumn<LinkRecognitionResult>('recognition'),
    selectedFormat: jsonColumn<LinkMediaFormat>('selected_format'),
    transcriptionParamsSnapshot: jsonColumn<TranscribeParams>('transcription_params_snapshot'),
    downloadedFilePath: text('downloaded_file_path', { length: 5000 }).default(''),
    status: text('status')
      .$type<LinkTranscriptionTaskStatus>()
      .notNull()
      .default(LinkTranscriptionTaskStatus.Recognizing),
    errorType: text('error_type', { length: 50 }),
    errorMessage: text('error_message', { length: 500 }),
    waitsFor: text('waits_for').$type<WaitsFor>(),
    retryAttempts: integer('retry_attempts').notNull().default(0),
    skipTranscription: flagColumn('skip_transcription'),
    initialTranscriptionPlan: jsonColumn<LinkInitialTranscriptionPlan>('initial_transcription_plan'),
    pendingInitialTranscriptionConfig: flagColumn('pending_initial_transcription_config'),
    /** The next start goes on with it by itself. */
    isUnderway: flagColumn('is_underway'),
    /** How often the application has ended without notice while this was being transcribed. */
    crashes: integer('crashes').notNull().default(0),
    transcriptId: text('transcript_id', { length: 36 }).default(''),
    spaceId: spaceIdColumn(),
  },
  (table) => [
    index('task_status_idx').on(table.status),
    index('task_url_idx').on(table.url),
    index('task_platform_idx').on(table.platform),
    index('task_created_at_idx').on(table.createdAt),
    index('task_space_created_idx').on(table.spaceId, table.createdAt),
    index('task_transcript_idx').on(table.transcriptId),
    index('task_completed_at_idx').on(table.completedAt),
    index('task_platform_status_idx').on(table.platform, table.status),
    index('task_created_status_idx').on(table.createdAt, table.status),
    index('task_space_status_idx').on(table.spaceId, table.status),
    index('task_downloaded_file_path_idx').on(table.downloadedFilePath),
    index('task_underway_idx').on(table.isUnderway),
  ],
)

/**
 * Nothing makes taskId unique, so the table admits several transcripts for one task, and the
 * task's transcriptId can name just one of them. Segments are never null and start as an empty
 * list, but duration may be null in spite of its default of 0. The segments are one JSON value, so
 * a change to a single segment writes the whole list again.
 */
export const linkTranscriptionTranscriptSchema = sqliteTable(
  'link_transcription_transcript',
  {
    ...LinkColumn,
    taskId: text('task_id', { length: 36 }).notNull(),
    status: text('status')
      .$type<LinkTranscriptionTranscriptStatus>()
      .notNull()
      .default(LinkTranscriptionTranscriptStatus.Processing),
    language: text('language', { length: 20 }),
    wordCount: integer('word_count').notNull().default(0),
    duration: integer('duration').default(0),
    excerpt: text('excerpt'),
    mediaId: integer('media_id'),
    runHistoryId: integer('run_history_id'),
    schemaVersion: integer('schema_version').notNull().default(1),
    segments: jsonColumn<Segment[]>('segments').notNull().default([]),
    fullText: text('full_text'),
  },
  (table) => [
    index('link_transcript_task_idx').on(table.taskId),
    index('link_transcript_status_idx').on(table.status),
    index('link_transcript_created_at_idx').on(table.createdAt),
  ],
)
