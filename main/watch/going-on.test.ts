import {
  appendFileSync,
  chmodSync,
  closeSync,
  copyFileSync,
  existsSync,
  lchownSync,
  mkdirSync,
  openSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  type StatsFs,
  statSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
  writeSync,
} from 'node:fs'
import { lstat, open, statfs } from 'node:fs/promises'
import { dirname } from 'node:path'
import { ffmpegAction, type PreparedAudio } from '@main/converter/ffmpeg.action'
import type { MediaInfo } from '@main/converter/media-info'
import { CONFIG } from '@main/core/config'
import { findFile, readMarks } from '@main/core/same-file'
import { fileTranscribeAction } from '@main/engines/file-transcribe.action'
import { modelPathOf } from '@main/engines/shortage'
import { shell } from '@platform/testing'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { CaptionFormat } from '@shared/export/formats'
import { I18nKey } from '@shared/i18n/keys'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { WatchTaskStatus as Status, WaitsFor } from '@shared/types/record-status'
import { FileSystemErrorType, type NewWatchConfig, type WatchConfig } from '@shared/types/watch'
import { Windows } from '@shared/types/windows'
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { segmentsOf } from '../../tests/support/library'
import { openMemoryWindow, receivedOn } from '../../tests/support/memory-windows'
import {
  folderOf,
  giveSlotBack,
  holdSlot,
  put,
  startWatching,
  statuses,
  waitingIn,
  watch,
} from '../../tests/support/watched-folders'
import { fileSystemValidator } from './checks/file-system-validator'
import { HeldUp } from './checks/held-up'
import { recoverInterruptedTasks } from './checks/recovery'
import { waitForFileStable } from './intake/file-state'
import { FileIntake, fileIntake } from './intake/intake'
import { fieldsOf } from './intake/known-files'
import { handOver } from './runs/hand-over'
import { watchTaskProcessor } from './runs/task-processor'
import { transcriptionQueue } from './runs/transcription-queue'
import { watchConfigDb } from './tables/watch-config-db'
import { watchTaskDb } from './tables/watch-task-db'
import { watchAction as action } from './watch.action'
import { watchService } from './watch.service'

vi.mock('@platform', () => import('@platform/testing'))
vi.mock('node:fs/promises', { spy: true })
// Files count as still after a moment. The real wait has its place in the tests with real engines.
vi.mock('node:timers/promises', async (importOriginal) => {
  const original = await importOriginal<typeof import('node:timers/promises')>()
  const setTimeout: typeof original.setTimeout = (delay = 0, ...others) => original.setTimeout(delay / 20, ...others)
  return { ...original, setTimeout }
})

const offeredIn = async (folder: string) =>
  (await action.getStartupPendingConfigs())
    .flatMap(({ newFiles }) => newFiles)
    .filter(({ path }) => path.startsWith(folderOf(folder)))
    .map(({ name }) => name)

interface Recording {
  id: number
  recorder: number
}

startWatching()
beforeAll(() => void mkdirSync(CONFIG.dirs.cacheDir, { recursive: true }))

test('a folder that goes is reported and paused, and once it is back all goes on, with what came meanwhile on offer', async () => {
  const window = openMemoryWindow(Windows.MainWindow)
  const { id } = await watch('usb stick')
  const configNow = () => action.configGet(id)
  put('usb stick', 'waits.mp3')
  await expect.poll(() => statuses('usb stick')).toEqual({ 'waits.mp3': Status.Pending })
  renameSync(folderOf('usb stick'), folderOf('unplugged'))
  await expect.poll(configNow).toMatchObject({ status: 'paused', pauseReason: 'error' })
  const { folderNotFound } = I18nKey.watch.fsErrors
  expect(receivedOn(window, Channel.WatchFolderError)).toMatchObject([{ configId: id, errorMessage: folderNotFound }])
  expect(await action.configPreResumeCheck(id)).toEqual({ newFiles: [], deletedTasks: [] })
  expect(await action.configResume(id)).toEqual({ type: 'error', message: folderNotFound })
  expect(waitingIn('usb stick')).toEqual([])

  put('unplugged', 'recorded.mp3')
  renameSync(folderOf('unplugged'), folderOf('usb stick'))
  await watchService.lookAfterFolders()
  expect(await configNow()).toMatchObject({ status: 'active', pauseReason: null })
  expect(receivedOn(window, Channel.WatchFolderRecovered)).toMatchObject([{ configId: id }])
  expect(waitingIn('usb stick')).toEqual(['waits.mp3'])
  expect(await offeredIn('usb stick')).toEqual(['recorded.mp3'])
  await action.skipStartupConfig(id)
  put('usb stick', 'later.mp3')
  await expect
    .poll(() => statuses('usb stick'))
    .toEqual({
      'waits.mp3': Status.Pending,
      'recorded.mp3': Status.Skipped,
      'later.mp3': Status.Pending,
    })
})

test('a folder in whose place that of another disk lies is watched anew', async () => {
  const window = openMemoryWindow(Windows.MainWindow)
  const { id } = await watch('mount')
  renameSync(folderOf('mount'), folderOf('unmounted'))
  mkdirSync(folderOf('mount'))
  await watchService.lookAfterFolders()
  await expect.poll(() => receivedOn(window, Channel.WatchFolderRecovered)).toMatchObject([{ configId: id }])
  put('mount', 'talk.mp3')
  await expect.poll(() => statuses('mount')).toEqual({ 'talk.mp3': Status.Pending })
})

test.runIf(process.getuid?.() === 0)('a folder is not watched while a link of others lies in its place', async () => {
  const { id } = await watch('shared')
  renameSync(folderOf('shared'), folderOf('moved by others'))
  mkdirSync(folderOf('home'))
  symlinkSync(folderOf('home'), folderOf('shared'))
  lchownSync(folderOf('shared'), 4321, 4321)
  await watchService.lookAfterFolders()
  await expect.poll(() => action.configGet(id)).toMatchObject({ status: 'paused', pauseReason: 'error' })
  rmSync(folderOf('shared'))
  renameSync(folderOf('moved by others'), folderOf('shared'))
  await watchService.lookAfterFolders()
  await expect.poll(() => action.configGet(id)).toMatchObject({ status: 'active' })
})

