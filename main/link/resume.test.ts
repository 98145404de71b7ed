/*
 * Plays several runs of the application within one process and checks what becomes of links that
 * were left unfinished or held up. A test loads a scenario that scripts, per task id, how
 * recognition, download and transcription turn out, brings links to a certain stage, and then
 * starts another run or changes the disk, the server or the database under them. What a new run
 * knows about earlier links comes from their rows. Runs are therefore stopped, and their rows
 * deleted, after each test. Where a retry has to be waited for, setTimeout is faked and the test
 * moves the clock itself.
 */
import { once } from 'node:events'
import { existsSync } from 'node:fs'
import { mkdir, rename, rm, statfs, writeFile } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { sqlite } from '@main/core/database/db'
import { runMigrations } from '@main/core/database/migrate'
import { lookInTurn } from '@main/core/disk-turns'
import { globalTranscriptionLimiter } from '@main/engines/transcription-limiter'
import { linkConfigService } from '@main/network/link-config.service'
import { I18nKey } from '@shared/i18n/keys'
import { goesOnByItself, isHeldUp, type LinkTask } from '@shared/link/task'
import { WhisperModel } from '@shared/types/enums'
import {
  LinkTranscriptionTranscriptStatus,
  LinkTranscriptionTaskStatus as Status,
  WaitsFor,
} from '@shared/types/record-status'
import { afterEach, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { answerWith, serve } from '../../tests/support/file-server'
import { recordEvents } from '../../tests/support/ml-engine'
import { taskSuffixOf } from './file-names'
import { linkHistoryAction as history } from './history/link-history.action'
import { linkTranscriptAction as transcripts } from './history/link-transcript.action'
import { findTaskRow } from './history/task-rows'
import { LinkTranscriptionAction } from './link-transcription.action'

vi.mock('@platform', () => import('@platform/testing'))
// With spy, the real file functions still run, but one of them can be given another answer, as the
// full disk test does with statfs.
vi.mock('node:fs/promises', { spy: true })

const plan = { skipTranscription: false, transcriptionParams: { model: WhisperModel.Tiny } } as const
/**
 * A minute is far longer than the tests wait, so a step with this delay is still underway when its
 * run is stopped or left behind.
 */
const never = { delayMs: 60_000 }
/**
 * The first gets stuck in the download. The second has its file at once and gets stuck in the
 * transcription. Neither scripts a recognition, so tests add an empty one.
 */
const SLOW = { download: { download: never }, transcription: { download: { delayMs: 0 }, transcription: never } }
const QUICK = { recognition: {}, download: { delayMs: 0 }, transcription: { delayMs: 0 } }

/** Each stands for one run of the application: they share only the database. */
let links: LinkTranscriptionAction
const crashed: LinkTranscriptionAction[] = []
/**
 * The earlier run is not stopped here. A test calls stopAll first for an orderly end, or leaves
 * the run as it is for a crash. The list lets the hook after each test stop them all.
 */
const restart = () => {
  links = new LinkTranscriptionAction()
  crashed.push(links)
  return links
}
/**
 * Read from the database and not from a run, so it also shows what a later run would find.
 */
const rows = async () => Object.fromEntries((await history.getTasks()).map(({ id, status }) => [id, status]))
/**
 * While links are scripted, the last part of the path becomes the task id, so tests can name their
 * tasks beforehand.
 */
const url = (id: string) => `https://example.org/${id}`

beforeAll(async () => {
  await runMigrations()
  await linkConfigService.updateDownloadConfig({ downloadPath: `${process.env.QM_APP_USER_DATA_DIR}/downloads` })
  vi.stubEnv('QM_E2E', '1')
  // If this one were empty, ids would be random and no longer match the keys of the scenarios.
  vi.stubEnv('PLAYWRIGHT_E2E', '1')
  recordEvents()
})
afterEach(async () => {
  // Taking the runs out of the list keeps them from being stopped again after the next test. They
  // have to stop before the rows are deleted, or one still at work could write in between.
  await Promise.all(crashed.splice(0).map((run) => run.stopAll()))
  await history.deleteTasks((await history.getTasks()).map(({ id }) => id))
})

/**
 * Recognition has to come before the download, because the format is taken from its result. Nobody
 * waits for the downloads, so callers poll for the stage they need; the transcription then follows
 * from the plan.
 */
async function start(ids: string[]): Promise<LinkTask[]> {
  const tasks = await links.createTask({ urls: ids.map(url) }, 3)
  await links.applyInitialTranscriptionPlans(Object.fromEntries(ids.map((id) => [id, plan])))
  await links.recognizeTask(ids)
  for (const { id, recognition } of tasks) void links.startDownload(id, recognition!.formats![0]!)
  return tasks
}

/** For tests whose clock stands still: looks after the given time, which leaves a site time to answer. */
async function later<Seen>(look: () => Seen, ms = 5000): Promise<Seen> {
  // Within a poll each round moves the clock on again, so a wait of 20 seconds is over after four
  // rounds of 5000 ms.
  await vi.advanceTimersByTimeAsync(ms)
  return look()
}

test('every link goes on after a restart, with what was decided for it, and is transcribed once', async () => {
  const slow = { recognition: {}, ...SLOW.download }
  const heard = { recognition: {}, ...SLOW.transcription }
  // At the stop, heard is in its transcription, and fetched, fetched2 and queued have been handed
  // to the downloads. The links unread and undecided have not been recognised, and asked has been,
  // but has no chosen format.
  const tasks = { heard, fetched: slow, fetched2: slow, queued: slow, asked: QUICK, unread: QUICK, undecided: QUICK }
  await restart().updateDownloadConfig({ __e2eScenario: { tasks } })
  const [first] = await start(['heard'])
  await expect.poll(() => first!.transcriptionProgress?.percentage).toBe(20)
  await start(['fetched', 'fetched2', 'queued'])
  await links.createTask({ urls: [url('unread'), url('undecided')] }, 3)
  await links.applyInitialTranscriptionPlans({ unread: plan })
  await links.createTask({ urls: [url('asked')] }, 3)
  await links.recognizeTask('asked')
  await links.stopAll()

  // The same ids get quick steps before the new run takes anything up, so what completes from here
  // on was completed by this run.
  await restart().updateDownloadConfig({
    __e2eScenario: { tasks: Object.fromEntries(Object.keys(tasks).map((id) => [id, QUICK])) },
  })
  // Six of the seven: asked has been read and lacks nothing but the user's choice, so there is no
  // work of its own to resume.
  expect(await links.markInterruptedTasksAsError()).toMatchObject({ resumed: 6, markedError: 0, failed: 0 })
  const done = { heard: Status.Completed, fetched: Status.Completed, fetched2: Status.Completed }
  // Those without a format wait for the user to choose one.
  const waiting = { unread: Status.PrepareDownload, undecided: Status.PrepareDownload, asked: Status.PrepareDownload }
  await expect.poll(rows).toEqual({ ...done, queued: Status.Completed, ...waiting })
  expect(await links.getTask('unread')).toMatchObject({ initialTranscriptionPlan: plan })
  expect(await links.getTask('undecided')).toMatchObject({ pendingInitialTranscriptionConfig: true })
  // Rows are counted in scanned before those the run already holds are sorted out. Zero thus means
  // that no row counts as interrupted any more, not merely that this run has them.
  expect(await links.markInterruptedTasksAsError()).toMatchObject({ scanned: 0, resumed: 0 })
})

test('a link whose site cannot be reached says so, and goes on once it answers', async () => {
  // Only setTimeout stands still. The server and the database go on in real time.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const { port, server } = await serve(answerWith(404))
  // Opening the server and closing it again yields a port that refuses connections until the test
  // listens on it once more.
  await new Promise((closed) => server.close(closed))
  const details = '<urlopen error [Errno 111] Connection refused>'
  // The script fails only the first attempt, so a second one would succeed. What holds the link
  // back after that is the closed port.
  const tasks = { away: { ...QUICK, download: { delayMs: 0, failAttempts: 1, details } } }
  await restart().updateDownloadConfig({ __e2eScenario: { tasks } })
  const [task] = await links.createTask({ urls: [`http://127.0.0.1:${port}/away`] })
  await links.applyInitialTranscriptionPlans({ away: plan })
  await links.recognizeTask('away')
  await links.startDownload('away', task!.recognition!.formats![0]!)
  const told = { status: Status.Error, error: { message: I18nKey.linkTranscription.errorMessages.siteUnreachable } }
  expect(task).toMatchObject(told)
  await vi.advanceTimersByTimeAsync(20_000)
  // Both hold during the wait: the user sees an error, while the row is still marked as underway.
  expect([task!.status, findTaskRow('away')?.isUnderway]).toEqual([Status.Error, true])

  await once(server.listen(port, '127.0.0.1'), 'listening')
  await expect.poll(() => later(() => task!.status)).toBe(Status.Completed)
})

test('links that waited for the same site are read a few at a time, and one that fails holds up no other', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const { port, server } = await serve(answerWith(404))
  await new Promise((closed) => server.close(closed))
  const details = '<urlopen error [Errno 111] Connection refused>'
  await restart().updateDownloadConfig({
    __e2eScenario: { tasks: { away: { recognition: { result: 'error', details } } } },
  })
  // The same address ten times makes ten tasks, since an id is given out only once.
  const tasks = await links.createTask({ urls: Array(10).fill(`http://127.0.0.1:${port}/away`) })
  await links.recognizeTask(tasks.map(({ id }) => id))
  expect(tasks.every(isHeldUp)).toBe(true)
  const ofFirst = `before update on link_transcription_task when old.id = '${tasks[0]!.id}'`
  // From now on each update of the first task's row fails as on a full disk, while the other nine
  // can be written. The trigger comes only after all ten are held up, since that state had to be
  // stored first.
  sqlite.exec(`create temp trigger no_room ${ofFirst} begin select raise(abort, 'database or disk is full'); end`)
  onTestFinished(() => void sqlite.exec('drop trigger no_room'))

  // Recording starts here, so the first ten failures do not count. Nine more are expected: the
  // link whose row refuses updates reports none, and the others must still get their turn.
  const events = recordEvents()
  await once(server.listen(port, '127.0.0.1'), 'listening')
  // In small steps, or a busy computer would seem to answer too late.
  const failed = () => events('link-transcription.recognition.error').length
  await expect.poll(() => later(failed, 500)).toBe(9)
  // Replays the events in order: a start adds one and an error takes one away, so start, start,
  // error gives 1, 2, 1. The highest value tells how many readings were open at the same time.
  let running = 0
  const runs = events<{ error?: unknown }>(
    'link-transcription.recognition.start',
    'link-transcription.recognition.error',
  ).map(({ error }) => {
    running += error ? -1 : 1
    return running
  })
  expect(Math.max(...runs)).toBe(4)
})

