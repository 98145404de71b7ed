/*
 * Runs the AI providers against servers started by the tests, from the saved record through the
 * relay to the callbacks. Before each test a fresh AI server and page are opened; `providerOf`
 * then saves a service and makes its provider, and `recorder` keeps what the provider calls back.
 * Tests change `server.answer` or `server.beforeHead` to misbehave, or use `serve` to send exact
 * bytes. The expected lists show pieces and endings in order, so a second ending or a word after a
 * stop would fail them.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { userAction } from '@main/account/user.action'
import { HttpExchange } from '@main/ai/relay/http-exchange'
import { CONFIG as MAIN_CONFIG } from '@main/core/config'
import { runMigrations } from '@main/core/database/migrate'
import type { MemoryWindow } from '@platform/testing'
import { lateAnswer } from '@renderer/testing/answers'
import type { AiServiceRecord, NewAiService } from '@shared/ai/records'
import { AI_SERVICE_KINDS } from '@shared/ai/service-kinds'
import { BUILD } from '@shared/build-settings'
import { I18nKey } from '@shared/i18n/keys'
import { AiServiceType as Kind } from '@shared/types/enums'
import { afterEach, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { reply, startAccountServer } from '../../../tests/support/account-server'
import { openAiPage } from '../../../tests/support/ai-page'
import { type AiServer, Refusal, startAiServer } from '../../../tests/support/ai-server'
import { answerWith, serve } from '../../../tests/support/file-server'

vi.mock('@platform', () => import('@platform/testing'))

const { failure } = I18nKey.aiChat
const KEY = 'sk-0123456789-abcdefghij'
const ask = (content: string) => [{ role: 'user' as const, content }]

let server: AiServer
let page: MemoryWindow

// A client that first has to be loaded would use up the time that its server has for the answer.
beforeAll(() => Promise.all([runMigrations(), import('@lmstudio/sdk'), import('ollama/browser')]))
// A new server for each test means that `server.questions()[0]` is the first question of that test
// and not of an earlier one.
beforeEach(async () => {
  server = await startAiServer()
  page = await openAiPage()
})
// Some tests stop the server themselves, so `stop` has to bear a second call. The page destroyed
// is whichever `page` holds by then.
afterEach(() => {
  server.stop()
  page.destroy()
})

/**
 * Imported on call, and so only once `beforeEach` has opened the page.
 */
const database = async () => (await import('@renderer/ipc/db')).ipcDB
const registry = async () => import('./registry')

/**
 * `fields` is spread last, so a test can replace any default, such as `baseUrl` to reach a server
 * of its own. The key is saved only for kinds that have one.
 */
async function addService(service: Kind, fields: Partial<NewAiService> = {}): Promise<AiServiceRecord> {
  const baseUrl = service === Kind.LMStudio ? server.socketUrl : server.url
  const { hasApiKey } = AI_SERVICE_KINDS[service]
  const record = { name: service, service, baseUrl, model: 'small', ...(hasApiKey && { apiKey: KEY }), ...fields }
  return (await database()).aiService.addOne(record)
}

async function providerOf(service: Kind, fields?: Partial<NewAiService>) {
  const { AiServiceMapProvider } = await registry()
  return new AiServiceMapProvider[service].Provider(await addService(service, fields))
}

const recorder = () => {
  // The callbacks hold on to this one array, so a test that listens twice empties it with `length
  // = 0` instead of replacing it.
  const heard: string[] = []
  const callbacks = {
    onMessage: (text: string) => void heard.push(text),
    onClose: () => void heard.push('[end]'),
    onError: (message: string) => void heard.push(`[${message}]`),
  }
  return { heard, callbacks }
}

/**
 * The built-in service needs an account to answer, and has its own tests at the end.
 */
const KINDS = Object.values(Kind).filter((kind) => kind !== Kind.Official)