test('a folder that gets another date and other rights, as at the end of a copy, goes on hearing what has come', async () => {
  const window = openMemoryWindow(Windows.MainWindow)
  await watch('copied into')
  put('copied into', 'talk.mp3')
  utimesSync(folderOf('copied into'), 1e9, 1e9)
  chmodSync(folderOf('copied into'), 0o750)
  await expect.poll(() => statuses('copied into')).toEqual({ 'talk.mp3': Status.Pending })
  expect([await offeredIn('copied into'), receivedOn(window, Channel.WatchFolderRecovered)]).toEqual([[], []])
})

test('cards that take turns in one place keep their recordings apart, though these have the same names', async () => {
  const all = ['REC0.mp3', 'REC1.mp3']
  const record = (card: string) => {
    mkdirSync(folderOf(card))
    for (const name of all) put(card, name)
  }
  const insert = async (card: string) => {
    renameSync(folderOf(card), folderOf('reader'))
    await watchService.lookAfterFolders()
  }
  const remove = (card: string) => renameSync(folderOf('reader'), folderOf(card))
  const { id } = await watch('reader')
  const found = () => [waitingIn('reader'), offeredIn('reader')] as const
  const choose = () =>
    action.confirmStartupConfig(
      id,
      all.map((name) => folderOf(`reader/${name}`)),
    )
  const hearAll = () => {
    for (const taskId of watchTaskDb.findPendingIds(id)) {
      transcriptionQueue.removeFromQueue(taskId)
      watchTaskDb.update(taskId, { status: Status.Completed })
    }
  }

  remove('no card')
  record('card 1')
  await insert('card 1')
  await choose()
  expect(await Promise.all(found())).toEqual([all, []])
  remove('card 1')
  record('card 2')
  await insert('card 2')
  expect(await Promise.all(found())).toEqual([[], all])
  await choose()
  expect(await Promise.all(found())).toEqual([all, []])
  hearAll()
  remove('card 2')
  await insert('card 1')
  expect(await Promise.all(found())).toEqual([all, []])
  hearAll()
  remove('card 1')
  await insert('card 2')
  expect(await Promise.all(found())).toEqual([[], []])
  expect(watchTaskDb.count({ watchConfigId: id, status: Status.Completed })).toBe(4)
})

test('a recording that is there but cannot be used is not tried again at every look', async () => {
  const { id: watchConfigId } = await watch('unusable')
  const left = { status: Status.Failed, waitsFor: WaitsFor.File }
  const names = ['empty.mp3', 'another one.mp3']
  writeFileSync(folderOf('unusable/empty.mp3'), '')
  put('unusable', 'another one.mp3')
  for (const fileName of names) {
    const file = await findFile(folderOf(`unusable/${fileName}`))
    watchTaskDb.create({ watchConfigId, ...fieldsOf(file!), fileHash: 'of another card', fileOrigin: 1, ...left })
  }
  await watchService.lookAfterFolders()
  expect(waitingIn('unusable')).toEqual([])
})

test('what waits in a space goes on when it is entered again, and not before', async () => {
  await watch('waiting')
  for (const name of ['1.mp3', '2.mp3', '3.mp3']) put('waiting', name)
  await expect.poll(() => waitingIn('waiting')).toHaveLength(3)
  await action.switchSpaceWatchers(1, 2, { stopOldSpaceTasks: true })
  expect(waitingIn('waiting')).toEqual([])
  await action.switchSpaceWatchers(2, 1)
  expect(waitingIn('waiting')).toHaveLength(3)
})

test('a restart goes on in the old order, also with a file that had just come, and tries what crashed once more', async () => {
  await watch('restarted')
  put('restarted', 'crashes.mp3')
  await expect.poll(() => waitingIn('restarted')).toHaveLength(1)
  put('restarted', 'waits.mp3')
  await expect.poll(() => waitingIn('restarted')).toHaveLength(2)
  const [crashing] = watchTaskDb.findAllBrief({ search: 'crashes.mp3' })
  const enqueued = vi.spyOn(transcriptionQueue, 'enqueueKnown')
  async function crash(): Promise<string[]> {
    watchTaskDb.update(crashing!.id, { status: Status.Transcribing })
    await watchService.stop()
    enqueued.mockClear()
    // A backup holds the library just then.
    vi.spyOn(watchTaskDb, 'findProcessing').mockImplementationOnce(() => {
      throw Object.assign(new Error('database is locked'), { code: 'SQLITE_BUSY' })
    })
    await action.initWatchForSpace(1)
    const names = enqueued.mock.calls.flat(2).map((id) => watchTaskDb.findById(id)!)
    return names.filter(({ filePath }) => filePath.startsWith(folderOf('restarted'))).map(({ fileName }) => fileName)
  }
  const reported = new Promise((resolve) =>
    vi.spyOn(fileIntake, 'queueFileForProcessing').mockImplementationOnce(function (this: FileIntake, ...report) {
      resolve(report)
      Reflect.apply(FileIntake.prototype.queueFileForProcessing, this, report)
    }),
  )
  put('restarted', 'just came.mp3')
  await reported
  expect(await crash()).toEqual(['crashes.mp3', 'waits.mp3', 'just came.mp3'])
  expect(await crash()).toEqual(['waits.mp3', 'just came.mp3'])
  expect(statuses('restarted')).toMatchObject({ 'crashes.mp3': Status.Failed })
})

test('what a crash has interrupted goes on also when the disk is full at the next start', async () => {
  await watch('interrupted')
  put('interrupted', 'talk.mp3')
  await expect.poll(() => waitingIn('interrupted')).toHaveLength(1)
  const [{ id } = { id: 0 }] = watchTaskDb.findAllBrief({ search: 'talk.mp3' })
  watchTaskDb.update(id, { status: Status.Transcribing })
  await watchService.stop()
  transcriptionQueue.removeFromQueue(id)
  vi.spyOn(watchTaskDb, 'putBack').mockImplementationOnce(() => {
    throw Object.assign(new Error('database or disk is full'), { code: 'SQLITE_FULL' })
  })
  await action.initWatchForSpace(1)
  await expect.poll(() => waitingIn('interrupted')).toEqual(['talk.mp3'])
})