test('nothing of a cancelled session goes on by itself', async () => {
  const details = '<urlopen error [Errno 111] Connection refused>'
  await restart().updateDownloadConfig({
    __e2eScenario: { tasks: { away: { recognition: { result: 'error', details } } } },
  })
  // One link waits for its site and the other has not been read yet, so they would go on for
  // different reasons. Cancelling has to end both, in memory as well as in the rows that the next
  // run looks through.
  const { sessionId, tasks } = await links.createSession({ urls: ['http://127.0.0.1:2/away', url('unread')] })
  await links.recognizeTask('away')
  expect(tasks.map(goesOnByItself)).toEqual([true, true])
  await links.cancelSession(sessionId)
  expect(tasks.map(goesOnByItself)).toEqual([false, false])
  expect(await restart().markInterruptedTasksAsError()).toMatchObject({ scanned: 0 })
})

test('a download whose folder has gone waits until it is back', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const { downloadPath } = linkConfigService.getDownloadConfig()
  // The settings outlive the test, so later ones would otherwise download into a folder that is
  // gone.
  onTestFinished(() => linkConfigService.updateDownloadConfig({ downloadPath }))
  await restart().updateDownloadConfig({
    __e2eScenario: { tasks: { disk: { ...QUICK, download: { delayMs: 0, failAttempts: 1 } } } },
  })
  const disk = join(CONFIG.dirs.appDir, 'disk')
  // The removal below runs without force and so needs the folder, which is there once the path has
  // been set.
  await linkConfigService.updateDownloadConfig({ downloadPath: join(disk, 'links') })
  // Where a disk was, only the system may write.
  await rm(disk, { recursive: true })
  // A file in this place makes it impossible to create a folder below it, so the download folder
  // cannot simply be made anew.
  await writeFile(disk, '')
  const [task] = await start(['disk'])
  await expect.poll(() => later(() => isHeldUp(task!), 50)).toBe(true)
  // Now the path is free again, and the second attempt succeeds because the script fails only the
  // first.
  await rm(disk)
  await expect.poll(() => later(() => task!.status)).toBe(Status.Completed)
})

