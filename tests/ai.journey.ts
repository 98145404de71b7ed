/*
 * Takes the assistant through one application and one AI server: services are added, a note and
 * free chats are asked about, a service fails, and the files are searched for the key. The tests
 * build on each other and need their order: the service added first answers the later questions,
 * and the chat that survives the third test is the one that the next two go on with.
 * `server.answer` decides what the model says and stays as last set, so a test that needs other
 * words replaces it before asking.
 */
import { readdirSync, readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { lateAnswer } from '@renderer/testing/answers'
import type { AiChat, AiServiceRecord, ListedAiChat } from '@shared/ai/records'
import { app as appTexts } from '@shared/i18n/en/app'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type AiServer, startAiServer } from './support/ai-server'
import { startApp, type TestApp } from './support/app'
import { recordSpeech, SENTENCES } from './support/librivox'
import { buttonOf, goTo, shown } from './support/main-window'
import { installTinyModel } from './support/models'
import { flawsOf } from './support/screen-checks'

const KEY = 'sk-journey-0123456789abcdef'
/**
 * The application asks for a chat's title with a message of its own, which begins like this. It
 * lets the server tell such a request from a question.
 */
const TITLE_REQUEST = /^Based on the above conversation/

let app: TestApp
let server: AiServer

/**
 * Looks `app` up at each call, because it has no value until `beforeAll` has run.
 */
const button = (name: string | RegExp) => buttonOf(app)(name)
const flaws = () => flawsOf(app.page)

/** The panel of the chat on the screen: beside a note, or on the page of free chats. */
const inSight = (testId: string) => app.page.getByTestId(testId).filter({ visible: true })
const questions = () => inSight('ai-chat-message-item-user')
const answers = () => inSight('ai-chat-message-item-assistant')

async function ask(text: string): Promise<void> {
  // `fill` leaves the focus in the field, so the Enter that follows goes there.
  await inSight('ai-chat-input').fill(text)
  await app.page.keyboard.press('Enter')
}

/** An answer that begins with a word and ends when it is told to. */
function heldAnswer(first: string, rest: string) {
  // All answers given by this function wait for the same promise, so one call of the returned
  // function ends every one of them.
  const end = lateAnswer()
  server.answer = async function* ({ messages }) {
    // Titles are not held back. They are made from the chat's first message: "roses" gives "About
    // roses".
    if (TITLE_REQUEST.test(messages.at(-1)?.content ?? '')) return yield `About ${messages[0]?.content}`
    yield first
    await end.promise
    yield rest
  }
  return end.resolve
}

function filesBelow(folder: string): string[] {
  // In a recursive listing an entry's name lacks its folder, so the path is put together from
  // `parentPath`.
  return readdirSync(folder, { withFileTypes: true, recursive: true }).flatMap((entry) =>
    entry.isFile() ? join(entry.parentPath, entry.name) : [],
  )
}

beforeAll(async () => {
  server = await startAiServer({ key: KEY })
  app = await startApp({ prepare: (userData) => installTinyModel(join(userData, 'data', 'models')) })
  await recordSpeech(join(app.home, 'Reading.mp3'), SENTENCES)
  await shown(app)
})

afterAll(async () => {
  // Either may be undefined here if `beforeAll` failed halfway.
  await app?.dispose()
  server?.stop()
})

test('a service is added, lists its models, and is found to work', async () => {
  const { page } = app
  // The page's own list of what it has loaded ends when it is full.
  const loaded: string[] = []
  // Attached before the reload, so that it hears the page's very first requests.
  page.on('request', (request) => loaded.push(request.url()))
  await page.reload()
  await shown(app)
  // Every page is built by now, and nobody has asked anything.
  await page.locator('[data-keepalive-route="/ai"]').getByTestId('ai-chat-input').waitFor({ state: 'attached' })
  expect(loaded.filter((name) => /(openai|sdk|katex|highlighter|react-markdown)-/.test(name))).toEqual([])
  // Guards the check before it: if requests were not recorded, or files were named differently, an
  // empty list there would prove nothing.
  expect(loaded.filter((name) => /ai-chat-page-/.test(name))).not.toEqual([])

  await button('Settings').click()
  await page.getByRole('tab', { name: 'AI Services' }).click()
  await page.getByTestId('settings-ai-service-add-button').click()
  await page.getByTestId('settings-ai-service-option-openai').click()
  await page.getByTestId('settings-ai-service-base-url-input').fill(server.url)
  await page.getByTestId('settings-ai-service-api-key-input').fill(KEY)
  await button('Load Model').click()
  await page.getByRole('combobox').filter({ visible: true }).last().click()
  await page.getByRole('option', { name: 'small' }).click()
  expect(await flaws()).toEqual([])
  await page.getByTestId('settings-ai-service-submit-button').click()
  await page.getByTestId('settings-ai-service-item-trigger').click()
  await page.getByText('AI service status is normal').waitFor()
  expect(await flaws()).toEqual([])
  await page.keyboard.press('Escape')

  // This one speaks over a socket.
  await page.getByTestId('settings-ai-service-add-button').click()
  await page.getByTestId('settings-ai-service-option-lmstudio').click()
  await page.getByTestId('settings-ai-service-base-url-input').fill(server.socketUrl)
  await button('Load Model').click()
  await page.getByRole('combobox').filter({ visible: true }).last().click()
  await page.getByRole('option', { name: 'LARGE' }).click()
  await page.getByTestId('settings-ai-service-submit-button').click()
  await page.getByTestId('settings-ai-service-item-trigger').filter({ hasText: 'LMStudio' }).click()
  await page.getByText('AI service status is normal').waitFor()
  await page.keyboard.press('Escape')
  // One Escape leaves the settings open, as it did after the first service. The second closes
  // them, and the next test needs the window behind.
  await page.keyboard.press('Escape')
  await page.getByRole('dialog').first().waitFor({ state: 'detached' })
})