test('a folder that could not be entered, as while a backup holds the library, goes on at the next attempt', async () => {
  await watch('held')
  put('held', 'waits.mp3')
  await expect.poll(() => waitingIn('held')).toHaveLength(1)
  await watchService.stop()
  for (const { id } of watchTaskDb.findAllBrief({ search: 'waits.mp3' })) transcriptionQueue.removeFromQueue(id)
  put('held', 'came since.mp3')
  vi.spyOn(watchConfigDb, 'noteUndecided').mockImplementationOnce(() => {
    throw new Error('database is locked')
  })
  await expect(action.initWatchForSpace(1)).rejects.toThrow('locked')
  await action.initWatchForSpace(1)
  expect(waitingIn('held')).toEqual(['waits.mp3'])
})

test.each([
  ['putOff', Status.Pending],
  ['stop', Status.Cancelled],
] as const)('a crash during the "%s" of a file leaves it %s', async (mode, left) => {
  const config = await watch(mode)
  put(mode, 'talk.mp3')
  await expect.poll(() => waitingIn(mode)).toHaveLength(1)
  const [task] = watchTaskDb.findAllBrief({ watchConfigId: config.id })
  let end = () => {}
  const slowDisk = new Promise<never>((_resolve, reject) => {
    end = () => reject(new Error('ended'))
  })
  const begun = new Promise<void>((resolve) =>
    vi.spyOn(ffmpegAction, 'getMediaInfo').mockImplementationOnce(() => {
      resolve()
      return slowDisk
    }),
  )
  const run = watchTaskProcessor.processTask(watchTaskDb.findById(task!.id)!, config)
  await begun
  const stopped = watchTaskProcessor.stopTask(task!.id, mode)
  await recoverInterruptedTasks()
  expect(statuses(mode)).toEqual({ 'talk.mp3': left })
  end()
  await Promise.all([run, stopped])
  expect(statuses(mode)).toEqual({ 'talk.mp3': left })
})

test.each([
  ['stop', Status.Cancelled],
  ['stopAndIgnore', Status.Skipped],
] as const)('"%s" also ends a run that has only just begun', async (mode, left) => {
  const folder = `${mode} at once`
  const config = await watch(folder)
  put(folder, 'talk.mp3')
  await expect.poll(() => waitingIn(folder)).toHaveLength(1)
  const [taskId = 0] = watchTaskDb.findPendingIds(config.id)
  const run = watchTaskProcessor.processTask(watchTaskDb.findById(taskId)!, config)
  await Promise.all([run, action.taskAction({ taskId, action: mode })])
  expect(statuses(folder)).toEqual({ 'talk.mp3': left })
})

test('words that were stored just before the application ended are exported at the next start, and only then the source goes', async () => {
  const settings = { autoExport: true, exportFormat: CaptionFormat.Text, deleteSourceFile: true }
  const { id: watchConfigId } = await watch('handed over', settings)
  await watchService.stop()
  const names = ['talk.mp3', 'changed.mp3', 'long ago.mp3']
  for (const fileName of names) {
    put('handed over', fileName)
    const filePath = folderOf(`handed over/${fileName}`)
    const { size: fileSize, mtimeMs } = statSync(filePath)
    const words = { status: Status.Completed, transcripts: segmentsOf(fileName) }
    const waitsFor = fileName === 'long ago.mp3' ? null : WaitsFor.ExportFolder
    const left = { waitsFor, fileModifiedAt: Math.floor(mtimeMs) }
    watchTaskDb.create({ watchConfigId, filePath, fileName, fileHash: '', fileSize, ...words, ...left })
  }
  appendFileSync(folderOf('handed over/changed.mp3'), 'more')
  writeFileSync(folderOf('handed over/talk.txt'), 'my own')
  await action.initWatchForSpace(1)
  await expect.poll(() => watchTaskDb.findWaiting(watchConfigId)).toEqual([])
  const left = ['changed.mp3', 'changed.txt', 'long ago.mp3', 'talk (1).txt', 'talk.txt']
  await expect.poll(() => readdirSync(folderOf('handed over')).sort()).toEqual(left)
  expect(readFileSync(folderOf('handed over/talk.txt'), 'utf8')).toBe('my own')
})

test.runIf(process.platform === 'linux')(
  'a source that somebody still writes to is deleted once it is closed, unless it has grown or is to be heard anew',
  async () => {
    const { id: watchConfigId } = await watch('recorders', { deleteSourceFile: true })
    await action.configPause(watchConfigId)
    const recordings = ['goes on.mp3', 'once more.mp3', 'finished.mp3'].map((fileName) => {
      put('recorders', fileName)
      const filePath = folderOf(`recorders/${fileName}`)
      const { size: fileSize, mtimeMs } = statSync(filePath)
      const file = { filePath, fileName, fileSize, fileHash: '', fileModifiedAt: Math.floor(mtimeMs) }
      const words = { status: Status.Completed, transcripts: segmentsOf(fileName) }
      return { id: watchTaskDb.create({ watchConfigId, ...file, ...words }).id, recorder: openSync(filePath, 'a') }
    }) as [Recording, Recording, Recording]
    const [goesOn, onceMore] = recordings
    for (const { id } of recordings) await handOver(id)
    expect(readdirSync(folderOf('recorders'))).toHaveLength(3)
    writeSync(goesOn.recorder, 'more')
    await action.taskAction({ taskId: onceMore.id, action: 'retry' })
    for (const { recorder } of recordings) closeSync(recorder)
    await watchService.lookAfterFolders()
    await expect.poll(() => readdirSync(folderOf('recorders')).sort()).toEqual(['goes on.mp3', 'once more.mp3'])
    await expect.poll(() => watchTaskDb.findKept(watchConfigDb.findById(watchConfigId)!)).toEqual([])
  },
)