test.each(KINDS)('%s lists its models, is checked, and answers', async (kind) => {
  const { AiServiceMapProvider } = await registry()
  const provider = await providerOf(kind)
  const baseUrl = kind === Kind.LMStudio ? server.socketUrl : server.url
  const draft = { service: kind, baseUrl, apiKey: KEY }
  const models = await AiServiceMapProvider[kind].listModels?.(draft)
  // `Custom` is let off, because its server may be unable to list models.
  if (kind !== Kind.Custom) expect(models?.map(({ value }) => value)).toEqual(['small', 'large'])

  // Falsy and not one exact value: a first good check gives undefined, a remembered one an empty
  // string.
  expect(await provider.isAvailable()).toBeFalsy()
  const { heard, callbacks } = recorder()
  await provider.chatWithAbort(ask('Grüße, 世界'), callbacks, new AbortController().signal)
  // The umlaut and the Chinese characters take several bytes each in UTF-8, so wrong decoding in
  // either direction would show here.
  expect(heard).toEqual(['You ', 'said: ', 'Grüße, 世界', '[end]'])
  expect(await provider.simpleChat(ask('Again?'))).toBe('You said: Again?')
})

test.each([
  [Kind.Ollama, 'http://127.0.0.1:11434', true],
  [Kind.Custom, 'http://192.168.0.2:8000/v1', true],
  [Kind.Custom, 'https://ai.example/v1', false],
])('%s at %s may have to load its model first: %s', async (kind, baseUrl, mayLoadFirst) => {
  // A kind without a key passes at once. `Custom` has one, so its address decides: `http:` counts
  // as the user's own server, `https:` as the cloud.
  expect((await providerOf(kind, { baseUrl })).mayLoadFirst).toBe(mayLoadFirst)
})

/** One service for each protocol. */
const PROTOCOLS = [Kind.OpenAI, Kind.Anthropic, Kind.Ollama, Kind.LMStudio]

/** Says one word and then nothing, until the client goes. */
async function* endless() {
  yield 'one'
  await new Promise(() => {})
}

test.each(PROTOCOLS)('a stop, and a reload of the page, close the connection to %s in silence', async (kind) => {
  server.answer = endless
  const provider = await providerOf(kind)
  const { heard, callbacks } = recorder()
  const stop = new AbortController()
  const chat = provider.chatWithAbort(ask('a'), callbacks, stop.signal)
  // Waits for the first word, so that the stop falls in the middle of an answer.
  await expect.poll(() => heard).not.toEqual([])
  stop.abort()
  await chat
  // The server would hold this answer open for good, so only a closed connection lets the test go
  // on.
  await server.questions()[0]?.abandoned
  expect(heard).toEqual(['one'])

  // Not awaited, because the page that asked ends with the first piece.
  void provider.chatWithAbort(ask('b'), { ...callbacks, onMessage: () => page.sender.end('reloaded') })
  // Must come before the next line: without a second question, `?.` would give undefined there and
  // the test would pass without having waited.
  await expect.poll(() => server.questions()).toHaveLength(2)
  await server.questions()[1]?.abandoned
})

test('a stop before the head of the response closes the connection too', async () => {
  const reached = lateAnswer()
  // Tells the test that the request has arrived, then holds back the head for good. The stop thus
  // falls between request and response.
  server.beforeHead = async () => {
    reached.resolve()
    await new Promise(() => {})
  }
  const stop = new AbortController()
  const { heard, callbacks } = recorder()
  const chat = (await providerOf(Kind.OpenAI)).chatWithAbort(ask('a'), callbacks, stop.signal)
  await reached.promise
  stop.abort()
  await chat
  await server.requests[0]?.abandoned
  expect(heard).toEqual([])
})

