import { integer, text } from 'drizzle-orm/sqlite-core'

export const nowIso = () => new Date().toISOString()

/** ISO text in UTC. Its fixed width makes text order the order in time. */
const dateColumn = (name: string) => text(name).notNull().$defaultFn(nowIso)

export const nullableDateColumn = (name: string) => text(name)

/** Whole seconds since the epoch in the table, a `Date` in code. */
export const epochColumn = (name: string) => integer(name, { mode: 'timestamp' })

export const flagColumn = (name: string, initial = false) =>
  integer(name, { mode: 'boolean' }).notNull().default(initial)

export const jsonColumn = <Value>(name: string) => text(name, { mode: 'json' }).$type<Value>()

/** 0 names no space. */
export const spaceIdColumn = () => integer('space_id').notNull().default(0)

export const CommonColumn = {
  id: integer('id').primaryKey({ autoIncrement: true }),
  createdAt: dateColumn('created_at'),
  updatedAt: dateColumn('updated_at').$onUpdateFn(nowIso),
  deleted: flagColumn('deleted'),
}
