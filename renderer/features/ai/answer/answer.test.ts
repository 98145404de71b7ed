/*
 * Runs the chat operations of `useSseChat` from the stored question to the stored answer, with a
 * real SQLite database and a local AI server whose `answer` each test can replace. Before every
 * test a new server, service and chat are set up, and the helpers find them through the shared
 * `server` and `chatId`. `send` completes when the question is stored, while the answer runs on,
 * so a test must then wait with `untilAnswered` or `untilHalf`, or stop the turn through
 * `streamController`, before it looks at the answer. Most checks compare the stored messages or
 * the requests that the server received.
 */
import '@renderer/testing/texts'
import { sqlite } from '@main/core/database/db'
import { runMigrations } from '@main/core/database/migrate'
import { hasUnstoredEdits } from '@main/library/unstored-edits'
import { i18nT } from '@renderer/components/text/use-i18n'
import { ipcDB } from '@renderer/ipc/db'
import { AiServiceAbstract } from '@renderer/services/ai/provider'
import { generateAiChatByRunHistory } from '@renderer/store/ai/new-chats'
import { useAiStore } from '@renderer/store/ai.store'
import { useAiServiceStore } from '@renderer/store/ai-service.store'
import type { AiChat } from '@shared/ai/records'
import { I18nKey } from '@shared/i18n/keys'
import { AiServiceType } from '@shared/types/enums'
import i18next from 'i18next'
import { afterEach, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { openAiPage } from '../../../../tests/support/ai-page'
import { type AiServer, Refusal, startAiServer } from '../../../../tests/support/ai-server'
import { seedRun, segmentsOf } from '../../../../tests/support/library'
import { QUIT, streamController } from './stream-controller'
import { useSseChat } from './use-sse-chat'

// The store of the services looks for the page's storage when it is loaded.
vi.hoisted(() => {
  const saved = new Map<string, string>()
  const localStorage = {
    getItem: (name: string) => saved.get(name) ?? null,
    setItem: (name: string, value: string) => saved.set(name, value),
  }
  Object.assign(globalThis, { window: { localStorage } })
})
vi.mock('@platform', () => import('@platform/testing'))
// `useSseChat` is called here outside any component, where React's own `useMemo` cannot work, so
// the value is simply made on each call.
vi.mock('react', async (load) => ({ ...(await load<object>()), useMemo: (make: () => unknown) => make() }))

let server: AiServer
let chatId: number

beforeAll(runMigrations)
beforeEach(async () => {
  server = await startAiServer()
  await openAiPage()
  const { actions } = useAiServiceStore.getState()
  const service = { name: 'mine', service: AiServiceType.Ollama, baseUrl: server.url, model: 'small' }
  await actions.useAiService(await actions.addAiService(service))
  // The chat starts without a service, so its first question has to bind it to the one chosen
  // above. Its title is not the default one, so automatic titling leaves it alone.
  chatId = (await ipcDB.aiChat.addOne({ title: 'My own', aiServiceId: null, messages: [] }, 1)).id
})
afterEach(() => server.stop())

const read = () => ipcDB.aiChat.getOne(chatId)
const said = async () => (await read()).messages.map(({ content }) => content)
/**
 * The operations keep the chat they were made with, so it is read anew for each use. An old copy
 * would still show `aiServiceId` as null after the chat was bound.
 */
const operations = async () => useSseChat(await read())!
const send = async (text: string) => (await operations()).sendChat(text)
/**
 * The presence of the key counts, whatever its value.
 */
const isLoading = () => chatId in useAiStore.getState().chatMessageLoading
const untilAnswered = () => expect.poll(isLoading).toBe(false)
const exchange = async (text: string) => {
  await send(text)
  await untilAnswered()
}

/** Answers with a word, then waits to be stopped. */
async function* halfAnAnswer(_request?: unknown, word = 'half') {
  yield word
  // This promise never settles, so only a stop or a quit can end the answer.
  await new Promise(() => {})
}
const untilHalf = (word = 'half') => expect.poll(() => useAiStore.getState().latestAiResponse[chatId]).toBe(word)
/** Answers with a word, and breaks off. */
async function* brokenAnswer(_request?: unknown, word = 'half') {
  yield word
  // Breaking off only after the word is on the page makes sure that the half answer was received
  // before the error.
  await expect.poll(() => useAiStore.getState().latestAiResponse[chatId]).toBe(word)
  throw new Error('cut')
}

test('when the service in use is deleted, no other one gets what was meant for it before it is chosen', async () => {
  const { actions, aiService } = useAiServiceStore.getState()
  // Both services point to the same server, so a question sent through either of them would show
  // up in `server.questions()`.
  const service = { name: 'other', service: AiServiceType.Ollama, baseUrl: server.url, model: 'small' }
  const other = await actions.addAiService(service)
  await actions.removeAiService(aiService!.id)
  await exchange('Hello')
  expect(server.questions()).toEqual([])
  // As no service is in use any more, choosing one for this chat also makes it the one in use for
  // later chats.
  await (await operations()).chooseService(other.id)
  expect(useAiServiceStore.getState().aiService?.id).toBe(other.id)
})

test('a question is stored, bound to the chosen service and answered, and blanks are not', async () => {
  // Trimming leaves nothing, so `sendChat` returns before anything is stored or asked.
  await send(' \n')
  await exchange(' Hello ')
  expect(await said()).toEqual(['Hello', 'You said: Hello'])
  expect((await read()).aiServiceId).toBe(useAiServiceStore.getState().aiService?.id)
  expect(server.questions()).toHaveLength(1)
})

test('a new question and an edit wait until the stopped answer is stored', async () => {
  server.answer = halfAnAnswer
  await send('one')
  await untilHalf()
  await send('two')
  // Sending 'two' stops the first answer and waits until 'half' is stored. Otherwise 'half' could
  // land behind 'two'.
  expect(await said()).toEqual(['one', 'half', 'two'])
  await untilHalf()
  const { id } = (await read()).messages[0]!
  await (await operations()).editMessageAndRegenerate(id, 'uno')
  // The second 'half' was stored first, which made four messages. The edit then changed the first
  // one and removed the three after it.
  expect(await said()).toEqual(['uno'])
  await untilHalf()
  // This completes only when the turn is over, so the next line needs no polling.
  await streamController.abortStream(chatId)
  expect([await said(), isLoading()]).toEqual([['uno', 'half'], false])
})

test('an answer that finds no room stays, also when somebody asks on, and is stored once there is some', async () => {
  // These are 100,000 characters, too many for the room left in the pages the database already
  // has.
  const long = 'long '.repeat(20_000)
  server.answer = () => [long]
  // With the limit at the present page count the file cannot grow, so storing the long answer
  // fails.
  sqlite.pragma(`max_page_count = ${sqlite.pragma('page_count', { simple: true })}`)
  // The connection is shared by the tests of this file, so the limit is lifted even when this test
  // fails.
  onTestFinished(() => void sqlite.pragma('max_page_count = 1000000'))
  await send('one')
  await expect.poll(hasUnstoredEdits).toBe(true)
  // Not awaited, because it cannot complete before the first answer is stored, and that needs the
  // room given below. Awaiting it here would hang.
  const next = send('two')
  await expect.poll(() => useAiStore.getState().latestAiResponse[chatId]).toBe(long)
  sqlite.pragma('max_page_count = 1000000')
  await next
  expect(await said()).toEqual(['one', long, 'two'])
})

test('half an answer says so after a quit, and takes no other one away', async () => {
  await exchange('one')
  server.answer = halfAnAnswer
  await (await operations()).refreshMessage((await read()).messages[1]!.id)
  await untilHalf()
  await streamController.abortAll(QUIT)
  // The old answer is whole and so is worth infinitely much in `answerChat`. The four characters
  // of 'half' cannot replace it.
  expect(await said()).toEqual(['one', 'You said: one'])
  await send('two')
  await untilHalf()
  await streamController.abortAll(QUIT)
  const half = { content: 'half', isFailed: true, failure: I18nKey.aiChat.failure.closed }
  expect((await read()).messages.slice(2)).toMatchObject([{ content: 'two' }, half])
})

// A stopped answer is worth its length, a whole one infinity. So 'more of it' with 10 characters
// replaces 'half' with 4, and 'less' with 4 does not replace 'more of it'.
test('a stopped answer takes the place of a shorter stopped one, but of no whole one', async () => {
  const stopAfter = async (word: string, ask: () => Promise<void>) => {
    server.answer = () => halfAnAnswer(undefined, word)
    await ask()
    await untilHalf(word)
    await streamController.abortStream(chatId)
    return said()
  }
  const refresh = async () => (await operations()).refreshMessage((await read()).messages.at(-1)!.id)
  await exchange('one')
  const whole = ['one', 'You said: one']
  expect(await stopAfter('Now I say much more than that', refresh)).toEqual(whole)
  expect(await stopAfter('half', () => send('two'))).toEqual([...whole, 'two', 'half'])
  expect(await stopAfter('more of it', refresh)).toEqual([...whole, 'two', 'more of it'])
  expect(await stopAfter('less', refresh)).toEqual([...whole, 'two', 'more of it'])
})

test('a stop while the service is still being checked is heeded', async () => {
  const check = vi.spyOn(AiServiceAbstract.prototype, 'isAvailable')
  // The check of the service never gets its reply, so only the stop can end the waiting in
  // `streamAnswer`.
  server.beforeHead = () => new Promise(() => {})
  await send('one')
  await streamController.abortStream(chatId)
  expect([await said(), server.questions()]).toEqual([['one'], []])
  // An incomplete result proves that the check was still running when the stop took effect.
  expect(check.mock.settledResults).toMatchObject([{ type: 'incomplete' }])
  check.mockRestore()
})

test.each<[string, (ask: Awaited<ReturnType<typeof operations>>, questionId: number) => Promise<void>]>([
  ['asked again', (ask, questionId) => ask.refreshMessage(questionId)],
  ['edited', (ask, questionId) => ask.editMessageAndRegenerate(questionId, 'Who?')],
])(
  'a question about a note that is %s before the first answer goes with the corrected transcript',
  async (_how, again) => {
    const run = seedRun({ transcripts: segmentsOf('Jon speaks') })
    // The helpers now work on this chat, whose hidden first message holds the transcript as it was
    // when the chat was made.
    chatId = (await ipcDB.aiChat.addOne(generateAiChatByRunHistory(run, null), 1)).id
    const correct = (text: string) => ipcDB.runHistory.storeTypedSegment(run.id, { text, start: 0, stop: 100 }, 0)
    const { answer } = server
    // A refusal is stored as a failed answer without words of the model, so the transcript may
    // still be renewed afterwards.
    server.answer = refuse
    await correct('Jo speaks')
    await exchange('Who?')
    const [, question] = (await read()).messages
    server.answer = answer
    await correct('John speaks')
    await again(await operations(), question!.id)
    await untilAnswered()
    const [transcript, ...conversation] = await said()
    // The transcript went from 'Jon' to 'Jo' to 'John', and the question asked again must carry
    // the last one.
    expect(transcript).toMatch(/\nJohn speaks$/)
    expect(
      server
        .questions()
        .at(-1)
        ?.messages.map(({ content }) => content),
    ).toEqual([`${transcript}\n\nWho?`])

    // By now an answer with words exists, so `renewTranscript` returns early and 'Joan' does not
    // get into the chat.
    await correct('Joan speaks')
    await exchange('Sure?')
    expect((await said()).slice(0, 3)).toEqual([transcript, ...conversation])
  },
)

test('another answer takes the place of the old one only when it has come', async () => {
  await exchange('one')
  await exchange('two')
  const [, firstAnswer] = (await read()).messages
  server.answer = refuse
  await (await operations()).refreshMessage(firstAnswer!.id)
  await untilAnswered()
  // The refused attempt has left both exchanges in place, four messages in all.
  expect(await said()).toHaveLength(4)

  // The reply repeats what was sent, which shows that only the messages before the refreshed
  // answer go to the service.
  server.answer = ({ messages }) => [`Again: ${messages.map(({ content }) => content)}`]
  await (await operations()).refreshMessage(firstAnswer!.id)
  await untilAnswered()
  expect(await said()).toEqual(['one', 'Again: one'])
})

test.each<[string, AiServer['answer'], () => Promise<unknown>, string]>([
  ['breaks off', brokenAnswer, untilAnswered, I18nKey.aiChat.failure.cutOff],
  [
    'a quit ends',
    halfAnAnswer,
    () => untilHalf().then(() => streamController.abortAll(QUIT)),
    I18nKey.aiChat.failure.closed,
  ],
])('an answer that %s replaces a refusal, but no longer or whole one', async (_case, answer, end, failure) => {
  const refreshWith = async (index: number) => {
    server.answer = answer
    await (await operations()).refreshMessage((await read()).messages[index]!.id)
    await end()
  }
  const whole = server.answer
  server.answer = refuse
  await exchange('one')
  // The refusal is worth 0, so even a broken-off 'half' takes its place.
  await refreshWith(1)
  const half = [{ content: 'one' }, { content: 'half', isFailed: true, failure }]
  expect((await read()).messages).toMatchObject(half)
  // One character is less than the four of 'half', so the longer piece stays.
  server.answer = (request) => brokenAnswer(request, 'h')
  await (await operations()).refreshMessage((await read()).messages[1]!.id)
  await untilAnswered()
  expect((await read()).messages).toMatchObject(half)
  server.answer = whole
  await exchange('two')
  // Refreshing the second message would also remove all that follows it. The whole answer to 'two'
  // is among that and protects the entire rest.
  await refreshWith(1)
  expect(await said()).toEqual(['one', 'half', 'two', 'You said: two'])
})

/**
 * The tests above can use this because their bodies run after the module is loaded. The table
 * below reads it at once, so it must stay above that table.
 */
const refuse = () => {
  throw new Refusal(400, 'This was aborted')
}

// The refusal's text speaks of an abort, yet only the signal decides whether an answer was
// stopped, so it is stored as failed.
test.each<[string, AiServer['answer'], string]>([
  ['a refusal', refuse, 'This was aborted'],
  ['silence', () => [], i18nT(I18nKey.aiChat.failure.noText)],
])('%s is kept as a failed answer in words, and is no stop', async (_case, answer, words) => {
  server.answer = answer
  await exchange('one')
  expect((await read()).messages).toMatchObject([{ content: 'one' }, { content: words, isFailed: true }])
})

test('of failed answers, only what had come of them is sent back', async () => {
  const { answer } = server
  server.answer = refuse
  await exchange('one')
  server.answer = brokenAnswer
  await exchange('two')
  expect((await read()).messages.at(-1)).toMatchObject({
    content: 'half',
    isFailed: true,
    failure: I18nKey.aiChat.failure.cutOff,
  })
  server.answer = answer
  await exchange('three')
  const sent = server.questions().at(-1)?.messages
  // The refusal is left out, which puts two questions next to each other, and they are sent as one
  // message. The half answer did come from the model and is sent.
  expect(sent?.map(({ content }) => content)).toEqual(['one\n\ntwo', 'half', 'three'])
})

test('what a model thought is not sent back, and messages without text are left out', async () => {
  server.answer = () => ['Well. <think>plan</think> Answer']
  await exchange('one')
  server.answer = () => ['<think>only a plan</think>']
  await exchange('two')
  await exchange('three')
  const sent = server
    .questions()
    .at(-1)
    ?.messages.map(({ content }) => content)
  // The second answer was nothing but thought and is left out, so 'two' and 'three' are joined.
  expect(sent).toEqual(['one', 'Well.\n\nAnswer', 'two\n\nthree'])
})

test('a first exchange gives a chat its title, unless the user has named it or the service fails', async () => {
  const titleAfter = async (title: string, answer: string) => {
    await ipcDB.aiChat.updateTitle(chatId, title)
    // A request with one message is the question itself. The request for a title brings the
    // exchange along and so has more.
    server.answer = ({ messages }) => (messages.length === 1 ? ['Hi'] : [answer])
    await exchange('one')
    // `answerChat` does not wait for the title, so the end of the answer says nothing about it.
    await expect.poll(() => chatId in useAiStore.getState().chatTitleLoading).toBe(false)
    // A second automatic attempt must not change a title already given. The chat is read whether
    // the attempt succeeds or fails.
    return useAiStore.getState().actions.regenerateTitle(chatId, { isAutomatic: true }).then(read, read)
  }
  const title = i18nT(I18nKey.aiChat.defaultChat.title)
  // The thought and the quotation marks are removed, and the line break becomes a space.
  expect(((await titleAfter(title, '<think>hm</think>"A fine\ntitle"')) as AiChat).title).toBe('A fine title')
  // Emptying the chat makes the next exchange a first one again, with a single message in its
  // question.
  await (await operations()).resetContext()
  i18next.addResourceBundle('de', 'translation', { aiChat: { defaultChat: { title: 'Neuer Chat' } } })
  // The default title of another loaded language also counts as not chosen by the user.
  expect(((await titleAfter('Neuer Chat', 'Since renamed')) as AiChat).title).toBe('Since renamed')
  await (await operations()).resetContext()
  expect(((await titleAfter('Mine', 'Other')) as AiChat).title).toBe('Mine')
  await (await operations()).resetContext()
  expect(((await titleAfter(title, ' ')) as AiChat).title).toBe(title)
})

test('a chat whose first question failed gets its title from the next one, and the service no error text', async () => {
  await ipcDB.aiChat.updateTitle(chatId, i18nT(I18nKey.aiChat.defaultChat.title))
  server.answer = refuse
  await exchange('one')
  server.answer = ({ messages }) => [messages.length === 1 ? 'Hi' : 'A fine title']
  // The refusal is left out and both questions are joined, so this request again has one message
  // and gets 'Hi'.
  await exchange('two')
  await expect.poll(async () => (await read()).title).toBe('A fine title')
  expect(JSON.stringify(server.questions().at(-1)?.messages)).not.toContain('aborted')
})
