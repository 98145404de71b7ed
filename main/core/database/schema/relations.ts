/*
 * Tells drizzle's relational queries how rows of these tables belong together, so that a query can
 * ask for related rows by name. A `one` states the column that holds the reference and the id it
 * is matched with. A `many` states no columns and depends on a `one` declared from the other
 * table.
 */
import { relations } from 'drizzle-orm'
import { aiChatMessageSchema, aiChatSchema, aiService } from './ai'
import { dictationHistory } from './dictation'
import { mediaSchema, noteSchema, runHistorySchema, spaceSchema } from './library'
import { watchConfigSchema, watchTaskSchema } from './watch'

// Only the query layer knows these. The database has no foreign keys, so a reference may name a row that is gone.

export const aiChatMessageRelations = relations(aiChatMessageSchema, ({ one }) => ({
  aiChat: one(aiChatSchema, { fields: [aiChatMessageSchema.aiChatId], references: [aiChatSchema.id] }),
}))

/**
 * The join for messages comes from aiChat in aiChatMessageRelations, so the two have to change
 * together. A chat whose aiServiceId is null gets null as its aiService.
 */
export const aiChatRelations = relations(aiChatSchema, ({ one, many }) => ({
  messages: many(aiChatMessageSchema),
  aiService: one(aiService, { fields: [aiChatSchema.aiServiceId], references: [aiService.id] }),
}))

export const runHistoryRelations = relations(runHistorySchema, ({ one }) => ({
  media: one(mediaSchema, { fields: [runHistorySchema.mediaId], references: [mediaSchema.id] }),
}))

/**
 * This reaches all runs of a media row, deleted ones included, not just the one in
 * currentRunHistoryId.
 */
export const audioRelations = relations(mediaSchema, ({ many }) => ({ runHistory: many(runHistorySchema) }))

export const noteRelations = relations(noteSchema, ({ one }) => ({
  media: one(mediaSchema, { fields: [noteSchema.mediaId], references: [mediaSchema.id] }),
}))

export const spaceRelations = relations(spaceSchema, ({ many }) => ({
  media: many(mediaSchema),
  aiChats: many(aiChatSchema),
  notes: many(noteSchema),
  dictationHistory: many(dictationHistory),
}))

export const watchTaskRelations = relations(watchTaskSchema, ({ one }) => ({
  watchConfig: one(watchConfigSchema, { fields: [watchTaskSchema.watchConfigId], references: [watchConfigSchema.id] }),
}))
