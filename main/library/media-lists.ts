/*
 * Reads the rows of notes that are not deleted and, on request, completes them with their runs.
 * The queries are synchronous and return bare rows; `appendFields` builds on `withRuns`, which
 * loads the runs of one note at a time, so completing a long list costs one such load per note.
 */
import { DB } from '@main/core/database/db'
import { cachePrepare, newestFirst, notDeleted } from '@main/core/database/query-helpers'
import { mediaSchema as media } from '@main/core/database/schema/library'
import { extensionOf } from '@shared/types/light-row'
import {
  displayedSegments,
  type Media,
  type MediaRow,
  type MediaWithRuns,
  type RecentMedia,
} from '@shared/types/records'
import { and, eq, sql } from 'drizzle-orm'
import { summaryOf } from './media-rows'
import { runsOfMedia } from './run-rows'

/**
 * Here 0 is a space like others: only null and undefined drop the condition, which `and` then
 * ignores.
 */
export const liveIn = (spaceId?: number | null) =>
  and(notDeleted(media), typeof spaceId === 'number' ? eq(media.spaceId, spaceId) : undefined)

export function withRuns(row: MediaRow): MediaWithRuns {
  const runHistory = runsOfMedia(row.id)
  return { ...row, runHistory, runHistoryNumber: runHistory.length }
}

/**
 * Without a current id the first run counts. An id that none of the loaded runs has gives no
 * current run at all, and the stored summary stands.
 */
export function appendFields(row: MediaRow): Media {
  const record = withRuns(row)
  const { runHistory, currentRunHistoryId } = record
  const current = currentRunHistoryId ? runHistory.find(({ id }) => id === currentRunHistoryId) : runHistory[0]
  const summary = current ? summaryOf(displayedSegments(current)) : row.summary
  return { ...record, currentRunHistory: current, summary, ext: extensionOf(row.filePath) }
}

export function listMediaRows(spaceId?: number): MediaRow[] {
  return DB.select()
    .from(media)
    .where(liveIn(spaceId))
    .orderBy(...newestFirst(media))
    .all()
}

const statements = cachePrepare(() => ({
  // Left to itself, SQLite may walk the whole space instead of using the index of paths.
  byPath: DB.select()
    .from(media)
    .where(eq(media.filePath, sql.placeholder('filePath')))
    .orderBy(media.id)
    .prepare(),
}))

/** The notes of a file, the first that was added first. */
export function findMediaRowsByPath(filePath: string, spaceId: number): MediaRow[] {
  // Space and deletion are tested here, so that the statement keeps the path as its only
  // condition.
  const rows = statements().byPath.all({ filePath })
  return rows.filter((row) => row.spaceId === spaceId && !row.deleted)
}

export function listRecentMedia(limit: number, spaceId?: number): RecentMedia[] {
  const { id, name, filePath, isVideo, updatedAt, createdAt } = media
  return DB.select({ id, name, filePath, isVideo, updatedAt, createdAt })
    .from(media)
    .where(liveIn(spaceId))
    .orderBy(...newestFirst(media))
    .limit(limit)
    .all()
}
