import {
  appendFileSync,
  existsSync,
  mkdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs'
import { unlink } from 'node:fs/promises'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import type { MediaInfo } from '@main/converter/media-info'
import { datesOf } from '@main/core/same-file'
import { mediaAction } from '@main/library/media.action'
import { spaceAction } from '@main/library/space.action'
import { CaptionFormat } from '@shared/export/formats'
import { I18nKey } from '@shared/i18n/keys'
import { WatchTaskStatus as Status } from '@shared/types/record-status'
import { expect, onTestFinished, test, vi } from 'vitest'
import { seedMedia, seedRun, segmentsOf } from '../../tests/support/library'
import { noiseOf } from '../../tests/support/noise'
import { askToWatch, folderOf, put, startWatching, statuses, watch } from '../../tests/support/watched-folders'
import { handOver } from './runs/hand-over'
import { watchTaskProcessor } from './runs/task-processor'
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

startWatching()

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

test('a file is known by what it is, not by its name', async () => {
  const { id } = await watch('names')
  const away = () => action.configPause(id)
  const back = () => action.configPostCreateCheck(id)
  await away()
  const heardNames = ['heard.mp3', 'same size.mp3', 'next card.mp3']
  for (const name of [...heardNames, 'declined.mp3', 'growing.mp3', 'overwritten.mp3', 'reused.mp3']) put('names', name)
  writeFileSync(folderOf('names/empty.mp3'), '')
  const { newFiles } = await back()
  expect(newFiles).toHaveLength(7)
  const heard = heardNames.map((name) => folderOf(`names/${name}`))
  await action.configProcessExistingFiles(id, heard, newFiles)
  for (const taskId of watchTaskDb.findPendingIds(id)) watchTaskDb.update(taskId, { status: Status.Completed })

  renameSync(folderOf('names/heard.mp3'), folderOf('names/Interview.mp3'))
  renameSync(folderOf('names/declined.mp3'), folderOf('names/Noise.mp3'))
  appendFileSync(folderOf('names/growing.mp3'), ' and more')
  writeFileSync(folderOf('names/overwritten.mp3'), 'next')
  rmSync(folderOf('names/reused.mp3'))
  writeFileSync(folderOf('names/reused.mp3'), 'another recording')
  writeFileSync(folderOf('names/same size.mp3'), 'names,SAME SIZE.mp3')
  // Recorders without a clock give the same dates to those of every card.
  const { atime, mtime } = statSync(folderOf('names/next card.mp3'))
  rmSync(folderOf('names/next card.mp3'))
  writeFileSync(folderOf('names/next card.mp3'), 'names,NEXT CARD.mp3')
  utimesSync(folderOf('names/next card.mp3'), atime, mtime)
  const offered = ['next card.mp3', 'overwritten.mp3', 'reused.mp3', 'same size.mp3']
  expect((await back()).newFiles.map(({ name }) => name)).toEqual(offered)
  expect(statuses('names')).toEqual({
    'Interview.mp3': Status.Completed,
    'Noise.mp3': Status.Skipped,
    'growing.mp3': Status.Skipped,
    'overwritten.mp3': Status.Skipped,
    'reused.mp3': Status.Skipped,
    'same size.mp3': Status.Completed,
    'next card.mp3': Status.Completed,
  })
})

test('a declined recording stays so with another date, title or name, but not the next one under its name', async () => {
  const { id } = await watch('declined')
  await action.configPause(id)
  const pathOf = (name: string) => folderOf(`declined/${name}.mp3`)
  const names = ['touched', 'titled', 'titled and renamed', 'copied back', 'next']
  const soundOf = (name: string) => noiseOf(names.indexOf(name), 9000)
  for (const name of names) writeFileSync(pathOf(name), soundOf(name))
  const offered = async () => (await action.configPostCreateCheck(id)).newFiles
  await action.configProcessExistingFiles(id, [], await offered())

  utimesSync(pathOf('touched'), 1e9, 1e9)
  for (const [name, path, sound] of [
    ['titled', pathOf('titled'), Buffer.concat([Buffer.from('Monday'), soundOf('titled')])],
    ['titled and renamed', pathOf('titled and renamed'), soundOf('titled and renamed').subarray(9)],
    ['copied back', pathOf('copied back'), soundOf('copied back')],
    ['next', pathOf('next'), noiseOf(99, 10_000)],
  ] as const) {
    if (name !== 'titled and renamed') rmSync(pathOf(name))
    writeFileSync(path, sound)
  }
  expect((await offered()).map(({ name }) => name)).toEqual(['next.mp3'])
  renameSync(pathOf('titled and renamed'), pathOf('Interview'))
  expect((await offered()).map(({ name }) => name)).toEqual(['next.mp3'])
})

test('a heard recording with another title is not heard anew, but one that its recorder has gone on with is', async () => {
  const { id } = await watch('heard')
  await action.configPause(id)
  const offered = async () => (await action.configPostCreateCheck(id)).newFiles
  const pathOf = (name: string) => folderOf(`heard/${name}.mp3`)
  const names = ['titled', 'longer', 'as large as before']
  for (const [voice, name] of names.entries()) writeFileSync(pathOf(name), noiseOf(voice, 9000))
  const files = await offered()
  await action.configProcessExistingFiles(
    id,
    files.map(({ path }) => path),
    files,
  )
  for (const taskId of watchTaskDb.findPendingIds(id)) {
    watchTaskDb.update(taskId, { status: Status.Completed, fileDuration: 60 })
  }
  const lengths = { [pathOf('titled')]: 60, [pathOf('longer')]: 90 }
  const look = vi.spyOn(ffmpegAction, 'getMediaInfo')
  onTestFinished(() => look.mockRestore())
  look.mockImplementation(
    async (path) => ({ duration: lengths[path] ?? 0, isVideo: false, hasSound: true }) as MediaInfo,
  )
  for (const path of Object.keys(lengths))
    writeFileSync(path, Buffer.concat([Buffer.from('Monday'), readFileSync(path)]))
  writeFileSync(pathOf('as large as before'), Buffer.concat([Buffer.from('Monday'), noiseOf(2, 9000).subarray(6)]))
  expect((await offered()).map(({ name }) => name)).toEqual(['longer.mp3'])
})

test('recordings of one length that were made an hour apart are two, also on a disk without birth times', async () => {
  const { id } = await watch('hourly')
  await action.configPause(id)
  for (const name of ['news.mp3', 'part 1.mp3']) put('hourly', name)
  const { newFiles } = await action.configPostCreateCheck(id)
  await action.configProcessExistingFiles(
    id,
    newFiles.map(({ path }) => path),
    newFiles,
  )
  for (const taskId of watchTaskDb.findPendingIds(id)) watchTaskDb.update(taskId, { status: Status.Completed })

  const { mtimeMs } = statSync(folderOf('hourly/news.mp3'))
  rmSync(folderOf('hourly/part 1.mp3'))
  for (const [name, text] of [
    ['news.mp3', 'hourly,NEWS.mp3'],
    ['part 2.mp3', 'hourly,part 2.mp3'],
  ] as const) {
    writeFileSync(folderOf(`hourly/${name}`), text)
    const hourLater = (Math.floor(mtimeMs) + 3_600_000) / 1000
    utimesSync(folderOf(`hourly/${name}`), hourLater, hourLater)
  }
  const first = watchTaskDb.findByFilePath(folderOf('hourly/part 1.mp3'))[0]!
  const { madeAt: fileOrigin } = datesOf(statSync(folderOf('hourly/part 2.mp3')))
  const fileModifiedAt = Math.floor(mtimeMs)
  watchTaskDb.update(first.id, { fileOrigin, fileModifiedAt })
  expect((await action.configPostCreateCheck(id)).newFiles.map(({ name }) => name)).toEqual(['news.mp3', 'part 2.mp3'])
})

test.runIf(process.platform === 'linux')(
  'a recording whose name cannot be read is not passed over without a word',
  async () => {
    const { id } = await watch('old names')
    await action.configPause(id)
    writeFileSync(Buffer.from(folderOf('old names/M\xE4rz.mp3'), 'latin1'), 'sound')
    for (const look of [1, 2]) expect([look, (await action.configPostCreateCheck(id)).newFiles]).toEqual([look, []])
    const failed = { status: Status.Failed, errorMessage: I18nKey.watch.fsErrors.fileNameUnreadable }
    expect(watchTaskDb.findAllBrief({ watchConfigId: id })).toMatchObject([failed])
    await action.configResume(id)
    writeFileSync(Buffer.from(folderOf('old names/Gespr\xE4ch.mp3'), 'latin1'), 'sound')
    await expect.poll(() => watchTaskDb.findAllBrief({ watchConfigId: id })).toMatchObject([failed, failed])
  },
)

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
  await askToWatch('outer', { recursive: true })
  expect(await askToWatch(name, settings)).toEqual({ type: 'error', message })
})

