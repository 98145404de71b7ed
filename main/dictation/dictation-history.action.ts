/*
 * Stores dictated texts in the dictationHistory table and reads them back, newest first. Removal
 * sets a deleted flag that the list queries filter by, so removed rows stay in the table but out
 * of the lists. getPage() works in two steps: it collects the ids of a space, narrowed by the
 * search text, and then loads the rows of one page by id. Lists over all spaces use prepared
 * statements; those for one space are built per call.
 */
import { DB } from '@main/core/database/db'
import { cachePrepare, notDeleted, readInPieces } from '@main/core/database/query-helpers'
import { dictationHistory } from '@main/core/database/schema/dictation'
import { remainingSpaceId } from '@main/library/space.action'
import type { DictationHistory, DictationPage, NewDictationHistory } from '@shared/dictation/history'
import type { ListResult } from '@shared/types/records'
import { searchable } from '@shared/utils/searchable'
import { and, desc, eq, sql } from 'drizzle-orm'

/**
 * The id decides between rows with the same createdAt, so their order is the same on each call and
 * pages fit together.
 */
const newestFirst = [desc(dictationHistory.createdAt), desc(dictationHistory.id)]

const live = () => DB.select().from(dictationHistory).where(notDeleted(dictationHistory))

/**
 * byIds takes its ids as one JSON array in text, so the number of parameters doesn't grow with the
 * list. It doesn't filter deleted rows itself; getPage() starts from ids that are already
 * filtered.
 */
const statements = cachePrepare(() => ({
  all: live()
    .orderBy(...newestFirst)
    .prepare(),
  recent: live()
    .orderBy(...newestFirst)
    .limit(sql.placeholder('limit'))
    .prepare(),
  byIds: DB.select()
    .from(dictationHistory)
    .where(sql`${dictationHistory.id} in (select value from json_each(${sql.placeholder('ids')}))`)
    .orderBy(...newestFirst)
    .prepare(),
}))

const isInSpace = (spaceId: number) => and(notDeleted(dictationHistory), eq(dictationHistory.spaceId, spaceId))

const inSpace = (spaceId: number) =>
  DB.select()
    .from(dictationHistory)
    .where(isInSpace(spaceId))
    .orderBy(...newestFirst)

/** SQLite itself would tell "Ä" from "ä". */
const holds =
  (wanted: string) =>
  ({ content, aiOutput, model }: DictationHistory) =>
    [content, aiOutput, model].some((text) => text && searchable(text).includes(wanted))

/** A page sets these alone; a field that is left out stays as it is. */
const fieldsOf = (fields: Partial<NewDictationHistory>) => ({
  startTime: fields.startTime,
  endTime: fields.endTime,
  content: fields.content,
  aiOutput: fields.aiOutput,
  aiServiceId: fields.aiServiceId,
  aiPromptId: fields.aiPromptId,
  language: fields.language,
  model: fields.model,
  spaceId: fields.spaceId,
})

/** What was dictated. Without a space, or with space 0, the lists hold that of all spaces. */
export class DictationHistoryAction {
  async getAll(spaceId?: number | null): Promise<DictationHistory[]> {
    return spaceId ? inSpace(spaceId).all() : statements().all.all()
  }

  async getRecent(limit: number, spaceId?: number | null): Promise<DictationHistory[]> {
    return spaceId ? inSpace(spaceId).limit(limit).all() : statements().recent.all({ limit })
  }

  /** Of a space, with the number of all that were found. */
  async getPage(spaceId: number, { search = '', limit, offset }: DictationPage): Promise<ListResult<DictationHistory>> {
    const all = DB.select({ id: dictationHistory.id })
      .from(dictationHistory)
      .where(isInSpace(spaceId))
      .orderBy(...newestFirst)
      .values()
      .flat()
    const { byIds } = statements()
    const isWanted = holds(searchable(search))
    // The text match runs in JavaScript, on rows loaded in pieces. A search of blanks alone counts
    // as none.
    const ids = search.trim()
      ? await readInPieces(all, (some) => byIds.all({ ids: some }).flatMap((row) => (isWanted(row) ? row.id : [])))
      : all
    // Offset 40 and limit 20 take positions 40 to 59 of the ids. Past the end the page is empty,
    // while total still counts every match.
    return { total: ids.length, data: byIds.all({ ids: JSON.stringify(ids.slice(offset, offset + limit)) }) }
  }

  async addOne(entry: NewDictationHistory): Promise<DictationHistory> {
    const { startTime, endTime, language, model } = entry
    // fieldsOf() types its fields as possibly undefined, so these four are set again from the
    // entry itself.
    return DB.insert(dictationHistory)
      .values({ ...fieldsOf(entry), startTime, endTime, language, model, spaceId: remainingSpaceId(entry.spaceId) })
      .returning()
      .get()
  }

  async update(id: number, fields: Partial<NewDictationHistory>): Promise<DictationHistory | undefined> {
    // Drizzle skips undefined fields. An unknown id gives undefined; a row marked as deleted is
    // still updated, as the id alone is matched.
    return DB.update(dictationHistory).set(fieldsOf(fields)).where(eq(dictationHistory.id, id)).returning().all()[0]
  }

  async removeOne(id: number): Promise<void> {
    DB.update(dictationHistory).set({ deleted: true }).where(eq(dictationHistory.id, id)).run()
  }

  /** In every space. */
  async clear(): Promise<void> {
    DB.update(dictationHistory).set({ deleted: true }).where(notDeleted(dictationHistory)).run()
  }
}

export const dictationHistoryAction = new DictationHistoryAction()