test('what an export folder on a missing disk has held up goes on once that is back', async () => {
  const exportPath = folderOf('nas')
  mkdirSync(exportPath)
  const settings = { autoExport: true, exportFormat: CaptionFormat.Text, exportPath }
  const { id: watchConfigId } = await watch('exporting', settings)
  rmSync(exportPath, { recursive: true })
  writeFileSync(exportPath, 'no folder')
  for (const [fileName, status] of [
    ['unheard.mp3', Status.Failed],
    ['heard.mp3', Status.Completed],
  ] as const) {
    put('exporting', fileName)
    const filePath = folderOf(`exporting/${fileName}`)
    const left = { status, waitsFor: WaitsFor.ExportFolder, transcripts: segmentsOf('hello') }
    watchTaskDb.create({ watchConfigId, filePath, fileName, fileHash: '', ...left })
  }
  await watchService.lookAfterFolders()
  expect(waitingIn('exporting')).toEqual([])
  rmSync(exportPath)
  await watchService.lookAfterFolders()
  expect(waitingIn('exporting')).toEqual(['unheard.mp3'])
  await expect.poll(() => existsSync(folderOf('nas/heard.txt'))).toBe(true)
})

test.each([
  ['another export folder', (id: number) => ({ id, exportPath: folderOf('elsewhere') })],
  ['no export at all', (id: number) => ({ id, autoExport: false })],
])('with %s, a recording goes on that had to wait for the old one', async (what, change) => {
  for (const name of ['old', 'elsewhere']) mkdirSync(folderOf(name), { recursive: true })
  const settings = { autoExport: true, exportFormat: CaptionFormat.Text, exportPath: folderOf('old') }
  const { id: watchConfigId } = await watch(what, settings)
  rmSync(folderOf('old'), { recursive: true })
  writeFileSync(folderOf('old'), 'no folder')
  put(what, 'talk.mp3')
  const left = { status: Status.Failed, waitsFor: WaitsFor.ExportFolder, fileName: 'talk.mp3', fileHash: '' }
  watchTaskDb.create({ watchConfigId, filePath: folderOf(`${what}/talk.mp3`), ...left })
  await action.configUpdate({ id: watchConfigId, name: 'New name' })
  expect(waitingIn(what)).toEqual([])
  await action.configUpdate(change(watchConfigId))
  await expect.poll(() => waitingIn(what)).toEqual(['talk.mp3'])
  rmSync(folderOf('old'))
})

test('subtitles are written beside a recording in a subfolder as soon as its disk can take them', async () => {
  const settings = { recursive: true, autoExport: true, exportFormat: CaptionFormat.Text }
  const { id: watchConfigId } = await watch('was full', settings)
  mkdirSync(folderOf('was full/deep'))
  const file = { filePath: folderOf('was full/deep/talk.mp3'), fileName: 'talk.mp3', fileHash: '' }
  const left = { status: Status.Completed, waitsFor: WaitsFor.ExportFolder, transcripts: segmentsOf('hello') }
  watchTaskDb.create({ watchConfigId, ...file, ...left })
  await watchService.lookAfterFolders()
  await expect.poll(() => existsSync(folderOf('was full/deep/talk.txt'))).toBe(true)
})

/** Has the engine hear something, and `meanwhile` happen. */
async function run(taskId: number, config: WatchConfig, meanwhile: () => unknown = () => {}): Promise<void> {
  vi.spyOn(ffmpegAction, 'getMediaInfo').mockResolvedValueOnce({ duration: 9 } as MediaInfo)
  vi.spyOn(ffmpegAction, 'ensureWhisperFormat').mockResolvedValueOnce({ path: '/sound.wav' } as PreparedAudio)
  vi.spyOn(fileTranscribeAction, 'transcribe').mockImplementationOnce(async () => {
    await meanwhile()
    return segmentsOf('hello')
  })
  await watchTaskProcessor.processTask(watchTaskDb.findById(taskId)!, config)
}

/** Has the file of a new folder heard, while `meanwhile` happens to it. */
async function hear(folder: string, settings: Partial<NewWatchConfig>, meanwhile: () => unknown): Promise<void> {
  const config = await watch(folder, settings)
  put(folder, 'talk.mp3')
  await expect.poll(() => waitingIn(folder)).toHaveLength(1)
  await run(watchTaskDb.findPending(config.id)[0]!.id, config, meanwhile)
}

/** The same for the next file of a folder that is watched already. */
async function hearNext(folder: string, name: string): Promise<void> {
  put(folder, name)
  await expect.poll(() => waitingIn(folder)).toContain(name)
  const { id, watchConfigId } = watchTaskDb.findById(watchTaskDb.findByFilePath(folderOf(`${folder}/${name}`))[0]!.id)!
  await run(id, (await action.configGet(watchConfigId))!)
}

/** As by somebody who moves the same recording there from another disk. */
function replaceByItself(path: string): void {
  const { atime, mtime } = statSync(path)
  copyFileSync(path, `${path}.new`)
  utimesSync(`${path}.new`, atime, mtime)
  renameSync(`${path}.new`, path)
}

async function restart(): Promise<void> {
  await watchService.stop()
  await action.initWatchForSpace(1)
}

test('a recording that is only marked while it is heard, as by backups, is not heard again', async () => {
  mkdirSync(folderOf('team'))
  chmodSync(folderOf('team'), 0o777)
  await hear('team', {}, () => chmodSync(folderOf('team/talk.mp3'), 0o600))
  expect(statuses('team')).toEqual({ 'talk.mp3': Status.Completed })
})