test('no folder takes in the files of another one later, nor under another name', async () => {
  const { id } = await watch('around')
  await watch('around/inner')
  const message = I18nKey.watch.pathConflictParentOfExisting
  expect(await action.configUpdate({ id, recursive: true })).toEqual({ type: 'error', message })
  expect(await action.configGet(id)).toMatchObject({ recursive: false })
  symlinkSync(folderOf('around'), folderOf('other name'))
  expect(await askToWatch('other name')).toEqual({ type: 'error', message: I18nKey.watch.pathConflictExact })
})

test('a page can have no file transcribed, and deleted, that does not lie in the folder', async () => {
  mkdirSync(folderOf('mine'))
  put('private.mp3')
  symlinkSync(folderOf('private.mp3'), folderOf('mine/link.mp3'))
  mkdirSync(folderOf('mine/room'))
  put('mine/room/diary.mp3')
  symlinkSync(folderOf('mine/room/diary.mp3'), folderOf('mine/team.mp3'))
  const names = ['private.mp3', 'mine/../private.mp3', 'mine/link.mp3', 'mine/team.mp3', 'mine/none.txt']
  const paths = names.map(folderOf)
  const allScannedFiles = paths.map((path) => ({ path, name: 'x.mp3', size: 1 }))
  await watch('mine', { selectedFilePaths: paths, allScannedFiles })
  expect(statuses('')).not.toHaveProperty('private.mp3')
  expect(statuses('mine')).toEqual({})
})

