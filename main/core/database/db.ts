import { CONFIG } from '@main/core/config'
import { OBS_LOGGER } from '@main/core/logger'
import Database from 'better-sqlite3'
import { drizzle } from 'drizzle-orm/better-sqlite3'
import * as ai from './schema/ai'
import * as dictation from './schema/dictation'
import * as heard from './schema/heard'
import * as library from './schema/library'
import * as link from './schema/link'
import * as relations from './schema/relations'
import * as watch from './schema/watch'
import { SqlLogger } from './sql-logger'

/** Opening reads nothing yet: a damaged file shows in `runMigrations`, where start-up can tell the user. */
export const sqlite = new Database(CONFIG.database.dbPath)

/**
 * Whoever asks a write for its first row alone never hears that it could not be committed, as on a full disk or while
 * another program reads the library.
 */
const prepare = sqlite.prepare.bind(sqlite)
sqlite.prepare = ((source: string) => {
  const statement = prepare(source)
  if (!statement.readonly) statement.get = (...values) => statement.all(...values)[0]
  return statement
}) as typeof sqlite.prepare

export const DB = drizzle(sqlite, {
  schema: { ...ai, ...dictation, ...heard, ...library, ...link, ...watch, ...relations },
  logger: new SqlLogger({ logger: OBS_LOGGER }),
})

/** The statements of `work` take effect together or not at all. It may be nested, but cannot wait for anything. */
export function inTransaction<Result>(work: () => Result): Result {
  return sqlite.transaction(work)()
}

/** For the few questions that can come before the migrations have run. */
export function hasTable(name: string): boolean {
  return sqlite.prepare("select 1 from sqlite_master where type = 'table' and name = ?").get(name) !== undefined
}