test.each(PROTOCOLS)('what goes wrong with %s is said in words', async (kind) => {
  const provider = await providerOf(kind)
  const { heard, callbacks } = recorder()
  // The three failures are heard by the same provider. Stopping the server comes last, since
  // nothing can answer afterwards.
  const hear = async () => {
    heard.length = 0
    await provider.chatWithAbort(ask('a'), callbacks)
    return heard
  }
  server.answer = () => {
    throw new Refusal(400, 'The prompt is too long')
  }
  // The server double speaks no refusal of LM Studio.
  if (kind !== Kind.LMStudio) expect(await hear()).toEqual(['[The prompt is too long]'])
  server.answer = async function* () {
    yield 'half'
    // Without this wait the break could overtake the piece, and `half` might not be heard.
    await expect.poll(() => heard).not.toEqual([])
    throw new Error('cut')
  }
  expect(await hear()).toEqual(['half', `[${failure.cutOff}]`])
  server.stop()
  expect(await hear()).toEqual([`[${failure.unreachable}]`])
})

/** The first piece of an answer, as it comes over the line. */
const FIRST_PIECES: [Kind, string][] = [
  [Kind.OpenAI, 'data: {"choices":[{"delta":{"content":"half"}}]}\n\n'],
  [
    Kind.Anthropic,
    'event: content_block_delta\ndata: {"type":"content_block_delta","delta":{"type":"text_delta","text":"half"}}\n\n',
  ],
  [Kind.Ollama, '{"message":{"content":"half"}}\n'],
]

test.each(FIRST_PIECES)('half an answer of %s is no whole one, and a web page is not quoted', async (kind, piece) => {
  const { heard, callbacks } = recorder()
  const hear = async (...answer: Parameters<typeof answerWith>) => {
    heard.length = 0
    const { url } = await serve(answerWith(...answer))
    await (await providerOf(kind, { baseUrl: url })).chatWithAbort(ask('a'), callbacks)
    return heard
  }
  // The connection ends in good order but no ending was named. For OpenAI, `hasBegun` is true and
  // `ending` empty, which `saysWhyItEnds` turns into `cutOff`.
  expect(await hear(200, piece)).toEqual(['half', `[${failure.cutOff}]`])
  expect(await hear(200, `${piece}data: {"a\n\n`)).toEqual(['half', `[${failure.cutOff}]`])
  // `messageOfFailure` finds the doctype in the client's message and gives `unreachable` in place
  // of the page.
  expect(await hear(404, '<!doctype html><p>Not here')).toEqual([`[${failure.unreachable}]`])
})

// A body that begins with `{` or `<` is gathered by `wholeAsPiece`. In the first case `message`
// becomes `delta`, so `whole` comes out as one piece; in the second `JSON.parse` throws a
// `SyntaxError`, which is told as `cutOff`. In the answer in parts, the thinking part has no
// `text` and counts as empty.
test.each([
  ['an answer at once', '{\n"choices":[{"message":{"content":"whole"},"finish_reason":"stop"}]}', ['whole', '[end]']],
  ['half an answer at once', '{"choices":[{"message":{"content":"who', [`[${failure.cutOff}]`]],
  ['a refusal that calls itself a success', '{"error":{"message":"No credit left"}}', ['[No credit left]']],
  ['the page of a hotel', '<!doctype html><p>Sign in first', [`[${failure.unreachable}]`]],
  [
    'an answer in parts',
    'data: {"choices":[{"delta":{"content":[{"type":"thinking"},{"text":"whole"}]},"finish_reason":"stop"}]}\n\n',
    ['whole', '[end]'],
  ],
  [
    'an answer whose server ran out of room',
    'data: {"choices":[{"delta":{"content":"half"},"finish_reason":"insufficient_system_resource"}]}\n\n',
    ['half', `[${failure.cutOff}]`],
  ],
])('%s is taken for what it is', async (_case, body, expected) => {
  const { heard, callbacks } = recorder()
  const { url } = await serve(answerWith(200, body))
  // `Custom` does not insist on a `finish_reason`, so each `cutOff` expected here stems from the
  // body itself.
  await (await providerOf(Kind.Custom, { baseUrl: url })).chat(ask('a'), callbacks)
  expect(heard).toEqual(expected)
})

