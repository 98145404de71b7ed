/*
 * Tries the shared database connection with the real migrations and schema: stored times and ids,
 * locking, defaults, relations and the logging of statements. The tests work on one database that
 * `beforeAll` migrates, so rows of earlier tests remain and the chat is looked up by its own id.
 */
import { createRuntimeDebugStateManager } from '@main/core/runtime-debug-state'
import { aiChatMessageTemplate } from '@shared/types/ai-chat-message'
import Database from 'better-sqlite3'
import { eq, is } from 'drizzle-orm'
import { SQLiteTable } from 'drizzle-orm/sqlite-core'
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { DB, sqlite } from './db'
import { runMigrations } from './migrate'
import { generateCommonWhereAndOrderAsc } from './query-helpers'
import { aiChatMessageSchema, aiChatSchema, aiPrompt } from './schema/ai'
import { linkTranscriptionTranscriptSchema } from './schema/link'
import { SqlLogger } from './sql-logger'

beforeAll(runMigrations)
// Setting the system time replaces the clock for later tests as well, until this puts it back.
afterEach(() => vi.useRealTimers())

test('the migrations create every table and column that the schema names', () => {
  const tables = Object.values(DB._.fullSchema).filter((entry) => is(entry, SQLiteTable))
  // The fixed count keeps the loop below from passing on an empty or shortened list; a new table
  // in the schema has to raise it.
  expect(tables).toHaveLength(17)
  // Drizzle names each column in the select, so a missing column throws just as a missing table
  // does.
  for (const table of tables) expect(() => DB.select().from(table).all()).not.toThrow()
})

test('an update moves the time of change, and ids are never handed out again', async () => {
  vi.setSystemTime('2024-05-01T08:30:00Z')
  const { id } = DB.insert(aiPrompt).values({ name: 'a', isCommonUse: true }).returning().get()
  vi.setSystemTime('2024-05-02T08:30:00Z')
  await DB.update(aiPrompt).set({ deleted: true })
  // Raw rows skip the schema's conversion and show what is stored: times as ISO text and true as
  // 1.
  expect(sqlite.prepare('select created_at, updated_at, failed from ai_prompt').raw().get()).toEqual([
    '2024-05-01T08:30:00.000Z',
    '2024-05-02T08:30:00.000Z',
    1,
  ])
  await DB.delete(aiPrompt)
  // The table is empty now, and SQLite would start again at the lowest id unless it remembered the
  // highest one used.
  expect(DB.insert(aiPrompt).values({ name: 'b' }).returning().get().id).toBe(id + 1)
})

test('a write that another program keeps out by reading fails also when only its row is asked for', () => {
  const backup = new Database(sqlite.name)
  backup.exec('begin')
  // `begin` alone takes no lock; this read does, and the open transaction holds it after the rows
  // are fetched.
  backup.prepare('select * from ai_prompt').all()
  // No waiting, so the conflict shows at once.
  sqlite.pragma('busy_timeout = 0')
  // `get` on a writing statement has to run it to its end, as the wrapper in `db.ts` does through
  // `all`; stopping at the first row would hide the failed commit.
  expect(() => DB.insert(aiPrompt).values({ name: 'c' }).returning().get()).toThrow('locked')
  backup.close()
})

test('link rows get a UUID, whole seconds and an empty transcript', () => {
  // The 900 milliseconds are cut off, not rounded up to the next second.
  const updatedAt = new Date('2024-05-01T08:30:00.900Z')
  expect(
    DB.insert(linkTranscriptionTranscriptSchema).values({ taskId: 't', updatedAt }).returning().get(),
  ).toMatchObject({
    id: expect.stringMatching(/^[\da-f-]{36}$/),
    createdAt: expect.any(Date),
    updatedAt: new Date('2024-05-01T08:30:00Z'),
    segments: [],
  })
})

test('a chat loads with its remaining messages, the oldest first', async () => {
  const { id } = DB.insert(aiChatSchema).values({ title: 'chat' }).returning().get()
  await DB.insert(aiChatMessageSchema).values([
    aiChatMessageTemplate.byUser(id, 'question'),
    { ...aiChatMessageTemplate.byAssistant(id, 'dropped'), deleted: true },
    aiChatMessageTemplate.byFinished(id, 'half an answer', false),
  ])
  const chat = await DB.query.aiChatSchema.findFirst({
    where: eq(aiChatSchema.id, id),
    with: { messages: generateCommonWhereAndOrderAsc(), aiService: true },
  })
  // The arrays must be equally long, so the deleted answer would fail this if it came along.
  expect(chat?.messages).toMatchObject([{ content: 'question' }, { content: 'half an answer', isFailed: true }])
})

test('statements are logged only while the switch is on, clause by clause and without their values', () => {
  const debug = vi.fn()
  const runtimeDebugState = createRuntimeDebugStateManager()
  const logger = new SqlLogger({ logger: { debug }, runtimeDebugState })
  // The switch is still off, so this call must not count towards the single one expected below.
  logger.logQuery('select 1', [])
  runtimeDebugState.setSqlLogsEnabled(true)
  logger.logQuery('select  *\n from a LEFT JOIN b on a.id = b.id where name = ?', ['private words'])
  expect(debug).toHaveBeenCalledOnce()
  // The 13 is the length of `private words`; the log gives a parameter's type and length only.
  expect(debug.mock.calls[0]![0].message.split('\n').map((line: string) => line.trimEnd())).toEqual([
    '[SQL]',
    '  select *',
    '  from a',
    '  LEFT JOIN b',
    '  on a.id = b.id',
    '  where name = ?',
    '  [PARAMS] $1=string(len=13)',
  ])
})
