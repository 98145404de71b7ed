import {
  appendFileSync,
  chmodSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { dirname, join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { runMigrations } from '@main/core/database/migrate'
import { pathAccess } from '@main/core/path-access'
import { globalTranscriptionLimiter as limiter } from '@main/engines/transcription-limiter'
import { mediaAction } from '@main/library/media.action'
import { spaceAction } from '@main/library/space.action'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { CaptionFormat } from '@shared/export/formats'
import { I18nKey } from '@shared/i18n/keys'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { WatchTaskStatus as Status } from '@shared/types/record-status'
import type { NewWatchConfig, WatchConfig } from '@shared/types/watch'
import { Windows } from '@shared/types/windows'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { segmentsOf } from '../../tests/support/library'
import { openMemoryWindow, receivedOn } from '../../tests/support/memory-windows'
import { fileSystemValidator } from './checks/file-system-validator'
import { hasChangedSince } from './intake/file-state'
import { FileIntake, fileIntake } from './intake/intake'
import { handOverLeftover } from './runs/hand-over'
import { watchTaskProcessor } from './runs/task-processor'
import { transcriptionQueue } from './runs/transcription-queue'
import { watchTaskDb } from './tables/watch-task-db'
import { watchAction as action } from './watch.action'
import { watchService } from './watch.service'

vi.mock('@platform', () => import('@platform/testing'))
// Files count as still after a moment. The real wait has its place in the tests with real engines.
vi.mock('node:timers/promises', async (importOriginal) => {
  const original = await importOriginal<typeof import('node:timers/promises')>()
  const setTimeout: typeof original.setTimeout = (delay = 0, ...others) => original.setTimeout(delay / 20, ...others)
  return { ...original, setTimeout }
})

// Nothing is transcribed here: somebody else holds the one slot.
let slot: number

const base = join(dirname(CONFIG.dirs.appDir), 'files')
const folderOf = (name: string) => join(base, name)
const put = (...path: string[]) => writeFileSync(join(base, ...path), path.join())
const statuses = (folder: string) =>
  Object.fromEntries(
    watchTaskDb
      .findAllBrief()
      .filter(({ filePath }) => filePath.startsWith(folderOf(folder)))
      .map(({ fileName, status }) => [fileName, status]),
  )

/** The tasks in the queue, in the order in which they were found. */
const waitingIn = (folder: string) =>
  watchTaskDb
    .findAllBrief()
    .sort((one, other) => one.id - other.id)
    .filter(({ id, filePath }) => filePath.startsWith(folderOf(folder)) && transcriptionQueue.isInQueue(id))
    .map(({ fileName }) => fileName)
const offeredIn = async (folder: string) =>
  (await action.getStartupPendingConfigs())
    .flatMap(({ newFiles }) => newFiles)
    .filter(({ path }) => path.startsWith(folderOf(folder)))
    .map(({ name }) => name)

function ask(name: string, settings: Partial<NewWatchConfig> = {}) {
  const folderPath = folderOf(name)
  return action.configCreate({ folderPath, name, spaceId: 1, whisperParams: defaultWhisperParams, ...settings })
}

async function watch(name: string, settings?: Partial<NewWatchConfig>): Promise<WatchConfig> {
  mkdirSync(folderOf(name), { recursive: true })
  const answer = await ask(name, settings)
  if (answer.type === 'error') throw new Error(answer.message)
  return answer.value
}

beforeAll(async () => {
  await runMigrations()
  mkdirSync(base)
  pathAccess.remember([base], 'open')
  slot = limiter.acquireSlot('batch')
  await action.initWatchForSpace(1)
})
// Only so many folders can be watched.
afterEach(async () => {
  for (const { id } of await action.configList()) await action.configDelete(id)
})
afterAll(() => watchService.stop())

test('500 files copied in at once give 500 tasks', async () => {
  await watch('burst', { recursive: true })
  for (let number = 0; number < 500; number++) {
    mkdirSync(folderOf(`burst/${number % 20}`), { recursive: true })
    put(`burst/${number % 20}`, `${number}.mp3`)
  }
  await expect.poll(() => watchTaskDb.count()).toBe(500)
  expect(new Set(watchTaskDb.findAllBrief().map(({ filePath }) => filePath)).size).toBe(500)
})

test('files that came while nobody watched are offered once, and those that come meanwhile are taken in', async () => {
  const { id } = await watch('inbox')
  await action.switchSpaceWatchers(1, 2)
  for (const name of ['chosen.mp3', 'declined.mp3']) put('inbox', name)
  await action.switchSpaceWatchers(2, 1)
  const offered = async () => (await action.getStartupPendingConfigs()).flatMap(({ newFiles }) => newFiles)
  expect((await offered()).map(({ name }) => name).sort()).toEqual(['chosen.mp3', 'declined.mp3'])

  put('inbox', 'late.mp3')
  const confirm = () => action.confirmStartupConfig(id, [folderOf('inbox/chosen.mp3'), '/etc/passwd'])
  vi.spyOn(watchTaskDb, 'createAll').mockImplementationOnce(() => {
    throw new Error('disk full')
  })
  await expect(confirm()).rejects.toThrow('disk full')
  await confirm()
  await expect
    .poll(() => statuses('inbox'))
    .toEqual({ 'chosen.mp3': Status.Pending, 'declined.mp3': Status.Skipped, 'late.mp3': Status.Pending })
  await action.switchSpaceWatchers(1, 2)
  await action.switchSpaceWatchers(2, 1)
  expect(await offered()).toEqual([])
})

test('a change of space that fails leaves the old folders watched, and those that the user paused paused', async () => {
  const [left, paused] = [await watch('left'), await watch('paused')]
  await action.configPause(paused.id)
  vi.spyOn(watchService, 'start').mockRejectedValueOnce(new Error('no'))
  await expect(action.switchSpaceWatchers(1, 2)).rejects.toThrow('no')
  put('left', 'talk.mp3')
  await expect.poll(() => statuses('left')).toEqual({ 'talk.mp3': Status.Pending })
  expect([(await action.configGet(left.id))?.status, (await action.configGet(paused.id))?.status]).toEqual([
    'active',
    'paused',
  ])
})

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

test('words that were stored just before the application ended are exported at the next start, and only then the source goes', async () => {
  const settings = { autoExport: true, exportFormat: CaptionFormat.Text, deleteSourceFile: true }
  const { id: watchConfigId } = await watch('handed over', settings)
  await watchService.stop()
  const names = ['talk.mp3', 'changed.mp3', 'long ago.mp3']
  for (const fileName of names) {
    put('handed over', fileName)
    const filePath = folderOf(`handed over/${fileName}`)
    const { size: fileSize, mtimeMs } = statSync(filePath)
    const words = { status: Status.Completed, transcripts: segmentsOf('hello') }
    const left = { awaitsHandOver: fileName !== 'long ago.mp3', fileModifiedAt: Math.floor(mtimeMs) }
    watchTaskDb.create({ watchConfigId, filePath, fileName, fileHash: '', fileSize, ...words, ...left })
  }
  appendFileSync(folderOf('handed over/changed.mp3'), 'more')
  writeFileSync(folderOf('handed over/talk.txt'), 'my own')
  await action.initWatchForSpace(1)
  await expect.poll(() => watchTaskDb.findAwaitingHandOver(watchConfigId)).toEqual([])
  const left = ['changed.mp3', 'changed.txt', 'long ago.mp3', 'talk (1).txt', 'talk.txt']
  expect(readdirSync(folderOf('handed over')).sort()).toEqual(left)
  expect(readFileSync(folderOf('handed over/talk.txt'), 'utf8')).toBe('my own')
})

test('what an export folder on a missing disk has held up goes on once that is back', async () => {
  const exportPath = folderOf('nas')
  mkdirSync(exportPath)
  const settings = { autoExport: true, exportFormat: CaptionFormat.Text, exportPath }
  const { id: watchConfigId } = await watch('exporting', settings)
  rmSync(exportPath, { recursive: true })
  writeFileSync(exportPath, 'no folder')
  await fileSystemValidator.validateExportDirectory(exportPath)
  const errorMessage = I18nKey.watch.fsErrors.exportDirNotFolder
  for (const [fileName, status] of [
    ['unheard.mp3', Status.Failed],
    ['heard.mp3', Status.Completed],
  ] as const) {
    put('exporting', fileName)
    const filePath = folderOf(`exporting/${fileName}`)
    const transcripts = segmentsOf('hello')
    watchTaskDb.create({ watchConfigId, filePath, fileName, fileHash: '', status, errorMessage, transcripts })
  }
  await watchService.lookAfterFolders()
  expect(waitingIn('exporting')).toEqual([])
  rmSync(exportPath)
  await watchService.lookAfterFolders()
  expect(waitingIn('exporting')).toEqual(['unheard.mp3'])
  await expect.poll(() => existsSync(folderOf('nas/heard.txt'))).toBe(true)
})

test('an export beside a recording waits for its folder, and never makes that anew', async () => {
  const { id: watchConfigId } = await watch('vanished', { autoExport: true, exportFormat: CaptionFormat.Text })
  const [fileName, filePath] = ['talk.mp3', folderOf('vanished/talk.mp3')]
  const words = { status: Status.Completed, transcripts: segmentsOf('hello') }
  const { id } = watchTaskDb.create({ watchConfigId, filePath, fileName, fileHash: '', ...words })
  renameSync(folderOf('vanished'), folderOf('taken away'))
  await expect.poll(() => action.configGet(watchConfigId)).toMatchObject({ status: 'paused' })
  await handOverLeftover(id)
  expect(existsSync(folderOf('vanished'))).toBe(false)
  renameSync(folderOf('taken away'), folderOf('vanished'))
  await watchService.lookAfterFolders()
  await expect.poll(() => existsSync(folderOf('vanished/talk.txt'))).toBe(true)
})

test('a full disk fails one file and not all, and everything goes on with the folder', async () => {
  const window = openMemoryWindow(Windows.MainWindow)
  const { diskFull } = I18nKey.error
  const { id } = await watch('full')
  for (const name of ['1.mp3', '2.mp3']) put('full', name)
  await expect.poll(() => waitingIn('full')).toHaveLength(2)
  vi.spyOn(watchTaskProcessor, 'processTask').mockRejectedValueOnce(new Error(diskFull))
  limiter.releaseSlot(slot)
  await expect.poll(() => receivedOn(window, Channel.WatchTaskFailed)).toMatchObject([{ errorMessage: diskFull }])
  slot = limiter.acquireSlot('batch')
  expect(receivedOn(window, Channel.WatchFolderError)).toMatchObject([{ configId: id, errorMessage: diskFull }])
  expect(Object.values(statuses('full')).sort()).toEqual([Status.Failed, Status.Pending])
  expect([await action.configGet(id), waitingIn('full')]).toMatchObject([{ status: 'paused' }, []])
  await action.configResume(id)
  expect(waitingIn('full')).toHaveLength(2)
})

test('a file is known by what it is, not by its name', async () => {
  const { id } = await watch('names')
  const away = () => action.configPause(id)
  const back = () => action.configPostCreateCheck(id)
  await away()
  for (const name of ['heard.mp3', 'declined.mp3', 'growing.mp3', 'overwritten.mp3', 'reused.mp3', 'same size.mp3'])
    put('names', name)
  writeFileSync(folderOf('names/empty.mp3'), '')
  const { newFiles } = await back()
  expect(newFiles).toHaveLength(6)
  const heard = ['heard.mp3', 'same size.mp3'].map((name) => folderOf(`names/${name}`))
  await action.configProcessExistingFiles(id, heard, newFiles)
  for (const taskId of watchTaskDb.findPendingIds(id)) watchTaskDb.update(taskId, { status: Status.Completed })

  renameSync(folderOf('names/heard.mp3'), folderOf('names/Interview.mp3'))
  renameSync(folderOf('names/declined.mp3'), folderOf('names/Noise.mp3'))
  appendFileSync(folderOf('names/growing.mp3'), ' and more')
  writeFileSync(folderOf('names/overwritten.mp3'), 'next')
  rmSync(folderOf('names/reused.mp3'))
  writeFileSync(folderOf('names/reused.mp3'), 'another recording')
  writeFileSync(folderOf('names/same size.mp3'), 'names,SAME SIZE.mp3')
  expect((await back()).newFiles.map(({ name }) => name)).toEqual(['overwritten.mp3', 'reused.mp3', 'same size.mp3'])
  expect(statuses('names')).toEqual({
    'Interview.mp3': Status.Completed,
    'Noise.mp3': Status.Skipped,
    'growing.mp3': Status.Skipped,
    'overwritten.mp3': Status.Skipped,
    'reused.mp3': Status.Skipped,
    'same size.mp3': Status.Completed,
  })
})

test('a folder of a removed space is left paused to the default one', async () => {
  const space = await spaceAction.addOne({ name: 'Work' })
  const { id } = await watch('work', { spaceId: space.id })
  await spaceAction.remove(space.id)
  expect(await action.configGet(id)).toMatchObject({ spaceId: 1, status: 'paused', pauseReason: 'user_tasks' })
  expect(await action.configResume(id)).toMatchObject({ type: 'success' })
})

test('a watched folder that is a link reports its files under its own name', async () => {
  mkdirSync(folderOf('target'))
  symlinkSync(folderOf('target'), folderOf('link'))
  await watch('link')
  put('target', 'talk.mp3')
  await expect.poll(() => statuses('link')).toEqual({ 'talk.mp3': Status.Pending })
  rmSync(folderOf('target/talk.mp3'))
  await expect.poll(() => statuses('link')).toEqual({ 'talk.mp3': Status.Failed })
})

test.each([
  ['the same folder', 'outer/', {}, I18nKey.watch.pathConflictExact],
  ['a folder inside', 'outer/inner', {}, I18nKey.watch.pathConflictChildOfExisting],
  ['a folder around it', '.', { recursive: true }, I18nKey.watch.pathConflictParentOfExisting],
  ['a folder that nobody chose', '../../etc', {}, I18nKey.error.pathNotAllowed],
  ['exports to a folder that nobody chose', 'other', { exportPath: '/etc' }, I18nKey.error.pathNotAllowed],
])('%s cannot be watched too', async (_what, name, settings, message) => {
  mkdirSync(folderOf('outer/inner'), { recursive: true })
  await ask('outer', { recursive: true })
  expect(await ask(name, settings)).toEqual({ type: 'error', message })
})

test('no folder takes in the files of another one later, nor under another name', async () => {
  const { id } = await watch('around')
  await watch('around/inner')
  const message = I18nKey.watch.pathConflictParentOfExisting
  expect(await action.configUpdate({ id, recursive: true })).toEqual({ type: 'error', message })
  expect(await action.configGet(id)).toMatchObject({ recursive: false })
  symlinkSync(folderOf('around'), folderOf('other name'))
  expect(await ask('other name')).toEqual({ type: 'error', message: I18nKey.watch.pathConflictExact })
})

test('a page can have no file transcribed, and deleted, that does not lie in the folder', async () => {
  mkdirSync(folderOf('mine'))
  put('private.mp3')
  symlinkSync(folderOf('private.mp3'), folderOf('mine/link.mp3'))
  const paths = ['private.mp3', 'mine/../private.mp3', 'mine/link.mp3', 'mine/none.txt'].map(folderOf)
  const allScannedFiles = paths.map((path) => ({ path, name: 'x.mp3', size: 1 }))
  await watch('mine', { selectedFilePaths: paths, allScannedFiles })
  expect(statuses('')).not.toHaveProperty('private.mp3')
  expect(statuses('mine')).toEqual({})
})

test('a recording that was replaced by a link to a private one while it waited is not heard', async () => {
  const config = await watch('shared')
  put('shared', 'talk.mp3')
  await expect.poll(() => statuses('shared')).toEqual({ 'talk.mp3': Status.Pending })
  const task = watchTaskDb.findById(watchTaskDb.findByFilePath(folderOf('shared/talk.mp3'))!.id)!
  put('private.mp3')
  rmSync(task.filePath)
  symlinkSync(folderOf('private.mp3'), task.filePath)
  await expect(watchTaskProcessor.processTask(task, config)).rejects.toThrow(I18nKey.error.pathNotAllowed)
})

test.each([
  [0o777, true],
  [0o755, false],
])('in a folder of rights %o, a file that was moved away and back counts as changed: %s', async (rights, isChanged) => {
  mkdirSync(folderOf(`rights-${rights}`))
  chmodSync(folderOf(`rights-${rights}`), rights)
  const path = folderOf(`rights-${rights}/talk.mp3`)
  writeFileSync(path, 'sound')
  const before = statSync(path)
  renameSync(path, `${path}.aside`)
  renameSync(`${path}.aside`, path)
  expect(await hasChangedSince(before, path)).toBe(isChanged)
})

test('a paused folder stays unwatched while files that it holds are transcribed', async () => {
  const { id } = await watch('resting')
  await action.configPause(id)
  put('resting', 'talk.mp3')
  const { watchedFolders } = watchService.getState()
  const { newFiles } = await action.configPostCreateCheck(id)
  await action.configProcessExistingFiles(id, [folderOf('resting/talk.mp3')], newFiles)
  expect([statuses('resting'), watchService.getState()]).toMatchObject([
    { 'talk.mp3': Status.Pending },
    { watchedFolders },
  ])
})

test('a folder that is edited or paused while it waits for a choice is offered as it is then', async () => {
  const { id } = await watch('held', { recursive: true })
  await action.switchSpaceWatchers(1, 2)
  mkdirSync(folderOf('held/deep'))
  put('held/deep', 'talk.mp3')
  await action.switchSpaceWatchers(2, 1)
  const held = async () =>
    (await action.getStartupPendingConfigs()).flatMap(({ config }) => (config.id === id ? config.name : []))
  await action.configUpdate({ id, name: 'New name' })
  expect(await held()).toEqual(['New name'])
  await action.configPause(id)
  expect(await held()).toEqual([])
})

test('who removes a folder is told what goes with it, and keeps as notes what nobody could make again', async () => {
  const { id: watchConfigId } = await watch('removed')
  const words = { status: Status.Completed, transcripts: segmentsOf('hello') }
  for (const fileName of ['there.mp3', 'gone.mp3', 'without words.mp3', 'waits.mp3']) {
    const filePath = folderOf(`removed/${fileName}`)
    const fields = { watchConfigId, filePath, fileName, fileHash: '', ...(fileName !== 'waits.mp3' && words) }
    watchTaskDb.create({ ...fields, ...(fileName === 'without words.mp3' && { transcripts: [] }) })
  }
  put('removed', 'there.mp3')
  expect(await action.getLosses({ watchConfigId })).toEqual({ transcripts: 2, lastWords: 1, unfinished: 1 })
  expect(await action.configDelete(watchConfigId, true)).toMatchObject({ type: 'success' })
  expect([await action.configGet(watchConfigId), watchTaskDb.count({ watchConfigId })]).toEqual([undefined, 0])
  const notes = await mediaAction.getAllLight(1)
  expect(notes.map(({ name }) => name)).toEqual(['gone.mp3'])
  expect((await mediaAction.getOne(notes[0]!.id)).currentRunHistory?.transcripts).toEqual(segmentsOf('hello'))
})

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

test('a transcript replaces a file of its name only with consent, also where pages cannot look', async () => {
  mkdirSync(folderOf('.hidden'))
  const [filePath, exported] = ['.hidden/talk .mp3', '.hidden/talk .txt'].map(folderOf) as [string, string]
  const words = { status: Status.Completed, transcripts: segmentsOf('hello') }
  const { id } = watchTaskDb.create({ watchConfigId: 0, filePath, fileName: 'talk .mp3', fileHash: '', ...words })
  const write = (mayReplace?: boolean) => action.taskExport(id, CaptionFormat.Text, `${base}/.hidden/`, mayReplace)
  const written = { type: 'success', value: { type: 'written', path: exported } }
  expect(await write()).toEqual(written)
  writeFileSync(exported, 'my own')
  expect(await write()).toEqual({ type: 'success', value: { type: 'conflict', path: exported } })
  expect(readFileSync(exported, 'utf8')).toBe('my own')
  expect(await write(true)).toEqual(written)
  expect(readFileSync(exported, 'utf8')).toBe('hello\n')
})