test.each([...FIRST_PIECES, [Kind.Custom, '{"choices":[{"message":{"content":"half"}}]}'] as const])(
  'blank lines that %s sends while it works are no answer',
  async (kind, answer) => {
    const { heard, callbacks } = recorder()
    const read = vi.spyOn(HttpExchange.prototype, 'read')
    onTestFinished(() => read.mockRestore())
    const { url } = await serve(async (_request, response) => {
      response.writeHead(200).write('\n\n')
      // Holds the answer back until the relay's first read has succeeded, so that the blank lines
      // travel ahead of it. For `Custom`, `hasBegun` must still be false when the `{` arrives.
      await expect.poll(() => read.mock.settledResults[0]?.type).toBe('fulfilled')
      response.end(answer)
    })
    await (await providerOf(kind, { baseUrl: url })).chat(ask('a'), callbacks)
    // Only the first entry is compared, as the endings differ: these pieces name none, which
    // `Custom` accepts and the others do not.
    expect(heard[0]).toBe('half')
  },
)

/** What each service sends last when the answer may get no longer. */
const LIMITS: Partial<Record<Kind, string>> = {
  [Kind.OpenAI]: 'data: {"choices":[{"delta":{},"finish_reason":"length"}]}\n\ndata: [DONE]\n\n',
  [Kind.Anthropic]:
    'event: message_delta\ndata: {"type":"message_delta","delta":{"stop_reason":"max_tokens"}}\n\nevent: message_stop\ndata: {"type":"message_stop"}\n\n',
  [Kind.Ollama]: '{"message":{"content":""},"done":true,"done_reason":"length"}\n',
}

test.each(FIRST_PIECES)('an answer of %s that reached its limit is no whole one', async (kind, piece) => {
  const { heard, callbacks } = recorder()
  const { url } = await serve(answerWith(200, piece + LIMITS[kind]))
  await (await providerOf(kind, { baseUrl: url })).chat(ask('a'), callbacks)
  // Empty texts are passed over, since Ollama's last piece carries an empty `content` beside its
  // `length`.
  expect(heard.filter(Boolean)).toEqual(['half', `[${failure.tooLong}]`])
})

// The time limit is part of the test: 45 seconds are fewer than the 50 that the server asks for,
// so a chat that sat out the pause would fail.
test('a stop counts at once, also while a busy service is to be asked again later', { timeout: 45_000 }, async () => {
  const busy = await serve(answerWith(429, '', { 'retry-after': '50' }))
  for (const kind of [Kind.OpenAI, Kind.Anthropic]) {
    const timers = vi.spyOn(globalThis, 'setTimeout')
    const stop = new AbortController()
    const onPause = vi.fn()
    const callbacks = { ...recorder().callbacks, onPause }
    const chat = (await providerOf(kind, { baseUrl: busy.url })).chatWithAbort(ask('a'), callbacks, stop.signal)
    // The header's 50 seconds appear as a timer of 50,000 ms, which proves that the client is
    // waiting when the stop comes.
    await expect.poll(() => timers.mock.calls.map(([, ms]) => ms)).toContain(50_000)
    expect(onPause.mock.calls).toEqual([[50]])
    timers.mockRestore()
    stop.abort()
    await chat
  }
})

test('nobody waits for an hour because a busy service wishes it, nor a check at all', { timeout: 45_000 }, async () => {
  const busyFor = (seconds: number) =>
    serve(answerWith(429, '{"error":{"message":"Too many"}}', { 'retry-after': String(seconds) }))
  const [minute, hour] = [await busyFor(50), await busyFor(3600)]
  for (const kind of [Kind.OpenAI, Kind.Anthropic, Kind.Custom]) {
    // A check gives up even where the wait would be 50 seconds, while a question gives up at 3600.
    // Sitting out either would exceed the 45 seconds.
    expect(await (await providerOf(kind, { baseUrl: minute.url })).isAvailable()).toMatch('Too many')
    await expect((await providerOf(kind, { baseUrl: hour.url })).simpleChat(ask('a'))).rejects.toThrow('Too many')
  }
})

