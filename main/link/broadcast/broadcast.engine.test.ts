/*
 * Runs the link engine against a local media site to test how endless broadcasts are recorded:
 * through lost connections, silence, cancelling, a restart and a disk that goes away. The tests
 * share one site, one download folder and one configuration, so each uses its own broadcast name.
 * They start a recording without awaiting it, poll the task's progress until enough has come, then
 * end it and wait for the words of its transcription.
 */
import { mkdir, readdir, readFile, rename, rmdir } from 'node:fs/promises'
import type { ServerResponse } from 'node:http'
import { configStore } from '@main/core/config-store'
import { lookInTurn } from '@main/core/disk-turns'
import { linkConfigService } from '@main/network/link-config.service'
import { DownloadProgressType, type LinkTask } from '@shared/link/task'
import { LinkTranscriptionTaskStatus as Status, WaitsFor } from '@shared/types/record-status'
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { broadcast } from '../../../tests/support/broadcast'
import { ffmpeg } from '../../../tests/support/librivox'
import { addLinks, installLinkEngine, startDownload, wordsOf } from '../../../tests/support/link-engine'
import { MediaSite } from '../../../tests/support/media-site'
import { updateTaskRow } from '../history/task-rows'
import { LinkTranscriptionAction, linkTranscriptionAction as links } from '../link-transcription.action'

// Vitest hoists this above the imports, so the engine's modules get the testing platform when they
// load.
vi.mock('@platform', () => import('@platform/testing'))

let site: MediaSite
let downloads: string

beforeAll(async () => {
  site = await MediaSite.start()
  downloads = await installLinkEngine()
  // With a single download slot, a broadcast that held it would block every other download, which
  // the first test would notice. Without retries, a failure shows at once.
  await linkConfigService.updateDownloadConfig({ maxRetryAttempts: 0, concurrentDownloads: 1 })
})
afterAll(() => site.stop())

const { Recording, Reconnecting } = DownloadProgressType
const shows = (task: LinkTask, progressType: DownloadProgressType) =>
  expect.poll(() => task.downloadProgress).toMatchObject({ progressType })
/** Until something has come that was not there before. */
async function recordsMore(task: LinkTask): Promise<void> {
  // Before the first report there is no count, so 0 is taken and any byte will do.
  const before = task.downloadProgress?.downloadedBytes ?? 0
  await expect.poll(() => task.downloadProgress?.downloadedBytes).toBeGreaterThan(before)
}

test('a broadcast is recorded until it is stopped, whole also after its site was away for a moment', async () => {
  const live = await broadcast(site, 'live')
  await live.listAnew()
  const [task, talk] = await addLinks(live.url, site.url('speech.mp3'))
  // Not awaited, since it would not end before the recording is stopped. The callback picks a
  // format that has a picture.
  void startDownload(task!, ({ hasVideo }) => hasVideo)
  await shows(task!, Recording)
  // Nobody waits for its end.
  await startDownload(talk!)
  await wordsOf(talk!)
  site.isAway = true
  await shows(task!, Reconnecting)
  site.isAway = false
  await shows(task!, Recording)
  // The state alone could change without data, so bytes that came after the site's return are
  // asked for as well.
  await recordsMore(task!)
  // Ending it this way aborts with the reason that recordBroadcast treats as a wish to keep what
  // there is, so the stretches are joined into a file.
  await links.cancelCurrentOperation(task!.id)
  expect((await wordsOf(task!)).length).toBeGreaterThan(0)
  expect(await live.isWholeIn(task!.downloadedFilePath!)).toBe(true)
  // The recording and the speech: no stretches are left beside them.
  expect(await readdir(downloads)).toHaveLength(2)
})

test('a station that is muted is recorded until it is stopped, also when its connection is lost', async () => {
  // Ten seconds of silence. Without a Xing header, which states a length, copies of it can be
  // strung together as one stream.
  await ffmpeg('-f', 'lavfi', '-i', 'anullsrc=r=44100:cl=mono:d=10', '-write_xing', '0', site.path('silence.mp3'))
  const silence = await readFile(site.path('silence.mp3'))
  const listeners: ServerResponse[] = []
  site.answer('muted', (request, response) => {
    response.writeHead(200, { 'content-type': 'audio/mpeg', 'icy-name': 'News' })
    // The others only look.
    if (!request.headers['icy-metadata']) return void response.end(silence)
    listeners.push(response)
    // The first connection gets 60 times 10 seconds, ten minutes of silence, and each later one
    // starts with 10 seconds.
    response.write(listeners.length === 1 ? Buffer.concat(Array(60).fill(silence)) : silence)
  })
  const [task] = await addLinks(site.url('muted'))
  void startDownload(task!)
  await recordsMore(task!)
  // Stands for the lost connection. The recorder has to connect again by itself, which adds a
  // second listener.
  listeners[0]!.end()

  await expect.poll(() => listeners.length).toBe(2)
  const now = Date.now
  // The clock jumps one hour ahead, well within the twelve hours that a recording may last. The
  // real function was kept above, as the mock would otherwise call itself.
  vi.spyOn(Date, 'now').mockImplementation(() => now() + 3_600_000)
  // Also runs when the test fails, so that later tests get the true clock.
  onTestFinished(() => void vi.restoreAllMocks())
  const before = task!.downloadProgress?.downloadedBytes ?? 0
  // Sound that still arrives after the jump makes the stretch count as having lasted about an
  // hour. recordUntilOver adds that to silentSince, so the hour isn't taken for a standstill.
  const goOn = setInterval(() => listeners[1]!.write(silence), 500)
  await expect.poll(() => task!.downloadProgress?.downloadedBytes).toBeGreaterThan(before)
  clearInterval(goOn)
  listeners[1]!.end()
  // A third connection shows that the recorder went on although the second brought nothing but
  // silence.
  await expect.poll(() => listeners.length).toBe(3)
  await links.cancelCurrentOperation(task!.id)
  // Silence has no words to expect. It is enough that the transcription completes.
  await wordsOf(task!)
})

