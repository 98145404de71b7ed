/*
 * Drives folder watching from end to end: files are copied, renamed, appended or linked into real
 * folders, and the resulting tasks, transcripts and remaining files are compared with what must
 * come out. `watchFolder` registers a folder, `ended` polls the task table until its tasks are
 * over, and `heardIn` reads the words of one. All tests share one database, one running service
 * and space 1, so tasks are told apart by the path of their folder. The limit of transcription
 * slots is shared too: it starts at 4, and the last two tests lower it to 1 without raising it
 * again, so tests that need parallel runs must stand before them.
 */
import {
  appendFileSync,
  chmodSync,
  copyFileSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { CONFIG } from '@main/core/config'
import { runMigrations } from '@main/core/database/migrate'
import { pathAccess } from '@main/core/path-access'
import { fileTranscribeAction } from '@main/engines/file-transcribe.action'
import { getModelDir } from '@main/engines/ml-engine/runtime'
import { globalTranscriptionLimiter as limiter } from '@main/engines/transcription-limiter'
import { linkHistoryAction } from '@main/link/history/link-history.action'
import { CaptionFormat } from '@shared/export/formats'
import { IpcMainSendType } from '@shared/types/ipc'
import { WatchTaskStatus as Status } from '@shared/types/record-status'
import type { NewWatchConfig, WatchTask } from '@shared/types/watch'
import { Windows } from '@shared/types/windows'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { ffmpeg, recordSpeech, SENTENCES } from '../../tests/support/librivox'
import { openMemoryWindow, receivedOn } from '../../tests/support/memory-windows'
import { installMlEngine, installSmallModel, TEST_TRANSDUCER, transducerParams } from '../../tests/support/ml-engine'
import { installFfmpeg } from '../../tests/support/runtime'
import { READING } from '../../tests/support/samples'
import { transcriptionQueue } from './runs/transcription-queue'
import { watchTaskDb } from './tables/watch-task-db'
import { watchAction } from './watch.action'
import { watchService } from './watch.service'

// Vitest lifts this call above the imports, so the modules imported above already get the testing
// platform.
vi.mock('@platform', () => import('@platform/testing'))

// Real folders, real speech and the real engine, with its smallest model.

const base = join(dirname(CONFIG.dirs.appDir), '.user files')
/**
 * The cast holds only while `READING` has at least three entries.
 */
const [first, second, third] = READING.map(({ path }) => path) as [string, string, string]
/**
 * Takes the path of a sample itself. The path of a copy finds nothing and throws.
 */
const wordsOf = (path: string) => READING.find((sentence) => sentence.path === path)!.text

/**
 * Creates the folder and grants access to it before the configuration is made. `settings` is
 * spread last and so overrides the defaults. Files that must be there from the start are put in
 * place before this call.
 */
async function watchFolder(name: string, settings: Partial<NewWatchConfig> = {}): Promise<string> {
  const folderPath = join(base, name)
  mkdirSync(folderPath, { recursive: true })
  pathAccess.remember([folderPath], 'open')
  const config = { folderPath, name, spaceId: 1, whisperParams: transducerParams(), recursive: true, ...settings }
  // A refused folder fails here at once, and not after nine minutes of polling in `ended`.
  expect(await watchAction.configCreate(config)).toMatchObject({ type: 'success' })
  return folderPath
}

/**
 * The prefix has no closing separator, so no watched folder may have a name that begins with
 * another's: "kept" would also collect the tasks of "kept too".
 */
const tasksIn = (folder: string) =>
  watchTaskDb.findAllBrief().filter(({ filePath }) => filePath.startsWith(folder)) as WatchTask[]
/**
 * Fetches the full row by its id, as the rows of `tasksIn` are brief ones. A task without
 * transcripts gives an empty string.
 */
const heardIn = (task: WatchTask) =>
  (watchTaskDb.findById(task.id)?.transcripts ?? []).map(({ text }) => text).join(' ')

/** Answers the folder's tasks once there are so many and none is left to run. */
async function ended(folder: string, count: number): Promise<WatchTask[]> {
  // A duplicate is never transcribed, so its status alone counts as an end.
  const isOver = ({ completedAt, status }: WatchTask) => completedAt !== null || status === Status.Duplicate
  // Gives `false` while a task is still open, which fails the comparison and makes the poll try
  // again. With five tasks it is `false` until the fifth is over, then 5. An empty folder gives 0.
  const countOver = () => tasksIn(folder).every(isOver) && tasksIn(folder).length
  await expect.poll(countOver, { timeout: 9 * 60_000 }).toBeGreaterThanOrEqual(count)
  return tasksIn(folder)
}

beforeAll(async () => {
  await Promise.all([runMigrations(), installFfmpeg(), installMlEngine()])
  installSmallModel(TEST_TRANSDUCER)
  // The test of failed exports needs at least three slots, because its three runs wait for one
  // another inside `transcribe`.
  limiter.setSharedFileLimit(4)
  await watchAction.initWatchForSpace(1)
})
// Without this, a replaced `transcribe` would carry over into the next test.
afterEach(() => void vi.restoreAllMocks())
afterAll(() => watchService.stop())

test('every way in which a file can arrive gives one task with all its words', async () => {
  // Percent sign, hash, both kinds of quotes, spaces and Chinese characters: each can break a path
  // that is pasted into a command, pattern or URL.
  const name = `100% #1 'best' "talks" 会议`
  // Like the lost+found of a disk. It is locked only to ordinary users.
  const locked = join(base, name, 'locked')
  mkdirSync(locked, { recursive: true })
  // Done before the folder is watched, so the watcher meets the unreadable subfolder as it opens.
  chmodSync(locked, 0o000)
  const folder = await watchFolder(name)
  const elsewhere = join(base, 'elsewhere')
  mkdirSync(join(elsewhere, 'deep'), { recursive: true })
  // Each key is the path that the file ends up with, below the watched folder. Nothing is copied
  // until the functions are called further down.
  const arrive = {
    'rename into place.wav': () => {
      // Under its final name the file appears whole in a single step, with no writing to observe.
      copyFileSync(first, join(folder, 'rename into place.wav.part'))
      renameSync(join(folder, 'rename into place.wav.part'), join(folder, 'rename into place.wav'))
    },
    'new folder/below/it.wav': () => {
      mkdirSync(join(folder, 'new folder/below'), { recursive: true })
      copyFileSync(second, join(folder, 'new folder/below/it.wav'))
    },
    'moved/deep/in.wav': () => {
      copyFileSync(third, join(elsewhere, 'deep/in.wav'))
      // A whole tree arrives by one rename of its top folder, so the file two levels down is not
      // written inside the watched folder at all.
      renameSync(elsewhere, join(folder, 'moved'))
    },
    '会议 100% #2 \'x\' "y" $HOME.wav': () => copyFileSync(first, join(folder, '会议 100% #2 \'x\' "y" $HOME.wav')),
  }
  // Five entries against the four of `arrive`: the slow copy is written by the loop further down.
  const saidIn: Record<string, string> = {
    'slow copy.wav': wordsOf(second),
    'rename into place.wav': wordsOf(first),
    'new folder/below/it.wav': wordsOf(second),
    'moved/deep/in.wav': wordsOf(third),
    '会议 100% #2 \'x\' "y" $HOME.wav': wordsOf(first),
  }
  // These all hold real speech, so only their names can keep them out. A task for one of them
  // would be an extra key in the comparison.
  for (const name of ['.hidden.wav', 'loading.wav.part', 'talk.f137_video.wav', 'notes.srt', 'Thumbs.db']) {
    copyFileSync(first, join(folder, name))
  }
  // Here the file's own name is ordinary and only its folder is hidden.
  mkdirSync(join(folder, '.cache'))
  copyFileSync(first, join(folder, '.cache/hidden.wav'))
  for (const come of Object.values(arrive)) come()
  const bytes = readFileSync(second)
  // The file pauses for 1.5 seconds after each piece and must not be taken for complete too early.
  // One of 100,000 bytes would take four pieces and about six seconds.
  for (let written = 0; written < bytes.length; written += 30_000) {
    appendFileSync(join(folder, 'slow copy.wav'), bytes.subarray(written, written + 30_000))
    await sleep(1500)
  }

  const tasks = await ended(folder, Object.keys(saidIn).length)
  expect(Object.fromEntries(tasks.map((task) => [task.filePath.slice(folder.length + 1), heardIn(task)]))).toEqual(
    saidIn,
  )
  // Gives the rights back, so that the folder can be read and cleared away later.
  chmodSync(locked, 0o700)
})

test('a file that changes is heard anew, and each recording once', async () => {
  const folder = await watchFolder('recorder', { autoExport: true, exportFormat: CaptionFormat.Text })
  const path = (name: string) => join(folder, name)
  // `SENTENCES[1]` and `SENTENCES[4]` have the words of `first` and `third`, which is how the
  // expectations below can name them.
  const [beginning, rest, both] = await Promise.all([
    recordSpeech(join(base, 'beginning.mp3'), [SENTENCES[1]]),
    recordSpeech(join(base, 'rest.mp3'), [SENTENCES[4]]),
    recordSpeech(join(base, 'both.mp3'), [SENTENCES[1], 9, SENTENCES[4]]),
  ])
  // Kept before the spy is set, because the replacement has to call the real method.
  const transcribe = fileTranscribeAction.transcribe
  vi.spyOn(fileTranscribeAction, 'transcribe').mockImplementation(async function (this: unknown, params, ...others) {
    // The recorder was only pausing: it goes on once, while its file is transcribed.
    if (params.name === 'live.mp3' && statSync(path('live.mp3')).size === statSync(beginning).size) {
      // From now on the size differs from that of `beginning`, so a repeated run of this file
      // appends nothing more.
      appendFileSync(path('live.mp3'), readFileSync(rest))
    }
    return Reflect.apply(transcribe, this, [params, ...others])
  })
  copyFileSync(beginning, path('live.mp3'))
  copyFileSync(first, path('reused.wav'))
  copyFileSync(second, path('talk.wav'))
  // The network fails for a while. The half that is there states the length of the whole.
  const sound = readFileSync(both)
  for (const name of ['slow copy.mp3', 'cut.mp3']) writeFileSync(path(name), sound.subarray(0, sound.length / 2))
  await ended(folder, 5)
  await transcriptionQueue.waitForAll()

  // Both halves cut at the same byte: for 100,001 bytes the half is 50,000.5, which `subarray`
  // truncates to 50,000 each time. No byte is lost or doubled.
  appendFileSync(path('slow copy.mp3'), sound.subarray(sound.length / 2))
  // The file grows by 8192 bytes, but not by any sound, so it must keep its single task.
  appendFileSync(path('cut.mp3'), 'TAGMonday'.padEnd(8192))
  copyFileSync(third, path('reused.wav'))
  appendFileSync(path('live.mp3'), readFileSync(beginning))
  mkdirSync(path('copies'))
  copyFileSync(second, path('copies/talk.wav'))
  // Only the times change here, not the content, and no further task may come of it.
  utimesSync(path('talk.wav'), new Date(), new Date())
  // Five tasks from before, and one each for the rest of the slow copy, the overwritten file, the
  // continued recording and the copy in the subfolder. The tag and the new times add none.
  const tasks = await ended(folder, 9)
  await transcriptionQueue.waitForAll()
  expect(tasks.map((task) => [task.filePath.slice(folder.length + 1), task.status, heardIn(task)]).sort()).toEqual([
    ['copies/talk.wav', Status.Duplicate, ''],
    ['cut.mp3', Status.Completed, wordsOf(first)],
    ['live.mp3', Status.Completed, `${wordsOf(first)} ${wordsOf(third)}`],
    ['live.mp3', Status.Completed, `${wordsOf(first)} ${wordsOf(third)} ${wordsOf(first)}`],
    ['reused.wav', Status.Completed, wordsOf(third)],
    ['reused.wav', Status.Completed, wordsOf(first)],
    ['slow copy.mp3', Status.Completed, wordsOf(first)],
    ['slow copy.mp3', Status.Completed, `${wordsOf(first)} ${wordsOf(third)}`],
    ['talk.wav', Status.Completed, wordsOf(second)],
  ])
  // The text of a recording that went on is the whole one, and that of an overwritten one makes room for the next.
  const texts = readdirSync(folder).filter((name) => name.endsWith('.txt'))
  // Eight tasks were completed, but the longer texts of `live` and `slow copy` replace their
  // shorter ones, which leaves six. The duplicate writes no text.
  expect(texts.sort()).toEqual(['cut.txt', 'live.txt', 'reused (1).txt', 'reused.txt', 'slow copy.txt', 'talk.txt'])
  expect(readFileSync(path('reused.txt'), 'utf8').trim()).toBe(wordsOf(third))
})

// Each row has a function that makes the swap and returns the one that undoes it.
test.each([
  [
    'a folder',
    (folder: string, secrets: string) => {
      renameSync(folder, `${folder} aside`)
      symlinkSync(secrets, folder)
      return () => {
        // Removes the link and not what it points to, so that the real folder can take its name
        // back.
        rmSync(folder)
        renameSync(`${folder} aside`, folder)
      }
    },
  ],
  [
    'the file',
    (folder: string, secrets: string) => {
      rmSync(join(folder, 'talk.wav'))
      symlinkSync(join(secrets, 'talk.wav'), join(folder, 'talk.wav'))
      return () => rmSync(join(folder, 'talk.wav'))
    },
  ],
])(
  'others put a link to a private recording in the place of %s while it is heard, and never get its words',
  async (what, swap) => {
    // The watched folder is the parent of `room`, so the first row swaps a folder inside the
    // watched one and not the watched folder itself.
    const [folder, secrets] = [join(base, `shared: ${what}`, 'room'), join(base, `secrets: ${what}`)]
    for (const path of [folder, secrets]) mkdirSync(path, { recursive: true })
    copyFileSync(second, join(secrets, 'talk.wav'))
    // `chmodSync` is not subject to the umask, unlike the mode given to `mkdirSync`, so both
    // folders really are writable for everyone.
    for (const path of [dirname(folder), folder]) chmodSync(path, 0o777)
    let swapBack = () => {}
    const { getMediaInfo } = ffmpegAction
    // The swap happens when the file is probed: it has been accepted by then but not yet
    // transcribed. The real probe then runs on the same path, which now leads to the other
    // recording.
    vi.spyOn(ffmpegAction, 'getMediaInfo').mockImplementationOnce((path) => {
      swapBack = swap(folder, secrets)
      return getMediaInfo(path)
    })
    const { transcribe } = fileTranscribeAction
    // The real files return whether the transcription succeeds or fails.
    vi.spyOn(fileTranscribeAction, 'transcribe').mockImplementationOnce((...run) =>
      transcribe.apply(fileTranscribeAction, run).finally(() => swapBack()),
    )
    await watchFolder(basename(dirname(folder)))
    copyFileSync(first, join(folder, 'talk.wav'))
    const [task] = await ended(dirname(folder), 1)
    // The linked recording holds the words of `second`, so a run that followed the link would show
    // here.
    expect(heardIn(task!)).toBe(wordsOf(first))
  },
)

test('a source is deleted only when its words are safe', async () => {
  const folder = join(base, 'inbox')
  const blocked = join(base, 'no folder')
  for (const path of [folder, blocked]) mkdirSync(path, { recursive: true })
  pathAccess.remember([folder, blocked], 'open')
  copyFileSync(first, join(folder, 'talk.wav'))
  await recordSpeech(join(folder, 'talk.mp3'), [SENTENCES[2]])
  await recordSpeech(join(folder, 'silence.wav'), [5])
  // A video with a picture but no sound track, which has to fail differently from silence and from
  // a damaged file.
  await ffmpeg('-f', 'lavfi', '-i', 'testsrc=duration=1', join(folder, 'picture.mp4'))
  writeFileSync(join(folder, 'damaged.mp3'), 'no sound')
  // Both `talk.wav` and `talk.mp3` would export to this name. They have to move on to `talk
  // (1).srt` and `talk (2).srt`.
  writeFileSync(join(folder, 'talk.srt'), 'my own')
  copyFileSync(third, join(folder, 'download.wav'))
  const [link] = await linkHistoryAction.createTask({ url: 'https://example.org/talk' })
  // The link history now refers to this file. It is heard and exported like the others, but must
  // stay despite `deleteSourceFile`.
  await linkHistoryAction.updateTask(link!.id, { downloadedFilePath: join(folder, 'download.wav') })
  const names = ['download.wav', 'talk.wav', 'talk.mp3', 'silence.wav', 'picture.mp4', 'damaged.mp3']
  const files = names.map((name) => ({ path: join(folder, name), name, size: 0 }))
  const all = { selectedFilePaths: files.map(({ path }) => path), allScannedFiles: files }
  const settings = { deleteSourceFile: true, autoExport: true, exportFormat: CaptionFormat.Srt }
  await watchFolder('inbox', { ...settings, ...all })

  await ended(folder, 6)
  await transcriptionQueue.waitForAll()
  const reasons = tasksIn(folder).map(({ fileName, errorMessage }) => [fileName, errorMessage])
  expect(Object.fromEntries(reasons)).toEqual({
    'download.wav': null,
    'talk.wav': null,
    'talk.mp3': null,
    'silence.wav': 'watch.fsErrors.noSpeech',
    'picture.mp4': 'watch.fsErrors.fileWithoutSound',
    'damaged.mp3': 'watch.fsErrors.fileCorrupted',
  })
  const kept = ['damaged.mp3', 'download.srt', 'download.wav', 'picture.mp4', 'silence.wav']
  // Only the two `talk` recordings are gone. The three that failed are kept, as is the download.
  expect(readdirSync(folder).sort()).toEqual([...kept, 'talk (1).srt', 'talk (2).srt', 'talk.srt'])
  expect(readFileSync(join(folder, 'talk.srt'), 'utf8')).toBe('my own')
})

test('a failed export, a full disk and a stop keep the source', async () => {
  const exports = join(base, 'exports')
  mkdirSync(exports, { recursive: true })
  pathAccess.remember([exports], 'open')
  const settings = { deleteSourceFile: true, autoExport: true, exportFormat: CaptionFormat.Srt, exportPath: exports }
  const folder = join(base, 'kept')
  mkdirSync(folder, { recursive: true })
  const names = ['exported.wav', 'stopped.wav', 'unheard.wav']
  const files = names.map((name) => ({ path: join(folder, name), name, size: 0 }))
  for (const { path } of files) copyFileSync(first, path)
  const transcribe = fileTranscribeAction.transcribe
  const begun = vi.spyOn(fileTranscribeAction, 'transcribe')
  begun.mockImplementation(async function (this: unknown, params, ...others) {
    // A task that starts after the loss of its export folder would not be heard at all.
    await expect.poll(() => begun.mock.calls.length).toBe(names.length)
    // Each of the three runs repeats this, so `force` and `recursive` let it remove the folder,
    // the file that an earlier run put there, or nothing.
    rmSync(exports, { recursive: true, force: true })
    writeFileSync(exports, 'a file in its place')
    const { id } = tasksIn(folder).find(({ fileName }) => fileName === params.name)!
    // Shaped like the error that Node raises on a full disk, with the code that tells it from
    // other failures.
    if (params.name === 'unheard.wav') throw Object.assign(new Error('No space left on device'), { code: 'ENOSPC' })
    // Not awaited, so the transcription below begins while the stop is under way.
    if (params.name === 'stopped.wav') void watchAction.taskAction({ taskId: id, action: 'stop' })
    return Reflect.apply(transcribe, this, [params, ...others])
  })
  await watchFolder('kept', { ...settings, selectedFilePaths: files.map(({ path }) => path), allScannedFiles: files })
  await ended(folder, 3)
  await transcriptionQueue.waitForAll()
  // A failed export leaves the task completed with a message, since its words were heard. Only the
  // full disk makes a task fail, and a stop leaves no message.
  expect(
    tasksIn(folder)
      .map((task) => [task.fileName, task.status, task.errorMessage])
      .sort(),
  ).toEqual([
    ['exported.wav', Status.Completed, 'watch.fsErrors.exportDirNotFolder'],
    ['stopped.wav', Status.Cancelled, null],
    ['unheard.wav', Status.Failed, 'error.diskFull'],
  ])
  expect(readdirSync(folder).sort()).toEqual(names)
})

test('without its model, a folder waits after the first file, and all are heard once the model is there', async () => {
  // With one slot, the first file meets the missing model before the others have started.
  limiter.setSharedFileLimit(1)
  const model = getModelDir(TEST_TRANSDUCER)
  renameSync(model, `${model} aside`)
  const folder = join(base, 'backlog')
  mkdirSync(folder, { recursive: true })
  const files = [first, second, third].map((source, index) => ({ source, name: `${index}.wav`, size: 0 }))
  const offered = files.map((file) => ({ ...file, path: join(folder, file.name) }))
  for (const { source, path } of offered) copyFileSync(source, path)
  await watchFolder('backlog', { selectedFilePaths: offered.map(({ path }) => path), allScannedFiles: offered })
  const isPaused = async () => (await watchAction.configList()).find(({ name }) => name === 'backlog')?.status
  await expect.poll(isPaused).toBe('paused')
  await transcriptionQueue.waitForAll()
  // The shortage may cost one run at most: two of the three tasks have to be waiting still.
  expect(tasksIn(folder).filter(({ status }) => status === Status.Pending)).toHaveLength(2)
  renameSync(`${model} aside`, model)
  // Called directly, as the service's own timer looks only every 30 seconds.
  await watchService.lookAfterFolders()
  const heard = (await ended(folder, 3)).map((task) => [task.fileName, heardIn(task)])
  expect(Object.fromEntries(heard)).toEqual({
    '0.wav': wordsOf(first),
    '1.wav': wordsOf(second),
    '2.wav': wordsOf(third),
  })
})

test('a dozen files share the one slot with a dropped file, and each runs once', async () => {
  limiter.setSharedFileLimit(1)
  const window = openMemoryWindow(Windows.MainWindow)
  const folder = join(base, 'dozen')
  mkdirSync(folder, { recursive: true })
  const files = Array.from({ length: 12 }, (_, index) => `${index}.wav`).map((name) => ({
    name,
    path: join(folder, name),
    size: 0,
  }))
  // The added number differs from file to file, from 0.01 for the first to 0.12 for `11.wav`.
  // Equal recordings would be taken for duplicates and not be heard.
  for (const { path, name } of files) await recordSpeech(path, [SENTENCES[1], Number.parseInt(name, 10) / 100 + 0.01])
  await watchFolder('dozen', { selectedFilePaths: files.map(({ path }) => path), allScannedFiles: files })
  // Takes the only slot, as a dropped file would, while the folder's queue is at work. The queue
  // has to wait and then go on by itself after the release.
  const dropped = await limiter.waitForSlot('batch')
  await sleep(1500)
  limiter.releaseSlot(dropped)

  await ended(folder, 12)
  const completed = receivedOn(window, IpcMainSendType.WatchTaskCompleted) as WatchTask[]
  // Comparing the whole list checks the order as well as the number: a file that ran twice or
  // overtook another would show.
  expect(completed.map(({ fileName }) => fileName)).toEqual(files.map(({ name }) => name))
  // The message to the window leaves out the transcripts, which would be large for long
  // recordings.
  expect(completed[0]).not.toHaveProperty('transcripts')
})
