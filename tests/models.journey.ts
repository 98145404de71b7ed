/*
 * Follows a model download from the settings to the disk, against a local server that can stall in
 * the middle of the file. The server notes the Range header of each download, and the tests
 * compare it with the size of tiny.bin.part to prove that a download goes on where it broke off.
 * One test interrupts by cancelling, the other by quitting. Both end by deleting the model and
 * checking that no file of it is left.
 */
import { createHash } from 'node:crypto'
import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { DEFAULT_WHISPER_MANIFEST } from '@shared/models/whisper-models'
import { expect, onTestFinished, test } from 'vitest'
import { startApp } from './support/app'
import { type Answer, sendFile, serve } from './support/file-server'
import { recordSpeech, SENTENCES } from './support/librivox'
import { tinyModel } from './support/models'

/** A model server whose manifest names it as the source of Tiny. Each download of Tiny takes the next answer. */
async function serveTiny(sha256: string, ...downloads: Answer[]) {
  // Handed out as the live array, so a test sees it grow with each download.
  const ranges: (string | undefined)[] = []
  // The handler uses url, which is assigned only when serve has resolved. That works because
  // requests come later, from an application that is started with this address.
  const { url } = await serve((request, response) => {
    if (request.url?.startsWith('/model-manifest/whisper')) {
      // Without sources for the others, nobody but this server is asked anything.
      const models = DEFAULT_WHISPER_MANIFEST.models.map((entry) =>
        entry.appFileName === 'tiny.bin'
          ? { ...entry, sha256, sources: [{ kind: 'official', url: `${url}/tiny.bin` }] }
          : { ...entry, sources: [] },
      )
      return void response.end(JSON.stringify({ ...DEFAULT_WHISPER_MANIFEST, models }))
    }
    // Other paths, and other methods such as HEAD, get a 404 and use up no prepared answer.
    if (request.url !== '/tiny.bin' || request.method !== 'GET') return void response.writeHead(404).end()
    ranges.push(request.headers.range)
    // Answers are taken in order, so a test has to pass as many as it causes downloads; one more
    // would find the list empty and throw.
    downloads.shift()!(request, response)
  })
  return { url, ranges }
}

