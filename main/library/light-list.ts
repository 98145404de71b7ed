import { setImmediate as nextTurn } from 'node:timers/promises'
import { DB } from '@main/core/database/db'
import { cachePrepare, newestFirst } from '@main/core/database/query-helpers'
import { listedMembers, mediaSchema as media, runHistorySchema as run } from '@main/core/database/schema/library'
import { LIGHT_COLUMNS, type LightRow } from '@shared/types/light-row'
import { getTableColumns, sql } from 'drizzle-orm'
import { liveIn } from './media-lists'

/** What takes some 10 ms to read. */
const ROWS_AT_ONCE = 1000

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

/** The list as it was at the call, although others get their turns while it is read. */
export async function listLightRows(spaceId?: number): Promise<LightRow[]> {
  const ids = DB.select({ id: media.id })
    .from(media)
    .where(liveIn(spaceId))
    .orderBy(...newestFirst(media))
    .values()
  const rows: LightRow[] = []
  for (let start = 0; start < ids.length; start += ROWS_AT_ONCE) {
    if (start > 0) await nextTurn()
    rows.push(...statements().rows.values({ ids: JSON.stringify(ids.slice(start, start + ROWS_AT_ONCE).flat()) }))
  }
  return rows
}
