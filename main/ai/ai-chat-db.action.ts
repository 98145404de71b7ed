/*
 * Keeps AI chats and their messages in the local database through synchronous Drizzle calls, so a
 * transaction's steps follow one another without awaiting. Methods that change a chat, except
 * `remove`, finish by reading it again and return the stored state; that read also rejects a chat
 * that is missing or marked deleted. Messages leave a chat in two ways: those replaced by a new
 * answer or an edit are only marked deleted, while explicit deletion removes the rows. Message ids
 * give the order, and the cutting of answers depends on it.
 */
import { DB, inTransaction } from '@main/core/database/db'
import { newestFirst, notDeleted } from '@main/core/database/query-helpers'
import { aiChatSchema as chats, aiChatMessageSchema as messages } from '@main/core/database/schema/ai'
import { storeTyped } from '@main/library/unstored-edits'
import type { AiChat, AiChatMessage, ListedAiChat, NewAiChat, NewAiChatMessage } from '@shared/ai/records'
import { aiChatMessageTemplate } from '@shared/types/ai-chat-message'
import { and, asc, desc, eq, gt, gte, inArray, isNull, type SQL, sql } from 'drizzle-orm'

/** Messages stand in the order in which they were added. */
const withMessages = {
  messages: { where: eq(messages.deleted, false), orderBy: asc(messages.id) },
  aiService: { columns: { apiKey: false } },
} as const

/**
 * The database counts the messages, so a list of chats loads none of them. Hidden and deleted ones
 * are left out. The column names inside the subquery are plain text and must follow any change to
 * the schema.
 */
const listedColumns = {
  id: chats.id,
  title: chats.title,
  createdAt: chats.createdAt,
  updatedAt: chats.updatedAt,
  messageCount: sql<number>`(
    select count(*) from ${messages} where ai_chat_id = ai_chat.id and deleted = 0 and is_hidden = 0
  )`,
}

/**
 * Does not filter deleted chats itself; callers put that into `where`. Answers undefined when
 * nothing matches.
 */
const readFirst = (where: SQL | undefined, orderBy?: SQL): AiChat | undefined =>
  DB.query.aiChatSchema.findFirst({ where, orderBy, with: withMessages }).sync()

function readChat(id: number): AiChat {
  const found = readFirst(and(eq(chats.id, id), notDeleted(chats)))
  if (!found) throw new Error('[DB_ACTION] AiChat not found')
  return found
}

/**
 * Searches only the list it is given. With the messages from `readChat`, an id from another chat
 * or of a message marked deleted is refused.
 */
function messageOf(listed: AiChatMessage[], id: number, refusal = '[DB_ACTION] Message not found'): AiChatMessage {
  const found = listed.find((message) => message.id === id)
  if (!found) throw new Error(refusal)
  return found
}

/** Only what a message is made of, whatever else a page sends along. */
const toRow = (aiChatId: number, { role, content, isFinished, isFailed, failure, hidden }: NewAiChatMessage) => ({
  aiChatId,
  role,
  content,
  isFinished,
  isFailed,
  failure,
  hidden,
})

/**
 * Inserts one by one in the given order, so that ids rise in that order and reading returns it.
 */
function insertMessages(chatId: number, added: NewAiChatMessage[]): void {
  for (const message of added) DB.insert(messages).values(toRow(chatId, message)).run()
}

/** The answer that a message asks for, and all that came later. */
function hideAnswersFrom(chatId: number, { id, role }: AiChatMessage): void {
  // With question 1, answer 2, question 3 and answer 4, passing 3 hides only 4, while passing 2
  // hides 2, 3 and 4.
  const isReplaced = role === 'user' ? gt(messages.id, id) : gte(messages.id, id)
  DB.update(messages)
    .set({ deleted: true })
    .where(and(eq(messages.aiChatId, chatId), isReplaced))
    .run()
}

const toList = <Value>(value: Value | Value[]) => (Array.isArray(value) ? value : [value])

/** Chats with an AI service, and their messages. What an operation changes, it changes whole or not at all. */
export class AiChatDbAction {
  /** The free chats of a space, or of all spaces. */
  async getAll(spaceId?: number): Promise<ListedAiChat[]> {
    // A `spaceId` of 0 counts as none given and lists all spaces.
    const isFree = and(notDeleted(chats), isNull(chats.mediaId), isNull(chats.runHistoryId))
    return DB.select(listedColumns)
      .from(chats)
      .where(spaceId ? and(isFree, eq(chats.spaceId, spaceId)) : isFree)
      .orderBy(...newestFirst(chats))
      .all()
  }

  async getOne(id: number): Promise<AiChat> {
    return readChat(id)
  }

  /** The chat about a transcription that was begun last. */
  async getOneByMediaId(mediaId: number, runHistoryId: number): Promise<AiChat | undefined> {
    const isAboutRun = and(notDeleted(chats), eq(chats.mediaId, mediaId), eq(chats.runHistoryId, runHistoryId))
    return readFirst(isAboutRun, desc(chats.id))
  }

