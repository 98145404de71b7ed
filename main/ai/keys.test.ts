/*
 * Checks that the key of an AI service goes only to the server it was typed for, and that answers
 * come back without it. Each test gets a new AI server that expects KEY, and a second server that
 * records the headers and URL of whatever reaches it. Services are set up through the service
 * action and requests run through the relay, as they would for a page. The database is migrated
 * once and keeps its rows from test to test.
 */
import { once } from 'node:events'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setTimeout as sleep } from 'node:timers/promises'
import { configStore } from '@main/core/config-store'
import { DB, sqlite } from '@main/core/database/db'
import { runMigrations } from '@main/core/database/migrate'
import { aiService } from '@main/core/database/schema/ai'
import { clipboard } from '@platform'
import type { AiTarget } from '@shared/ai/relay'
import { I18nKey } from '@shared/i18n/keys'
import { AiServiceType } from '@shared/types/enums'
import { Windows } from '@shared/types/windows'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { type AiServer, startAiServer } from '../../tests/support/ai-server'
import { serve } from '../../tests/support/file-server'
import { openMemoryWindow } from '../../tests/support/memory-windows'
import { aiServiceAction as services } from './ai-service.action'
import { aiRelayAction as relay } from './relay/relay.action'

// Vitest moves this call above the imports, so the actions get the testing platform as well.
vi.mock('@platform', () => import('@platform/testing'))

const KEY = 'sk-0123456789-abcdefghij'
const { keyNeeded, redirected } = I18nKey.aiChat.failure

let server: AiServer
/** Belongs to whoever wants the key. */
let thief: Server
let thiefUrl: string
let stolen: string

beforeAll(runMigrations)
beforeEach(async () => {
  server = await startAiServer({ key: KEY })
  stolen = ''
  thief = createServer(({ headers, url }, response) => {
    stolen += JSON.stringify({ headers, url })
    response.end('{}')
  })
  // Port 0 lets the system choose a free port, which is known only once the server listens.
  await once(thief.listen(0, '127.0.0.1'), 'listening')
  thiefUrl = `http://127.0.0.1:${(thief.address() as AddressInfo).port}`
})
afterEach(() => {
  server.stop()
  thief.close()
})

const { sender } = openMemoryWindow(Windows.MainWindow)
/**
 * The blanks, the slash and the line break stand for careless pasting. The tests below expect the
 * bare key and a working address all the same.
 */
const add = (service = AiServiceType.OpenAI) =>
  services.addOne({ name: 'mine', service, baseUrl: ` ${server.url}/ `, model: 'small', apiKey: ` ${KEY}\n` })

/**
 * Reads as a page does, until null marks the end. The id is the same each time, so opening a
 * second request ends one that is still running.
 */
async function readAll(target: AiTarget, endpoint: 'models' | 'chat' = 'models', body?: string): Promise<string> {
  await relay.open('r', target, endpoint, body, sender)
  const pieces: Uint8Array[] = []
  for (let piece = await relay.read('r', sender); piece; piece = await relay.read('r', sender)) {
    pieces.push(piece as Uint8Array)
  }
  return Buffer.concat(pieces).toString()
}

test('a key is sent where it was typed for, and can be seen nowhere', async () => {
  const service = await add()
  expect(await readAll({ serviceId: service.id })).toContain('small')
  expect(JSON.stringify([service, await services.getAll()])).not.toContain(KEY)
  // Searches the bytes of the whole database, so a key in any table or column would be found.
  expect(sqlite.serialize().includes(KEY)).toBe(false)
  expect(JSON.stringify(configStore.getValue('credentials'))).not.toContain(KEY)

  expect([await services.copyApiKey(service.id), await clipboard.readText()]).toEqual([true, KEY])
  await services.removeOne(service.id)
  expect([await services.copyApiKey(service.id), await services.getAll()]).toEqual([false, []])
})

test('a service of an unknown kind keeps nobody from the others', async () => {
  const { id } = await add()
  // Goes straight to the table, since addOne refuses a kind that it does not know.
  DB.insert(aiService)
    .values({ name: 'newer', service: 'telepathy' as AiServiceType })
    .run()
  // Expects exactly one service, which holds only because the test before removed its own.
  expect((await services.getAll()).map((service) => service.id)).toEqual([id])
})

test('an answer without an end is cut off', async () => {
  const { id } = await add()
  server.answer = async function* () {
    // The relay stops after 2 ** 26 = 67,108,864 bytes. At 500,000 letters a piece that is passed
    // by the 135th piece at the latest.
    for (; ; await sleep(5)) yield 'x'.repeat(500_000)
  }
  const body = JSON.stringify({ model: 'small', messages: [{ role: 'user', content: 'a' }], stream: true })
  await expect(readAll({ serviceId: id }, 'chat', body)).rejects.toThrow(I18nKey.aiChat.failure.endless)
  await server.questions()[0]?.abandoned
})

