import { DB } from '@main/core/database/db'
import { cachePrepare, newestFirst, readInPieces } from '@main/core/database/query-helpers'
import { listedMembers, mediaSchema as media, runHistorySchema as run } from '@main/core/database/schema/library'
import { LIGHT_COLUMNS, type LightRow } from '@shared/types/light-row'
import { and, eq, getTableColumns, sql } from 'drizzle-orm'
import { liveIn } from './media-lists'

const COLUMNS = {
  ...getTableColumns(media),
  runHistoryNumber: sql`(select count(*) from ${run} where media_id = media.id and deleted = 0)`,
  // Left to itself, SQLite would read the run's row, which can be long.
  currentRunHistory: sql`(
    select json_array(finished, failed, ${sql.join(listedMembers(run), sql`, `)})
    from ${run} indexed by run_history_listed_index where ${run.id} = media.current_run_history_id
  )`,
}

const statements = cachePrepare(() => ({
  rows: DB.select(Object.fromEntries(LIGHT_COLUMNS.map((name) => [name, COLUMNS[name]])))
    .from(media)
    .where(sql`${media.id} in (select value from json_each(${sql.placeholder('ids')}))`)
    .orderBy(...newestFirst(media))
    .prepare(),
}))

/** All notes of a space, or of all spaces; or one note, if it is there. */
export function listLightRows(spaceId?: number, mediaId?: number): Promise<LightRow[]> {
  const ids = DB.select({ id: media.id })
    .from(media)
    .where(and(liveIn(spaceId), mediaId === undefined ? undefined : eq(media.id, mediaId)))
    .orderBy(...newestFirst(media))
    .values()
  return readInPieces(ids.flat(), (some) => statements().rows.values({ ids: some }))
}
