import { DB } from '@main/core/database/db'
import { mediaSchema, runHistorySchema } from '@main/core/database/schema/library'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { AudioFileType } from '@shared/types/enums'
import type { MediaRow, RunHistory } from '@shared/types/records'
import type { Segment } from '@shared/types/segment'
import { eq } from 'drizzle-orm'

// Rows put straight into the test's database, which `runMigrations` must have made.

/** One segment a second. */
export function segmentsOf(...texts: string[]): Segment[] {
  return texts.map((text, index) => ({ text, start: index * 100, stop: index * 100 + 100 }))
}

export function seedMedia(fields: Partial<MediaRow> = {}): MediaRow {
  const media = { name: 'Talk', filePath: '/nowhere/talk.mp3', fileType: AudioFileType.File, ...fields }
  return DB.insert(mediaSchema).values(media).returning().get()
}

/** What is kept of a run's engine, and never shown. */
export function outcomeOf(runId: number) {
  const { runLog, runResult } = runHistorySchema
  return DB.select({ runLog, runResult }).from(runHistorySchema).where(eq(runHistorySchema.id, runId)).get()
}

/** A finished run, of a new media unless one is named. */
export function seedRun(fields: Partial<RunHistory> = {}): RunHistory {
  const mediaId = fields.mediaId ?? seedMedia().id
  const run = { mediaId, params: defaultWhisperParams, transcripts: [], isFinished: true, ...fields }
  return DB.insert(runHistorySchema).values(run).returning().get()
}
