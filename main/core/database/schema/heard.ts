import type { Segment } from '@shared/types/segment'
import { integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { jsonColumn } from './columns'

/** What the engines have heard of sounds that they are not through with, in the order in which it came. */
export const heardWordsSchema = sqliteTable('heard_words', {
  id: integer('id').primaryKey(),
  /** The run, watched file or link that they are for. */
  owner: text('owner').notNull(),
  /** Stands for the sound as it was then, and for everything that decides how it is heard. */
  basis: text('basis').notNull(),
  /** Once it was found. */
  language: text('language'),
  segments: jsonColumn<Segment[]>('segments').notNull(),
})
