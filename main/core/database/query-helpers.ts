import { setImmediate as nextTurn, setTimeout as sleep } from 'node:timers/promises'
import { isLibraryHeld } from '@shared/log/errors'
import { asc, type Column, desc, eq } from 'drizzle-orm'

type CommonFields = Record<'id' | 'updatedAt' | 'deleted', Column>

// Rows written within one millisecond share their time; the id keeps their order steady.
export const newestFirst = (table: CommonFields) => [desc(table.updatedAt), desc(table.id)]
export const oldestFirst = (table: CommonFields) => [asc(table.updatedAt), asc(table.id)]

export const notDeleted = (table: CommonFields) => eq(table.deleted, false)

/** Options of a relational list: rows that are not removed, the most recently updated first. @public */
export const generateCommonWhereAndOrderDesc = () => ({ where: notDeleted, orderBy: newestFirst })
/** @public */
export const generateCommonWhereAndOrderAsc = () => ({ where: notDeleted, orderBy: oldestFirst })

/** What takes a few milliseconds to read. */
const ROWS_AT_ONCE = 250

/**
 * Reads a long list piece by piece, so that others get their turns between. `ids` names its rows, in their order, and
 * `read` gets some of them as JSON text, for `json_each`.
 */
export async function readInPieces<Row>(ids: unknown[], read: (ids: string) => Row[]): Promise<Row[]> {
  const rows: Row[] = []
  for (let start = 0; start < ids.length; start += ROWS_AT_ONCE) {
    if (start > 0) await nextTurn()
    rows.push(...read(JSON.stringify(ids.slice(start, start + ROWS_AT_ONCE))))
  }
  return rows
}

/** Many rows in one statement are written several times as fast, up to about so many. */
const ROWS_PER_INSERT = 50

export function insertInPieces<Row, Stored>(rows: readonly Row[], insert: (piece: Row[]) => Stored[]): Stored[] {
  const stored: Stored[] = []
  for (let start = 0; start < rows.length; start += ROWS_PER_INSERT) {
    stored.push(...insert(rows.slice(start, start + ROWS_PER_INSERT)))
  }
  return stored
}

/** Statements can only be prepared once their tables exist, so a group builds them on first use. */
export function cachePrepare<Statements extends object>(build: () => Statements): () => Statements {
  let statements: Statements | undefined
  return () => {
    statements ??= build()
    return statements
  }
}

const TRY_AGAIN_MS = 5000

/** For work that nobody would begin again. Another program, such as a backup, may hold the library for a while. */
export async function onceLibraryIsFree<Result>(work: () => Promise<Result>, signal?: AbortSignal): Promise<Result> {
  for (;;) {
    try {
      return await work()
    } catch (error) {
      if (!isLibraryHeld(error)) throw error
    }
    await sleep(TRY_AGAIN_MS, undefined, { signal })
  }
}
