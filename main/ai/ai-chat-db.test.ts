/*
 * Runs the chat and prompt actions against a real database that is migrated once and not cleared
 * between the tests. The chat tests start from the same five messages, built by addChat, then make
 * a change and compare what is left. Messages are looked up by their content, so a case can name a
 * question or an answer without knowing its id.
 */
import { runMigrations } from '@main/core/database/migrate'
import { aiChatMessageTemplate } from '@shared/types/ai-chat-message'
import { beforeAll, expect, test } from 'vitest'
import { aiChatDbAction as chats } from './ai-chat-db.action'
import { aiPromptAction as prompts } from './ai-prompt.action'

beforeAll(runMigrations)

const { byUser, byAssistant, byFinished } = aiChatMessageTemplate
const hidden = { ...byUser(0, 'transcript'), hidden: true }

/** A question, its answer, another question, its answer, after a hidden transcript. */
async function addChat() {
  const messages = [hidden, byUser(0, 'q1'), byAssistant(0, 'a1'), byUser(0, 'q2'), byAssistant(0, 'a2')]
  const chat = await chats.addOne({ title: 'chat', aiServiceId: null, messages }, 3)
  // Contents must differ within the chat, since the first match wins. A content that is not there
  // gives -1.
  const idOf = (content: string) => chat.messages.find((message) => message.content === content)?.id ?? -1
  return { id: chat.id, idOf }
}

/**
 * One shape for all three changes, so that the table below can run them through the same test
 * body.
 */
type Change = (id: number, messageId: number) => Promise<{ messages: { content: string }[] }>
const replace: Change = (id, messageId) => chats.refreshChatResponse(id, messageId, byFinished(id, 'new', true))
const remove: Change = (id, messageId) => chats.deleteMessage(id, messageId)
const edit: Change = (id, messageId) => chats.editMessage(id, messageId, 'edited')

// Replacing or deleting a1 also drops q2 and a2, since they came after it, while deleting q1 takes
// only its own answer along.
test.each([
  ['another answer to the last question', replace, 'q2', ['q1', 'a1', 'q2', 'new']],
  ['another first answer', replace, 'a1', ['q1', 'new']],
  ['deleting a question', remove, 'q1', ['q2', 'a2']],
  ['deleting an answer', remove, 'a1', ['q1']],
  ['editing a question', edit, 'q1', ['edited']],
])('%s drops what belongs to it, and nothing else', async (_case, change, content, left) => {
  const { id, idOf } = await addChat()
  // The hidden transcript is expected in front each time, so every case also checks that it
  // survives.
  expect((await change(id, idOf(content))).messages.map((message) => message.content)).toEqual(['transcript', ...left])
})

test('what cannot be changed stays as it was', async () => {
  const { id, idOf } = await addChat()
  await expect(edit(id, idOf('a1'))).rejects.toThrow('Can only edit user messages')
  await expect(replace(id, -1)).rejects.toThrow('AiChatMessage not found')
  await expect(chats.addMessage(-1, byUser(-1, 'lost'))).rejects.toThrow('AiChat not found')
  expect((await chats.getOne(id)).messages).toHaveLength(5)
})

test('a space lists its free chats, and a note finds the newest chat about its run', async () => {
  const { id, idOf } = await addChat()
  const about = { title: 'note', aiServiceId: 0, mediaId: 1, runHistoryId: 2, messages: [] }
  await chats.addOne(about, 3)
  // Two chats share media 1 and run 2, so only the order of creation can decide between them.
  const newest = await chats.addOne(about, 3)
  await chats.refreshChatResponse(id, idOf('a2'), byFinished(id, 'new', true))
  const listed = await chats.getAll(3)
  // The chat now holds the transcript, q1, a1, q2 and the new answer. The count is 4 because the
  // hidden message is left out. Fields not named here are taken from the first listed chat.
  expect(listed).toContainEqual({ ...listed[0], id, title: 'chat', messageCount: 4 })
  expect([(await chats.getAll(4)).length, listed.filter(({ title }) => title === 'note').length]).toEqual([0, 0])
  expect((await chats.getOneByMediaId(1, 2))?.id).toBe(newest.id)
  expect(await chats.getOneByMediaId(1, 3)).toBeUndefined()
})

test('a reset replaces all prompts, and keeps the order of the list', async () => {
  await prompts.addOne({ name: 'mine', content: '', category: '' })
  // Not in alphabetical order, so sorting by name would fail the test.
  const names = ['b', 'a', 'c']
  const stored = await prompts.resetDefaultPrompts(names.map((name) => ({ name, content: '', category: '' })))
  expect(stored.map(({ name }) => name)).toEqual(names)
})