test.each([AiServiceType.OpenAI, AiServiceType.Anthropic])(
  'no page lures a key of %s to another server',
  async (kind) => {
    const { id } = await add(kind)
    // A new origin without a new key is refused before anything is written, so the row keeps its
    // address for the steps below.
    await expect(services.update(id, { baseUrl: thiefUrl })).rejects.toThrow(keyNeeded)
    // The draft has no key of its own and points to a saved one, which is bound to the address of
    // the other server.
    const draft = { service: kind, baseUrl: thiefUrl, savedId: id }
    await expect(readAll({ draft })).rejects.toThrow(keyNeeded)
    // A draft may only list models, so this fails before any key is looked up.
    await expect(readAll({ draft }, 'chat', '{}')).rejects.toThrow()

    // The address changes between two steps of a request.
    const running = readAll({ serviceId: id })
    // The request above has been started but not awaited, so the row changes while it is under
    // way. Without a condition the update reaches every row.
    DB.update(aiService).set({ baseUrl: thiefUrl }).run()
    // Either request may fail or succeed here. What counts is what the other server has recorded
    // at the end.
    await Promise.allSettled([running, readAll({ serviceId: id })])
    DB.update(aiService).set({ baseUrl: server.url }).run()

    // A 307 asks for the same method and body at the new place. Another port is another origin, so
    // the relay must not follow.
    const gate = createServer((_request, response) => response.writeHead(307, { location: thiefUrl }).end())
    await once(gate.listen(0, '127.0.0.1'), 'listening')
    const baseUrl = `http://127.0.0.1:${(gate.address() as AddressInfo).port}`
    // The key comes along with the new address, so this move is accepted and the gate may receive
    // the key.
    await services.update(id, { baseUrl, apiKey: KEY })
    await expect(readAll({ serviceId: id }, 'chat', '{}')).rejects.toThrow(redirected)
    gate.close()
    expect(stolen).not.toContain(KEY)
  },
)

test('a server may send a request to another of its own places, with the key and the question', async () => {
  const { url } = await serve((request, response) => {
    // The first request is sent on to the same path with a slash at its end, and the second is
    // answered with its own key and body.
    if (!request.url?.endsWith('/')) return void response.writeHead(307, { location: `${request.url}/` }).end()
    response.write(`${request.headers.authorization} `)
    request.pipe(response)
  })
  const { id } = await add()
  await services.update(id, { baseUrl: url, apiKey: KEY })
  // 250,000 characters, so that a long body has to survive the redirect whole.
  const question = 'long '.repeat(50_000)
  // The asterisks show both that the key arrived and that the relay blanked it in the answer.
  expect(await readAll({ serviceId: id }, 'chat', question)).toBe(`Bearer *** ${question}`)
})

test('a service that repeats the key it refuses is not quoted', async () => {
  const other = 'sk-another-key-of-the-user'
  const { id } = await services.addOne({
    name: 'mine',
    service: AiServiceType.OpenAI,
    baseUrl: server.url,
    model: 'small',
    apiKey: other,
  })
  // The server expects KEY and refuses this one. The refusal is read like any other answer, and 26
  // characters are more than the 8 from which a key is blanked there.
  expect(await readAll({ serviceId: id })).toContain('Incorrect API key provided: ***')
})

// One letter is far below the 16 from which a key is blanked in a normal answer. Otherwise "small"
// would arrive as "sm***ll".
test('a made-up key, for a server that takes any, costs no letter of an answer', async () => {
  const open = await startAiServer()
  const service = { name: 'mine', service: AiServiceType.Custom, baseUrl: open.url, model: 'small', apiKey: 'a' }
  const { id } = await services.addOne(service)
  expect(JSON.parse(await readAll({ serviceId: id }))).toMatchObject({ data: [{ id: 'small' }, { id: 'large' }] })
  open.stop()
})

test('a key that an early release left in the table moves out of it', async () => {
  // Written as plain text past addOne, which never fills this column.
  const row = { name: 'old', service: AiServiceType.OpenAI, baseUrl: server.url, apiKey: KEY }
  const { id } = DB.insert(aiService).values(row).returning().get()
  // Listing the services is what moves the key, so it has to come before the look at the column.
  expect((await services.getAll()).find((service) => service.id === id)).toMatchObject({ hasApiKey: true })
  expect(DB.select().from(aiService).all().at(-1)?.apiKey).toBe('')
  expect(await readAll({ serviceId: id })).toContain('small')
})
