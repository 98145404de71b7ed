/*
 * Takes links through the whole window as a user would: pasting, installing the downloader,
 * choosing a format, following the progress, reading and playing the result, and exporting it to
 * notes. Further tests cover a reload and a stop, links that fail, and the settings needed for a
 * members' site. A local site plays the internet, and its answers are swapped during a test to
 * hold a download at half or to refuse a request. The tests run in order on one app: the first
 * installs the downloader that the later ones use, and its tasks stay in the list.
 */
import { copyFileSync, mkdirSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { lateAnswer } from '@renderer/testing/answers'
import Database from 'better-sqlite3'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startApp, type TestApp } from './support/app'
import { answerWith, sendFile } from './support/file-server'
import { recordSpeech, SENTENCES, wordErrorRate } from './support/librivox'
import { buttonOf, shown } from './support/main-window'
import { MediaSite } from './support/media-site'
import { installTinyModel } from './support/models'
import { flawsOf } from './support/screen-checks'

/** Long enough for Tiny to tell how far it is. */
const SAID = [...SENTENCES, ...SENTENCES, ...SENTENCES]

let app: TestApp
let site: MediaSite

const button = (name: string | RegExp) => buttonOf(app)(name)
const dialog = (name: string | RegExp) => app.page.getByRole('dialog', { name })
/**
 * Matches any card that contains the text, so each test uses a file name that no other card shows.
 */
const card = (title: string) => app.page.getByTestId('link-card').filter({ hasText: title })
const toast = (text: string) => app.page.getByText(text, { exact: true }).first()
/**
 * Playwright refuses to act on more than one match, so boxes that are in the document but hidden
 * are left out.
 */
const box = () => app.page.getByRole('textbox', { name: /^Paste links/ }).filter({ visible: true })

/** Looks at every frame, since a quick machine is soon done with its work. */
const seen = (status: RegExp) =>
  app.page.evaluate(async (wanted) => {
    // Runs inside the page and ends only when a status matches. It has to be called before the
    // action that brings the status up, because a status that has already gone is not found any
    // more, and a reload in between would end it with an error.
    const texts = () => [...document.querySelectorAll('[role=status]')].map(({ textContent }) => textContent ?? '')
    while (!texts().some((text) => wanted.test(text))) await new Promise(requestAnimationFrame)
  }, status)

/** Everybody can use the screen, in both themes, and reads no translation key. */
async function expectNoFlaws(): Promise<void> {
  // Light comes last, so the page is left in the light theme.
  for (const theme of ['dark', 'light']) {
    await app.page.evaluate(`document.documentElement.classList.toggle('dark', ${theme === 'dark'})`)
    expect(await flawsOf(app.page)).toEqual([])
  }
}

/** Sends the first half of a file, and the rest once the answered function is called. */
function sendInHalves(name: string): () => void {
  const content = readFileSync(site.path(name))
  // One promise serves every request for the file: once it is resolved, later requests get both
  // halves without a wait.
  const rest = lateAnswer()
  site.answer(name, async (_request, response) => {
    // The full length is announced at the start, so that the downloader can tell a percentage
    // while only half has come.
    response.writeHead(200, { 'content-type': 'audio/mpeg', 'content-length': content.length })
    // With an odd length both cuts round down to the same place, so no byte is lost or sent twice:
    // of 9001 bytes, 4500 go now and 4501 later.
    response.write(content.subarray(0, content.length / 2))
    await rest.promise
    response.end(content.subarray(content.length / 2))
  })
  return rest.resolve
}

/**
 * Puts one link on each line and submits them. The caller deals with whichever dialog follows.
 */
async function paste(...links: string[]): Promise<void> {
  await box().fill(links.join('\n'))
  await button('Transcribe').filter({ visible: true }).click()
}

beforeAll(async () => {
  site = await MediaSite.start()
  // The recording has to exist before a test pastes its address, and it holds the sentences three
  // times over.
  await recordSpeech(site.path('reading.mp3'), SAID)
  app = await startApp({
    env: { QM_GITHUB_API_URL: await site.releaseDownloader() },
    prepare: (userData) => installTinyModel(join(userData, 'data', 'models')),
  })
  await shown(app)
})
afterAll(async () => {
  await app?.dispose()
  await site?.stop()
})

/** A page that has just been loaded, with nothing open. */
async function openLinks(): Promise<void> {
  await app.page.reload()
  await shown(app)
  await button('Link').click()
}

