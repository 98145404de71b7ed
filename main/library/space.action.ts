/*
 * Keeps the list of spaces and says which space each media, chat, dictation and note belongs to. A
 * removed space is only marked as deleted: in one transaction its rows move to the default space,
 * and then the listeners are told which space took over. Because the marked row stays,
 * remainingSpaceId can later send a latecomer to the default space instead. The counts come from
 * one grouped query per table, which is then looked up by space.
 */
import { DB, inTransaction } from '@main/core/database/db'
import { cachePrepare, notDeleted } from '@main/core/database/query-helpers'
import { aiChatSchema } from '@main/core/database/schema/ai'
import { dictationHistory } from '@main/core/database/schema/dictation'
import { mediaSchema, noteSchema, spaceSchema as space } from '@main/core/database/schema/library'
import { linkTranscriptionTaskSchema } from '@main/core/database/schema/link'
import { watchConfigSchema } from '@main/core/database/schema/watch'
import { WatchConfigPauseReason, WatchConfigStatus } from '@shared/types/record-status'
import type { Space, SpaceDataCounts, SpaceDataType, SpaceFields } from '@shared/types/records'
import { and, count, desc, eq, sql } from 'drizzle-orm'

/**
 * The keys are the data types that callers may name, and the tables are those whose rows move when
 * a space is removed. A table added here joins the removal, but dataCounter lists its four counts
 * by hand.
 */
const MEMBER_TABLES = { media: mediaSchema, aiChat: aiChatSchema, dictationHistory, note: noteSchema }

const statements = cachePrepare(() => ({
  all: DB.select().from(space).where(notDeleted(space)).orderBy(desc(space.isDefault), space.name).prepare(),
  byId: DB.select()
    .from(space)
    .where(and(eq(space.id, sql.placeholder('id')), notDeleted(space)))
    .prepare(),
  byDefault: DB.select()
    .from(space)
    .where(and(eq(space.isDefault, true), notDeleted(space)))
    .prepare(),
}))

/** Spaces partition the user's data. The default one comes with the database and cannot be removed. */
export class SpaceAction {
  /**
   * Called one after another in the order in which they were added.
   */
  private readonly removalListeners: ((heirId: number) => Promise<void>)[] = []

  async getAll(): Promise<Space[]> {
    return statements().all.all()
  }

  async getOne(id: number): Promise<Space> {
    const found = statements().byId.get({ id })
    if (!found) throw new Error('[DB_ACTION] Space not found')
    return found
  }

  async getDefault(): Promise<Space> {
    const found = statements().byDefault.get()
    if (!found) throw new Error('[DB_ACTION] Default space not found')
    return found
  }

  async addOne({ name, description }: SpaceFields): Promise<Space> {
    return DB.insert(space).values({ name, description }).returning().get()
  }

  updateName(id: number, name: string): Promise<void> {
    return this.updateSpace(id, { name })
  }

  updateDescription(id: number, description: string): Promise<void> {
    return this.updateSpace(id, { description })
  }

  async updateSpace(id: number, { name, description }: Partial<SpaceFields>): Promise<void> {
    if (name === undefined && description === undefined) return
    // Drizzle leaves undefined fields out of an update, so updateName(3, 'Work') writes the name
    // and keeps the description. With both undefined it would throw for want of values, hence the
    // return above.
    DB.update(space).set({ name, description }).where(eq(space.id, id)).run()
  }