test.each<[what: string, isReadInPlace: boolean, copy: (source: string) => void]>([
  ['read where it lies, and copied there', true, (source) => chmodSync(source, 0o600)],
  ['moved to its place once more', false, replaceByItself],
])('a recording that is %s meanwhile is heard again', async (what, isReadInPlace, copy) => {
  const config = await watch(what)
  put(what, 'talk.mp3')
  await expect.poll(() => waitingIn(what)).toHaveLength(1)
  const source = folderOf(`${what}/talk.mp3`)
  const path = isReadInPlace ? source : '/half.wav'
  vi.spyOn(ffmpegAction, 'ensureWhisperFormat').mockImplementationOnce(async () => ({
    path,
    isOriginal: isReadInPlace,
  }))
  vi.spyOn(fileTranscribeAction, 'transcribe').mockImplementationOnce(async () => {
    copy(source)
    return segmentsOf('hel')
  })
  vi.spyOn(ffmpegAction, 'getMediaInfo').mockResolvedValueOnce({ duration: 9 } as MediaInfo)
  const { id } = watchTaskDb.findPending(config.id)[0]!
  await run(id, config, () => copy(source))
  expect(watchTaskDb.findById(id)).toMatchObject({ transcripts: segmentsOf('hello'), wavFilePath: '/sound.wav' })
})

test.each(['next', 'the next one, which is longer than the first'])(
  'a recording keeps its words when its recorder writes another into the same file: %s',
  async (next) => {
    const file = folderOf(`dictaphone/${next}/talk.mp3`)
    mkdirSync(dirname(file), { recursive: true })
    await hear(`dictaphone/${next}`, { deleteSourceFile: true }, async () => {
      writeFileSync(file, next)
      for (const isReported of [true, false]) await expect.poll(() => fileIntake.isUnderWay(file)).toBe(isReported)
    })
    expect(statuses('dictaphone')).toEqual({ 'talk.mp3': Status.Completed })
    await expect.poll(() => waitingIn('dictaphone')).toEqual(['talk.mp3'])
    expect(readFileSync(file, 'utf8')).toBe(next)
  },
)

test('the next recording of the same length stays, also when its folder is searched while the first one is heard', async () => {
  const file = folderOf('pieces/talk.mp3')
  await hear('pieces', { deleteSourceFile: true }, () => {
    writeFileSync(file, 'n'.repeat(statSync(file).size))
    return action.configPostCreateCheck(watchConfigDb.findByFolderPath(folderOf('pieces'))!.id)
  })
  expect(existsSync(file)).toBe(true)
})

test('a recording that is tried again twice, as by a double click, is heard once', async () => {
  const { id } = await watch('clicked')
  put('clicked', 'talk.mp3')
  await expect.poll(() => waitingIn('clicked')).toHaveLength(1)
  const taskId = watchTaskDb.findPendingIds(id)[0]!
  let again: Promise<unknown> | undefined
  vi.spyOn(fileSystemValidator, 'validateBeforeProcessing').mockImplementationOnce(async () => {
    again = action.taskAction({ taskId, action: 'retry' })
    return { valid: true }
  })
  vi.spyOn(watchTaskProcessor, 'processTask').mockImplementationOnce(async () => {
    watchTaskDb.update(taskId, { status: Status.Completed })
  })
  giveSlotBack()
  await expect.poll(() => again).toBeDefined()
  await again
  await transcriptionQueue.waitForAll()
  holdSlot()
  expect(statuses('clicked')).toEqual({ 'talk.mp3': Status.Completed })
})

test('a damaged recording that was replaced by a good one is heard when it is tried again', async () => {
  const config = await watch('repaired')
  put('repaired', 'talk.mp3')
  await expect.poll(() => waitingIn('repaired')).toHaveLength(1)
  const [task] = watchTaskDb.findPending(config.id)
  transcriptionQueue.removeFromQueue(task!.id)
  transcriptionQueue.markTaskFailed(task!.id, 'damaged')
  await action.configPause(config.id)
  writeFileSync(folderOf('repaired.mp3'), 'the good one')
  renameSync(folderOf('repaired.mp3'), folderOf('repaired/talk.mp3'))
  await action.taskAction({ taskId: task!.id, action: 'retry' })
  await run(task!.id, config)
  expect(statuses('repaired')).toEqual({ 'talk.mp3': Status.Completed })
  expect((await action.configPostCreateCheck(config.id)).newFiles).toEqual([])

  writeFileSync(folderOf('repaired/talk.mp3'), 'another one')
  await action.taskAction({ taskId: task!.id, action: 'retry' })
  const retried = watchTaskProcessor.processTask(watchTaskDb.findById(task!.id)!, config)
  await expect(retried).rejects.toThrow(I18nKey.watch.fsErrors.fileNotFound)
  expect(watchTaskDb.findById(task!.id)?.transcripts).toEqual(segmentsOf('hello'))
})

test('a recording that its disk could not read is tried again once its folder is taken up anew, and not before', async () => {
  const { id } = await watch('worn')
  put('worn', 'talk.mp3')
  await expect.poll(() => waitingIn('worn')).toHaveLength(1)
  vi.spyOn(ffmpegAction, 'getMediaInfo').mockImplementationOnce(async () => {
    vi.mocked(open).mockRejectedValueOnce(new Error('EIO'))
    throw new Error('It ends too early')
  })
  giveSlotBack()
  await expect.poll(() => statuses('worn')).toEqual({ 'talk.mp3': Status.Failed })
  holdSlot()
  await watchService.lookAfterFolders()
  expect(waitingIn('worn')).toEqual([])
  await action.configPause(id)
  await action.configResume(id)
  expect(waitingIn('worn')).toEqual(['talk.mp3'])
})

test('a recording whose folder did not answer for a moment is tried again soon', async () => {
  await watch('network')
  put('network', 'talk.mp3')
  await expect.poll(() => waitingIn('network')).toHaveLength(1)
  const [type, message] = [FileSystemErrorType.FolderNotAccessible, I18nKey.watch.fsErrors.folderNotAccessible]
  const error = { type, message, waitsFor: WaitsFor.Folder, path: folderOf('network') }
  vi.spyOn(fileSystemValidator, 'validateWatchFolder').mockResolvedValueOnce({ valid: false, error })
  giveSlotBack()
  await expect.poll(() => statuses('network')).toEqual({ 'talk.mp3': Status.Failed })
  holdSlot()
  await watchService.lookAfterFolders()
  expect(waitingIn('network')).toEqual(['talk.mp3'])
})