  async addOne(
    { title, mediaId, runHistoryId, aiServiceId, messages: first }: NewAiChat,
    spaceId = 0,
  ): Promise<AiChat> {
    return inTransaction(() => {
      const values = { title, mediaId, runHistoryId, aiServiceId, spaceId }
      // The messages need the id of the new chat, so its row comes first.
      const { id } = DB.insert(chats).values(values).returning({ id: chats.id }).get()
      insertMessages(id, first)
      return readChat(id)
    })
  }

  async addMessage(chatId: number, added: NewAiChatMessage | NewAiChatMessage[]): Promise<AiChat> {
    return storeTyped(async () =>
      inTransaction(() => {
        // For a chat that cannot be read, the throw comes after this insert but still inside the
        // transaction, so the insert does not stay.
        insertMessages(chatId, toList(added))
        return readChat(chatId)
      }),
    )
  }

  /** Puts another hidden text in the place of what a chat begins with. */
  async replaceHidden(chatId: number, content: string): Promise<AiChat> {
    return inTransaction(() => {
      // The first hidden message keeps its id, and with it its place, and only its content
      // changes. Further hidden ones are removed, which leaves exactly one.
      const [first, ...rest] = readChat(chatId).messages.filter(({ hidden }) => hidden)
      if (first) DB.update(messages).set({ content }).where(eq(messages.id, first.id)).run()
      else insertMessages(chatId, [{ ...aiChatMessageTemplate.byUser(chatId, content), hidden: true }])
      const ids = rest.map(({ id }) => id)
      DB.delete(messages).where(inArray(messages.id, ids)).run()
      return readChat(chatId)
    })
  }

  /** Puts a new answer in the place of an old one, or under its question. All that came after goes with the old one. */
  async refreshChatResponse(chatId: number, messageId: number, answer: NewAiChatMessage): Promise<AiChat> {
    return storeTyped(async () =>
      inTransaction(() => {
        // Must run before the insert: the new answer gets a higher id and would otherwise be
        // hidden along with the old ones.
        hideAnswersFrom(chatId, messageOf(readChat(chatId).messages, messageId, '[DB_ACTION] AiChatMessage not found'))
        insertMessages(chatId, [answer])
        return readChat(chatId)
      }),
    )
  }

  async removeMessage(chatId: number, messageId: number): Promise<AiChat> {
    // Takes this one row and leaves any answer to it in place. The chat id in the condition keeps
    // a message of another chat from being removed; an id that does not match changes nothing.
    DB.delete(messages)
      .where(and(eq(messages.id, messageId), eq(messages.aiChatId, chatId)))
      .run()
    return readChat(chatId)
  }

  /** A question takes its answer along, an answer everything after it. */
  async deleteMessage(chatId: number, messageId: number): Promise<AiChat> {
    return inTransaction(() => {
      const { messages: listed } = readChat(chatId)
      // `messageOf` returns the very object from `listed`, so `indexOf` finds it by identity.
      const index = listed.indexOf(messageOf(listed, messageId))
      const next = listed[index + 1]
      const isAnswer = listed[index]?.role === 'assistant'
      // With question 1, answer 2, question 3 and answer 4, deleting 1 takes 1 and 2, and deleting
      // 2 takes 2, 3 and 4. A question followed directly by another question goes alone.
      const gone = isAnswer
        ? listed.slice(index)
        : listed.slice(index, next?.role === 'assistant' ? index + 2 : index + 1)
      const ids = gone.map(({ id }) => id)
      DB.delete(messages).where(inArray(messages.id, ids)).run()
      return readChat(chatId)
    })
  }

  async editMessage(chatId: number, messageId: number, content: string): Promise<AiChat> {
    return inTransaction(() => {
      const message = messageOf(readChat(chatId).messages, messageId)
      // Refused before anything is written.
      if (message.role !== 'user') throw new Error('[DB_ACTION] Can only edit user messages')
      DB.update(messages).set({ content }).where(eq(messages.id, messageId)).run()
      // Later messages replied to the old wording, so the edited question is left as the last
      // visible message.
      hideAnswersFrom(chatId, message)
      return readChat(chatId)
    })
  }

  async removeAllMessages(chatId: number): Promise<AiChat> {
    // Has no filter, so hidden messages and those already marked deleted go too, while the chat
    // stays.
    DB.delete(messages).where(eq(messages.aiChatId, chatId)).run()
    return readChat(chatId)
  }

  async updateTitle(chatId: number, title: string): Promise<AiChat> {
    DB.update(chats).set({ title }).where(eq(chats.id, chatId)).run()
    return readChat(chatId)
  }

  async updateAiService(chatId: number, aiServiceId: number): Promise<AiChat> {
    // Earlier messages stay as they are. The chat returned carries the new service without its API
    // key.
    DB.update(chats).set({ aiServiceId }).where(eq(chats.id, chatId)).run()
    return readChat(chatId)
  }

  async remove(chatId: number): Promise<void> {
    // Only marks the chat; its row and messages remain. Unlike the other changes, an unknown id
    // passes without an error.
    DB.update(chats).set({ deleted: true }).where(eq(chats.id, chatId)).run()
  }
}

export const aiChatDbAction = new AiChatDbAction()