test('a recording that was replaced by a link to a private one while it waited is not heard', async () => {
  const config = await watch('shared')
  put('shared', 'talk.mp3')
  await expect.poll(() => statuses('shared')).toEqual({ 'talk.mp3': Status.Pending })
  const task = watchTaskDb.findById(watchTaskDb.findByFilePath(folderOf('shared/talk.mp3'))[0]!.id)!
  put('private.mp3')
  rmSync(task.filePath)
  symlinkSync(folderOf('private.mp3'), task.filePath)
  await expect(watchTaskProcessor.processTask(task, config)).rejects.toThrow(I18nKey.watch.fsErrors.fileNotFound)
})

test('what others put in the place of its folder at the last moment is not deleted for a source', async () => {
  const { id: watchConfigId } = await watch('cleared', { deleteSourceFile: true })
  await watchService.stop()
  const [room, secrets] = [folderOf('cleared/room'), folderOf('cleared/secrets')]
  for (const folder of [room, secrets]) {
    mkdirSync(folder)
    writeFileSync(`${folder}/talk.mp3`, 'sound')
  }
  const { size: fileSize, mtimeMs } = statSync(`${room}/talk.mp3`)
  const file = { filePath: `${room}/talk.mp3`, fileName: 'talk.mp3', fileHash: '', fileSize }
  const words = { status: Status.Completed, transcripts: segmentsOf('hello'), fileModifiedAt: Math.floor(mtimeMs) }
  const { id } = watchTaskDb.create({ watchConfigId, ...file, ...words })
  const actual = await vi.importActual<typeof import('node:fs/promises')>('node:fs/promises')
  vi.mocked(unlink).mockImplementationOnce((path) => {
    renameSync(room, `${room} aside`)
    symlinkSync(secrets, room)
    return actual.unlink(path)
  })
  await handOver(id)
  expect([existsSync(`${secrets}/talk.mp3`), existsSync(`${room} aside/talk.mp3`)]).toEqual([true, false])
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
  put('removed', 'there.mp3')
  const { size: fileSize } = statSync(folderOf('removed/there.mp3'))
  for (const fileName of ['there.mp3', 'gone.mp3', 'without words.mp3', 'waits.mp3']) {
    const filePath = folderOf(`removed/${fileName}`)
    const fields = { watchConfigId, filePath, fileName, fileSize, fileHash: '', ...(fileName !== 'waits.mp3' && words) }
    watchTaskDb.create({ ...fields, ...(fileName === 'without words.mp3' && { transcripts: [] }) })
  }
  // Its note has no words yet.
  const { id: mediaId } = seedMedia({ name: 'gone.mp3', filePath: folderOf('removed/gone.mp3'), spaceId: 1 })
  seedRun({ mediaId, isFinished: false })
  expect(await action.getLosses({ watchConfigId })).toEqual({ transcripts: 2, lastWords: 1, unfinished: 1 })
  expect(await action.configDelete(watchConfigId, true)).toMatchObject({ type: 'success' })
  expect([await action.configGet(watchConfigId), watchTaskDb.count({ watchConfigId })]).toEqual([undefined, 0])
  const notes = await mediaAction.getAllLight(1)
  expect(notes.map(({ name }) => name)).toEqual(['gone.mp3'])
  expect((await mediaAction.getOne(notes[0]!.id)).currentRunHistory?.transcripts).toEqual(segmentsOf('hello'))
})

test('a transcript replaces a file of its name only with consent, also where pages cannot look', async () => {
  mkdirSync(folderOf('.hidden'))
  const [filePath, exported] = ['.hidden/talk .mp3', '.hidden/talk .txt'].map(folderOf) as [string, string]
  const words = { status: Status.Completed, transcripts: segmentsOf('hello') }
  const { id } = watchTaskDb.create({ watchConfigId: 0, filePath, fileName: 'talk .mp3', fileHash: '', ...words })
  const write = (mayReplace?: boolean) =>
    action.taskExport(id, CaptionFormat.Text, `${folderOf('.hidden')}/`, mayReplace)
  const written = { type: 'success', value: { type: 'written', path: exported } }
  expect(await write()).toEqual(written)
  writeFileSync(exported, 'my own')
  expect(await write()).toEqual({ type: 'success', value: { type: 'conflict', path: exported } })
  expect(readFileSync(exported, 'utf8')).toBe('my own')
  expect(await write(true)).toEqual(written)
  expect(readFileSync(exported, 'utf8')).toBe('hello\n')
})