test('a recording of music stays', async () => {
  const { id: watchConfigId } = await watch('music', { deleteSourceFile: true })
  await action.configPause(watchConfigId)
  const handOne = async (fileName: string, text: string) => {
    put('music', fileName)
    const file = await findFile(folderOf(`music/${fileName}`))
    const words = { status: Status.Completed, transcripts: segmentsOf(text) }
    await handOver(watchTaskDb.create({ watchConfigId, ...fieldsOf(file!), ...words }).id)
  }
  await handOne('song.mp3', '(upbeat music) *applause* 【音楽】')
  await handOne('talk.mp3', '(laughing) Hello')
  expect(readdirSync(folderOf('music'))).toEqual(['song.mp3'])
})

test('a recording of which only a part was heard stays, also when the next ones are to be heard whole', async () => {
  const whisperParams = { ...defaultWhisperParams, isOffset: true, offsetRange: [5, 25] as [number, number] }
  await hear('lectures', { deleteSourceFile: true, whisperParams }, () => {
    const { id } = watchConfigDb.findByFolderPath(folderOf('lectures'))!
    watchConfigDb.update(id, { whisperParams: defaultWhisperParams })
  })
  expect(readdirSync(folderOf('lectures'))).toEqual(['talk.mp3'])
})

test('a source is deleted also when an earlier one of its name has become a note, or is ignored', async () => {
  const { id: watchConfigId } = await watch('names', { deleteSourceFile: true })
  await action.configPause(watchConfigId)
  for (const fileName of ['noted.mp3', 'ignored.mp3']) {
    const filePath = folderOf(`names/${fileName}`)
    for (const day of ['the first one', 'that of the next day']) {
      writeFileSync(filePath, day)
      const file = fieldsOf({ path: filePath, ...(await readMarks(filePath))! })
      const words = { status: Status.Completed, transcripts: segmentsOf(day) }
      const { id } = watchTaskDb.create({ watchConfigId, ...file, ...words })
      await handOver(id)
      expect(existsSync(filePath)).toBe(false)
      if (fileName === 'noted.mp3') await action.taskExportToNote(id, 1)
      else await action.taskAction({ taskId: id, action: 'removeAndIgnore' })
    }
  }
})

test.each<[what: string, change: (configId: number, taskId: number) => Promise<unknown>]>([
  ['keeps all sources', (id) => action.configUpdate({ id, deleteSourceFile: false })],
  ['removes the words', (_, taskId) => action.taskAction({ taskId, action: 'remove' })],
])('a source stays when its user %s while its disk hangs', async (what, change) => {
  const file = folderOf(`${what}/talk.mp3`)
  await hear(what, { deleteSourceFile: true }, () => {
    const { id, watchConfigId } = watchTaskDb.findById(watchTaskDb.findByFilePath(file)[0]!.id)!
    vi.mocked(lstat).mockImplementationOnce(async () => {
      await change(watchConfigId, id)
      return statSync(file)
    })
  })
  expect(readdirSync(folderOf(what))).toEqual(['talk.mp3'])
})

test('a source that was to be deleted, and that its user has deleted, stays when it is put back', async () => {
  const file = folderOf('put back/talk.mp3')
  let recorder = 0
  await hear('put back', { deleteSourceFile: true }, () => {
    recorder = openSync(file, 'a')
  })
  renameSync(file, folderOf('backup.mp3'))
  closeSync(recorder)
  await watchService.lookAfterFolders()
  await expect.poll(() => watchTaskDb.findByFilePath(file)[0]?.waitsFor).toBe(null)
  renameSync(folderOf('backup.mp3'), file)
  await watchService.lookAfterFolders()
  expect(existsSync(file)).toBe(true)
})

test('beside a recording that was to stay, a source goes to the trash, and is not heard anew when it is taken back', async () => {
  const inFolder = (name: string) => folderOf(`doubt/${name}`)
  const settings = { deleteSourceFile: true, recursive: true, recursiveIncludeHidden: true }
  const config = await watch('doubt', settings)
  await hearNext('doubt', 'deleted.mp3')
  expect(shell.trashItem).not.toHaveBeenCalledWith(inFolder('deleted.mp3'))
  const declined = { filePath: inFolder('old.mp3'), fileName: 'old.mp3', fileHash: '', status: Status.Skipped }
  watchTaskDb.create({ watchConfigId: config.id, ...declined })
  mkdirSync(inFolder('.Trash-1000/files'), { recursive: true })
  shell.trashItem.mockImplementationOnce(async (path) => renameSync(path, inFolder('.Trash-1000/files/talk.mp3')))
  await hearNext('doubt', 'talk.mp3')
  expect(readdirSync(inFolder('.Trash-1000/files'))).toEqual(['talk.mp3'])
  renameSync(inFolder('.Trash-1000/files/talk.mp3'), inFolder('talk.mp3'))
  shell.trashItem.mockRejectedValueOnce(new Error('No trash there'))
  await hearNext('doubt', 'without a trash.mp3')
  chmodSync(folderOf('doubt'), 0o777)
  await hearNext('doubt', 'open to others.mp3')
  await watchService.lookAfterFolders()
  expect(readdirSync(folderOf('doubt')).sort()).toEqual([
    '.Trash-1000',
    'open to others.mp3',
    'talk.mp3',
    'without a trash.mp3',
  ])
  expect(watchTaskDb.findWaiting(config.id)).toEqual([])
  expect(watchTaskDb.findPending(config.id)).toEqual([])
})

