/*
 * Keeps the history of link tasks in the database and answers questions about it. Writes go
 * through checkPath before they reach the row functions, so a refused path stops them before
 * anything is stored. Reads of several tasks go through list, which first settles which rows are
 * wanted and in what order, and only then fetches them. The grouped views rely on that order,
 * because groupBy lines up its groups by their first rows. The statistics are counted in SQL
 * without loading tasks.
 */
import { dropSoundCopies } from '@main/converter/cache/sound-copies'
import { DB, inTransaction } from '@main/core/database/db'
import { cachePrepare, readInPieces } from '@main/core/database/query-helpers'
import { linkTranscriptionTaskSchema as table } from '@main/core/database/schema/link'
import { pathAccess } from '@main/core/path-access'
import { forgetHalfHeard, ownerOf } from '@main/engines/half-heard'
import type { LinkHistoryDateGroup, LinkHistoryFilter, LinkHistoryStats, LinkHistoryTask } from '@shared/link/history'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { and, asc, desc, eq, getTableColumns, gte, inArray, lt, lte, or, type SQL, sql } from 'drizzle-orm'
import {
  findTaskRow,
  insertTaskRows,
  type LinkHistoryChange,
  type NewLinkHistoryTask,
  updateTaskRow,
} from './task-rows'

const DAY_MS = 86_400_000
/**
 * Whatever is not over counts as open, so a status added later is open until isOver names it. The
 * function is declared further down, which works because declarations are hoisted.
 */
const OPEN_STATUSES = Object.values(Status).filter((status) => !isOver(status))

/**
 * These columns are taken out of the plain selection. The statement below puts back the first in
 * part and the second as null, while the plan is missing from listed rows.
 */
const { recognition, transcriptionParamsSnapshot, initialTranscriptionPlan, ...shortColumns } = getTableColumns(table)

/**
 * json_each turns the array of rowids into rows whose key is the position in the array. Sorting by
 * it restores the order that the caller has settled, which the join alone would not keep. A row
 * deleted in the meantime drops out of the inner join. As recognition is computed by an expression
 * here, mapWith has to lend it the column's decoder.
 */
const statements = cachePrepare(() => ({
  listed: DB.select({
    ...shortColumns,
    recognition: sql<LinkHistoryTask['recognition']>`iif(selected_format is null, recognition, null)`.mapWith(
      recognition,
    ),
    transcriptionParamsSnapshot: sql<null>`null`,
  })
    .from(sql`json_each(${sql.placeholder('rowids')}) as wanted`)
    .innerJoin(table, sql`${table}.rowid = wanted.value`)
    .orderBy(sql`wanted.key`)
    .prepare(),
}))

/** Rows of one second keep the order in which they came. */
const newestFirst = [desc(table.createdAt), desc(sql`rowid`)]

/** The tasks of all links, as they outlive the application. */
export class LinkTranscriptionHistoryDbAction {
  async createTask(tasks: NewLinkHistoryTask | NewLinkHistoryTask[]): Promise<LinkHistoryTask[]> {
    return insertTaskRows([tasks].flat().map(checkPath))
  }

  /** Fields that are left out stay as they are. */
  async updateTask(tasks: string | { id: string; data: LinkHistoryChange }[], data?: LinkHistoryChange): Promise<void> {
    // All paths are checked before the transaction begins, so one refused path leaves every task
    // of the call unchanged.
    const changes = (typeof tasks === 'string' ? [{ id: tasks, data: data ?? {} }] : tasks).map((change) => ({
      id: change.id,
      data: checkPath(change.data),
    }))
    // One moment for all, so tasks changed together do not differ in time.
    const now = new Date()
    inTransaction(() => {
      for (const change of changes) updateTaskRow(change.id, change.data, now)
    })
  }

  async getTask(id: string): Promise<LinkHistoryTask | null> {
    return findTaskRow(id) ?? null
  }

  deleteTask(id: string): Promise<void> {
    return this.deleteTasks([id])
  }

  /** Their transcripts and files stay. */
  async deleteTasks(ids: string[]): Promise<void> {
    DB.delete(table).where(inArray(table.id, ids)).run()
    // Half-heard results and copies of the sound are kept under the task's id outside this table,
    // so deleting the row would leave them behind.
    for (const id of ids) {
      forgetHalfHeard(ownerOf('link', id))
      await dropSoundCopies('link-transcription', id)
    }
  }

  async getTasks(filter: LinkHistoryFilter = {}): Promise<LinkHistoryTask[]> {
    const { spaceId, status, platform, startDate, endDate, search, limit, offset } = filter
    // The database lowers both the pattern and the columns, so the same rule for letters holds on
    // both sides. The search is bound as a value, and quotes in it stay plain text.
    const pattern = sql`lower(${`%${search}%`})`
    // and() skips conditions that are undefined, so a filter left out, or an empty list of
    // statuses or platforms, does not narrow the result.
    return list(
      and(
        inSpace(spaceId),
        status?.length ? inArray(table.status, status) : undefined,
        platform?.length ? inArray(table.platform, platform) : undefined,
        startDate && gte(table.createdAt, startDate),
        endDate && lte(table.createdAt, endDate),
        search ? or(sql`lower(${table.url}) like ${pattern}`, sql`lower(${table.title}) like ${pattern}`) : undefined,
      ),
      { limit, offset },
    )
  }

  searchTasks(search: string, options: Pick<LinkHistoryFilter, 'spaceId' | 'limit' | 'offset'> = {}) {
    return this.getTasks({ ...options, search })
  }