test('a model is downloaded in the settings, cancelled, retried, used and deleted', async () => {
  const tiny = readFileSync(await tinyModel())
  // Late enough for the row to show 99%, yet short of the end: of 1000 bytes, 996 would be sent.
  // The stall then leaves time to cancel.
  const cutAfter = Math.ceil(tiny.length * 0.996)
  const sha256 = createHash('sha256').update(tiny).digest('hex')
  const server = await serveTiny(sha256, sendFile(tiny, { cutAfter, after: 'stall' }), sendFile(tiny))
  const app = await startApp({ env: { QM_MODEL_SERVER_URL: server.url } })
  onTestFinished(() => app.dispose())
  await app.action('file.refreshModelManifests')

  const { page } = app
  const folder = join(app.userData, 'data', 'models')
  const row = page.getByRole('listitem', { name: 'Tiny', exact: true })
  const downloads = page.getByRole('dialog', { name: 'Downloads' })
  const openDownloads = () => page.getByRole('button', { name: 'Downloads' }).click()
  const openLibrary = async () => {
    await openDownloads()
    await downloads.getByRole('button', { name: 'Browse models' }).click()
    // The wait matters because closeDialog looks for a dialog without naming it, and two open ones
    // would make that lookup ambiguous.
    await downloads.waitFor({ state: 'detached' })
  }
  const closeDialog = async () => {
    await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click()
    await page.getByRole('dialog').waitFor({ state: 'detached' })
  }

  await openLibrary()
  await row.getByRole('button', { name: 'Download' }).click()
  await row.getByText('99%').waitFor()
  await row.getByRole('button', { name: 'Cancel' }).click()
  await row.getByRole('button', { name: 'Download' }).waitFor()
  expect(existsSync(join(folder, 'tiny.bin'))).toBe(false)
  // Measured after the cancel. If 996 bytes were kept, the retry must ask for bytes=996-, while
  // the first download sends no range at all.
  const kept = statSync(join(folder, 'tiny.bin.part')).size
  await closeDialog()

  await openDownloads()
  await downloads
    .getByRole('row', { name: /Tiny.*Cancelled.*99%/ })
    .getByRole('button', { name: 'Retry' })
    .click()
  await page.getByText('Download success').waitFor()
  expect(server.ranges).toEqual([undefined, `bytes=${kept}-`])
  await closeDialog()

  const clip = join(app.home, 'talk.wav')
  await recordSpeech(clip, [SENTENCES[1]])
  await app.dropFiles(page.getByTestId('home-dropzone'), [clip])
  await page.getByRole('dialog').getByRole('button', { name: 'Confirm' }).click()
  // All runs are searched as one string, so it does not matter where in a run the words are
  // stored. Finding them shows that the downloaded file works as a model.
  const storedRuns = async () => JSON.stringify(await app.database('runHistory.getAll'))
  await expect.poll(storedRuns).toMatch(/young man/i)

  await openLibrary()
  await row.getByRole('button', { name: 'Delete' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Confirm' }).click()
  await row.getByRole('button', { name: 'Download' }).waitFor()
  // The prefix covers the partial file as well as the finished one.
  expect(readdirSync(folder).filter((name) => name.startsWith('tiny'))).toEqual([])
})

test('quitting asks about a download, the next start goes on with it, and what a cancelled one has left can be deleted', async () => {
  const tiny = readFileSync(await tinyModel())
  const sha256 = createHash('sha256').update(tiny).digest('hex')
  // The same answer serves both downloads, so the resumed one stalls too and is still unfinished
  // when it is cancelled.
  const stalling = sendFile(tiny, { cutAfter: Math.ceil(tiny.length * 0.4), after: 'stall' })
  const server = await serveTiny(sha256, stalling, stalling)
  const app = await startApp({ env: { QM_MODEL_SERVER_URL: server.url } })
  onTestFinished(() => app.dispose())
  await app.action('file.refreshModelManifests')
  // A function, so that the page is looked up anew after the restart.
  const row = () => app.page.getByRole('listitem', { name: 'Tiny', exact: true })
  const openLibrary = async () => {
    await app.page.getByRole('button', { name: 'Downloads' }).click()
    await app.page.getByRole('button', { name: 'Browse models' }).click()
  }

  await openLibrary()
  await row().getByRole('button', { name: 'Download' }).click()
  await row().getByText('40%').waitFor()
  // Not awaited, because the request may stay open until the message box is answered. The empty
  // catch keeps a rejection of the abandoned promise from failing the test.
  void app.action('windows.requestClose').catch(() => {})
  // Cancel leaves the application running, so the close can be requested again and confirmed. The
  // second time the process must end with code 0.
  const question = await app.answerMessageBox('Cancel')
  expect(question).toContain('model downloads go on at the next start')
  void app.action('windows.requestClose').catch(() => {})
  expect(await app.endBy(() => app.answerMessageBox('Confirm'))).toBe(0)

  // Read between the two runs, when the application is not there to write to the file.
  const kept = statSync(join(app.userData, 'data', 'models', 'tiny.bin.part')).size
  await app.start()
  // No button is pressed here: the second request has to come from the start itself.
  await expect.poll(() => server.ranges).toEqual([undefined, `bytes=${kept}-`])
  await app.page.keyboard.press('Control+,')
  await app.page.getByTestId('settings-tab-downloads').click()
  await row().getByRole('button', { name: 'Cancel' }).click()
  await row()
    .getByText(/MB of an unfinished download/)
    .waitFor()
  await row().getByRole('button', { name: 'Delete' }).click()
  await row()
    .getByText(/unfinished/)
    .waitFor({ state: 'detached' })
  expect(readdirSync(join(app.userData, 'data', 'models')).filter((name) => name.startsWith('tiny'))).toEqual([])
})