test('a recording that was given up, or has failed, can still be had when the broadcast is over', async () => {
  const live = await broadcast(site, 'given-up')
  // The query makes a second link to the same broadcast, and so a task of its own.
  const [task, failed] = await addLinks(live.url, `${live.url}?again`)
  for (const each of [task!, failed!]) {
    void startDownload(each, ({ hasVideo }) => hasVideo)
    await shows(each, Recording)
    await recordsMore(each)
    await links.cancelTask(each.id)
  }
  // Over before either task is taken up again, so the words have to come from what was recorded
  // earlier.
  await live.end()
  await links.recognizeTask(task!.id)
  expect((await wordsOf(task!)).length).toBeGreaterThan(0)
  // Set by hand, to have a failed task without having to provoke a failure.
  updateTaskRow(failed!.id, { status: Status.Error })
  // A new instance knows the task only from what was stored. It answers with its own task object,
  // which is the one to follow from here.
  const fromHistory = await new LinkTranscriptionAction().retryHistoryTask(failed!.id)
  expect((await wordsOf(fromHistory)).length).toBeGreaterThan(0)
})

// Both ways of taking up a task must renew the time from which the twelve hours are counted.
test.each(['recognizeTask', 'retryDownload'] as const)(
  'a recording that was given up long ago goes on by %s, with its whole time before it',
  async (goOn) => {
    const live = await broadcast(site, `long-ago-${goOn}`)
    const [task] = await addLinks(live.url)
    void startDownload(task!, ({ hasVideo }) => hasVideo)
    await shows(task!, Recording)
    await recordsMore(task!)
    await links.cancelTask(task!.id)
    const now = Date.now
    // Twenty hours on, a limit counted from the first stretch would have passed eight hours ago,
    // and the loop in recordUntilOver would not be entered at all.
    vi.spyOn(Date, 'now').mockImplementation(() => now() + 20 * 3_600_000)
    onTestFinished(() => void vi.restoreAllMocks())
    await links[goOn](task!.id)
    // Fails if only the old stretches were joined, since nothing new would come.
    await recordsMore(task!)
    await links.cancelCurrentOperation(task!.id)
    expect((await wordsOf(task!)).length).toBeGreaterThan(0)
  },
)

test('what was recorded outlives the application, which goes on with it, and is heard once the broadcast is over', async () => {
  const live = await broadcast(site, 'talk')
  const [task, unwanted, talk] = await addLinks(live.url, `${live.url}?again`, site.url('speech.mp3'))
  for (const each of [task!, unwanted!]) void startDownload(each, ({ hasVideo }) => hasVideo)
  for (const each of [task!, unwanted!]) await shows(each, Recording)
  await Promise.all([recordsMore(task!), recordsMore(unwanted!)])
  await links.stopAll()
  // The status must stay as it was, for the next start to recognize the task as interrupted.
  expect(task!.status).toBe(Status.Downloading)
  await live.listAnew()
  // As when the disk is full.
  await linkConfigService.updateDownloadConfig({ downloadPath: `${downloads}-2` })

  // At the start, all wait for the disk of one.
  const downloadedFilePath = '/dev/shm/talk.mp3'
  // Puts the speech on another disk, as a task that was interrupted during its transcription.
  updateTaskRow(talk!.id, { status: Status.Transcribing, downloadedFilePath })
  let wake = () => {}
  // Occupies that disk with a look that doesn't end until wake is called.
  void lookInTurn(downloadedFilePath, () => new Promise<void>((resolve) => (wake = resolve)))
  const restarted = new LinkTranscriptionAction()
  // Two recordings that were under way and one transcription make three.
  expect(await restarted.markInterruptedTasksAsError()).toMatchObject({ resumed: 3 })
  const [resumed, stopped] = await restarted.getTasks([task!.id, unwanted!.id])
  // Stopped while the other disk still hangs: what was recorded before the restart must be joined
  // all the same.
  await restarted.cancelCurrentOperation(unwanted!.id)
  expect(await live.isWholeIn(stopped!.downloadedFilePath!)).toBe(true)
  wake()
  await shows(resumed!, Recording)
  await recordsMore(resumed!)
  // The disk with its beginning is pulled out, and put back later.
  await rename(downloads, `${downloads}-away`)
  // An empty folder remains, like a mount point without its disk, and the setting below names it
  // as a disk to watch.
  await mkdir(downloads)
  configStore.setValue('watchedDisks', [downloads])
  // ffmpeg ends its list when it ends.
  await live.end()
  // The beginning lies in the first folder and the rest in the second, so the task has to wait
  // instead of joining only a part.
  await expect.poll(() => resumed!.error?.waitsFor).toBe(WaitsFor.File)
  // Succeeds only on an empty folder, so it also shows that nothing was written there meanwhile.
  await rmdir(downloads)
  await rename(`${downloads}-away`, downloads)
  // Changes no setting. It is the occasion for the waiting task to be taken up again, now that the
  // folder is back.
  await restarted.updateDownloadConfig({})
  await expect.poll(() => resumed!.status).not.toBe(Status.Error)
  expect((await wordsOf(resumed!)).length).toBeGreaterThan(0)
  expect(await live.isWholeIn(resumed!.downloadedFilePath!)).toBe(true)
  // The stretches from before the restart must be gone from the first folder once they are joined.
  expect((await readdir(downloads)).filter((name) => name.includes('.live'))).toEqual([])
  // Its transcription would wait for each of them.
  expect(resumed!.recognition?.recordedIn).toBeUndefined()
})
