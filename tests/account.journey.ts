/*
 * Drives the application against an account server started for the run: sign-in, feedback and
 * sign-out, then analytics and an application without an account. The first three tests share one
 * application and one server and need their order: feedback relies on the sign-in of the first
 * test, and the third ends that sign-in and stops the server. The last two start applications of
 * their own, which are disposed of when the test finishes, also if it fails.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest'
import { type AccountServer, reply, startAccountServer } from './support/account-server'
import { startApp, type TestApp } from './support/app'
import { serve } from './support/file-server'
import { recordSpeech, SENTENCES } from './support/librivox'
import { goTo, shown } from './support/main-window'
import { installTinyModel } from './support/models'
import { seriousFindings } from './support/screen-checks'

let server: AccountServer
let app: TestApp

beforeAll(async () => {
  server = await startAccountServer()
  app = await startApp({ env: { QM_API_URL: server.url, QM_WEBSITE_URL: 'https://quillmere.example' } })
})
afterAll(async () => {
  await app.dispose()
  server.stop()
})

const button = (name: string | RegExp) => app.page.getByRole('button', { name })
const PNG = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)

test('the built-in AI asks for a sign-in and answers after it, also across a restart; no token can be read', async () => {
  await goTo(app, 'Assistant')
  const question = app.page.getByTestId('ai-chat-input').filter({ visible: true })
  // The text is typed on the keyboard and not filled into the field, so the page must have put the
  // focus there by itself.
  await expect.poll(() => question.evaluate((box) => box === document.activeElement)).toBe(true)
  await app.page.keyboard.type('Good morning')
  await question.press('Enter')
  const asked = app.page.getByRole('alertdialog')
  await asked.getByText('You are not logged in yet').waitFor()
  await asked.getByRole('button', { name: 'Confirm' }).click()
  await expect.poll(app.opened).toEqual(['https://quillmere.example/auth/app?from=app'])
  // The wait for the message starts together with the link, so that a notice which shows only
  // briefly is not missed while the command is still running.
  const [{ code }] = await Promise.all([
    app.run('quillmere://login?refreshToken=from-web-site'),
    app.page.getByText('Successfully verified login information').waitFor(),
  ])
  expect(code).toBe(0)
  // The question has stayed in the box through the sign-in, so Enter alone is enough to send it.
  await question.press('Enter')
  await app.page.getByText('You said: Good morning').waitFor()

  await app.restart()
  await button('User Info').click()
  await app.page.getByText('reader@example.org').waitFor()
  expect(await seriousFindings(app.page)).toEqual([])
  await app.page.keyboard.press('Escape')

  // Joins the page's storage, the settings file and the log into one text, so that each token is
  // looked for in all three.
  const storage = await app.page.evaluate('JSON.stringify({ ...localStorage })')
  const settings = readFileSync(join(app.userData, 'data', 'config.json'), 'utf8')
  const texts = [storage, settings, app.logged()].join('\n')
  for (const secret of ['from-web-site', 'access-1', 'refresh-1']) expect(texts).not.toContain(secret)
})

test('feedback with a picture begins a conversation, which goes on in the application', async () => {
  const { page } = app
  const list = 'GET /api/v1/me/feedbacks/init-data'
  // An entry here takes the place of the server's usual answer to that request, and deleting it
  // brings the usual one back. So the first load fails and the refresh succeeds.
  server.answers[list] = (_request, response) => reply(response, 503)
  await button('Feedback').click()
  await page.getByText('The conversations could not be loaded').first().waitFor()
  delete server.answers[list]
  await button('Refresh').click()
  await page.getByText('No feedback yet').first().waitFor()
  await button('New feedback').click()
  await page.getByLabel('Content').fill('The **seek bar** jumps.')
  // The chooser's event is not kept for late listeners, so the wait has to begin before the click.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), button('Attach pictures').last().click()])
  await chooser.setFiles({ name: 'bar.png', mimeType: 'image/png', buffer: PNG })
  await button(/^bar.png/).waitFor()

  // A failure keeps what was typed, and the second try makes no second thread.
  const create = 'POST /api/v1/me/feedbacks'
  server.answers[create] = (_request, response) => reply(response, 503)
  await button('Submit').click()
  await page.getByText('There is a problem with the current operation').waitFor()
  delete server.answers[create]
  await button('Submit').click()
  await page.locator('strong', { hasText: 'seek bar' }).waitFor()
  expect([server.threads.length, [...server.files.values()].at(-1)?.bytes]).toEqual([1, PNG])
  // An image that has not loaded has a natural width of 0. Waiting for 1 shows that the picture
  // came back from storage and was decoded, not merely that its element exists.
  await expect.poll(() => page.locator('li img').evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(1)

  server.answerThread(server.threads[0]!.id, 'Mended in [1.2](https://quillmere.example/1.2).')
  await button('Refresh').first().click()
  await page.getByTestId('unread').waitFor()
  await page.getByRole('button', { name: /^Advice/ }).click()
  await page.getByRole('link', { name: '1.2' }).waitFor()
  await page.getByTestId('unread').waitFor({ state: 'detached' })
  // The unread mark may vanish from the screen before the server has heard of it, so the time of
  // reading is polled.
  await expect.poll(() => server.threads[0]!.userLastReadAt).toBeTruthy()
  expect(await seriousFindings(page)).toEqual([])

  await page.getByPlaceholder('Write a reply…').fill('Thank you!')
  await button('Send').click()
  await page.getByText('Thank you!').last().waitFor()
  await button('Mark as completed').click()
  // The button in the dialog has the same name as the one that opened it, so the search is
  // confined to the dialog.
  await page.getByRole('alertdialog').getByRole('button', { name: 'Mark as completed' }).click()
  await expect.poll(() => server.threads[0]!.status).toBe('closed')
  // A closed conversation takes no more replies: the field itself has to go.
  await expect.poll(() => page.getByPlaceholder('Write a reply…').count()).toBe(0)
  const inbox = page.getByTestId('feedback-inbox')
  // The next test clicks buttons of the main window, so the inbox must not be left open.
  await inbox.getByRole('button', { name: 'Close' }).click()
  await inbox.waitFor({ state: 'detached' })
})

test('a refusal by the server, and a sign-out without it, both end the sign-in', async () => {
  // The application learns of the refusal only when it next asks the server for something, which
  // opening the feedback makes it do.
  server.rejectAllTokens()
  await button('Feedback').click()
  await button('Login Now').waitFor()

  // Signs in again, so that the sign-out has something to end. Unlike in the first test, the
  // application did not ask for this sign-in, and a message box has to be answered before the link
  // counts.
  await app.run('quillmere://login?refreshToken=refresh-1')
  await app.answerMessageBox('Sign In')
  await button('User Info').waitFor()
  // Stopped before the sign-out, which must work without an answer. `afterAll` stops the server
  // once more, so `stop` has to bear a second call.
  server.stop()
  await button('User Info').click()
  await button('Logout').click()
  await app.page.getByRole('alertdialog').getByRole('button', { name: 'Confirm' }).click()
  await button('Login Now').waitFor()
})

test('a build with an analytics property counts what is done, and never says with which file', async () => {
  const counted: { events: { name: string; params: Record<string, unknown> }[] }[] = []
  const receiver = await serve(async (request, response) => {
    counted.push(JSON.parse(await text(request)))
    response.end()
  })
  const env = {
    QM_GA_ENABLED: '1',
    QM_GA_MEASUREMENT_ID: 'G-ABCDEFGHIJ',
    QM_GA_API_SECRET: 'hush',
    QM_GA_URL: receiver.url,
  }
  const prepare = (userData: string) => installTinyModel(join(userData, 'data', 'models'))
  const counting = await startApp({ env, prepare })
  onTestFinished(() => counting.dispose())
  // The file's name holds the word that must not turn up in any event.
  const file = await recordSpeech(join(counting.home, 'Private talk.mp3'), [SENTENCES[0]!])
  await shown(counting)
  await counting.dropFiles(counting.page.getByTestId('home-dropzone'), [file])
  await counting.page.getByRole('button', { name: 'Confirm', exact: true }).click()

  // Each event is a request of its own, and may overtake another: they are put in the order of their names.
  const events = () =>
    counted.flatMap((request) => request.events).toSorted((one, other) => one.name.localeCompare(other.name))
  // By name, "completed" comes before "queued", though it happens later. The match overlooks
  // additional fields but not additional events: a fourth one would fail it.
  await expect.poll(events).toMatchObject([
    { name: 'home_dropzone_files_dropped', params: { surface: 'app_desktop', file_count: 1 } },
    { name: 'transcribe_task_completed', params: { model: 'Tiny', duration_ms: expect.any(Number) } },
    { name: 'transcribe_task_queued', params: { source: 'file_transcription', engine: 'whisper', model: 'Tiny' } },
  ])
  // Searches everything received, including the fields that the match above passes over.
  expect(JSON.stringify(counted)).not.toContain('Private')
})

test('a build without an account shows nothing of it, and asks nobody', async () => {
  const plain = await startApp()
  onTestFinished(() => plain.dispose())
  // `count` does not wait. On a page that is still empty the buttons would be absent in any case,
  // so something that is sure to appear is awaited first.
  await plain.page.getByRole('button', { name: 'Settings' }).waitFor()
  for (const name of ['Login Now', 'Feedback']) {
    expect(await plain.page.getByRole('button', { name }).count()).toBe(0)
  }
  // Hiding the buttons is not enough: the action behind them has to refuse as well.
  await expect(plain.action('feedback.getSummary')).rejects.toThrow('error.pleaseTryAgain')
})