  async getTasksGroupedByPlatform(spaceId?: number): Promise<Record<string, LinkHistoryTask[]>> {
    return groupBy(await list(inSpace(spaceId), { first: asc(table.platform) }), platformOf)
  }

  async getTasksGroupedByStatus(spaceId?: number): Promise<Partial<Record<Status, LinkHistoryTask[]>>> {
    return groupBy(await list(inSpace(spaceId), { first: asc(table.status) }), ({ status }) => status)
  }

  async getTasksGroupedByDate(spaceId?: number): Promise<Partial<Record<LinkHistoryDateGroup, LinkHistoryTask[]>>> {
    const starts = dateGroupStarts()
    // The first start that is not later than the row wins, so the order of the starts decides
    // where groups overlap.
    const groupOf = ({ createdAt }: LinkHistoryTask) => starts.find(([, start]) => +createdAt >= start)?.[0] ?? 'older'
    return groupBy(await this.getTasks({ spaceId }), groupOf)
  }

  async getStats(spaceId?: number): Promise<LinkHistoryStats> {
    // One row for each pair of status and platform is enough for all the figures below.
    const counted = DB.select({ status: table.status, platform: table.platform, total: sql<number>`count(*)` })
      .from(table)
      .where(inSpace(spaceId))
      .groupBy(table.status, table.platform)
      .all()
    const count = (...statuses: Status[]) =>
      counted.reduce((sum, { status, total }) => (statuses.includes(status) ? sum + total : sum), 0)
    const byPlatform: Record<string, number> = {}
    // Null and an empty platform are separate rows in the result but share the key "unknown", so
    // their totals have to be added up rather than set.
    for (const row of counted) byPlatform[platformOf(row)] = (byPlatform[platformOf(row)] ?? 0) + row.total
    return {
      total: count(...Object.values(Status)),
      completed: count(Status.Completed),
      failed: count(Status.Error, Status.Cancelled),
      inProgress: count(...OPEN_STATUSES),
      byPlatform,
    }
  }

  /** What has been left lying for more than a day. */
  async getIncompleteTasks(spaceId?: number): Promise<LinkHistoryTask[]> {
    const isForgotten = lt(table.updatedAt, new Date(Date.now() - DAY_MS))
    return list(and(inSpace(spaceId), inArray(table.status, OPEN_STATUSES), isForgotten), {
      first: desc(table.updatedAt),
    })
  }
}

export const linkHistoryAction = new LinkTranscriptionHistoryDbAction()

function isOver(status: Status): boolean {
  return [Status.Completed, Status.Cancelled, Status.Error].includes(status)
}

/** Pages may read every downloaded file, so they may name only one that they can read already. */
function checkPath<Fields extends { downloadedFilePath?: string | null }>(fields: Fields): Fields {
  const { downloadedFilePath: path } = fields
  // A missing, null or empty path names no file and passes unasked. Otherwise the path that
  // assertReadable returns is stored in place of the given one, and its refusal is thrown to the
  // caller.
  return path ? { ...fields, downloadedFilePath: pathAccess.assertReadable(path) } : fields
}

interface ListOptions {
  /** Comes before the order of time. */
  first?: SQL
  limit?: number
  offset?: number
}

/** Without the long values, but for the formats of a link none of which is chosen yet. */
function list(condition: SQL | undefined, { first, limit, offset }: ListOptions = {}): Promise<LinkHistoryTask[]> {
  // Only rowids are filtered, sorted and cut to the page, so long values are not read for rows
  // outside it. SQLite takes a limit of -1 as none, and needs some limit for an offset to be
  // allowed. A limit of 0 therefore also means all rows.
  const rowids = DB.select({ rowid: sql`rowid` })
    .from(table)
    .where(condition)
    .orderBy(...(first ? [first] : []), ...newestFirst)
    .limit(limit || -1)
    .offset(offset || 0)
    .values()
  // values() gives an array of one rowid per row, hence flat(). The rows are then read in pieces,
  // each in the order of its rowids.
  return readInPieces(rowids.flat(), (some) => statements().listed.all({ rowids: some }))
}

/**
 * Asks for the type, because 0 is a valid space and a test for truth would turn it into all
 * spaces.
 */
const inSpace = (spaceId?: number) => (typeof spaceId === 'number' ? eq(table.spaceId, spaceId) : undefined)
const platformOf = ({ platform }: Pick<LinkHistoryTask, 'platform'>) => platform || 'unknown'

/** The groups come in the order of their first rows. */
function groupBy<Key extends string>(rows: LinkHistoryTask[], keyOf: (row: LinkHistoryTask) => Key) {
  // A Map keeps the order in which keys were first set, and the object made from it takes that
  // order over for names like these.
  const groups = new Map<Key, LinkHistoryTask[]>()
  for (const row of rows) groups.set(keyOf(row), [...(groups.get(keyOf(row)) ?? []), row])
  return Object.fromEntries(groups) as Record<Key, LinkHistoryTask[]>
}

/** In local time. A week begins on Sunday. */
function dateGroupStarts(): [LinkHistoryDateGroup, number][] {
  const now = new Date()
  const today = new Date(now.getFullYear(), now.getMonth(), now.getDate())
  // The order matters more than the times. If the month began on Tuesday and today is Thursday, a
  // row from Wednesday is "yesterday", one from Tuesday "thisWeek", and one from Monday still
  // "thisWeek" although it lies in the month before.
  return [
    ['today', +today],
    ['yesterday', +today - DAY_MS],
    ['thisWeek', +today - today.getDay() * DAY_MS],
    ['earlierThisMonth', +new Date(now.getFullYear(), now.getMonth())],
  ]
}