test('a link whose file is on a missing disk at the start is heard once that is back, and not fetched anew', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  await restart().updateDownloadConfig({
    __e2eScenario: { tasks: { stick: { recognition: {}, ...SLOW.transcription } } },
  })
  const [task] = await start(['stick'])
  await expect.poll(() => later(() => task!.transcriptionProgress?.percentage, 50)).toBe(20)
  await links.stopAll()
  const { downloadedFilePath } = task!
  const disk = dirname(downloadedFilePath!)
  // Renaming the folder takes the file away without losing it, as when a disk is unplugged.
  await rename(disk, `${disk} in a drawer`)

  // In the new run neither reading the link nor fetching it succeeds, so the task can complete
  // only with the file it already had.
  const gone = { recognition: { result: 'error' }, download: { delayMs: 0, failAttempts: 9 } } as const
  await restart().updateDownloadConfig({ __e2eScenario: { tasks: { stick: { ...QUICK, ...gone } } } })
  await links.markInterruptedTasksAsError()
  // The path must outlast the wait, since it is what leads back to the file afterwards.
  const waiting = { status: Status.Error, waitsFor: WaitsFor.File, isUnderway: true, downloadedFilePath }
  await expect.poll(() => later(() => findTaskRow('stick'))).toMatchObject(waiting)
  // A recorded broadcast can't be had again, also when the user asks for it.
  Object.assign((await links.getTask('stick'))!.recognition!, { isLive: true })
  await links.retryDownload('stick')
  expect(findTaskRow('stick')).toMatchObject(waiting)
  await rename(`${disk} in a drawer`, disk)
  await expect
    .poll(() => later(() => findTaskRow('stick')))
    .toMatchObject({ status: Status.Completed, downloadedFilePath })
})

