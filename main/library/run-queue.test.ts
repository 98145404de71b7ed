/*
 * Plays through what holds a queued run up: its recording, its model or free disk space. Most
 * steps change a file, the stored marks or the reported space and then ask findHeldUp, which
 * answers a reason for each run that has to wait and leaves out those that may start. The tests
 * share one database, one card folder and one model file and build on each other in order. The
 * first three cancel their runs at the end, since the fourth expects its own run to be alone in
 * line.
 */
import { mkdirSync, renameSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs'
import { statfs } from 'node:fs/promises'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { sqlite } from '@main/core/database/db'
import { runMigrations } from '@main/core/database/migrate'
import type { QueuedFileMarks } from '@main/core/database/schema/library'
import { readMarks } from '@main/core/same-file'
import { EngineFault } from '@main/engines/failure-key'
import { fileTranscribeAction } from '@main/engines/file-transcribe.action'
import { openHalfHeard, ownerOf } from '@main/engines/half-heard'
import { modelPathOf } from '@main/engines/shortage'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { I18nKey } from '@shared/i18n/keys'
import { beforeAll, expect, test, vi } from 'vitest'
import { seedMedia, segmentsOf } from '../../tests/support/library'
import { noise, writeSamples } from '../../tests/support/samples'
import { mediaAction } from './media.action'
import { updateMediaRow } from './media-rows'
import { runHistoryAction as runs } from './run-history.action'

// With spy, the module keeps its real functions, and a single test can still replace what statfs
// answers.
vi.mock('node:fs/promises', { spy: true })

const card = join(CONFIG.dirs.appDir, 'card')
const filePath = join(card, 'talk.mp3')
const model = modelPathOf(defaultWhisperParams)
/**
 * Each call seeds a media of its own at the same path, so two runs can share a file and still be
 * bound to it separately.
 */
const addRun = () => runs.addOne(seedMedia({ filePath }).id, defaultWhisperParams)
/**
 * There is no where clause, so the marks of every run in line are overwritten.
 */
const keepMarks = (marks: QueuedFileMarks) =>
  sqlite.prepare('update queued_run set file_marks = ?').run(JSON.stringify(marks))
const lineOf = async () => (await runs.takeUpQueue()).map(({ id }) => id)

beforeAll(async () => {
  await runMigrations()
  mkdirSync(card)
  mkdirSync(CONFIG.dirs.modelLocation, { recursive: true })
  // An empty file will do, as these tests ask whether the model is there and do not run it.
  writeFileSync(model, '')
})

test('a run whose card is away stays in line until that very file is back, or its note has another one', async () => {
  writeFileSync(filePath, 'ours')
  const waiting = await addRun()
  const rebound = await addRun()
  writeFileSync(`${filePath}.new`, 'ours, edited')
  // The edited file takes the place of the old one in the same folder, which does not hold the
  // runs up.
  renameSync(`${filePath}.new`, filePath)
  expect(await runs.findHeldUp()).toEqual({})
  const { birthtimeMs, ino } = statSync(card)
  // These marks name the folder by its birth time and inode and have no home. Size and date do not
  // fit the 12 bytes now on disk, so the folder alone has to vouch for the file.
  keepMarks({ bytes: 4, changedAt: 0.5, folder: [birthtimeMs, ino] })
  expect(await runs.findHeldUp()).toEqual({})
  writeFileSync(filePath, 'ours')
  // Binding the note again renews the marks of this run, while the other one keeps those written
  // by hand above.
  await mediaAction.updateFilePath(waiting.mediaId, filePath)
  renameSync(card, `${card} away`)
  expect(await runs.failRun(waiting.id, segmentsOf('so far'), false, 'no such file')).toMatchObject({
    ...{ isFailed: false, endDate: null, transcripts: segmentsOf('so far') },
  })
  const bothWait = { [waiting.id]: 'file', [rebound.id]: 'file' }
  expect([await lineOf(), await runs.findHeldUp()]).toEqual([[waiting.id, rebound.id], bothWait])

  // The path exists again, but in a new folder and with other content, so both runs go on waiting.
  mkdirSync(card)
  writeFileSync(filePath, 'on another card')
  expect(await runs.findHeldUp()).toEqual(bothWait)
  await mediaAction.updateFilePath(rebound.mediaId, filePath)
  expect(await runs.findHeldUp()).toEqual({ [waiting.id]: 'file' })

  // A copy, and a card that is read an hour later in the year.
  rmSync(filePath)
  writeFileSync(filePath, 'ours')
  // The date is 3600 seconds off while the content is the same, and the run has to accept the
  // file. The division is there because utimesSync takes seconds and mtimeMs is in milliseconds.
  const anHourLater = statSync(join(`${card} away`, 'talk.mp3')).mtimeMs / 1000 + 3600
  utimesSync(filePath, anHourLater, anHourLater)
  expect(await runs.findHeldUp()).toEqual({})
  for (const { id } of [waiting, rebound]) await runs.cancelWaiting(id)
})

test('a run is not given the recording of another card, though its recorder has no clock', async () => {
  writeFileSync(filePath, 'ours')
  const { id } = await addRun()
  // A date of 1980 and an empty home leave the folder and the birth without weight.
  const marks = { ...(await readMarks(filePath))!, madeAt: Date.UTC(1980), home: '' }
  keepMarks(marks)
  expect(await runs.findHeldUp()).toEqual({})
  // 'next' has 4 bytes like 'ours', and the next line restores the old date, so the content is the
  // one difference left.
  writeFileSync(filePath, 'next')
  utimesSync(filePath, marks.changedAt / 1000, marks.changedAt / 1000)
  expect(await runs.findHeldUp()).toEqual({ [id]: 'file' })
  await runs.cancelWaiting(id)
})

test('a run that was cut off goes on with a copy of its sound, but not with the next recording of that name', async () => {
  writeFileSync(filePath, 'ours')
  const { id, mediaId } = await addRun()
  await mediaAction.updateFilePath(mediaId, filePath)
  const heard = await openHalfHeard(ownerOf('run', id), {
    params: defaultWhisperParams,
    source: filePath,
    audioPath: filePath,
  })
  // From here on the run has words from the first recording, and going on with another file would
  // mix the two.
  heard?.add(segmentsOf('ours'))
  rmSync(filePath)
  writeFileSync(filePath, 'the next one')
  expect(await runs.findHeldUp()).toEqual({ [id]: 'file' })
  // The media's own copy of the sound is enough to go on, though the file at the path is still the
  // wrong one.
  updateMediaRow(mediaId, { wavFilePath: writeSamples('copy.wav', noise(16_000, 0.1)) })
  expect(await runs.findHeldUp()).toEqual({})
  await runs.cancelWaiting(id)
})

test('a full disk takes neither a result nor its place in line, and what found no room waits for some', async () => {
  writeFileSync(filePath, 'ours')
  const { id } = await addRun()
  const pages = sqlite.pragma('page_count', { simple: true })
  // The database may not grow beyond its present pages, so storing five million characters has to
  // fail as on a full disk.
  sqlite.pragma(`max_page_count = ${pages}`)
  await expect(runs.finishRun(id, segmentsOf('long '.repeat(1_000_000)))).rejects.toThrow('full')
  expect(await lineOf()).toEqual([id])
  sqlite.pragma('max_page_count = 1000000')

  const next = await addRun()
  // Free space is bavail times bsize, so with blocks of 2 ** 20 bytes the argument counts
  // mebibytes.
  const leave = (mebibytes: number) =>
    vi.mocked(statfs).mockResolvedValue({ bavail: mebibytes, bsize: 2 ** 20 } as never)
  leave(20)
  expect(await runs.failRun(id, [], false, I18nKey.error.diskFull)).toMatchObject({ isFailed: false })
  expect(await runs.findHeldUp()).toEqual({ [id]: 'room', [next.id]: 'room' })
  // 40 is enough for the run that has not been tried, but not for the one that has already run out
  // of room.
  leave(40)
  expect(await runs.findHeldUp()).toEqual({ [id]: 'room' })
  leave(130)
  expect(await runs.findHeldUp()).toEqual({})
  leave(100)
  await runs.failRun(id, [], false, I18nKey.error.diskFull)
  expect(await runs.findHeldUp()).toEqual({ [id]: 'room' })
})

test('a run waits for its model, and with a damaged one until another is there', async () => {
  // Ends the pretended disk space of the test before. Its two runs are still in line, so this test
  // asks about its own id.
  vi.mocked(statfs).mockRestore()
  writeFileSync(filePath, 'ours')
  const { id } = await addRun()
  rmSync(model)
  expect(await runs.findHeldUp([id])).toEqual({ [id]: 'model' })
  writeFileSync(model, 'half of it')
  expect(await runs.findHeldUp([id])).toEqual({})
  // The fault is reported once, for the failRun that follows, which puts the run back in line
  // instead of ending it.
  vi.spyOn(fileTranscribeAction, 'getFault').mockReturnValueOnce(EngineFault.Model)
  expect(await runs.failRun(id, [])).toMatchObject({ isFailed: false, endDate: null })
  expect(await runs.findHeldUp([id])).toEqual({ [id]: 'model' })
  // writeFileSync answers undefined, so ?? goes on to the question. Each try writes the model anew
  // before it asks.
  await expect.poll(() => writeFileSync(model, 'all of it') ?? runs.findHeldUp([id])).toEqual({})
})
