/*
 * Declares the tables for AI services, chats, their messages and stored prompts. A message names
 * its chat by aiChatId, and a chat names its service, media and run by plain integers that the
 * database does not check. The shared columns give each table a numeric id, ISO times and a
 * deleted flag, so a removed row can stay in place.
 */
import type { AiChatRole } from '@shared/types/ai-chat-message'
import type { AiServiceType } from '@shared/types/enums'
import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { CommonColumn, flagColumn, spaceIdColumn } from './columns'

/**
 * SQLite does not enforce the lengths given to text columns, so a longer value is stored whole.
 */
export const aiService = sqliteTable('ai_service', {
  ...CommonColumn,
  name: text('name', { length: 255 }).notNull(),
  /** Encrypted by the desktop's secret store, as base64; empty when the service needs no key. */
  apiKey: text('api_key', { length: 1000 }).notNull().default(''),
  baseUrl: text('base_url', { length: 1000 }).notNull().default(''),
  model: text('model', { length: 1000 }).notNull().default(''),
  service: text('service', { length: 255 }).$type<AiServiceType>().notNull(),
})

/**
 * The space index suits a list of one space's chats that are not deleted: both equalities come
 * first, then updatedAt gives the order without a sort.
 */
export const aiChatSchema = sqliteTable(
  'ai_chat',
  {
    ...CommonColumn,
    mediaId: integer('media_id'),
    runHistoryId: integer('run_history_id'),
    aiServiceId: integer('ai_service_id'),
    title: text('title', { length: 255 }).notNull(),
    spaceId: spaceIdColumn(),
  },
  (table) => [
    index('media_id_index').on(table.mediaId),
    index('run_history_id_index').on(table.runHistoryId),
    index('ai_chat_space_index').on(table.spaceId, table.deleted, table.updatedAt),
  ],
)

/**
 * The index holds all that a count of one chat's visible messages needs, so the contents stay
 * unread. A new row is neither finished nor failed until a flag is set.
 */
export const aiChatMessageSchema = sqliteTable(
  'ai_chat_message',
  {
    ...CommonColumn,
    aiChatId: integer('ai_chat_id').notNull(),
    isFinished: flagColumn('finished'),
    isFailed: flagColumn('failed'),
    role: text('role', { length: 255 }).$type<AiChatRole>().notNull(),
    content: text('content').notNull().default(''),
    /** Why an answer broke off. A failed one without it holds nothing but the reason. */
    failure: text('failure'),
    hidden: flagColumn('is_hidden'),
  },
  (table) => [index('ai_chat_message_count_index').on(table.aiChatId, table.deleted, table.hidden)],
)

export const aiPrompt = sqliteTable('ai_prompt', {
  ...CommonColumn,
  name: text('name', { length: 255 }).notNull(),
  content: text('content', { length: 5000 }).notNull().default(''),
  category: text('category', { length: 255 }).notNull().default(''),
  /** No failure flag: existing databases hold it under this name. */
  isCommonUse: flagColumn('failed'),
})