test('on a card, whose trash takes its own room, only what may be a recording that was to stay goes there', async () => {
  // On any other disk than that of the files.
  vi.stubEnv('HOME', '/dev')
  onTestFinished(() => void vi.unstubAllEnvs())
  mkdirSync(folderOf('card/mp3'), { recursive: true })
  put('card', 'old.wav')
  const config = await watch('card', { recursive: true })
  const { newFiles } = await action.configPostCreateCheck(config.id)
  await action.configProcessExistingFiles(config.id, [], newFiles)
  await hearNext('card', 'heard.mp3')
  await action.configUpdate({ id: config.id, deleteSourceFile: true })
  const wasTrashed = (name: string) => shell.trashItem.mock.calls.some(([path]) => path === folderOf(`card/${name}`))
  const isInTrash = async (name: string) => {
    await hearNext('card', name)
    return wasTrashed(name)
  }
  expect(await isInTrash('new.mp3')).toBe(false)
  await hearNext('card/mp3', 'old.mp3')
  expect(wasTrashed('mp3/old.mp3')).toBe(true)
  const runNext = async () => {
    await expect.poll(() => watchTaskDb.findPending(config.id)).toHaveLength(1)
    await run(watchTaskDb.findPending(config.id)[0]!.id, (await action.configGet(config.id))!)
  }
  copyFileSync(folderOf('card/old.wav'), folderOf('card/copy.wav'))
  await runNext()
  appendFileSync(folderOf('card/heard.mp3'), 'and worked on')
  await runNext()
  expect([wasTrashed('copy.wav'), wasTrashed('heard.mp3')]).toEqual([true, true])

  await restart()
  rmSync(folderOf('card/old.wav'))
  expect(await isInTrash('cut.mp3')).toBe(true)
  const putUnread = async (name: string) => {
    put('card', name)
    await expect.poll(() => watchTaskDb.findPending(config.id)).toHaveLength(1)
    watchTaskDb.update(watchTaskDb.findPending(config.id)[0]!.id, { status: Status.Failed, waitsFor: WaitsFor.Folder })
  }
  await putUnread('cut last.mp3')
  await restart()
  await runNext()
  expect(wasTrashed('cut last.mp3')).toBe(true)
  await putUnread('worn.mp3')
  const { open: openAny } = await vi.importActual<typeof import('node:fs/promises')>('node:fs/promises')
  vi.mocked(open).mockImplementation(async (path, ...how) => {
    if (path === folderOf('card/worn.mp3')) throw new Error('EIO')
    return openAny(path, ...how)
  })
  onTestFinished(() => void vi.mocked(open).mockImplementation(openAny))
  await restart()
  expect(await isInTrash('next.mp3')).toBe(false)
  expect(readdirSync(folderOf('card'))).toEqual(['mp3', 'worn.mp3'])
})

test('what was there before its folder was added, as in the trash, and has come since goes to the trash', async () => {
  const { id: watchConfigId } = await watch('added again', { deleteSourceFile: true })
  await action.configPause(watchConfigId)
  put('added again', 'talk.mp3')
  const file = await findFile(folderOf('added again/talk.mp3'))
  const words = { status: Status.Completed, transcripts: segmentsOf('hello') }
  const birth = { fileOrigin: Date.UTC(2024, 0, 5) + 1 }
  await handOver(watchTaskDb.create({ watchConfigId, ...fieldsOf(file!), ...words, ...birth }).id)
  expect(shell.trashItem).toHaveBeenCalledWith(file!.path)
})

test('a folder that was part of another one has the old recordings that were known there', async () => {
  mkdirSync(folderOf('years/meetings'), { recursive: true })
  put('years/meetings', 'old.mp3')
  const { id } = await watch('years', { recursive: true })
  await action.configProcessExistingFiles(id, [], (await action.configPostCreateCheck(id)).newFiles)
  await action.configUpdate({ id, recursive: false })
  await watch('years/meetings', { deleteSourceFile: true })
  const isInTrash = async (name: string) => {
    await hearNext('years/meetings', name)
    return shell.trashItem.mock.calls.some(([path]) => path === folderOf(`years/meetings/${name}`))
  }
  expect(await isInTrash('cut.mp3')).toBe(true)

  // On a card, where old recordings that have gone are forgotten.
  vi.stubEnv('HOME', '/dev')
  onTestFinished(() => void vi.unstubAllEnvs())
  await action.configUpdate({ id, deleteSourceFile: true })
  rmSync(folderOf('years/meetings/old.mp3'))
  put('years/meetings', 'converted.mp3')
  await expect.poll(() => waitingIn('years/meetings')).toContain('converted.mp3')
  await restart()
  expect(await isInTrash('converted.mp3')).toBe(true)

  vi.unstubAllEnvs()
  await action.configDelete(id)
  expect(await isInTrash('cut anew.mp3')).toBe(true)
})

test('what was to stay in a folder is no reason to keep the sources of the one around it', async () => {
  mkdirSync(folderOf('desk/archive'), { recursive: true })
  put('desk/archive', 'old.mp3')
  const { id } = await watch('desk/archive')
  await action.configProcessExistingFiles(id, [], (await action.configPostCreateCheck(id)).newFiles)
  await watch('desk', { deleteSourceFile: true })
  await hearNext('desk', 'talk.mp3')
  expect(shell.trashItem).not.toHaveBeenCalledWith(folderOf('desk/talk.mp3'))
  expect(readdirSync(folderOf('desk'))).toEqual(['archive'])
})

test('a source goes to the trash as long as the user has not chosen among the files of its folder', async () => {
  mkdirSync(folderOf('asked'))
  put('asked', 'old.mp3')
  await hear('asked', { deleteSourceFile: true }, async () => {
    for (const { id } of await action.configList()) await action.configPostCreateCheck(id)
  })
  expect(shell.trashItem).toHaveBeenCalledWith(folderOf('asked/talk.mp3'))

  // Also after a restart, when nothing is left to choose from.
  renameSync(folderOf('asked/old.mp3'), folderOf('elsewhere.mp3'))
  put('asked', 'converted.mp3')
  await expect.poll(() => waitingIn('asked')).toContain('converted.mp3')
  for (const [name, isInTrash] of [
    ['converted.mp3', true],
    ['next.mp3', false],
  ] as const) {
    await restart()
    await hearNext('asked', name)
    expect(shell.trashItem.mock.calls.some(([path]) => path === folderOf(`asked/${name}`))).toBe(isInTrash)
  }
})