test('a pasted link becomes words, which are heard, kept as notes and found again after a restart', async () => {
  await paste(site.url('reading.mp3'))
  // The setup does not install the downloader, so the first paste has to ask for it.
  await dialog('Install the downloader').getByRole('button', { name: 'Install the downloader' }).click()

  // It goes on by itself.
  const plans = dialog('Transcribe these links')
  await plans.getByRole('checkbox', { name: 'reading' }).waitFor()
  await plans.getByRole('button', { name: 'Save' }).click()
  await button('Select Download Format').click()
  // Put in place before the click on Download, so that this download stops at half and the
  // progress stays on the screen long enough to be checked.
  const release = sendInHalves('reading.mp3')
  await dialog('Choose a format').getByRole('button', { name: 'Download', exact: true }).click()

  await card('reading').click()
  // Accepts 1% to 99%. Neither 0% nor 100% matches, so the figure proves a download under way.
  const percentage = app.page.getByText(/^[1-9]\d?%$/)
  await app.page.getByRole('status').filter({ hasText: 'Downloading…' }).filter({ has: percentage }).waitFor()
  // Starts watching before the second half is released, since the transcription could otherwise
  // pass through its percentages unseen.
  const working = seen(/Working…\s*[1-9]\d?%/)
  release()
  await working

  // In Playwright a timeout of 0 means no limit, so only the time allowed for the whole test
  // bounds the transcription.
  await button('View all').click({ timeout: 0 })
  const transcript = dialog('Transcript Details')
  await transcript.getByRole('button', { name: 'Copy' }).waitFor()
  await transcript.getByRole('button', { name: 'Close' }).click()
  const [stored] = await app.action<{ transcriptId: string }[]>('linkTranscriptionHistory.getTasks', {})
  const { segments } = await app.database<{ segments: { text: string; start: number; stop: number }[] }>(
    'linkTranscriptionTranscript.getById',
    stored!.transcriptId,
  )
  // The sentences are said three times, so losing one round would already give a rate of about
  // 0.33 and fail.
  expect(wordErrorRate(segments, SAID)).toBeLessThan(0.2)

  await button('Play').click()
  // A time above zero shows that sound is really playing, not only that a player has appeared.
  await expect
    .poll(() => app.page.locator('audio').evaluate((audio: HTMLAudioElement) => audio.currentTime))
    .toBeGreaterThan(0)

  const notes = async () => (await app.database<unknown[]>('media.getAllLight')).length
  // Exports the transcript and answers how many notes there are then. The question comes up only
  // when a note of this transcript exists, so the first call passes no answer. Waiting for a note
  // on the screen makes sure that the export is through before counting.
  const keep = async (answer?: string) => {
    await button('Link').click()
    await button('Export to Notes').click()
    if (answer) await dialog('This transcript is already a note').getByRole('button', { name: answer }).click()
    await app.page.locator('[data-note-id]').first().waitFor()
    return notes()
  }
  expect(await keep()).toBe(1)
  expect(await keep('Open the note')).toBe(1)
  // A notice goes by itself, perhaps before the step that it belongs to has ended.
  const keepSaying = async (notice: string, answer: string) =>
    (await Promise.all([keep(answer), toast(notice).waitFor()]))[0]
  // Replacing leaves the count at one, and only keeping both raises it to two. The notice is
  // awaited alongside the export, because it might be gone by the time the export is done.
  expect(await keepSaying('The note has the new transcript', 'Replace')).toBe(1)
  expect(await keepSaying('Exported as another note', 'Keep both')).toBe(2)

  await button('Link').click()
  await button('Re-transcribe').click()
  // As above, the watch begins before the click that brings the status up.
  const retranscribing = seen(/Retranscription in progress/)
  await dialog('Transcribe this file').getByRole('button', { name: 'Transcribe' }).click()
  await retranscribing
  await button('Export to Notes').waitFor({ timeout: 0 })

  await app.restart()
  await shown(app)
  await button('Note').click()
  // Both notes must come from disk, since the process that made them has ended.
  await expect.poll(() => app.page.locator('[data-note-id]').count()).toBe(2)
  await button('Link').click()
  await app.page.getByRole('radio', { name: 'History Tasks' }).check()
  await card('reading').click()
  await app.page
    .getByText(/young man/i)
    .filter({ visible: true })
    .first()
    .waitFor()
  await expectNoFlaws()
})

