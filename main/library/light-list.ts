import { DB } from '@main/core/database/db'
import { newestFirst } from '@main/core/database/query-helpers'
import { mediaSchema as media, runHistorySchema as run } from '@main/core/database/schema/library'
import { LIGHT_COLUMNS, type LightRow } from '@shared/types/light-row'
import { eq, getTableColumns, sql } from 'drizzle-orm'
import { liveIn } from './media-lists'

const COLUMNS = {
  ...getTableColumns(media),
  runHistoryNumber: sql<number>`(select count(*) from ${run} other where other.media_id = ${media.id} and other.deleted = 0)`,
  isFinished: run.isFinished,
  isFailed: run.isFailed,
  // Whole parameters would be four fifths of the list's size, and no row shows more of them than this.
  params: sql`json_extract(${run.params}, '$.version', '$.engine', '$.model', '$.language', '$.vocalSeparation', '$.advances.vadMode')`,
  translation: run.translation,
  translationMeta: run.translationMeta,
  speakerDiarizationResult: run.speakerDiarizationResult,
}

/** One query that touches no transcript, so the list costs the same however long the transcripts are. */
export function listLightRows(spaceId?: number): LightRow[] {
  return DB.select(Object.fromEntries(LIGHT_COLUMNS.map((name) => [name, COLUMNS[name]])))
    .from(media)
    .leftJoin(run, eq(run.id, media.currentRunHistoryId))
    .where(liveIn(spaceId))
    .orderBy(...newestFirst(media))
    .values()
}