test('to resume a folder in which nothing is on offer is no choice among its files', async () => {
  mkdirSync(folderOf('resumed'))
  put('resumed', 'old.mp3')
  const config = await watch('resumed', { deleteSourceFile: true })
  await action.configPostCreateCheck(config.id)
  renameSync(folderOf('resumed/old.mp3'), folderOf('gone.mp3'))
  put('resumed', 'converted.mp3')
  await expect.poll(() => waitingIn('resumed')).toEqual(['converted.mp3'])
  await action.configPause(config.id)
  await action.configResume(config.id)
  await run(watchTaskDb.findPending(config.id)[0]!.id, config)
  expect(shell.trashItem).toHaveBeenCalledWith(folderOf('resumed/converted.mp3'))
})

test('a source whose card was pulled out while it was heard is deleted once the card is back', async () => {
  await hear('pulled', { deleteSourceFile: true }, () => renameSync(folderOf('pulled'), folderOf('in a drawer')))
  expect(statuses('pulled')).toEqual({ 'talk.mp3': Status.Completed })
  renameSync(folderOf('in a drawer'), folderOf('pulled'))
  await watchService.lookAfterFolders()
  await expect.poll(() => readdirSync(folderOf('pulled'))).toEqual([])
})

test('words of a card that was changed while it was heard go to that card, and nothing of the other one is deleted', async () => {
  const settings = { deleteSourceFile: true, autoExport: true, exportFormat: CaptionFormat.Text }
  await hear('slot', settings, () => {
    const heard = folderOf('slot/talk.mp3')
    const { size, atime, mtime } = statSync(heard)
    renameSync(folderOf('slot'), folderOf('first card'))
    mkdirSync(folderOf('slot'))
    // Recorders without a clock begin all cards alike.
    writeFileSync(heard, 'x'.repeat(size))
    utimesSync(heard, atime, mtime)
  })
  const files = (card: string) => readdirSync(folderOf(card))
  expect([files('slot'), files('first card')]).toEqual([['talk.mp3'], ['talk.mp3']])
  await watchService.lookAfterFolders()
  // Nobody changes a card while its files are looked through.
  await expect.poll(() => offeredIn('slot')).toEqual(['talk.mp3'])
  renameSync(folderOf('slot'), folderOf('second card'))
  renameSync(folderOf('first card'), folderOf('slot'))
  await watchService.lookAfterFolders()
  await expect.poll(() => [files('slot'), files('second card')]).toEqual([['talk.txt'], ['talk.mp3']])
})

test('a computer that goes to sleep beside a new file takes it in afterwards', async () => {
  mkdirSync(folderOf('lid'))
  put('lid', 'talk.mp3')
  const outcome = waitForFileStable(folderOf('lid/talk.mp3'))
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 9 * 3600_000 })
  onTestFinished(() => void vi.useRealTimers())
  expect(await outcome).toBe('still')
})

test('an export beside a recording waits for its folder, and never makes that anew', async () => {
  const { id: watchConfigId } = await watch('vanished', { autoExport: true, exportFormat: CaptionFormat.Text })
  const [fileName, filePath] = ['talk.mp3', folderOf('vanished/talk.mp3')]
  const words = { status: Status.Completed, transcripts: segmentsOf('hello') }
  const { id } = watchTaskDb.create({ watchConfigId, filePath, fileName, fileHash: '', ...words })
  renameSync(folderOf('vanished'), folderOf('taken away'))
  await expect.poll(() => action.configGet(watchConfigId)).toMatchObject({ status: 'paused' })
  await handOver(id)
  expect(existsSync(folderOf('vanished'))).toBe(false)
  renameSync(folderOf('taken away'), folderOf('vanished'))
  await watchService.lookAfterFolders()
  await expect.poll(() => existsSync(folderOf('vanished/talk.txt'))).toBe(true)
})

test.each([
  [
    'a full disk',
    // The words of a long recording need more room than its failure.
    Object.assign(new Error('database or disk is full'), { code: 'SQLITE_FULL' }),
    I18nKey.error.diskFull,
    (): void => void vi.mocked(statfs).mockResolvedValue({ bavail: 2 ** 40, bsize: 4096 } as StatsFs),
  ],
  [
    'a missing model',
    new HeldUp(WaitsFor.Model),
    I18nKey.error.invalidModel,
    (): void => {
      mkdirSync(dirname(modelPathOf(defaultWhisperParams)), { recursive: true })
      writeFileSync(modelPathOf(defaultWhisperParams), 'model')
    },
  ],
])(
  '%s fails one file and not all, and everything goes on once it is there',
  async (what, failure, errorMessage, mend) => {
    const window = openMemoryWindow(Windows.MainWindow)
    const { id } = await watch(what)
    for (const name of ['1.mp3', '2.mp3']) put(what, name)
    await expect.poll(() => waitingIn(what)).toHaveLength(2)
    vi.spyOn(watchTaskProcessor, 'processTask').mockRejectedValueOnce(failure)
    giveSlotBack()
    await expect.poll(() => receivedOn(window, Channel.WatchTaskFailed)).toMatchObject([{ errorMessage }])
    holdSlot()
    expect(receivedOn(window, Channel.WatchFolderError)).toMatchObject([{ configId: id, errorMessage }])
    await watchService.lookAfterFolders()
    expect(Object.values(statuses(what)).sort()).toEqual([Status.Failed, Status.Pending])
    expect([await action.configGet(id), waitingIn(what)]).toMatchObject([{ status: 'paused' }, []])
    mend()
    await watchService.lookAfterFolders()
    expect(await action.configGet(id)).toMatchObject({ status: 'active' })
    expect(waitingIn(what)).toHaveLength(2)
  },
)

test('a pause can make the files wait that are there already, until the folder goes on', async () => {
  const { id } = await watch('backlog')
  for (const name of ['1.mp3', '2.mp3']) put('backlog', name)
  await expect.poll(() => waitingIn('backlog')).toHaveLength(2)
  const restart = async () => {
    await watchService.stop()
    await action.initWatchForSpace(1)
    return waitingIn('backlog').length
  }
  await action.configPause(id)
  expect(await restart()).toBe(2)
  await action.configPause(id, true)
  expect([waitingIn('backlog').length, await restart()]).toEqual([0, 0])
  await action.configResume(id)
  expect(waitingIn('backlog')).toHaveLength(2)
})