test('a download goes on through a reload of the page, and waits again once it is stopped', async () => {
  // A copy under its own name gives this test an address and a card that cannot be taken for those
  // of the first test.
  copyFileSync(site.path('reading.mp3'), site.path('lecture.mp3'))
  await openLinks()
  await paste(site.url('lecture.mp3'))
  await dialog('Transcribe these links').getByRole('button', { name: 'Save' }).click()
  await button('Select Download Format').click()
  // The function that would release the rest is dropped on purpose. The download can never
  // complete, so it is surely still running at the reload and at the stop.
  sendInHalves('lecture.mp3')
  await dialog('Choose a format').getByRole('button', { name: 'Download', exact: true }).click()
  // The percentage stands beside the card and not in it, hence the step up to the parent. A
  // locator is looked up anew at each use, so the same one works after the reload.
  const atHalf = card('lecture')
    .locator('..')
    .getByText(/^[1-9]\d?%$/)
  await atHalf.waitFor()

  await app.page.reload()
  await shown(app)
  await atHalf.waitFor()
  await expectNoFlaws()
  await button('Stop the download').click()
  await app.page.getByRole('alertdialog').getByRole('button', { name: 'Confirm' }).click()
  // The format can be chosen again, which shows that stopping returned the task to waiting and did
  // not remove it.
  await button('Select Download Format').click()
  await expectNoFlaws()
  await dialog('Choose a format').getByRole('button', { name: 'Cancel' }).click()
  await button('Cancel the task').click()
  await app.page.getByRole('alertdialog').getByRole('button', { name: 'Confirm' }).click()
  await card('lecture').waitFor({ state: 'detached' })
})

test('a link that leads nowhere says why, and the others go on', async () => {
  await openLinks()
  // A page without any media and an address that the test gives no content come before a file that
  // works, so a failure that held up the rest would be noticed.
  await paste(site.page('empty.html', '<title>Nothing here</title>'), site.url('gone.mp3'), site.url('speech.mp3'))
  const plans = dialog('Transcribe these links')
  // Waiting for the second "Failed" makes sure that both bad links have been dealt with.
  await plans.getByText('Failed').nth(1).waitFor()
  await expectNoFlaws()
  await plans.getByRole('button', { name: 'Only download' }).click()
  await app.page.getByRole('alertdialog').getByRole('button', { name: 'Only download' }).click()
  await button('Select Download Format').waitFor()
  await card('empty.html').click()
  await app.page.getByRole('alert').getByText('No video or sound was found on this page.').waitFor()
  await expectNoFlaws()
})

test('the settings of links can be used by everybody, and lead to what a site shows only to its members', async () => {
  const firefox = join(app.home, '.mozilla', 'firefox')
  // SQLite creates the database file but not the folders above it.
  mkdirSync(firefox, { recursive: true })
  const cookies = new Database(join(firefox, 'cookies.sqlite'))
  // The host is that of the link pasted below, and isSecure is 0 because that link uses plain
  // http.
  cookies.exec(`CREATE TABLE moz_cookies (host, name, value, path, expiry, isSecure);
    INSERT INTO moz_cookies VALUES ('members.test', 'member', 'ann', '/', 4000000000, 0)`)
  cookies.close()
  const content = readFileSync(site.path('speech.mp3'))
  const send = sendFile(content, { headers: { 'content-type': 'audio/mpeg' } })
  // The file is sent only if the cookie and the user agent both match exactly, and everything else
  // gets a 403. A finished download therefore proves that both settings reached the downloader.
  site.answer('meeting.mp3', (request, response) => {
    const { cookie, 'user-agent': browser } = request.headers
    return (cookie === 'member=ann' && browser === 'Old browser' ? send : answerWith(403))(request, response)
  })

  await openLinks()
  const { page } = app
  // The name is matched exactly, because "Browser" would otherwise find "Browser session" too.
  const choose = async (name: string, option: RegExp) => {
    await page.getByRole('combobox', { name, exact: true }).click()
    await page.getByRole('option', { name: option }).click()
  }
  await page.locator('[data-keepalive-route="/link-transcription"]').getByRole('button', { name: 'Settings' }).click()
  await page.getByText('Up to date').waitFor()
  await expectNoFlaws()
  await choose('Format', /^Only sound/)
  await page.getByRole('textbox', { name: 'User agent' }).fill('Old browser')
  await choose('Browser session', /^Always/)
  await choose('Browser', /^Firefox/)
  // The site also plays the proxy, without which nobody finds the members' address.
  await page.getByRole('tab', { name: 'General' }).click()
  await page.getByRole('switch', { name: 'Use a proxy' }).click()
  await page.getByLabel('Host', { exact: true }).fill('127.0.0.1')
  await page.getByLabel('Port', { exact: true }).fill(new URL(site.url('')).port)
  await page.keyboard.press('Escape')

  await paste('http://members.test/meeting.mp3')
  await dialog('Transcribe these links').getByRole('button', { name: 'Only download' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Only download' }).click()
  const { downloadPath } = await app.action<{ downloadPath: string }>('linkTranscription.getDownloadConfig')
  // The name has to end in mp3, so a partial file such as meeting.mp3.part does not count as
  // downloaded.
  const downloaded = () => readdirSync(downloadPath).find((name) => /^meeting.*mp3$/.test(name))
  await expect.poll(downloaded).toBeTruthy()
  expect(readFileSync(join(downloadPath, downloaded()!))).toEqual(content)
})
