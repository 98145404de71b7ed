import type { FileMarks } from '@main/core/same-file'
import type { AudioFileType } from '@shared/types/enums'
import type { SpeakerDiarizationResult, TranslationLines, TranslationMeta } from '@shared/types/records'
import type { Segment } from '@shared/types/segment'
import type { TranscribeParams } from '@shared/types/whisper'
import { type Column, sql } from 'drizzle-orm'
import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { CommonColumn, flagColumn, jsonColumn, nullableDateColumn, spaceIdColumn } from './columns'

/** Versions before kept the folder's time of birth and inode. */
export type QueuedFileMarks = Pick<FileMarks, 'bytes' | 'changedAt'> &
  Partial<FileMarks> & { folder?: [madeAt: number, inode: number] }

export const mediaSchema = sqliteTable(
  'media',
  {
    ...CommonColumn,
    name: text('name', { length: 255 }).notNull(),
    summary: text('summary', { length: 5000 }).notNull().default(''),
    filePath: text('file_path', { length: 5000 }).notNull(),
    fileType: text('file_type', { length: 255 }).$type<AudioFileType>().notNull(),
    /** Seconds. SQLite keeps a fraction although the column is declared whole. */
    fileDuration: integer('file_duration').notNull().default(0),
    wavFilePath: text('wav_file_path', { length: 5000 }).notNull().default(''),
    isVideo: flagColumn('is_video'),
    currentRunHistoryId: integer('current_run_history_id'),
    spaceId: spaceIdColumn(),
    detectedLanguage: text('detected_language'),
    /** What its last run heard, or is hearing; until then, what was added. Nothing in notes of earlier versions. */
    heardFile: jsonColumn<FileMarks>('heard_file'),
  },
  (table) => [
    index('name_index').on(table.name),
    index('media_space_index').on(table.spaceId, table.deleted, table.updatedAt),
    index('media_updated_at_index').on(table.updatedAt),
    index('media_file_path_index').on(table.filePath),
    index('media_wav_file_path_index').on(table.wavFilePath),
  ],
)

/** What the note list shows of a run's JSON values. An index serves only expressions that are written as in the index. */
export const listedMembers = (run: Record<'params' | 'translationMeta' | 'speakerDiarizationResult', Column>) => [
  sql`${run.params} ->> '$.version'`,
  sql`${run.params} ->> '$.engine'`,
  sql`${run.params} ->> '$.model'`,
  sql`${run.params} ->> '$.language'`,
  sql`${run.params} ->> '$.vocalSeparation'`,
  sql`${run.params} ->> '$.advances.vadMode'`,
  sql`${run.translationMeta} ->> '$.status'`,
  sql`${run.translationMeta} ->> '$.progress'`,
  sql`${run.speakerDiarizationResult} ->> '$.meta.speakerCount'`,
]

// The long values come last: to reach a column SQLite reads all that precede it.
export const runHistorySchema = sqliteTable(
  'run_history',
  {
    ...CommonColumn,
    mediaId: integer('media_id').notNull(),
    runDuration: integer('run_duration').notNull().default(0),
    isFinished: flagColumn('finished'),
    isFailed: flagColumn('failed'),
    startDate: nullableDateColumn('start_date'),
    endDate: nullableDateColumn('end_date'),
    /** The parameters of every engine, despite the column's name. */
    params: jsonColumn<TranscribeParams>('whisper_params').notNull(),
    translationMeta: jsonColumn<TranslationMeta>('translation_meta'),
    speakerDiarizationResult: jsonColumn<SpeakerDiarizationResult>('speaker_diarization_result'),
    translation: jsonColumn<TranslationLines>('translation'),
    failedLog: text('failed_log'),
    /** This and the result are kept for whoever looks into a run that went wrong. They can be long, and no page reads them. */
    runLog: text('run_log'),
    transcripts: jsonColumn<Segment[]>('transcript').notNull(),
    /** JSON text: a summary of the engine's own output, or the record of a live session. */
    runResult: text('run_result'),
    editTranscripts: jsonColumn<Segment[]>('edited_transcript'),
  },
  (table) => [
    index('run_history_media_index').on(table.mediaId, table.deleted, table.updatedAt),
    // All that the note list shows of a run, so that the list reads neither words nor translations nor speaker turns.
    index('run_history_listed_index').on(table.id, table.isFinished, table.isFailed, ...listedMembers(table)),
  ],
)

/** The runs that wait or are under way, in the order of their ids. A run leaves when it ends. */
export const queuedRunSchema = sqliteTable('queued_run', {
  runHistoryId: integer('run_history_id').primaryKey(),
  /** How often it has begun. */
  tries: integer('tries').notNull().default(0),
  /** Nothing for a file that could not be looked at. */
  fileMarks: jsonColumn<QueuedFileMarks>('file_marks'),
})

/** A translation under way to take the place of another one, which stays with its run until this one is complete. */
export const translationDraftSchema = sqliteTable('translation_draft', {
  runHistoryId: integer('run_history_id').primaryKey(),
  translationMeta: jsonColumn<TranslationMeta>('translation_meta').notNull(),
  translation: jsonColumn<TranslationLines>('translation').notNull(),
})

export const noteSchema = sqliteTable(
  'note',
  {
    ...CommonColumn,
    mediaId: integer('media_id').notNull(),
    spaceId: spaceIdColumn(),
    content: text('content').notNull(),
  },
  (table) => [index('note_media_index').on(table.mediaId)],
)

export const spaceSchema = sqliteTable(
  'space',
  {
    ...CommonColumn,
    name: text('name', { length: 255 }).notNull(),
    isDefault: flagColumn('is_default'),
    description: text('description', { length: 1000 }).default(''),
  },
  (table) => [index('space_name_index').on(table.name), index('space_is_default_index').on(table.isDefault)],
)