test('a note is sent with the first question about it, and its chat is there after a restart', async () => {
  const { page } = app
  await button('Home').click()
  await app.dropFiles(page.getByTestId('home-dropzone'), [join(app.home, 'Reading.mp3')])
  await button('Confirm').click()
  // How long a transcription takes depends on the machine, so this wait has no limit of its own.
  await button('Re-transcribe').waitFor({ timeout: 0 })
  // Counted from zero, so this is the second button of that name, the one that opens the chat
  // beside the note.
  await button('Assistant').nth(1).click()
  await inSight('ai-chat-default-message').waitFor()
  expect(await flaws()).toEqual([])
  // Opening the panel must not send the note anywhere; only a question may.
  expect(server.questions()).toEqual([])

  // The returned function is dropped, so this answer stays open until the stop button ends it.
  heldAnswer('The first', '')
  await button('Prompts').click()
  await page.getByRole('combobox', { name: 'Type prompt to search' }).fill('action')
  await page.getByRole('option', { name: 'Action items' }).click()
  await page.keyboard.press('Enter')
  await inSight('ai-chat-message-streaming').getByText('The first').waitFor()
  const [asked] = server.questions()
  // Words of the recording have to come first and words of the chosen prompt after them, so one
  // pattern checks both their presence and their order.
  expect(asked?.messages.map(({ content }) => content).join('\n')).toMatch(/young man[\s\S]*every task/i)
  await inSight('ai-chat-stop-button').click()
  await answers().getByText('The first').waitFor()
  // Stopping has to reach the server too, not just freeze the text on the screen.
  await asked?.abandoned

  // The answer carries a script and a link that would run code. They may be shown as text, but
  // neither may become an element of the page.
  server.answer = () => ['Another <script>document.title = "run"</script> [answer](javascript:alert(1))']
  await answers().hover()
  await inSight('ai-chat-message-refresh-button').last().click()
  await answers()
    .getByText(/^Another/)
    .waitFor()
  expect(await answers().locator('script, a[href^=javascript]').count()).toBe(0)

  await questions().hover()
  await questions().getByRole('button', { name: 'Edit' }).click()
  await questions().getByRole('textbox').fill('Who speaks?')
  server.answer = () => ['A young man']
  await page.keyboard.press('Control+Enter')
  await button('Confirm').click()
  await answers().getByText('A young man').waitFor()

  await app.restart()
  await shown(app)
  await goTo(app, appTexts.mediaNav)
  await button('Assistant').nth(1).click()
  await answers().getByText('A young man').waitFor()
  await questions().getByText('Who speaks?').waitFor()
  // The edited question took the place of the first one instead of being added after it, and was
  // stored that way.
  expect(await questions().count()).toBe(1)
})

test('two chats are answered side by side, get titles, and are searched, renamed and deleted', async () => {
  const { page } = app
  await goTo(app, appTexts.aiChatNav)
  const chats = page.getByRole('region', { name: 'Chats' })
  // Serves both chats. Each shows "Well" and then hangs, so the second is asked while the first is
  // still being answered.
  const finish = heldAnswer('Well', ', yes')
  await ask('roses')
  await inSight('ai-chat-message-streaming').getByText('Well').waitFor()
  await inSight('ai-chat-sidebar-add-chat-button').click()
  await inSight('ai-chat-default-message').waitFor()
  await ask('tulips')
  await inSight('ai-chat-message-streaming').getByText('Well').waitFor()
  expect(await flaws()).toEqual([])
  // Ends both answers, including that of the chat which is not on the screen at the moment.
  finish()
  await answers().getByText('Well, yes').waitFor()
  await chats.getByRole('button', { name: /About roses/ }).click()
  await questions().getByText('roses').waitFor()
  await answers().getByText('Well, yes').waitFor()

  await chats.getByRole('textbox').fill('tulips')
  await chats.getByRole('button', { name: /About roses/ }).waitFor({ state: 'detached' })
  await chats.getByRole('button', { name: /About tulips/ }).click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Rename' }).click()
  // The list is still filtered by "tulips", so the new name has to contain that word for the chat
  // to remain visible.
  await page.getByRole('alertdialog').getByRole('textbox').fill('My tulips')
  await page.keyboard.press('Enter')
  await chats.getByRole('button', { name: /My tulips/ }).click({ button: 'right' })
  // The same answering function is still in place and makes the title from the first message,
  // which turns "My tulips" back into "About tulips".
  await page.getByRole('menuitem', { name: 'Regenerate Title' }).click()
  await chats.getByRole('button', { name: /About tulips/ }).click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Delete' }).click()
  await button('Confirm').click()
  await chats.getByRole('button', { name: /About tulips/ }).waitFor({ state: 'detached' })
  // Asks the database because the list on the screen is still filtered and would not show the
  // roses. The note's chat is not part of this result.
  expect((await app.database<AiChat[]>('aiChat.getAll')).map(({ title }) => title)).toEqual(['About roses'])
})