  /** What the space held goes to the default space, in the order that it had. */
  async remove(id: number): Promise<void> {
    // getOne throws for a space that is unknown or already removed, so a second removal ends here,
    // before anything is moved.
    if ((await this.getOne(id)).isDefault) throw new Error('[DB_ACTION] Cannot delete default space')
    const { id: spaceId } = await this.getDefault()
    inTransaction(() => {
      for (const table of Object.values(MEMBER_TABLES)) {
        // Writing updatedAt back to itself keeps the time of each row, and an explicit value also
        // takes precedence over one that a schema fills in on update. Rows that are themselves
        // marked as deleted move too, as nothing filters them out.
        DB.update(table)
          .set({ spaceId, updatedAt: sql`${table.updatedAt}` })
          .where(eq(table.spaceId, id))
          .run()
      }
      DB.update(space).set({ deleted: true }).where(eq(space.id, id)).run()
      DB.update(linkTranscriptionTaskSchema).set({ spaceId }).where(eq(linkTranscriptionTaskSchema.spaceId, id)).run()
      // A watched folder must not begin to work by itself in a space where nobody expects it.
      DB.update(watchConfigSchema)
        .set({ spaceId, status: WatchConfigStatus.Paused, pauseReason: WatchConfigPauseReason.UserWithTasks })
        .where(eq(watchConfigSchema.spaceId, id))
        .run()
    })
    // Runs after the transaction, so listeners find the rows in their new space. If one rejects,
    // the later ones are not called and remove rejects, though the removal stands.
    for (const listener of this.removalListeners) await listener(spaceId)
  }

  /** Called with the space that has taken over what the removed one held. */
  onRemoved(listener: (heirId: number) => Promise<void>): void {
    this.removalListeners.push(listener)
  }

  /** A media takes its document and its chats along. */
  async moveDataToSpace(dataType: SpaceDataType, dataId: number, spaceId: number): Promise<void> {
    // The type holds only at compile time. Asking for an own key also refuses inherited names such
    // as toString, which a plain lookup would find.
    if (!Object.hasOwn(MEMBER_TABLES, dataType)) throw new Error(`[DB_ACTION] Unsupported data type: ${dataType}`)
    const table = MEMBER_TABLES[dataType]
    inTransaction(() => {
      DB.update(table).set({ spaceId }).where(eq(table.id, dataId)).run()
      if (dataType !== 'media') return
      for (const companion of [aiChatSchema, noteSchema]) {
        DB.update(companion).set({ spaceId }).where(eq(companion.mediaId, dataId)).run()
      }
    })
  }

  async getSpaceDataCounts(spaceId: number): Promise<SpaceDataCounts> {
    return dataCounter()(spaceId)
  }

  async getAllSpaceDataCounts(): Promise<Record<number, SpaceDataCounts>> {
    // One dataCounter serves all spaces, so this takes four counting queries however many spaces
    // there are.
    return forEachSpace(dataCounter())
  }

  async getAllSpaceMediaCounts(): Promise<Record<number, number>> {
    return forEachSpace(counter('media'))
  }
}

export const spaceAction = new SpaceAction()

/** For what is added only after a while: its space may have been removed since, and nobody would ever see it there. */
export function remainingSpaceId(id: number | undefined): number | undefined {
  // Only a row marked as deleted counts as removed. An undefined id, or one that has no row at
  // all, is handed back as it came.
  const isRemoved =
    id &&
    DB.select()
      .from(space)
      .where(and(eq(space.id, id), eq(space.deleted, true)))
      .get()
  return isRemoved ? statements().byDefault.get()?.id : id
}

/**
 * Spaces without any data are in the result too. Integer keys of an object are listed in ascending
 * order, so the order of the query, default first and then by name, is lost.
 */
function forEachSpace<Value>(valueFor: (spaceId: number) => Value): Record<number, Value> {
  const spaces = statements().all.all()
  return Object.fromEntries(spaces.map(({ id }) => [id, valueFor(id)]))
}

/** Counts a table once, for all spaces. */
function counter(dataType: SpaceDataType): (spaceId: number) => number {
  const table = MEMBER_TABLES[dataType]
  const rows = DB.select({ spaceId: table.spaceId, total: count() })
    .from(table)
    .where(notDeleted(table))
    .groupBy(table.spaceId)
    .all()
  // A space without rows forms no group. With totals for spaces 1 and 3 only, asking for space 2
  // finds nothing and gives 0.
  return (spaceId) => rows.find((row) => row.spaceId === spaceId)?.total ?? 0
}

function dataCounter(): (spaceId: number) => SpaceDataCounts {
  const media = counter('media')
  const chats = counter('aiChat')
  const dictations = counter('dictationHistory')
  const notes = counter('note')
  return (spaceId) => ({
    mediaCount: media(spaceId),
    aiChatCount: chats(spaceId),
    dictationHistoryCount: dictations(spaceId),
    noteCount: notes(spaceId),
  })
}
