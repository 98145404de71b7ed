/*
 * Checks, with speech that ffmpeg has really cut, filtered and converted, which sources `mayBeOld`
 * takes for a recording that was declined, has failed or was heard earlier. Most tests enter such
 * a recording as a task, let `listenToOld` keep its sound while the file still lies there, and
 * then delete or overwrite it. A second task, already completed, is the new source. Where no sound
 * was kept, the words of the transcripts decide.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { extname, join } from 'node:path'
import { runMigrations } from '@main/core/database/migrate'
import { readMarks } from '@main/core/same-file'
import { readLength } from '@main/library/own-file'
import { fieldsOf } from '@main/watch/intake/known-files'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { WatchTaskStatus } from '@shared/types/record-status'
import { beforeAll, expect, test, vi } from 'vitest'
import { segmentsOf } from '../../../tests/support/library'
import { ffmpeg, recordSpeech, SENTENCES } from '../../../tests/support/librivox'
import { installFfmpeg } from '../../../tests/support/runtime'
import { listenToOld, mayBeOld } from './old-recordings'

vi.mock('@platform', () => import('@platform/testing'))

const folder = mkdtempSync(join(tmpdir(), 'old-recordings-'))
const [one, two, three, four, five] = SENTENCES
let watchConfigId = 0

beforeAll(async () => {
  await Promise.all([runMigrations(), installFfmpeg()])
  return () => rmSync(folder, { recursive: true })
})

async function addTask(filePath: string, status: WatchTaskStatus) {
  const fields = { ...fieldsOf({ path: filePath, ...(await readMarks(filePath))! }), watchConfigId, status }
  return watchTaskDb.findById(watchTaskDb.create(fields).id)!
}

// Of 14 seconds, three stretches of 4 seconds are kept, from 1.67, 5 and 8.33. Without the first 5
// seconds, 9 are left, and the last two stretches begin at 0 and 3.33. One of them is enough: 3 ×
// 9/14 × 1/3 is 0.64, rounded up to 1.
test.each<[string, string, string[], boolean]>([
  ['a declined one in another format', 'new.mp3', ['-b:a', '24k', '-ar', '22050'], true],
  ['a declined one without its noise, and louder', 'new.wav', ['-af', 'afftdn,loudnorm', '-ar', '16000'], true],
  ['a declined one without its first seconds', 'new.m4a', ['-ss', '5'], true],
  ['a declined one with some seconds before it', 'new.mp3', ['-af', 'adelay=3000'], true],
  ['the next one of the same length', 'new.wav', [], false],
  ['the next one of the same name', 'old.wav', [], false],
])('whether a source may be an old recording: %s', async (_what, name, changes, isOld) => {
  watchConfigId++
  const path = await recordSpeech(join(folder, 'old.wav'), [one, two, three], '-t', '14')
  await addTask(path, WatchTaskStatus.Skipped)
  await listenToOld(watchConfigId)
  const next = await recordSpeech(join(folder, 'next.wav'), [four, five, four], '-t', '14')
  const source = join(folder, `source${extname(name)}`)
  await ffmpeg('-i', isOld ? path : next, ...changes, source)
  // For `old.wav` this writes over the declined recording, so that both tasks share a path and
  // only the sound tells them apart.
  await ffmpeg('-i', source, '-c', 'copy', join(folder, name))
  const task = await addTask(join(folder, name), WatchTaskStatus.Completed)
  // A copy may go as long as the recording is there.
  if (name !== 'old.wav') expect(await mayBeOld(task)).toBe(false)
  // In the row of `old.wav` the path holds the new source by now, which `mayBeOld` still has to
  // read.
  if (name !== 'old.wav') rmSync(path)
  expect(await mayBeOld(task)).toBe(isOld)
})

test('a part out of the middle of a recording that has failed stays, and speech as long as a declined silence does not', async () => {
  watchConfigId++
  const [long, silent] = [join(folder, 'long.wav'), await recordSpeech(join(folder, 'silent.wav'), [14])]
  const speech = await recordSpeech(join(folder, 'speech.wav'), [...SENTENCES])
  await ffmpeg(
    '-i',
    speech,
    '-filter_complex',
    '[0]asplit=3[a][b][c];[b]areverse[d];[c]atempo=0.5[e];[a][d][e]concat=n=3:v=0:a=1',
    long,
  )
  await addTask(long, WatchTaskStatus.Failed)
  await addTask(silent, WatchTaskStatus.Skipped)
  await listenToOld(watchConfigId)
  // Were the whole 80 seconds long, its eight stretches would begin 9.5 seconds apart, and the one
  // from 33.25 to 37.25 would lie within these 24 to 40.
  await ffmpeg('-ss', '24', '-t', '16', '-i', long, join(folder, 'part.mp3'))
  await ffmpeg('-i', silent, join(folder, 'silence.mp3'))
  // As long as the silence, so that only what can be heard in it rules that one out. Its speed is
  // changed because `long.wav` holds the same sentences.
  await ffmpeg('-i', speech, '-af', 'atempo=1.5', '-t', '14', join(folder, 'next speech.wav'))
  for (const path of [long, silent]) rmSync(path)
  // True stands for a source that may be old and has to stay.
  const mayGo = async (name: string) => mayBeOld(await addTask(join(folder, name), WatchTaskStatus.Completed))
  expect([await mayGo('part.mp3'), await mayGo('silence.mp3'), await mayGo('next speech.wav')]).toEqual([
    true,
    true,
    false,
  ])
})

test('what an earlier version has heard, and what has gone since, is known by its words', async () => {
  watchConfigId++
  const gone = { watchConfigId, filePath: '/gone/old.wav', fileName: 'old.wav', fileHash: '' }
  watchTaskDb.create({ ...gone, status: WatchTaskStatus.Completed, transcripts: segmentsOf('Hello, how are you?') })
  const task = await addTask(await recordSpeech(join(folder, 'talk.mp3'), [one]), WatchTaskStatus.Completed)
  // Fourteen letters are left of these words, and so fourteen pieces. Without the punctuation all
  // of them are shared, which is more than half. The other words share none.
  expect(await mayBeOld({ ...task, transcripts: segmentsOf('hello how are you') })).toBe(true)
  expect(await mayBeOld({ ...task, transcripts: segmentsOf('Something else') })).toBe(false)
})

test('an old recording is also known by the fewer stretches that an earlier version has kept', async () => {
  watchConfigId++
  const path = await recordSpeech(join(folder, 'kept.wav'), [one, two, three], '-t', '14')
  const { id } = await addTask(path, WatchTaskStatus.Skipped)
  await listenToOld(watchConfigId)
  // A single stretch is looked for in the middle, at (14 - 4) × 0.5 = 5 seconds, just where the
  // second of three was taken.
  const [, middle] = watchTaskDb.findSound(id)!.split(' ')
  watchTaskDb.update(id, { fileSound: middle })
  await ffmpeg('-i', path, join(folder, 'kept.mp3'))
  rmSync(path)
  expect(await mayBeOld(await addTask(join(folder, 'kept.mp3'), WatchTaskStatus.Completed))).toBe(true)
})

test('a recording that failed before its recorder had finished it is no old one', async () => {
  watchConfigId++
  const path = await recordSpeech(join(folder, 'growing.wav'), [one, two])
  await addTask(path, WatchTaskStatus.Failed)
  await listenToOld(watchConfigId)
  const task = await addTask(await recordSpeech(path, [one, two, three]), WatchTaskStatus.Completed)
  // The same path, a failed task and a greater length mean that the recorder went on with its
  // file. Under another path, the shorter recording is looked for in the longer one and found.
  expect(await mayBeOld({ ...task, fileDuration: await readLength(path) })).toBe(false)
  expect(await mayBeOld({ ...task, filePath: await recordSpeech(join(folder, 'grown.mp3'), [one, two, three]) })).toBe(
    true,
  )
})

test('a converted recording stays when the user deletes the old one while others are compared', async () => {
  watchConfigId++
  const [other, old] = await Promise.all([
    recordSpeech(join(folder, 'other.wav'), [four, five]),
    recordSpeech(join(folder, 'converted.wav'), [one, two]),
  ])
  for (const path of [other, old]) await addTask(path, WatchTaskStatus.Skipped)
  await listenToOld(watchConfigId)
  rmSync(other)
  const task = await addTask(await recordSpeech(join(folder, 'converted.mp3'), [one, two]), WatchTaskStatus.Completed)
  const { findSound } = watchTaskDb
  // Deletes the old recording while the sound of the other is fetched, after `mayBeOld` has seen
  // it in its place. Just once, since the second round calls `findSound` again and must reach the
  // real one.
  vi.spyOn(watchTaskDb, 'findSound').mockImplementationOnce((id) => {
    rmSync(old)
    return findSound(id)
  })
  expect(await mayBeOld(task)).toBe(true)
})