test('a long chat shows each new answer, and gives up later questions only for a yes', async () => {
  const { page } = app
  // Sixty paragraphs make the answer taller than the panel, so its last line is in sight only if
  // the chat has scrolled to it.
  server.answer = ({ messages }) => [`${'More\n\n'.repeat(60)}The end of ${messages.at(-1)?.content}`]
  for (const question of ['lilies', 'daisies']) {
    await ask(question)
    const end = answers().getByText(`The end of ${question}`)
    await end.waitFor()
    const isInSight = () =>
      end.evaluate((line) => {
        // Takes the topmost element just inside the line's corner. If the line is covered, another
        // element is found there; if it lies outside the window, there is none. Both count as not
        // in sight.
        const { x, y } = line.getBoundingClientRect()
        return line.contains(document.elementFromPoint(x + 1, y + 1))
      })
    await expect.poll(isInSight).toBe(true)
    // The wheel acts on whatever is under the mouse, so the pointer has to be over the chat first.
    await answers().last().hover()
    await page.mouse.wheel(0, -100_000)
    await button('Scroll to bottom').click()
    await expect.poll(isInSight).toBe(true)
  }
  const count = async () => (await app.database<ListedAiChat[]>('aiChat.getAll'))[0]?.messageCount
  await page.keyboard.press('Escape')
  await answers().last().hover()
  await page.mouse.wheel(0, -100_000)
  await questions().getByText('roses').hover()
  const draft = questions().getByRole('textbox')
  await questions().first().getByRole('button', { name: 'Edit' }).click()
  await draft.fill('Which roses?')
  await page.mouse.wheel(0, 100_000)
  // A question scrolled far away is taken out of the page, field and all. The draft must survive
  // that, so it cannot live in the field alone.
  await draft.waitFor({ state: 'detached' })
  await page.mouse.wheel(0, -100_000)
  expect(await draft.inputValue()).toBe('Which roses?')
  await draft.press('Escape')
  await questions().getByText('roses').hover()
  const answerAgain = () => inSight('ai-chat-message-refresh-button').first().click()
  await answerAgain()
  await button('Cancel').click()
  // Roses, lilies and daisies with an answer each make 6 messages. Cancelling leaves them alone;
  // confirming drops all that follows the first question and answers it anew, which leaves 2.
  expect(await count()).toBe(6)
  await answerAgain()
  await button('Confirm').click()
  await expect.poll(count).toBe(2)

  await button('Other').click()
  await page.getByRole('menuitem', { name: 'Reset Context' }).click()
  await button('Confirm').click()
  await inSight('ai-chat-default-message').waitFor()
  await ask('peonies')
  await answers().getByText('The end of peonies').waitFor()
  // After the reset the model gets the new question alone, without the earlier messages.
  expect(server.questions().at(-1)?.messages).toHaveLength(1)
})

test('a service that fails leaves the question, the reason and a chat that goes on', async () => {
  await ask('And now?')
  // The server stops without waiting for the answer, so the wait below accepts whatever appears,
  // words or a failure. Only the next question is sure to meet a stopped server.
  server.stop()
  await answers().nth(1).waitFor()
  await ask('Are you there?')
  await answers()
    .nth(2)
    .getByText(/cannot be reached/)
    .waitFor()
  expect(await flaws()).toEqual([])

  const services = await app.database<AiServiceRecord[]>('aiService.getAll')
  // Removes the service directly in the database, so the page has to be reloaded to find that its
  // chat has lost it.
  await app.database('aiService.removeOne', services.find(({ name }) => name === 'OpenAI')?.id)
  await app.page.reload()
  await shown(app)
  await inSight('ai-chat-bound-service-warning').waitFor()
})

test('the key is in no file of the application', async () => {
  // Quitting first means that what is written on closing is searched as well.
  await app.quit()
  // The browser's helpers may still be putting their files away.
  await expect.poll(() => app.leftProcesses()).toEqual([])
  // Files are read whole into memory, so those of 100 MB and more are left out.
  const files = filesBelow(app.userData).filter((file) => statSync(file).size < 100_000_000)
  // Read without an encoding, a file is searched byte by byte, so the key is also found inside
  // binary files.
  expect(files.filter((file) => readFileSync(file).includes(KEY))).toEqual([])
  expect(app.output).not.toContain(KEY)
})
