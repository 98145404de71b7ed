/*
 * Keeps dictations with their text and AI output, and the prompts for dictation. Start and end are
 * whole seconds since the epoch, while createdAt is ISO text with milliseconds, so the database
 * cannot compare the two directly.
 */
import { index, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { CommonColumn, epochColumn, flagColumn, spaceIdColumn } from './columns'

/**
 * A start 12.9 seconds after the epoch is stored as 12. In the indexes that end in createdAt, the
 * equalities come first, so the order needs no sort.
 */
export const dictationHistory = sqliteTable(
  'dictation_history',
  {
    ...CommonColumn,
    startTime: epochColumn('start_time').notNull(),
    endTime: epochColumn('end_time').notNull(),
    content: text('content').notNull().default(''),
    aiOutput: text('ai_output').default(''),
    aiServiceId: text('ai_service_id', { length: 255 }),
    aiPromptId: text('ai_prompt_id', { length: 255 }),
    language: text('language', { length: 50 }).notNull(),
    model: text('model', { length: 50 }).notNull(),
    spaceId: spaceIdColumn(),
  },
  (table) => [
    index('start_time_index').on(table.startTime),
    index('dictation_created_index').on(table.deleted, table.createdAt),
    index('dictation_space_index').on(table.spaceId, table.deleted, table.createdAt),
  ],
)

export const dictationPrompt = sqliteTable('dictation_prompt', {
  ...CommonColumn,
  name: text('name', { length: 255 }).notNull(),
  content: text('content', { length: 5000 }).notNull().default(''),
  isInput: flagColumn('is_input', true),
})
