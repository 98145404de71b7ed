/*
 * Interrupts link downloads in a running app by reloading the page, by quitting and by killing the
 * process, then checks what is carried on afterwards. A local media site serves the files and the
 * downloader, and its answers decide whether a download stalls or completes. Each test brings a
 * download to a known half-way state, interrupts it, and reads the outcome from the task history,
 * the file on disk and the process list. App and site are shared by the tests, so settings and
 * tasks left by one are still there for the next.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { LinkHistoryTask } from '@shared/link/history'
import type { LinkTask } from '@shared/link/task'
import type { DownloadConfigUpdate } from '@shared/types/download-config'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startApp, type TestApp } from './support/app'
import { broadcast } from './support/broadcast'
import { sendFile } from './support/file-server'
import { MediaSite } from './support/media-site'
import { descendantsOf } from './support/processes'

let site: MediaSite
let app: TestApp
let speech: Buffer

// The site has to run first, because its release address goes into the environment that the app is
// started with.
beforeAll(async () => {
  site = await MediaSite.start()
  speech = readFileSync(site.path('speech.mp3'))
  app = await startApp({ env: { QM_GITHUB_API_URL: await site.releaseDownloader() } })
  expect(await app.action('ytdlp.downloadLatest')).toMatchObject({ success: true })
})
// Either may be undefined when the setup failed early, and the question marks keep that first
// error from being hidden by a second one.
afterAll(async () => {
  await app?.dispose()
  await site?.stop()
})

const mp3 = { headers: { 'content-type': 'audio/mpeg' } }
/** Without the question for its version, which belongs to no link. */
const downloaders = () =>
  descendantsOf(app.process.pid!).filter(({ command }) => command.includes('yt-dlp') && !command.endsWith('--version'))
const row = (id: string) => app.action<LinkHistoryTask>('linkTranscriptionHistory.getTask', id)
/**
 * Answers undefined when the task is not among the active ones, for instance just after a start,
 * which is why the polls below use question marks.
 */
const active = (id: string) => app.action<LinkTask | undefined>('linkTranscription.getTask', id)
const configure = (update: DownloadConfigUpdate) => app.action('linkTranscription.updateDownloadConfig', update)
const proxyFiles = () => readdirSync(join(app.userData, 'data', 'credentials-for-downloads'))

/** Adds a link whose download stops half-way, and answers its id once it has. */
async function startStalledDownload(): Promise<string> {
  site.answer('talk.mp3', sendFile(speech, { ...mp3, cutAfter: 9000, after: 'stall' }))
  const [task] = await app.action<LinkTask[]>('linkTranscription.createTask', { urls: [site.url('talk.mp3')] }, 1)
  await app.action('linkTranscription.recognizeTask', task!.id)
  const format = (await active(task!.id))!.recognition!.formats![0]!
  // Not awaited, since the call cannot finish while the site stalls. The empty catch takes the
  // rejection that comes when the app goes away, which Vitest would otherwise report as an
  // unhandled error.
  void app.action('linkTranscription.startDownload', task!.id, format).catch(() => {})
  // Some bytes must have arrived, or the interruption would find nothing to resume.
  await expect.poll(async () => (await active(task!.id))?.downloadProgress?.downloadedBytes).toBeGreaterThan(0)
  return task!.id
}

async function expectWhole(id: string): Promise<void> {
  // The status comes first, because the file is complete only from then on. Comparing the bytes
  // then catches a resumed file with a gap or a repeated piece.
  await expect.poll(async () => (await row(id)).status).toBe(Status.PrepareTranscription)
  expect(readFileSync((await row(id)).downloadedFilePath!)).toEqual(speech)
}

test('a download outlives a reload of the page, and quitting asks before it ends', async () => {
  const id = await startStalledDownload()
  await app.page.reload()
  expect(await active(id)).toMatchObject({ status: Status.Downloading })

  // Left pending on purpose: the call answers only after the message box has been dealt with, so
  // awaiting it here would block the test.
  const kept = app.action('app.confirmCloseApp')
  await app.answerMessageBox('Cancel')
  // The array is evaluated from left to right, so processes are listed only once the quit has been
  // answered.
  expect([await kept, downloaders().length > 0]).toEqual([false, true])
  const ended = app.action('app.confirmCloseApp')
  await app.answerMessageBox('Confirm')
  expect([await ended, downloaders()]).toEqual([true, []])
  site.answer('talk.mp3', sendFile(speech, mp3))
  // Emptied before the restart, so that the ranges checked below come from the resumed download
  // alone.
  site.requests.length = 0
  await app.restart()
  await expectWhole(id)
  // A file fetched again from the start would pass the check above as well. This one wants a range
  // beyond zero: "bytes=9000-" matches, "bytes=0-" does not.
  expect(site.requests.map(({ headers }) => headers.range)).toContainEqual(expect.stringMatching(/^bytes=[1-9]/))
})

test('a crash costs nothing of a live recording', async () => {
  const live = await broadcast(site, 'live')
  const [task] = await app.action<LinkTask[]>('linkTranscription.createTask', { urls: [live.url] }, 1)
  const id = task!.id
  await app.action('linkTranscription.recognizeTask', id)
  const format = (await active(id))!.recognition!.formats!.find(({ hasVideo }) => hasVideo)
  void app.action('linkTranscription.startDownload', id, format).catch(() => {})
  const bytes = async () => (await active(id))?.downloadProgress?.downloadedBytes ?? 0
  await expect.poll(bytes).toBeGreaterThan(0)
  await app.kill()
  await app.start()
  // Taken after the restart, so that the growth awaited next is new recording and not the count
  // from before the crash.
  const before = await bytes()
  await expect.poll(bytes).toBeGreaterThan(before)
  // Cancelling is how a live recording ends here: the task moves on to transcription with what it
  // has recorded.
  await app.action('linkTranscription.cancelCurrentOperation', id)
  expect(await row(id)).toMatchObject({ status: Status.PrepareTranscription })
  expect(await live.isWholeIn((await row(id)).downloadedFilePath!)).toBe(true)
})

test('a crash leaves no process and no password behind, and what it interrupted goes on', async () => {
  // This link is recognized but never started. At the end it must still wait for its format, while
  // the interrupted one has gone on.
  const [waiting] = await app.action<LinkTask[]>('linkTranscription.createTask', { urls: [site.url('speech.mp3')] }, 1)
  await app.action('linkTranscription.recognizeTask', waiting!.id)
  // The site also plays the proxy.
  const proxy = { enabled: true, host: '127.0.0.1', port: Number(new URL(site.url('')).port), username: 'ann' }
  await configure({ proxy: { ...proxy, protocol: 'http', password: 'secret' } })
  const id = await startStalledDownload()
  expect(proxyFiles()).toHaveLength(1)
  // The name is kept because the resumed download may write a file of its own, so the folder need
  // not be empty later.
  const crashed = proxyFiles()[0]!
  await app.kill()
  await expect.poll(() => app.leftProcesses()).toEqual([])

  // Replaced while the app is down, so the resumed download cannot run into the stall again.
  site.answer('talk.mp3', sendFile(speech, mp3))
  await app.start()
  await expect.poll(proxyFiles).not.toContain(crashed)
  await expectWhole(id)
  expect(await row(waiting!.id)).toMatchObject({ status: Status.PrepareDownload })
})