test('a link that is cancelled or stopped at the start, while its disk has not answered yet, stays so', async () => {
  const slow = { recognition: {}, ...SLOW.transcription }
  const fetched = { recognition: {}, ...SLOW.download }
  const scenario = { unwanted: slow, stopped: slow, wanted: slow, halted: fetched }
  await restart().updateDownloadConfig({ __e2eScenario: { tasks: scenario } })
  const tasks = await start(['unwanted', 'stopped', 'wanted'])
  await expect.poll(() => tasks.every(({ downloadedFilePath }) => downloadedFilePath)).toBe(true)
  const [halted] = await start(['halted'])
  await expect.poll(() => halted!.status).toBe(Status.Downloading)
  await links.stopAll()

  const quick = Object.fromEntries(Object.keys(scenario).map((id) => [id, QUICK]))
  await restart().updateDownloadConfig({ __e2eScenario: { tasks: quick } })
  let answer = () => {}
  // This look keeps the disk's turn until answer is called. The new run's own checks for the files
  // wait behind it, so the three calls below arrive before it has decided anything.
  void lookInTurn(tasks[0]!.downloadedFilePath!, () => new Promise<void>((resolve) => (answer = resolve)))
  await links.markInterruptedTasksAsError()
  // The new run noted each task's status before it began to wait for the disk. A task that differs
  // afterwards is left out, while wanted is unchanged and goes on.
  await links.cancelTask('unwanted')
  await links.cancelCurrentOperation('stopped')
  await links.cancelCurrentOperation('halted')
  answer()
  const back = { stopped: Status.PrepareTranscription, halted: Status.PrepareDownload }
  await expect.poll(rows).toEqual({ unwanted: Status.Cancelled, wanted: Status.Completed, ...back })
})

test('a link is deleted although its disk hangs, and what it has left there goes once that answers', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const { downloadPath } = linkConfigService.getDownloadConfig()
  const [task] = await restart().createTask({ urls: [url('unwanted')] })
  // The suffix made from the task id is what ties a partial file to its link.
  const leftover = join(downloadPath, `talk${taskSuffixOf(task!.id)}.mp3.part`)
  await mkdir(downloadPath, { recursive: true })
  await writeFile(leftover, '')
  let answer = () => {}
  void lookInTurn(downloadPath, () => new Promise<void>((resolve) => (answer = resolve)))
  const onDeleted = vi.fn()
  void links.deleteTask(task!.id).then(onDeleted)
  // The deletion must finish while the look still hangs. Moving the clock lets its patience with
  // the disk run out: the row is gone then, and the file is still there.
  await expect.poll(() => later(() => onDeleted.mock.calls.length)).toBe(1)
  expect([await rows(), existsSync(leftover)]).toEqual([{}, true])
  answer()
  await expect.poll(() => existsSync(leftover)).toBe(false)
})

