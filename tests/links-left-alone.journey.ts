/*
 * Follows a batch of links pasted in the window through a quit, a new start and a change of space,
 * and checks that each ends as one file and one transcript in the space where it was added. One
 * link is held back by the site until the test lets it go, which keeps the batch unfinished for as
 * long as the test needs. The window is used for what a user does, while the app's actions and
 * database calls confirm what was stored.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { LinkHistoryTask, LinkTranscript } from '@shared/link/history'
import { LinkDefaultDownloadFormat } from '@shared/types/download-config'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startApp, type TestApp } from './support/app'
import { sendFile } from './support/file-server'
import { wordErrorRate } from './support/librivox'
import { buttonOf, shown } from './support/main-window'
import { MediaSite, SPEECH } from './support/media-site'
import { installTinyModel } from './support/models'
import { enginesOf } from './support/transcription'

/**
 * Four of them are speech.mp3 with a different query, and the last is slow.mp3.
 */
const LINKS = 5

let app: TestApp
let site: MediaSite
let downloads: string

beforeAll(async () => {
  site = await MediaSite.start()
  app = await startApp({
    env: { QM_GITHUB_API_URL: await site.releaseDownloader() },
    // The model is put into the user data before the app starts, so that it is there from the
    // first look.
    prepare: (userData) => installTinyModel(join(userData, 'data', 'models')),
  })
  await shown(app)
  expect(await app.action('ytdlp.downloadLatest')).toMatchObject({ success: true })
  downloads = (await app.action<{ downloadPath: string }>('linkTranscription.getDownloadConfig')).downloadPath
})
afterAll(async () => {
  await app?.dispose()
  await site?.stop()
})

const button = (name: string) => buttonOf(app)(name)
const dialog = (name: string) => app.page.getByRole('dialog', { name })
const stored = () => app.action<LinkHistoryTask[]>('linkTranscriptionHistory.getTasks', {})

/**
 * With an answer, the change of space is expected to raise a question, and the answer decides what
 * happens. Without one, the wait is for the button to become disabled, which marks the space as
 * the current one. The dialog must be gone before returning, or it would cover the next click.
 */
async function chooseSpace(id: number, answer?: string): Promise<void> {
  await app.page.getByTestId('workspace-selector-open-button').click()
  const choose = dialog('Choose space').getByTestId(`workspace-selector-select-button-${id}`)
  await choose.click()
  if (answer) await app.page.getByRole('alertdialog').getByRole('button', { name: answer }).click()
  else await expect.poll(() => choose.isDisabled()).toBe(true)
  await app.page.keyboard.press('Escape')
  await dialog('Choose space').waitFor({ state: 'detached' })
}

test('whoever pastes links, quits, starts and changes the space finds every transcript there once', async () => {
  const space = await app.database<{ id: number }>('space.addOne', { name: 'Work' })
  await button('Link').click()
  await app.page.getByRole('button', { name: 'Settings' }).filter({ visible: true }).nth(1).click()
  await app.page.getByRole('combobox', { name: 'Format' }).click()
  await app.page.getByRole('option', { name: /^Only sound/ }).click()
  await app.page.keyboard.press('Escape')
  expect(await app.action('linkTranscription.getDownloadConfig')).toMatchObject({
    defaultDownloadFormat: LinkDefaultDownloadFormat.AudioOnly,
  })

  // The promise runs its callback at once, so the real function is in place before anything can
  // call this one.
  let goOn = () => {}
  const after = new Promise<void>((resolve) => {
    goOn = resolve
  })
  const headers = { 'content-type': 'audio/mpeg' }
  // Sends 9000 bytes and then waits for the promise. Without this the whole batch could be done
  // before the space is changed, and no question would appear.
  site.answer('slow.mp3', sendFile(readFileSync(site.path('speech.mp3')), { headers, cutAfter: 9000, after }))
  // Indexes 0 to 3 give speech.mp3?0 to speech.mp3?3, and index 4 gives slow.mp3. The queries make
  // four addresses out of one file.
  const links = Array.from({ length: LINKS }, (_, index) =>
    site.url(index < LINKS - 1 ? `speech.mp3?${index}` : 'slow.mp3'),
  )
  await app.page
    .getByRole('textbox', { name: /^Paste links/ })
    .filter({ visible: true })
    .fill(links.join('\n'))
  await button('Transcribe').filter({ visible: true }).click()
  await dialog('Transcribe these links').getByRole('button', { name: 'Save' }).click()
  // One engine at work means that the restart interrupts a transcription as well as the held
  // download.
  await expect.poll(() => enginesOf(app).length).toBe(1)
  await app.restart()
  await shown(app)

  // They hold up a change of space, and go on when the user stays.
  const isOver = async () => (await stored()).every(({ status }) => status === Status.Completed)
  // An empty list would count as over, so this also fails if the restart has lost the tasks.
  expect(await isOver()).toBe(false)
  await chooseSpace(space.id, 'Stay here')
  // Released only after the user has stayed, so the question was asked while work was still open.
  goOn()
  await expect.poll(isOver).toBe(true)

  await chooseSpace(space.id)
  await button('Link').click()
  await app.page.getByRole('radio', { name: 'History Tasks' }).check()
  // The other space must stay empty, which shows that the finished tasks did not move along with
  // the user.
  await app.page.getByText('No history yet').waitFor()
  await chooseSpace(1)
  await expect.poll(() => app.page.getByTestId('link-card').count()).toBe(LINKS)
  // The count is exact, so it notices a link downloaded twice across the restart as well as files
  // of the same name overwriting each other.
  expect(readdirSync(downloads).filter((name) => name.endsWith('.mp3'))).toHaveLength(LINKS)
  for (const { transcriptId } of await stored()) {
    const { segments } = await app.database<LinkTranscript>('linkTranscriptionTranscript.getById', transcriptId)
    expect(wordErrorRate(segments, SPEECH)).toBeLessThan(0.2)
  }
})