test('a refused key is said in words too, and not quoted', async () => {
  const { heard, callbacks } = recorder()
  // A second server beside the usual one, which `afterEach` does not know; it is stopped before
  // the expectation, so a failure leaves nothing running.
  const strict = await startAiServer({ key: 'another' })
  await (await providerOf(Kind.OpenAI, { baseUrl: strict.url })).chatWithAbort(ask('a'), callbacks)
  strict.stop()
  expect(heard).toEqual(['[Incorrect API key provided: ***]'])
})

test('a silent server ends a check and a list, but an answer may take its time', async () => {
  const kind = AI_SERVICE_KINDS[Kind.LlamaCpp]
  const { requestTimeout } = kind
  // The kinds are shared by all tests of this file, so the old limit is put back even if an
  // expectation fails.
  onTestFinished(() => void Object.assign(kind, { requestTimeout }))
  kind.requestTimeout = 100
  const provider = await providerOf(Kind.LlamaCpp)
  server.beforeHead = () => sleep(400)
  const { listModels } = (await registry()).AiServiceMapProvider[Kind.Ollama]
  // The request starts here and is awaited further down, so its 400 ms pass while the check and
  // the question run.
  const list = expect(listModels?.({ service: Kind.Ollama, baseUrl: server.url }))
  // The check may take 100 ms and the head comes after 400. The question below meets the same
  // delay and still gets its answer.
  expect(await provider.isAvailable()).toBe(failure.silent)
  expect(await provider.simpleChat(ask('Hello'))).toBe('You said: Hello')
  server.beforeHead = () => new Promise(() => {})
  await list.resolves.toHaveLength(2)
  await expect(listModels?.({ service: Kind.Ollama, baseUrl: server.url })).rejects.toThrow(failure.silent)
})

test('an answer without an end is cut off, and its connection closed', async () => {
  server.answer = async function* () {
    // Each piece has 5 × 50,000 = 250,000 letters. Four make exactly 1,000,000, which is still
    // allowed; the fifth is dropped, the request aborted and `endless` reported.
    for (; ; await sleep(1)) yield 'word '.repeat(50_000)
  }
  const { heard, callbacks } = recorder()
  await (await providerOf(Kind.OpenAI)).chatWithAbort(ask('a'), callbacks)
  expect(heard.at(-1)).toBe(`[${failure.endless}]`)
  expect(heard.join('').length).toBeLessThan(1_100_000)
  await server.questions()[0]?.abandoned
})

test('an address without models says what to look at', async () => {
  const { listModels } = (await registry()).AiServiceMapProvider[Kind.LlamaCpp]
  // This `page` is a web page's server and hides the outer `page` within the test.
  const [page, idle] = [await serve(answerWith(200, '<!doctype html>')), await startAiServer({ models: [] })]
  const reasonAt = (baseUrl: string) =>
    listModels?.({ service: Kind.LlamaCpp, baseUrl }).catch(({ message }) => message)
  expect([await reasonAt(`${server.url}/v2`), await reasonAt(page.url), await reasonAt(idle.url)]).toEqual([
    failure.noModelList,
    failure.noModelList,
    failure.noModels,
  ])
  for (const kind of [Kind.OpenAI, Kind.Anthropic])
    expect(await (await providerOf(kind, { baseUrl: page.url })).isAvailable()).toBe(failure.noModelList)
  idle.stop()
})