test('what a deleted link has recorded into an earlier folder goes, too', async () => {
  const folder = join(CONFIG.dirs.appDir, 'earlier')
  await mkdir(folder)
  const [own, other] = ['abcd1234', 'other123'].map((id) =>
    join(folder, `talk${taskSuffixOf(id)}.live1700000000000.mp4`),
  )
  for (const path of [own!, other!]) await writeFile(path, 'sound')
  // Nothing can be deleted where a disk has become read-only.
  const stuck = join(CONFIG.dirs.appDir, 'stuck')
  // A folder that bears the file's name cannot be unlinked like a file. As stuck comes first in
  // recordedIn, its failure must not keep the second folder from being tidied.
  await mkdir(join(stuck, basename(own!)), { recursive: true })
  const recognition = { supported: true, recordedIn: [stuck, folder] }
  await history.createTask({ id: 'abcd1234', url: url('live'), recognition })
  await restart().deleteTask('abcd1234')
  // The name of the other file differs only in its task suffix, so it shows that the folder is not
  // simply emptied.
  expect([own, other].map((path) => existsSync(path!))).toEqual([false, true])
})

test('a download that a full disk has stopped goes on once there is room', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  onTestFinished(() => void vi.mocked(statfs).mockRestore())
  // Free space is blocks times block size. With blocks of 2 ** 20 bytes the argument counts
  // mebibytes, so setFree(90) means 90 MiB.
  const setFree = (bavail: number) => vi.mocked(statfs).mockResolvedValue({ bavail, bsize: 2 ** 20 } as never)
  setFree(3)
  const details = '[Errno 28] No space left on device'
  await restart().updateDownloadConfig({
    __e2eScenario: { tasks: { big: { ...QUICK, download: { delayMs: 0, failAttempts: 1, details } } } },
  })
  const [task] = await start(['big'])
  await expect.poll(() => later(() => isHeldUp(task!), 50)).toBe(true)
  expect(findTaskRow('big')).toMatchObject({ waitsFor: WaitsFor.Room, isUnderway: true })
  // A minute passes with 3 MiB free before 90 are set. After another minute the link still waits,
  // so more room is not enough by itself; with 200 MiB it goes on.
  await later(() => setFree(90), 60_000)
  expect(await later(() => task!.status, 60_000)).toBe(Status.Error)
  setFree(200)
  await expect.poll(() => later(() => task!.status)).toBe(Status.Completed)
})

test('a file that ends the application twice is not tried a third time', async () => {
  // The run that is left behind still has its transcription open, and the limiter is shared by all
  // runs in this process. With two places the next run can transcribe beside it.
  globalTranscriptionLimiter.setSharedFileLimit(2)
  await restart().updateDownloadConfig({
    __e2eScenario: { tasks: { bad: { recognition: {}, ...SLOW.transcription } } },
  })
  const [task] = await start(['bad'])
  await expect.poll(() => task!.transcriptionProgress?.percentage).toBe(20)
  // After the first restart noteCrash lets the file have another try. After the second it answers
  // 'failed', so the task counts as markedError and is not taken up.
  for (const summary of [{ resumed: 1 }, { resumed: 0, markedError: 1 }]) {
    // Nobody stops the earlier one, as after a crash.
    expect(await restart().markInterruptedTasksAsError()).toMatchObject(summary)
    // The second crash counts only if the file is being transcribed again, so the loop waits for
    // that.
    if (summary.resumed)
      await expect.poll(async () => (await links.getTask('bad'))?.transcriptionProgress?.percentage).toBe(20)
  }
  expect(findTaskRow('bad')).toMatchObject({
    status: Status.Error,
    errorMessage: expect.stringContaining(I18nKey.linkTranscription.errorMessages.interruptedTwice),
  })
  expect(await transcripts.getByTaskId('bad')).toMatchObject({ status: LinkTranscriptionTranscriptStatus.Error })
})
