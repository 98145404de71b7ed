import { asc, type Column, desc, eq } from 'drizzle-orm'

type CommonFields = Record<'id' | 'updatedAt' | 'deleted', Column>

// Rows written within one millisecond share their time; the id keeps their order steady.
export const newestFirst = (table: CommonFields) => [desc(table.updatedAt), desc(table.id)]
export const oldestFirst = (table: CommonFields) => [asc(table.updatedAt), asc(table.id)]

export const isLive = (table: CommonFields) => eq(table.deleted, false)

/** Options of a relational list: rows that are not removed, the most recently updated first. */
export const generateCommonWhereAndOrderDesc = () => ({ where: isLive, orderBy: newestFirst })
export const generateCommonWhereAndOrderAsc = () => ({ where: isLive, orderBy: oldestFirst })

/** Statements can only be prepared once their tables exist, so a group builds them on first use. */
export function cachePrepare<Statements extends object>(build: () => Statements): () => Statements {
  let statements: Statements | undefined
  return () => {
    statements ??= build()
    return statements
  }
}
