import { DB } from '@main/core/database/db'
import { cachePrepare, newestFirst, readInPieces } from '@main/core/database/query-helpers'
import { listedMembers, mediaSchema as media, runHistorySchema as run } from '@main/core/database/schema/library'
import { FIRST_LIGHT_ROWS, LIGHT_COLUMNS, type LightRow } from '@shared/types/light-row'
import { and, eq, getTableColumns, type SQL, sql } from 'drizzle-orm'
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

const listIds = (...conditions: (SQL | undefined)[]): number[] =>
  DB.select({ id: media.id })
    .from(media)
    .where(and(...conditions))
    .orderBy(...newestFirst(media))
    .values()
    .flat()

/** All notes of a space, or of all spaces, but for those whose ids are left out. */
export function listLightRows(spaceId?: number, leftOut: readonly number[] = []): Promise<LightRow[]> {
  const isLeftOut = new Set(leftOut)
  return readInPieces(
    listIds(liveIn(spaceId)).filter((id) => !isLeftOut.has(id)),
    (ids) => statements().rows.values({ ids }),
  )
}

export function firstLightRows(spaceId: number): LightRow[] {
  const ids = listIds(liveIn(spaceId)).slice(0, FIRST_LIGHT_ROWS)
  return statements().rows.values({ ids: JSON.stringify(ids) })
}

/** One note as the list shows it; nothing when it is not in that space. */
export function findLightRow(spaceId: number, mediaId: number): LightRow[] {
  return statements().rows.values({ ids: JSON.stringify(listIds(liveIn(spaceId), eq(media.id, mediaId))) })
}
