/*
 * Runs the link engine against a local media site that can be told to refuse, stall or cut off a
 * file, and checks what remains afterwards. Tests add links through linkTranscriptionAction, which
 * starts yt-dlp as a child process and hands finished files to the transcription. The engine
 * changes the task objects in place, so a test can poll their fields, and it also looks at events,
 * files, processes and the database. Site, download folder and engine are shared by the tests, so
 * settings and files that one test changes matter to the next.
 */
import { readdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { DB } from '@main/core/database/db'
import { heardWordsSchema } from '@main/core/database/schema/heard'
import { ownerOf } from '@main/engines/half-heard'
import { globalTranscriptionLimiter } from '@main/engines/transcription-limiter'
import { linkConfigService } from '@main/network/link-config.service'
import { I18nKey } from '@shared/i18n/keys'
import type { LinkTask } from '@shared/link/task'
import { LinkTranscriptionTaskStatus as Status, WaitsFor } from '@shared/types/record-status'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { answerWith, sendFile } from '../../tests/support/file-server'
import { ffmpeg } from '../../tests/support/librivox'
import { addLinks, installLinkEngine, installYtDlp, startDownload, wordsOf } from '../../tests/support/link-engine'
import { MediaSite } from '../../tests/support/media-site'
import { recordEvents, TEST_TRANSDUCER, transducerParams } from '../../tests/support/ml-engine'
import { descendantsOf } from '../../tests/support/processes'
import { linkHistoryAction as history } from './history/link-history.action'
import { linkTranscriptAction as transcripts } from './history/link-transcript.action'
import { linkTranscriptionAction as links } from './link-transcription.action'

// Vitest hoists this call above the imports, so the engine's modules already load with the testing
// platform.
vi.mock('@platform', () => import('@platform/testing'))

const errors = I18nKey.linkTranscription.errorMessages
let site: MediaSite
let speech: Buffer
let downloads: string

beforeAll(async () => {
  site = await MediaSite.start()
  speech = await readFile(site.path('speech.mp3'))
  downloads = await installLinkEngine()
  // With no retry attempts, a failure is expected to stand as the task's error when a test looks
  // at it.
  await linkConfigService.updateDownloadConfig({ maxRetryAttempts: 0 })
})
afterEach(async () => {
  // Work left behind would hold slots and processes that the next test counts.
  const tasks = await history.getTasks()
  await links.deleteTask(tasks.map(({ id }) => id))
})
afterAll(() => site.stop())

/**
 * Looks afresh at each call, so it can be polled. An empty list after a cancel shows that the
 * program has really ended.
 */
const downloaders = () => descendantsOf(process.pid).filter(({ command }) => command.includes('yt-dlp'))
/**
 * The accept-ranges header tells a downloader that it may ask for the rest of a file, on which the
 * tests of interrupted downloads depend.
 */
const mp3 = { headers: { 'content-type': 'audio/mpeg', 'accept-ranges': 'bytes' } }
/** Sends a third of the recording, and then nothing more. */
const stall = () => sendFile(speech, { ...mp3, cutAfter: 9000, after: 'stall' })

test('a link is heard, and its words are kept, though another program holds the library for a while', async () => {
  const held = Object.assign(new Error('database is locked'), { code: 'SQLITE_BUSY' })
  // Each spy rejects one call and then lets the real method through, so a locked write must be
  // tried again for the words to be kept.
  for (const step of ['upsertByTaskId', 'updateById'] as const) {
    vi.spyOn(transcripts, step).mockRejectedValueOnce(held)
  }
  const [task] = await addLinks(site.url('speech.mp3'))
  await startDownload(task!)
  expect((await wordsOf(task!)).length).toBeGreaterThan(0)
})

test('each failure is told in words, and the other links go on', async () => {
  site.answer('forbidden.mp3', answerWith(403))
  // A handler that sends nothing, so that reading this link can end only by its time limit.
  site.answer('silent.mp3', () => {})
  const { hls } = await site.addStreams()
  // The playlist itself can still be read, so this failure shows up in the download and not in the
  // recognition.
  site.answer('hls/21.ts', answerWith(404))
  // The others may take their time, however busy the computer is.
  await linkConfigService.updateDownloadConfig({ recognitionTimeoutSeconds: 2 })
  // The only link added under the limit of two seconds, hence 'timed out after 2s' in the first
  // expected row.
  const [silent] = await addLinks(site.url('silent.mp3'))
  await linkConfigService.updateDownloadConfig({ recognitionTimeoutSeconds: 60 })
  const tasks = await addLinks(
    site.url('speech.mp3'),
    site.url('forbidden.mp3'),
    site.url('missing.mp3'),
    site.page('text.html', '<!doctype html><title>Words</title><p>Nothing to hear.'),
    hls,
  )
  // One second of picture without a sound track: it downloads well, and only the transcription
  // finds nothing to hear.
  await ffmpeg('-f', 'lavfi', '-i', 'testsrc=size=160x120:rate=10:duration=1', site.path('mute.mp4'))
  const [mute] = await addLinks(site.url('mute.mp4'))
  await startDownload(mute!)
  // Polled, because the engine does not wait for the transcription when a file is ready.
  await expect.poll(() => mute!.error).toMatchObject({ stage: 'transcription', message: errors.audioNotAvailable })
  const [good, ...others] = tasks
  // The order matches the expected rows: silent, forbidden, missing, the page and the stream.
  const failed = [silent!, ...others]
  await startDownload(good!)
  // The rejection is swallowed because the outcome is read from the task's error below.
  await startDownload(failed.at(-1)!, ({ audioLanguage }) => audioLanguage === 'de').catch(() => {})
  expect((await wordsOf(good!)).length).toBeGreaterThan(0)
  expect(failed.map(({ error }) => [error?.stage, error?.message, error?.details])).toEqual([
    ['recognition', errors.recognitionTimeout, expect.stringContaining('timed out after 2s')],
    ['recognition', errors.accessDenied, expect.stringContaining('403')],
    ['recognition', errors.notFound, expect.stringMatching(/^ERROR: .*404/)],
    ['recognition', errors.unsupportedPlatform, expect.stringContaining('Unsupported URL')],
    ['download', errors.notFound, expect.stringContaining('404')],
  ])
  expect(failed.every(({ status }) => status === Status.Error)).toBe(true)
  // With the good link taken off the front, others[0] is forbidden.mp3.
  expect(others[0]!.error?.suggestion?.messageKey).toBe(I18nKey.linkTranscription.errorSuggestions.browserSessionOff)
})

test("a refusal is tried again with the cookies of the user's browser, where the settings say so", async () => {
  site.answer('members.mp3', answerWith(403))
  // The 403 alone would give accessDenied. Finding '/nobody' in the details shows that a second
  // attempt went for the cookies of this profile.
  const browserSession = { mode: 'retry-on-demand', browser: 'firefox', profile: '/nobody' } as const
  await links.updateDownloadConfig({ browserSession })
  const [task] = await addLinks(site.url('members.mp3'))
  // Switched off before the expectations, so that a failing one does not leave the setting on for
  // later tests.
  await links.updateDownloadConfig({ browserSession: { mode: 'off' } })
  expect(task!.error).toMatchObject({
    message: errors.browserSessionUnavailable,
    details: expect.stringContaining('/nobody'),
    suggestion: { messageKey: I18nKey.linkTranscription.errorSuggestions.browserSessionUnavailable },
  })
})

test('a full disk, a deleted file and a missing model are told, and what was lost can be had again', async () => {
  const [task] = await addLinks(site.url('speech.mp3'))
  // No loopback site can fill a disk.
  const full = '#!/bin/sh\necho "ERROR: unable to write data: [Errno 28] No space left on device" >&2\nexit 1'
  // Replaces the content of yt-dlp with a script that only fails. Writing to an existing file
  // keeps its mode, so it can still be started. installYtDlp puts the program back further down.
  await writeFile(CONFIG.libs.ytdlBin, full)
  const events = recordEvents()
  await startDownload(task!)
  const told = { taskId: task!.id, error: { message: errors.insufficientSpace, waitsFor: WaitsFor.Room } }
  expect(events('link-transcription.download.error')).toMatchObject([told])
  expect(task).toMatchObject({ status: Status.Error, error: told.error })
  // With the script still in place a new link cannot even be read, so the same error comes from
  // the earlier stage.
  const [unread] = await addLinks(site.url('unread.mp3'))
  expect(unread).toMatchObject({ status: Status.Error, error: { ...told.error, stage: 'recognition' } })
  await links.deleteTask(unread!.id)
  await installYtDlp()

  await links.retryDownload(task!.id)
  await wordsOf(task!)
  // The task still names the path after this, so both calls below have to notice that nothing is
  // there.
  await rm(task!.downloadedFilePath!)
  await expect(links.startTranscription(task!.id)).rejects.toThrow('Downloaded file not found')
  await expect(links.exportTranscriptionToNote(task!.id)).rejects.toThrow('Downloaded file not found')
  await links.retryDownload(task!.id)
  // Whoever shows the file must see that there is another.
  expect(task!.downloadedFilePath).toBeUndefined()
  // Also waits for the transcription that follows the download, since a second one beside it would
  // be refused.
  await expect.poll(() => task!.downloadedFilePath && !links.hasRunningTasks()).toBe(true)
  expect(await readFile(task!.downloadedFilePath!)).toEqual(speech)

  const kept = task!.transcriptId
  const model = { ...transducerParams(), model: 'ru-zipformer-onnx' } as ReturnType<typeof transducerParams>
  // A new run that fails must not cost the user the old words: the task stays completed with the
  // same transcript, and the failure is kept in retranscriptionState.
  await links.startTranscription(task!.id, model)
  expect(task).toMatchObject({ status: Status.Completed, transcriptId: kept })
  expect(task!.retranscriptionState?.status).toBe('failed')
  expect(task!.retranscriptionState?.error?.details).toBeTruthy()

  // Takes a slot, so that the next run has to wait in line and can be cancelled before it begins.
  const slot = globalTranscriptionLimiter.acquireSlot('batch')
  const waiting = links.startTranscription(task!.id, transducerParams())
  await links.cancelCurrentOperation(task!.id)
  await waiting
  // Released only after the cancelled run has settled, so that it cannot get the slot and start
  // after all.
  globalTranscriptionLimiter.releaseSlot(slot)
  const unchanged = { status: Status.Completed, transcriptId: kept, retranscriptionState: { status: 'cancelled' } }
  expect(task).toMatchObject(unchanged)
})

test('a link whose model has gone waits for it', async () => {
  const model = join(CONFIG.dirs.modelLocation, TEST_TRANSDUCER)
  // Moved away and not deleted, so that it can be put back below.
  await rename(model, `${model}-away`)
  const [task] = await addLinks(site.url('speech.mp3'))
  await startDownload(task!)
  await expect.poll(() => task!.error).toMatchObject({ message: errors.modelMissing, waitsFor: WaitsFor.Model })
  // Even an empty update makes the engine look at the links that are held up. The model is still
  // away, so the task has to stay as it is.
  await links.updateDownloadConfig({})
  expect(task!.status).toBe(Status.Error)
  await rename(`${model}-away`, model)
  // The same look, now with the model back, takes the task up again and clears its error.
  await links.updateDownloadConfig({})
  await expect.poll(() => task!.error).toBeUndefined()
  expect((await wordsOf(task!)).length).toBeGreaterThan(0)
})

test('five links under a limit of two wait at their places, and all finish', async () => {
  const events = recordEvents()
  // The query gives each link its own address for the same recording.
  const tasks = await addLinks(...Array.from({ length: 5 }, (_, index) => site.url(`speech.mp3?${index}`)))
  const started = tasks.map((task) => startDownload(task))
  // Read without an await after the calls, so places must be given at once. Two tasks run and have
  // none; the other three stand at 1, 2 and 3.
  expect(tasks.map(({ queueState }) => queueState?.position)).toEqual([undefined, undefined, 1, 2, 3])
  await expect(startDownload(tasks[0]!)).rejects.toThrow('Task is not ready for download')
  // Unlike a task that is under way, one that still waits in line may be started a second time.
  await startDownload(tasks[4]!)
  await Promise.all(started)
  for (const task of tasks) await wordsOf(task)

  let running = 0
  const runs = events<{ status?: Status; filepath?: string }>(
    'link-transcription.task.status-update',
    'link-transcription.download.complete',
  ).map(({ status, filepath }) => {
    // Counts the downloads under way: a Downloading status adds one, and a completion, known by
    // its filepath, takes one off. Two starts, an end and a start give 1, 2, 1, 2. The peak must
    // be the limit, and the last value 0.
    running += Number(status === Status.Downloading) - Number(filepath !== undefined)
    return running
  })
  expect([Math.max(...runs), runs.at(-1)]).toEqual([2, 0])
  expect(events('link-transcription.download.complete')).toHaveLength(5)
})

test('a download that is cut off goes on by itself, and a cancelled one where it stopped', async () => {
  site.answer('cut.mp3', sendFile(speech, { ...mp3, cutAfter: 9000 }))
  const [cut] = await addLinks(site.url('cut.mp3'))
  await startDownload(cut!)
  // The answer breaks off after 9000 bytes, so equal content shows that the rest was fetched and
  // joined at the right place.
  expect(await readFile(cut!.downloadedFilePath!)).toEqual(speech)
  // It is also transcribed.
  await expect.poll(() => links.hasRunningTasks()).toBe(false)

  site.answer('talk.mp3', stall())
  const [task] = await addLinks(site.url('talk.mp3'))
  const ended = startDownload(task!)
  // Some bytes must have arrived before the cancel, or there would be nothing to go on from.
  await expect.poll(() => task!.downloadProgress?.downloadedBytes).toBeGreaterThan(5000)
  expect(links.hasRunningTasks()).toBe(true)
  // The task goes back to PrepareDownload and not to Cancelled, so it can be started again.
  expect(await links.cancelCurrentOperation(task!.id)).toEqual({ outcome: 'cancelled', status: Status.PrepareDownload })
  // Not polled: the program must have ended by the time the cancel answers.
  expect([downloaders(), links.hasRunningTasks()]).toEqual([[], false])
  await ended

  site.answer('talk.mp3', sendFile(speech, mp3))
  // Emptied so that only requests of the second start are looked at.
  site.requests.length = 0
  await startDownload(task!)
  expect(await readFile(task!.downloadedFilePath!)).toEqual(speech)
  // A range of 'bytes=9000-' matches and 'bytes=0-' does not, so the download went on from what it
  // had.
  expect(site.requests.map(({ headers }) => headers.range)).toContainEqual(expect.stringMatching(/^bytes=[1-9]/))
})

test('a page that comes in place of a recording is no download, and the recording can be had later', async () => {
  site.answer('later.mp3', sendFile(speech, mp3))
  const [task] = await addLinks(site.url('later.mp3'))
  // Status 200 and the audio content type stay the same as for the recording, so only the content
  // gives the page away.
  site.answer('later.mp3', answerWith(200, '<!doctype html><title>Sign in</title>', mp3.headers))
  await startDownload(task!).catch(() => {})
  expect(task!.error).toMatchObject({ stage: 'download', message: errors.accessDenied })
  site.answer('later.mp3', sendFile(speech, mp3))
  await links.retryDownload(task!.id)
  expect((await wordsOf(task!)).length).toBeGreaterThan(0)
})

test('a film whose sound is interrupted keeps its picture', async () => {
  const { dash } = await site.addStreams()
  const [task] = await addLinks(dash)
  const formats = task!.recognition!.formats!
  const selectedAudioFormat = formats.find(({ audioLanguage }) => audioLanguage === 'en')!
  // Picture and sound come from separate formats, so the engine has two streams to fetch.
  const film = { ...formats.find(({ hasVideo }) => hasVideo)!, selectedAudioFormat }
  const part = 'dash/chunk-stream1-00002.m4s'
  site.answer(part, () => {})
  const ended = links.startDownload(task!.id, film)
  // Once this chunk of the sound is the latest request, the download hangs there and can be
  // cancelled at a known point.
  await expect.poll(() => site.requests.at(-1)?.url).toContain(part)
  await links.cancelCurrentOperation(task!.id)
  await ended

  site.answer(part, sendFile(await readFile(site.path(part))))
  site.requests.length = 0
  await links.startDownload(task!.id, film)
  expect((await wordsOf(task!)).length).toBeGreaterThan(0)
  // No request for stream0 after the second start means that the picture on disk was used again.
  expect(site.requests.filter(({ url }) => url?.includes('stream0'))).toEqual([])
  // The separate files for picture and sound must not outlive the finished film.
  expect((await readdir(downloads)).filter((name) => /_(video|audio)\./.test(name))).toEqual([])
})

test('cancel and delete end the work at every stage', async () => {
  // Status, yt-dlp processes and transcription slots in use: [Cancelled, 0, 0] means that nothing
  // is still at work.
  const settled = (task: LinkTask) => [task.status, downloaders().length, globalTranscriptionLimiter.getStatus().active]
  // While the link is read.
  site.answer('never.mp3', () => {})
  const [reading] = await links.createTask({ urls: [site.url('never.mp3')] })
  // Not awaited, because the site never answers; the promise is awaited after the cancel, which
  // must let it settle.
  const recognised = links.recognizeTask(reading!.id)
  await expect.poll(downloaders).not.toEqual([])
  await links.cancelTask(reading!.id)
  expect(settled(reading!)).toEqual([Status.Cancelled, 0, 0])
  await recognised

  // While it waits for a slot, and while it is transcribed.
  const slot = globalTranscriptionLimiter.acquireSlot('batch')
  const [heard] = await addLinks(site.url('speech.mp3'))
  await startDownload(heard!)
  await expect.poll(() => heard!.queueState).toEqual({ stage: 'transcription', position: 1 })
  await links.cancelCurrentOperation(heard!.id)
  // Cancelling only the current operation leaves the file usable: the task can be transcribed
  // later.
  expect([heard!.status, heard!.queueState]).toEqual([Status.PrepareTranscription, undefined])
  globalTranscriptionLimiter.releaseSlot(slot)
  const first = links.startTranscription(heard!.id, transducerParams())
  await expect(links.startTranscription(heard!.id)).rejects.toThrow('Transcription already running')
  await expect.poll(() => globalTranscriptionLimiter.getStatus().active).toBe(1)
  const words = { owner: ownerOf('link', heard!.id), basis: '', language: null, segments: [] }
  // Puts half-heard words of this task in the table by hand, so that the test can see the cancel
  // remove them.
  DB.insert(heardWordsSchema).values(words).run()
  await links.cancelTask(heard!.id)
  await first
  expect(settled(heard!)).toEqual([Status.Cancelled, 0, 0])
  expect(DB.select().from(heardWordsSchema).all()).toEqual([])
  expect(await transcripts.getByTaskId(heard!.id)).toBeNull()

  // While it is downloaded.
  site.answer('talk.mp3', stall())
  const [talk] = await addLinks(site.url('talk.mp3'))
  const ended = startDownload(talk!)
  await expect.poll(() => talk!.downloadProgress?.downloadedBytes).toBeGreaterThan(0)
  const unfinished = async () => (await readdir(downloads)).filter((name) => name.endsWith('.part'))
  // Makes sure that there is a partial file, or its absence after the delete would prove nothing.
  expect(await unfinished()).toHaveLength(1)
  // One task is downloading and the other was cancelled before; both can be deleted in one call.
  await links.deleteTask([talk!.id, reading!.id])
  await ended
  expect(await unfinished()).toEqual([])
  expect([await links.getTask(talk!.id), await history.getTask(talk!.id), downloaders()]).toEqual([undefined, null, []])
})