// A tilde marks a thought for the server double. Ollama's row sends an empty piece instead, which
// has to count as a sign of life too.
test.each([
  [Kind.LlamaCpp, '~hm'],
  [Kind.VLLM, '~~hm'],
  [Kind.Ollama, ''],
])('thoughts of %s are a sign of life, and no answer', async (kind, thought) => {
  server.answer = () => [thought, 'so']
  const { heard, callbacks } = recorder()
  const onThinking = () => void heard.push('[thinks]')
  await (await providerOf(kind)).chat(ask('a'), { ...callbacks, onThinking })
  expect(heard.slice(0, 2)).toEqual(['[thinks]', 'so'])
})

test('reasoning of DeepSeek stands between tags', async () => {
  server.answer = () => ['~why', '~ not', 'so', '~or', 'no']
  const provider = await providerOf(Kind.DeepSeek)
  const { heard, callbacks } = recorder()
  await provider.chatWithAbort(ask('a'), callbacks)
  // Joined, because each tag is a message of its own. A tag comes only where the type changes:
  // none between `why` and ` not`, but a new pair around `or`.
  expect(heard.join('')).toBe('<think>\nwhy not\n</think>\nso<think>\nor\n</think>\nno[end]')
})

test('the built-in service asks nothing of the main process where there is no account', async () => {
  const { OfficialAiServiceProvider } = await import('./official')
  const { heard, callbacks } = recorder()
  await OfficialAiServiceProvider.shared.chatWithAbort(ask('a'), callbacks)
  const { noBuiltIn } = I18nKey.aiChat.failure
  expect([heard, await OfficialAiServiceProvider.shared.isAvailable()]).toEqual([[`[${noBuiltIn}]`], noBuiltIn])
})

test('with an account the built-in service is checked, answers, and can be stopped', async () => {
  const account = await startAccountServer()
  BUILD.accountServerUrl = account.url
  Object.assign(MAIN_CONFIG, { hasAccount: true, websiteUrl: 'https://quillmere.example' })
  page.destroy()
  // The page from `beforeEach` was opened without an account, so another takes its place once the
  // settings are made.
  page = await openAiPage({ hasAccount: true })
  const { OfficialAiServiceProvider } = await import('./official')
  const provider = new OfficialAiServiceProvider({ id: 0, service: Kind.Official, model: '' })
  expect(await provider.isAvailable()).toBe(I18nKey.warning.loginAndTry)
  await userAction.verifyLogin('from-web-site')
  expect(await provider.isAvailable()).toBeFalsy()
  expect(await provider.simpleChat(ask('Grüße'))).toBe('You said: Grüße')

  const { heard, callbacks } = recorder()
  const stop = new AbortController()
  // Sends one piece and leaves the response open, so that only the stop can end this chat.
  account.answers['POST /api/v1/ai-chats/chat'] = (_request, response) => {
    response.write('event: text-delta\ndata: one\n\n')
  }
  await provider.chatWithAbort(ask('a'), { ...callbacks, onMessage: () => stop.abort() }, stop.signal)
  // `onMessage` stops the chat instead of recording, so an empty list means that neither ending
  // was called after the abort.
  expect(heard).toEqual([])
  account.answers['POST /api/v1/ai-chats/chat'] = (_request, response) => reply(response, 500, { message: 'busy' })
  // Unlike the other providers' chats above, this one rejects as well as calling `onError`, so
  // both are checked.
  await expect(provider.chatWithAbort(ask('a'), callbacks)).rejects.toThrow('busy')
  expect(heard.join()).toContain('busy')

  heard.length = 0
  account.stop()
  await expect(provider.chatWithAbort(ask('a'), callbacks)).rejects.toThrow()
  vi.stubGlobal('navigator', { onLine: false })
  onTestFinished(() => void vi.unstubAllGlobals())
  // `true` asks anew; otherwise the good result from before could be given back although the page
  // is now offline.
  expect([heard, await provider.isAvailable(true)]).toEqual([
    [`[${I18nKey.alert.error.networkError}]`],
    I18nKey.error.offline,
  ])
})
