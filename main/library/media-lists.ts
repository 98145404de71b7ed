import { DB } from '@main/core/database/db'
import { isLive, newestFirst } from '@main/core/database/query-helpers'
import { mediaSchema as media, runHistorySchema as run } from '@main/core/database/schema/library'
import {
  displayedSegments,
  type LightMedia,
  type Media,
  type MediaRow,
  type MediaWithRuns,
  type RecentMedia,
} from '@shared/types/records'
import { and, eq, getTableColumns, sql } from 'drizzle-orm'
import { summaryOf } from './media-rows'
import { runsOfMedia } from './run-rows'

const liveIn = (spaceId?: number | null) =>
  and(isLive(media), typeof spaceId === 'number' ? eq(media.spaceId, spaceId) : undefined)

export function withRuns(row: MediaRow): MediaWithRuns {
  const runHistory = runsOfMedia(row.id)
  return { ...row, runHistory, runHistoryNumber: runHistory.length }
}

export function toFullMedia(row: MediaRow): Media {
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

export function findMediaRowByPath(filePath: string, spaceId: number): MediaRow | undefined {
  // Left to itself, SQLite may walk the whole space instead of using the index of paths.
  const rows = DB.select().from(media).where(eq(media.filePath, filePath)).orderBy(media.id).all()
  return rows.find((row) => row.spaceId === spaceId && !row.deleted)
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

/** One query that touches no transcript, so the list costs the same however long the transcripts are. */
export function listLightMedia(spaceId?: number): LightMedia[] {
  return DB.select({
    ...getTableColumns(media),
    runHistoryNumber: sql<number>`(select count(*) from ${run} other where other.media_id = ${media.id} and other.deleted = 0)`,
    isFinished: run.isFinished,
    currentRunHistoryParams: run.params,
    currentRunHistoryIsFailed: run.isFailed,
    currentRunHistoryTranslation: run.translation,
    currentRunHistoryTranslationMeta: run.translationMeta,
    currentRunHistorySpeakerDiarizationResult: run.speakerDiarizationResult,
  })
    .from(media)
    .leftJoin(run, eq(run.id, media.currentRunHistoryId))
    .where(liveIn(spaceId))
    .orderBy(...newestFirst(media))
    .all()
    .map(appendLightFields)
}

type LightRow = Omit<LightMedia, 'currentRunHistory' | 'runHistory' | 'ext'> & { isFinished: boolean | null }

function appendLightFields({ isFinished, ...row }: LightRow): LightMedia {
  const { currentRunHistoryId: id, currentRunHistoryParams: params } = row
  const currentRunHistory =
    id && params
      ? {
          id,
          mediaId: row.id,
          params,
          isFinished: isFinished === true,
          isFailed: row.currentRunHistoryIsFailed === true,
          translation: row.currentRunHistoryTranslation,
          translationMeta: row.currentRunHistoryTranslationMeta,
          speakerDiarizationResult: row.currentRunHistorySpeakerDiarizationResult,
          createdAt: row.updatedAt,
          updatedAt: row.updatedAt,
          deleted: false,
          runDuration: 0,
          startDate: null,
          endDate: null,
          failedLog: null,
          runLog: null,
          runResult: null,
          transcripts: [],
          editTranscripts: null,
        }
      : null
  return Object.assign(row, { currentRunHistory, runHistory: [], ext: extensionOf(row.filePath) })
}

function extensionOf(filePath: string): string {
  return /\.([^./\\]*)$/.exec(filePath)?.[1]?.toUpperCase() ?? ''
}
