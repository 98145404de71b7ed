import { DB } from '@main/core/database/db'
import { newestFirst, notDeleted } from '@main/core/database/query-helpers'
import { watchConfigSchema as config } from '@main/core/database/schema/watch'
import { WatchConfigPauseReason, WatchConfigStatus } from '@shared/types/record-status'
import type { WatchConfig } from '@shared/types/watch'
import { and, eq, type SQL } from 'drizzle-orm'

type Fields = typeof config.$inferInsert

// Each method is one statement, and is done when it returns: between two of them nobody else's work can come unless
// the caller waits.

function list(...conditions: SQL[]): WatchConfig[] {
  return DB.select()
    .from(config)
    .where(and(notDeleted(config), ...conditions))
    .orderBy(...newestFirst(config))
    .all()
}

function change(fields: Partial<Fields>, ...conditions: SQL[]): WatchConfig[] {
  return DB.update(config)
    .set(fields)
    .where(and(...conditions))
    .returning()
    .all()
}

const inSpace = (spaceId: number) => eq(config.spaceId, spaceId)
const isActive = eq(config.status, WatchConfigStatus.Active)

/** The watched folders. Lists leave out removed rows, and have the most recently updated first. */
export const watchConfigDb = {
  create: (fields: Fields): WatchConfig => DB.insert(config).values(fields).returning().get(),

  /** A field that is left out stays as it is; null empties it. */
  update: (id: number, fields: Partial<Fields>): WatchConfig | undefined => change(fields, eq(config.id, id))[0],

  /** Without a reason, the earlier one stays. */
  updateStatus: (id: number, status: WatchConfigStatus, pauseReason?: WatchConfigPauseReason | null) =>
    watchConfigDb.update(id, { status, pauseReason }),

  hardDelete(id: number): void {
    DB.delete(config).where(eq(config.id, id)).run()
  },

  findAll: () => list(),
  findBySpaceId: (spaceId: number) => list(inSpace(spaceId)),
  findAllActive: () => list(isActive),
  findActiveBySpaceId: (spaceId: number) => list(inSpace(spaceId), isActive),

  /** Finds removed rows too. */
  findById: (id: number): WatchConfig | undefined => DB.select().from(config).where(eq(config.id, id)).get(),

  /** Finds removed rows too. */
  findByFolderPath: (path: string): WatchConfig | undefined =>
    DB.select().from(config).where(eq(config.folderPath, path)).get(),

  /** Whether its tasks go on. An ordinary pause only leaves new files alone. */
  isAtWork(id: number): boolean {
    const found = watchConfigDb.findById(id)
    if (!found || found.deleted) return false
    return found.status === WatchConfigStatus.Active || found.pauseReason === WatchConfigPauseReason.User
  },

  isUndecided: (id: number): boolean =>
    DB.select({ isUndecided: config.isUndecided }).from(config).where(eq(config.id, id)).get()?.isUndecided ?? false,

  /** The folder keeps its place in the list. */
  noteUndecided({ id, updatedAt }: WatchConfig, isUndecided: boolean): void {
    if (watchConfigDb.isUndecided(id) !== isUndecided) watchConfigDb.update(id, { isUndecided, updatedAt })
  },

  count: () => list().length,

  pauseActiveBySpaceId: (spaceId: number, pauseReason: WatchConfigPauseReason) =>
    change({ status: WatchConfigStatus.Paused, pauseReason }, notDeleted(config), inSpace(spaceId), isActive),

  resumeBySpaceIdAndReason: (spaceId: number, pauseReason: WatchConfigPauseReason) =>
    change(
      { status: WatchConfigStatus.Active, pauseReason: null },
      notDeleted(config),
      inSpace(spaceId),
      eq(config.status, WatchConfigStatus.Paused),
      eq(config.pauseReason, pauseReason),
    ),
}
