import { DB, inTransaction } from '@main/core/database/db'
import { cachePrepare, insertInPieces } from '@main/core/database/query-helpers'
import { linkTranscriptionTaskSchema as table } from '@main/core/database/schema/link'
import { eq, sql } from 'drizzle-orm'

// Synchronous steps on the table, so that the engine's state and its row change in the same moment.

export type LinkTaskRow = typeof table.$inferSelect
export type NewLinkHistoryTask = typeof table.$inferInsert
export type LinkHistoryChange = Partial<Omit<LinkTaskRow, 'id' | 'updatedAt'>>

const statements = cachePrepare(() => ({
  byId: DB.select()
    .from(table)
    .where(eq(table.id, sql.placeholder('id')))
    .prepare(),
}))

export function findTaskRow(id: string): LinkTaskRow | undefined {
  return statements().byId.get({ id })
}

/** A row that is not there is not created. */
export function updateTaskRow(id: string, fields: LinkHistoryChange, updatedAt = new Date()): void {
  DB.update(table)
    .set({ ...fields, id, updatedAt })
    .where(eq(table.id, id))
    .run()
}

export function insertTaskRows(tasks: NewLinkHistoryTask[]): LinkTaskRow[] {
  return inTransaction(() => insertInPieces(tasks, (piece) => DB.insert(table).values(piece).returning().all()))
}
