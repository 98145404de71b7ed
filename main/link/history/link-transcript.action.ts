/*
 * Keeps the transcripts of link tasks in the database, where one task may have several. Reading by
 * task and upserting both go through `findLatest`, so they agree on which row is the current one.
 * Changes to an existing row go through `update`, which stamps the row anew and so moves it ahead
 * of the task's older ones.
 */
import { DB, inTransaction } from '@main/core/database/db'
import { linkTranscriptionTranscriptSchema as table } from '@main/core/database/schema/link'
import type { LinkTranscript } from '@shared/link/history'
import { desc, eq, sql } from 'drizzle-orm'

export type NewLinkTranscript = typeof table.$inferInsert
type TranscriptChange = Partial<NewLinkTranscript>

/** The transcripts of links. A task that is transcribed anew keeps the earlier ones. */
export class LinkTranscriptionTranscriptDbAction {
  async create(data: NewLinkTranscript): Promise<LinkTranscript> {
    return DB.insert(table).values(data).returning().get()
  }

  async getById(id: string): Promise<LinkTranscript | null> {
    return DB.select().from(table).where(eq(table.id, id)).get() ?? null
  }

  async deleteById(id: string): Promise<void> {
    DB.delete(table).where(eq(table.id, id)).run()
  }

  async deleteByTaskId(taskId: string): Promise<void> {
    DB.delete(table).where(eq(table.taskId, taskId)).run()
  }

  /** The one that changed last. */
  async getByTaskId(taskId: string): Promise<LinkTranscript | null> {
    return findLatest(taskId) ?? null
  }

  async updateById(id: string, data: TranscriptChange): Promise<void> {
    update(id, data)
  }

  /** Overwrites the task's latest transcript, where there is one. */
  async upsertByTaskId(data: NewLinkTranscript): Promise<LinkTranscript> {
    // Lookup and write belong in one transaction, so that the row found as the latest is still the
    // one to overwrite.
    return inTransaction(() => {
      const latest = findLatest(data.taskId)
      const stored = latest ? update(latest.id, data) : DB.insert(table).values(data).returning().get()
      if (!stored) throw new Error('[LinkTranscriptionTranscript] upsert failed')
      return stored
    })
  }
}

export const linkTranscriptAction = new LinkTranscriptionTranscriptDbAction()

/**
 * `rowid` settles equal time stamps: of two rows stamped in the same moment, the higher `rowid`
 * wins.
 */
function findLatest(taskId: string): LinkTranscript | undefined {
  return DB.select()
    .from(table)
    .where(eq(table.taskId, taskId))
    .orderBy(desc(table.updatedAt), desc(sql`rowid`))
    .limit(1)
    .get()
}

/** A transcript stays with its task. */
function update(id: string, { id: _id, taskId, createdAt, ...fields }: TranscriptChange): LinkTranscript | undefined {
  // `id`, `taskId` and `createdAt` were taken out of the change, so an upsert with a whole new
  // record keeps the old row's identity. `updatedAt` follows the spread and therefore wins over
  // one in the data.
  return DB.update(table)
    .set({ ...fields, updatedAt: new Date() })
    .where(eq(table.id, id))
    .returning()
    .get()
}
