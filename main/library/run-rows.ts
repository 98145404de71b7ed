import { DB, inTransaction } from '@main/core/database/db'
import { cachePrepare, newestFirst, notDeleted } from '@main/core/database/query-helpers'
import { nowIso } from '@main/core/database/schema/columns'
import { runHistorySchema as run } from '@main/core/database/schema/library'
import { ownerOf, wordsHeardFor } from '@main/engines/half-heard'
import { normalizeFileEngineParamsForStorage } from '@shared/constants/transcribe/stored-params'
import { resolveTranslationProgress } from '@shared/translation/lines'
import { type RunHistory, textsOf } from '@shared/types/records'
import { sortSegmentsChronologically } from '@shared/types/segment'
import type { TranscribeParams } from '@shared/types/whisper'
import { and, eq, getTableColumns, isNotNull, or, sql } from 'drizzle-orm'
import { furthest } from './kept-words'
import { type MediaFields, updateMediaRow } from './media-rows'

export type RunFields = Partial<typeof run.$inferSelect>

const { runLog, runResult, ...shownColumns } = getTableColumns(run)

export { shownColumns }

const statements = cachePrepare(() => {
  const ofMedia = and(eq(run.mediaId, sql.placeholder('mediaId')), notDeleted(run))
  const hasWrittenLines = sql`json_extract(${run.translationMeta}, '$.writtenLines[0]') is not null`
  return {
    byId: DB.select(shownColumns)
      .from(run)
      .where(and(eq(run.id, sql.placeholder('id')), notDeleted(run)))
      .prepare(),
    stampById: DB.select({ updatedAt: run.updatedAt })
      .from(run)
      .where(eq(run.id, sql.placeholder('id')))
      .prepare(),
    correctedById: DB.select({ id: run.id })
      .from(run)
      .where(and(eq(run.id, sql.placeholder('id')), or(isNotNull(run.editTranscripts), hasWrittenLines)))
      .prepare(),
    byMedia: DB.select(shownColumns)
      .from(run)
      .where(ofMedia)
      .orderBy(...newestFirst(run))
      .prepare(),
    idsByMedia: DB.select({ id: run.id })
      .from(run)
      .where(ofMedia)
      .orderBy(...newestFirst(run))
      .prepare(),
  }
})

/** Until a run has ended, its words are where the engines store them as they come. */
function withWordsHeard(row: RunHistory): RunHistory {
  if (row.isFinished || row.endDate) return row
  const words = wordsHeardFor(ownerOf('run', row.id))
  return words.length > 0 ? { ...row, transcripts: furthest(row.transcripts, sortSegmentsChronologically(words)) } : row
}

export function findRun(id: number): RunHistory | undefined {
  const row = statements().byId.get({ id })
  return row && normalizeHistory(withWordsHeard(row))
}

/** When the run was last changed, without reading its long lists. */
export function readStampOfRun(id: number): string | undefined {
  return statements().stampById.get({ id })?.updatedAt
}

/** By hand, in its words or in their translation. */
export const isCorrected = (id: number | null) => id !== null && statements().correctedById.get({ id }) !== undefined

export function readRun(id: number): RunHistory {
  const row = findRun(id)
  if (!row) throw new Error('[RunHistory] history not found')
  return row
}

/** The most recently updated first. */
export function runsOfMedia(mediaId: number): RunHistory[] {
  return statements().byMedia.all({ mediaId }).map(withWordsHeard)
}

export function runIdsOfMedia(mediaId: number): number[] {
  return statements()
    .idsByMedia.all({ mediaId })
    .map(({ id }) => id)
}

/** Pages tell the newer copy by its stamp, also after the clock was set back. */
function stampAfter(last: string): string {
  const now = nowIso()
  return now > last ? now : new Date(Date.parse(last) + 1).toISOString()
}

/** Changes a run and stamps its media, as one. Answers the run as it now is, without reading its long lists back. */
export function updateRun(current: RunHistory, fields: RunFields, media?: MediaFields): RunHistory {
  const changes = { ...fields, updatedAt: stampAfter(current.updatedAt) }
  const { translation, translationMeta } = changes
  if (translation !== undefined || translationMeta !== undefined) {
    const next = { ...current, ...changes }
    // Stored, so that the note list need not read the lines.
    const progress = resolveTranslationProgress(textsOf(next), next.translation)
    changes.translationMeta = next.translationMeta && { ...next.translationMeta, progress }
  }
  inTransaction(() => {
    DB.update(run).set(changes).where(eq(run.id, current.id)).run()
    updateMediaRow(current.mediaId, media)
  })
  const { runLog, runResult, ...shown } = changes
  return { ...current, ...shown }
}

/** Older parameters are brought up to date on the way out; the row stays as it is. */
export function normalizeHistory(row: RunHistory): RunHistory {
  const params = safeParseParams(row.params)
  return params ? { ...row, params: normalizeFileEngineParamsForStorage(params) } : row
}

/** The oldest rows hold their parameters as JSON text inside the JSON. */
function safeParseParams(stored: unknown): TranscribeParams | undefined {
  try {
    const params: unknown = typeof stored === 'string' ? JSON.parse(stored) : stored
    return typeof params === 'object' && params !== null ? (params as TranscribeParams) : undefined
  } catch {
    return undefined
  }
}
