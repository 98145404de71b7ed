import { DB } from '@main/core/database/db'
import { cachePrepare, notDeleted } from '@main/core/database/query-helpers'
import { nowIso } from '@main/core/database/schema/columns'
import { mediaSchema as media } from '@main/core/database/schema/library'
import type { MediaRow } from '@shared/types/records'
import type { Segment } from '@shared/types/segment'
import { and, eq, sql } from 'drizzle-orm'

// Synchronous steps on the media table, so that runs and notes can take them into their own transactions.

const SUMMARY_LENGTH = 150

const statements = cachePrepare(() => ({
  byId: DB.select()
    .from(media)
    .where(and(eq(media.id, sql.placeholder('id')), notDeleted(media)))
    .prepare(),
}))

export function findMediaRow(id: number): MediaRow | undefined {
  return statements().byId.get({ id })
}

export function readMediaRow(id: number): MediaRow {
  const row = findMediaRow(id)
  if (!row) throw new Error('[DB_ACTION] Media not found')
  return row
}

export type MediaFields = Partial<typeof media.$inferInsert>

/** Also without fields this stamps the row, which moves its note to the top of the lists. */
export function updateMediaRow(id: number, fields: MediaFields = {}): void {
  DB.update(media)
    .set({ ...fields, updatedAt: nowIso() })
    .where(eq(media.id, id))
    .run()
}

export function summaryOf(segments: readonly Segment[]): string {
  // Each segment adds at least its blank, so later ones cannot reach the summary.
  return segments
    .slice(0, SUMMARY_LENGTH + 1)
    .map(({ text }) => text)
    .join(' ')
    .slice(0, SUMMARY_LENGTH)
}
