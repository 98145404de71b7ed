/*
 * Checks whether a note still owns the file under its path after another recording may have taken
 * that name. The tests write noise or real audio to one folder, tie it to a seeded note, change
 * the file and then ask the media library. Ownership, adding the file again and removal have to
 * agree. The order matters: the note must be tied to its file before that is replaced.
 */
import { execFileSync } from 'node:child_process'
import { existsSync, mkdirSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import type { MediaInfo } from '@main/converter/media-info'
import { CONFIG } from '@main/core/config'
import { runMigrations } from '@main/core/database/migrate'
import { pathAccess } from '@main/core/path-access'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { I18nKey } from '@shared/i18n/keys'
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { seedMedia, seedRun, segmentsOf } from '../../tests/support/library'
import { noiseOf } from '../../tests/support/noise'
import { installFfmpeg } from '../../tests/support/runtime'
import { mediaAction as library } from './media.action'
import { updateMediaRow } from './media-rows'

const folder = join(dirname(CONFIG.dirs.appDir), 'card')
const filePath = join(folder, 'REC0001.mp3')
const BYTES = 300_000

beforeAll(async () => {
  await Promise.all([runMigrations(), installFfmpeg()])
  mkdirSync(folder)
  pathAccess.remember([folder], 'drop')
})

/**
 * Raised for each seeded note, since many of them share `filePath`. `drop` reads the current
 * value, so it has to run after the note is seeded.
 */
let spaceId = 10
const fileDuration = 3

/** Drops it together with others, and answers the note that its run belongs to. */
async function drop(): Promise<number | undefined> {
  const file = { filePath, name: 'REC0001.mp3', fileDuration, isVideo: false, params: defaultWhisperParams }
  return (await library.addBatch([file], spaceId)).runs[0]?.mediaId
}

function write(sound: Buffer): void {
  rmSync(filePath, { force: true })
  writeFileSync(filePath, sound)
}

/** As on the cards of recorders without a clock. */
function writeAsDated(sound: Buffer): void {
  // Read before `write` removes the file, and put back afterwards. With an equal length too, the
  // content alone tells the two recordings apart.
  const { atime, mtime } = statSync(filePath)
  write(sound)
  utimesSync(filePath, atime, mtime)
}

const sound = noiseOf(1, BYTES)

// The flag is the answer expected both from `hasOwnFile` and from adding the file again. The title
// case puts six bytes in front, which shifts the whole sound.
test.each<[string, boolean, () => void]>([
  ['the same recording', true, () => {}],
  ['the same with another date', true, () => utimesSync(filePath, 1e9, 1e9)],
  ['the same with another title', true, () => write(Buffer.concat([Buffer.from('Monday'), sound]))],
  ['the same, copied back', true, () => write(sound)],
  ['the next recording', false, () => write(noiseOf(2, BYTES + 9))],
  ['the next recording of a recorder without a clock', false, () => writeAsDated(noiseOf(2, BYTES))],
])('under the name of a heard recording lies %s: its note has it: %s', async (_what, isOwn, happen) => {
  write(sound)
  const { id } = seedMedia({ filePath, spaceId: ++spaceId })
  await library.updateFilePath(id, filePath)
  // Stored words matter: without them a replaced file could count as "next" instead of "none", and
  // the note would get it.
  seedRun({ mediaId: id, transcripts: segmentsOf('hello') })
  happen()
  expect([await library.hasOwnFile(id), (await drop()) === id]).toEqual([isOwn, isOwn])
  if (isOwn) return
  await expect(library.ensureWavCache(id)).rejects.toThrow(I18nKey.error.fileNotExist.title)
  // `drop` has just given the file to another note, hence "shared".
  expect(await library.removeWithFile(id)).toEqual({ file: 'shared', filePath })
})

test('the next recording is not taken for the heard one because both have the same picture', async () => {
  // Both files begin with the same 300,000 bytes and differ after them, in content and by one byte
  // in length.
  const withPicture = (voice: number) => Buffer.concat([sound, noiseOf(voice, 50_000 + voice)])
  write(withPicture(2))
  const { id } = seedMedia({ filePath, spaceId: ++spaceId, fileDuration })
  await library.updateFilePath(id, filePath)
  seedRun({ mediaId: id, transcripts: segmentsOf('hello') })
  write(withPicture(3))
  // Noise has no readable length, and a length of 0 would count as the note's own. Here 4 s
  // against 3 s exceeds the tolerance of 0.1, so the beginnings have to decide.
  const look = vi.spyOn(ffmpegAction, 'getMediaInfo').mockResolvedValue({ duration: fileDuration + 1 } as MediaInfo)
  onTestFinished(() => look.mockRestore())
  expect(await library.hasOwnFile(id)).toBe(false)
})

test('a recording goes with its note, though the next one of its name has a note as well', async () => {
  const path = join(folder, 'REC0002.mp3')
  const notes: number[] = []
  // Voice 1 is written last, so the file left on the disk belongs to `notes[1]`.
  for (const voice of [2, 1]) {
    writeFileSync(path, noiseOf(voice, BYTES))
    const { id } = seedMedia({ filePath: path })
    await library.updateFilePath(id, path)
    seedRun({ mediaId: id, transcripts: segmentsOf('hello') })
    notes.push(id)
  }
  // The other note has the same path, but its recording has been overwritten and it has words. It
  // therefore has no claim that would make the file "shared".
  expect(await library.removeWithFile(notes[1]!)).toEqual({ file: 'removed', filePath: path })
  expect([existsSync(path), await library.hasOwnFile(notes[0]!)]).toEqual([false, false])
})

test.each([
  ['nothing', null],
  ['a digest alone', { bytes: 9, changedAt: 9, madeAt: 9, home: '', content: 'sound:of-it-with-another-title' }],
])('a note for which an earlier version kept %s knows its file by its length', async (_what, heardFile) => {
  const record = (seconds: number) =>
    execFileSync(CONFIG.libs.ffmpegBin, ['-v', 'error', '-y', '-f', 'lavfi', '-i', `sine=d=${seconds}`, filePath])
  for (const [seconds, isOwn] of [
    [fileDuration, true],
    [fileDuration + 1, false],
  ] as const) {
    // A minute back, so that the file recorded below is newer than the note. With no marks kept,
    // an older file would count as its own before any length is read.
    const createdAt = new Date(Date.now() - 60_000).toISOString()
    const { id } = seedMedia({ filePath, spaceId: ++spaceId, fileDuration, createdAt })
    updateMediaRow(id, { heardFile })
    seedRun({ mediaId: id, transcripts: segmentsOf('hello') })
    // Real audio, because its length is what decides: 3 s matches the note, 4 s does not.
    record(seconds)
    expect([await library.hasOwnFile(id), (await drop()) === id]).toEqual([isOwn, isOwn])
  }
})
