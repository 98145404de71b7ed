import { CONFIG } from '@main/core/config'
import { observeOperation } from '@main/core/observe'
import { startUpText } from '@main/core/start-up-text'
import type { Database } from 'better-sqlite3'
import { readMigrationFiles } from 'drizzle-orm/migrator'
import { sqlite } from './db'

export type DatabaseProblem = 'damaged' | 'newer' | 'disk-full'

const ADVICE = { damaged: 'libraryDamaged', newer: 'libraryTooNew', 'disk-full': 'noRoom' } as const

/** Its message is written for the user: start-up shows it and exits. */
export class UnusableDatabaseError extends Error {
  override name = 'UnusableDatabaseError'

  constructor(
    readonly problem: DatabaseProblem,
    file: string,
    cause?: unknown,
  ) {
    super(startUpText(ADVICE[problem], file), { cause })
  }
}

export function runMigrations(): Promise<void> {
  const { migrationPath } = CONFIG.database
  return observeOperation({
    event: 'migration.running-migrations',
    context: { migrationPath },
    handler: async (operation) => {
      try {
        migrate(sqlite, migrationPath)
        operation.end({ status: 'success', message: 'Migrations completed successfully' })
      } catch (error) {
        operation.end({ status: 'fail', message: 'Migration failed', extra: { error: String(error) } })
        throw error
      }
    },
  })
}

/** Applies the scripts that the database has not seen yet: all of them, or none. */
export function migrate(database: Database, migrationsFolder: string): void {
  const scripts = readMigrationFiles({ migrationsFolder })
  try {
    const applied = countAppliedScripts(database)
    if (applied > scripts.length) throw new UnusableDatabaseError('newer', database.name)
    const pending = scripts.slice(applied)
    if (pending.length === 0) return
    // Reading the whole file is too slow for every start, but rebuilding damaged tables would make them worse.
    if (database.pragma('quick_check(1)', { simple: true }) !== 'ok') {
      throw new UnusableDatabaseError('damaged', database.name)
    }
    database.transaction(() => {
      database.exec(
        'create table if not exists __drizzle_migrations (id integer primary key, hash text not null, created_at numeric)',
      )
      for (const script of pending) {
        for (const statement of script.sql) database.exec(statement)
        database
          .prepare('insert into __drizzle_migrations (hash, created_at) values (?, ?)')
          .run(script.hash, script.folderMillis)
      }
    })()
  } catch (error) {
    const problem = problemOf(error)
    throw problem ? new UnusableDatabaseError(problem, database.name, error) : error
  }
}

/** The journal only ever grows at its end, so a count says which scripts ran, whatever the clocks said. */
function countAppliedScripts(database: Database): number {
  if (!database.prepare("select 1 from sqlite_master where name = '__drizzle_migrations'").get()) return 0
  return Number(database.prepare('select count(*) from __drizzle_migrations').pluck().get())
}

function problemOf(error: unknown): DatabaseProblem | undefined {
  const code = String((error as { code?: unknown }).code)
  if (code === 'SQLITE_NOTADB' || code.startsWith('SQLITE_CORRUPT')) return 'damaged'
  return code === 'SQLITE_FULL' ? 'disk-full' : undefined
}
