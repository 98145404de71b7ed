/*
 * Runs the library's actions against a migrated database, real files and a real ffmpeg. Database
 * and folder last for the whole run, so tests keep apart by using file names or spaces of their
 * own, or by comparing ids. `short` and `long` are shared: a test that changes or deletes its file
 * works on a copy or makes its own sound. Where a sound may go to the trash, `shell.trashItem` is
 * mocked, and the file handed to it stays on disk.
 */
import { execFileSync } from 'node:child_process'
import {
  copyFileSync,
  existsSync,
  lchownSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs'
import { dirname, join } from 'node:path'
import { audioCacheManager } from '@main/converter/cache/audio-cache-manager'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { CONFIG } from '@main/core/config'
import { runMigrations } from '@main/core/database/migrate'
import { lookInTurn } from '@main/core/disk-turns'
import { pathAccess } from '@main/core/path-access'
import { shell } from '@platform'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { I18nKey } from '@shared/i18n/keys'
import { AudioFileType, SherpaOnnxModel } from '@shared/types/enums'
import type { NewMedia, TranslationMeta } from '@shared/types/records'
import { afterEach, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { outcomeOf, seedMedia, seedRun, segmentsOf } from '../../tests/support/library'
import { installFfmpeg } from '../../tests/support/runtime'
import { mediaAction as library } from './media.action'
import { noteAction } from './note.action'
import { runHistoryAction } from './run-history.action'
import { spaceAction } from './space.action'

/**
 * A sibling of the app's folder, which is why `../data/media-note.db` further down leads from here
 * to the database.
 */
const folder = join(dirname(CONFIG.dirs.appDir), 'dropped')
const WAV_BYTES_PER_SECOND = 64_000

/**
 * The extension of the name decides the format. ffmpeg is not told to overwrite, so each name can
 * be made once only.
 */
function sound(name: string, seconds: number): string {
  const path = join(folder, name)
  execFileSync(CONFIG.libs.ffmpegBin, ['-v', 'error', '-f', 'lavfi', '-i', `sine=d=${seconds}:r=16000`, path])
  return path
}

const newMedia = (filePath: string) => ({ name: 'Talk', filePath, fileType: AudioFileType.File, spaceId: 1 })
const add = (filePath: string, more?: Partial<NewMedia>) => library.addOne({ ...newMedia(filePath), ...more })
/**
 * Rounding swallows the header of the WAV: three seconds are 192,000 bytes and a little more,
 * which gives 3.
 */
const secondsOf = (wav: string) => Math.round(statSync(wav).size / WAV_BYTES_PER_SECOND)
let short: string
let long: string

beforeAll(async () => {
  // Neither needs the other, but both have to be done before `sound` runs ffmpeg and the first
  // note is stored.
  await Promise.all([runMigrations(), installFfmpeg()])
  mkdirSync(folder)
  // `addOne` accepts only paths that may be read already; without this it would refuse the files
  // made here.
  pathAccess.remember([folder], 'drop')
  short = sound('short.flac', 1.25)
  // The blank and the percent sign are there for the paths: code that split or decoded them would
  // miss this file.
  long = sound('long 100%.flac', 3)
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllEnvs()
})

test('a new media is probed, converted and given its document', async () => {
  const media = await add(short)
  // `newMedia` states no length, so 1.25 can only come from the file itself.
  expect(media).toMatchObject({ fileDuration: 1.25, isVideo: false, ext: 'FLAC', runHistoryNumber: 0 })
  expect(media.wavFilePath).toBe(join(CONFIG.dirs.cacheDir, `media-${media.id}-v3.wav`))
  expect((await noteAction.getAll(10, 0)).data).toMatchObject([{ mediaId: media.id, spaceId: 1 }])
  expect([(await library.findByFilePath(short, 1))?.id, await library.findByFilePath(short, 2)]).toEqual([
    media.id,
    null,
  ])
})

test('a batch is in line as a whole, with new runs of known notes, and without what is missing or there already', async () => {
  const batch = (...names: string[]) =>
    names.map((name) => ({
      filePath: join(folder, name),
      name,
      fileDuration: 3,
      isVideo: false,
      params: defaultWhisperParams,
    }))
  // `gone.mp3` is left out on purpose, to be the one that is refused.
  for (const name of ['a.mp3', 'b.mp3']) writeFileSync(join(folder, name), '')
  const known = seedMedia({ filePath: join(folder, 'b.mp3'), name: 'Interview', spaceId: 3 })
  const outcome = await library.addBatch(batch('a.mp3', 'gone.mp3', 'b.mp3'), 3)
  expect(outcome).toMatchObject({
    runs: [{ endDate: null }, { mediaId: known.id }],
    refused: [join(folder, 'gone.mp3')],
  })
  // The queue hands out the same runs in the same order, the new note's before that of the known
  // one.
  expect(await runHistoryAction.takeUpQueue()).toEqual(outcome.runs)
  // The run of `a.mp3` is still waiting, so the file is reported as busy and gets no second one.
  expect(await library.addBatch(batch('a.mp3'), 3)).toEqual({ runs: [], busy: [join(folder, 'a.mp3')], refused: [] })
  // The known note keeps its name `Interview`, although the batch calls the file `b.mp3`.
  expect((await library.getAllLight(3)).map(({ name }) => name).sort()).toEqual(['Interview', 'a.mp3'])

  // The first file is valid and the second breaks a constraint of the table. That the space still
  // has two notes afterwards shows that a batch is stored as a whole or not at all.
  const broken = [...batch('c.mp3'), { ...batch('d.mp3')[0]!, name: null as never }]
  for (const { filePath } of broken) writeFileSync(filePath, '')
  await expect(library.addBatch(broken, 3)).rejects.toThrow('NOT NULL')
  expect(await library.getAllLight(3)).toHaveLength(2)
})

test.each([
  ['words', { editTranscripts: segmentsOf('mine') }],
  ['translation', { translation: ['meins'], translationMeta: { writtenLines: [0] } as TranslationMeta }],
])('a note keeps its corrected %s when its recording comes again in a batch', async (what, correction) => {
  const filePath = join(folder, `${what}.mp3`)
  writeFileSync(filePath, '')
  const { id } = seedMedia({ filePath, spaceId: 3 })
  const { id: corrected } = seedRun({ mediaId: id, isFinished: true, ...correction })
  await library.updateCurrentRunHistoryId(id, corrected)
  const file = { filePath, name: 'memo.mp3', fileDuration: 3, isVideo: false, params: defaultWhisperParams }
  // A higher id means a new note: a further run on the old one could have displaced the corrected
  // run as its current one.
  expect((await library.addBatch([file], 3)).runs[0]?.mediaId).toBeGreaterThan(id)
  expect((await library.getOne(id)).currentRunHistory).toMatchObject(correction)
})

test('a file whose space is removed while it is looked into comes into the default space', async () => {
  const { id: spaceId } = await spaceAction.addOne({ name: 'Attic' })
  // Not awaited, so that the space goes while the file is still being read. `addOne` picks the
  // remaining space only when it inserts the row, after its last look at the file.
  const adding = add(short, { spaceId })
  const home = await spaceAction.getDefault()
  // This note of the default space has the same path but lasts 60 seconds instead of 3, so the
  // batch must not add its run here once it has moved to that space.
  const former = { filePath: long, fileDuration: 60, createdAt: '2020-01-01T00:00:00.000Z' }
  const { id: formerId } = seedMedia({ ...former, spaceId: home.id })
  // Of the recordings of a batch, those are looked into whose names the space knows.
  seedMedia({ filePath: long, spaceId })
  const file = { name: 'Talk', fileDuration: 3, isVideo: false, params: defaultWhisperParams }
  const batch = [long, short].map((filePath) => ({ ...file, filePath }))
  const addingBatch = library.addBatch(batch, spaceId)
  await spaceAction.remove(spaceId)
  expect(await adding).toMatchObject({ spaceId: home.id })
  const notes = await Promise.all((await addingBatch).runs.map(({ mediaId }) => library.getOne(mediaId)))
  expect(notes.map(({ spaceId }) => spaceId)).toEqual([home.id, home.id])
  // Another recording had that name before.
  expect(notes.map(({ id }) => id)).not.toContain(formerId)
})

test('a file that is no media, or that nobody chose, stays out of the library', async () => {
  const text = join(folder, 'text.mp3')
  writeFileSync(text, 'no sound')
  await expect(add(text)).rejects.toThrow()
  expect(await library.findByFilePath(text, 1)).toBeNull()
  // With a length given and the WAV deferred, nothing would have to read the file before its row
  // is stored, so the check of the path alone keeps it out.
  await expect(add('/etc/passwd', { fileDuration: 1, deferWavCache: true })).rejects.toThrow(
    I18nKey.error.pathNotAllowed,
  )
  // The note has to exist, since for an unknown id `updateFilePath` returns before it checks the
  // path.
  await expect(library.updateFilePath(seedMedia().id, '/etc/passwd')).rejects.toThrow(I18nKey.error.pathNotAllowed)

  // With this variable set, `convertNew` logs the converter's error and leaves the row in place,
  // without a WAV. `afterEach` takes the variable back.
  vi.stubEnv('QM_E2E', '1')
  expect(await add(text)).toMatchObject({ fileDuration: 1, wavFilePath: '' })
})

test('a deferred WAV is converted once, for everybody who asks', async () => {
  const convert = vi.spyOn(ffmpegAction, 'convertToWavWithName')
  // A stated length is raised to at least one second, so 0 becomes 1 and the file is not probed
  // for it.
  const media = await add(short, { deferWavCache: true, fileDuration: 0 })
  expect(media).toMatchObject({ wavFilePath: '', fileDuration: 1 })
  // `addOne` has started a conversion in the background by now, so these two calls have to share
  // it or find its result.
  const [first, second] = await Promise.all([library.ensureWavCache(media.id), library.ensureWavCache(media.id)])
  expect(convert).toHaveBeenCalledOnce()
  // The path would be the same after a second conversion, too; the inode shows that the file was
  // not replaced.
  const { ino } = statSync(first)
  expect([second, await library.ensureWavCache(media.id), statSync(first).ino]).toEqual([first, first, ino])
})

// With `true`, the conversion of the old file may still be running when the note is bound to the
// new one, and its late result must not be taken for the new sound.
test.each([false, true])(
  "after a rebind the old file's sound is gone (still converting: %s)",
  async (deferWavCache) => {
    const { id } = await add(short, { deferWavCache, fileDuration: 1 })
    // A second copy in the cache, named by the id alone. It is written by hand here, to show that
    // a rebind clears more than the WAV in the row.
    const copyForDetection = join(CONFIG.dirs.cacheDir, `${id}.wav`)
    writeFileSync(copyForDetection, 'old sound')
    await library.updateFilePath(id, long)
    expect(existsSync(copyForDetection)).toBe(false)
    expect(secondsOf(await library.ensureWavCache(id))).toBe(3)
  },
)

test('a file that changed on disk is converted anew, once, and one that has gone keeps its copy', async () => {
  const path = join(folder, 'changing.flac')
  copyFileSync(short, path)
  const { id } = await add(path)
  copyFileSync(long, path)
  // Set far ahead, so that the file counts as changed however quickly the copy followed the first
  // conversion.
  const nextYear = Date.now() / 1000 + 31_536_000
  utimesSync(path, nextYear, nextYear)
  const wav = await library.ensureWavCache(id)
  expect(secondsOf(wav)).toBe(3)
  expect(await library.getOne(id)).toMatchObject({ fileDuration: 3 })

  const { ino } = statSync(wav)
  expect(await library.ensureWavCache(id)).toBe(wav)
  // From here on the WAV cannot be made again, so it has to be returned as it is.
  rmSync(path)
  expect([await library.ensureWavCache(id), statSync(wav).ino]).toEqual([wav, ino])
})

/**
 * Outlives a single case: both cases lose a `lost.flac`, and the second must not leave its sound
 * at the path of the first.
 */
const leftSounds = new Set<string>()

// Functions, because this table is built before `beforeAll` has given `long` its value.
test.each([
  ['another recording', () => long],
  ['a file that cannot be read', () => folder],
])('the last sound of a note is in the trash after %s was bound, and not after its own', async (_what, other) => {
  const trash = vi.spyOn(shell, 'trashItem').mockResolvedValue()
  const [path, moved] = [join(folder, 'lost.flac'), join(folder, 'found.flac')]
  copyFileSync(short, path)
  const { id } = await add(path)
  await library.ensureWavCache(id)
  renameSync(path, moved)
  // The old path is empty, but the marks of the moved file match those the note has stored, so the
  // recording is not lost and nothing goes to the trash.
  await library.updateFilePath(id, moved)
  expect(trash).not.toHaveBeenCalled()
  // The rebind emptied the note's WAV path. Without a new conversion there would be no sound left
  // to save in the next step.
  await library.ensureWavCache(id)
  rmSync(moved)
  // Now the note's file is gone and the new one is not the same recording: both conditions for the
  // trash hold. A folder has no marks to read, which counts as different.
  await library.updateFilePath(id, other())
  expect(trash).toHaveBeenCalledOnce()
  // Where there is no trash, it stays, also beside that of another note of this name.
  const [[trashed]] = trash.mock.calls as [[string]]
  expect([existsSync(trashed), leftSounds.has(trashed)]).toEqual([true, false])
  leftSounds.add(trashed)
})

test.each([
  ['remove', 'has gone', 1],
  ['remove', 'was recorded over', 1],
  ['removeWithFile', 'has gone', 0],
] as const)(
  'the last sound of a note goes to the trash with the note, unless its file was to go (%s, where that %s)',
  async (remove, happened, times) => {
    const trash = vi.spyOn(shell, 'trashItem').mockResolvedValue()
    const path = join(folder, 'tidied away.flac')
    copyFileSync(short, path)
    const { id, wavFilePath } = await add(path)
    seedRun({ mediaId: id, transcripts: segmentsOf('hello') })
    // In the second case a file is still there under the name, but it is longer and not the note's
    // own, so the cached sound is the last of the recording all the same.
    if (happened === 'has gone') rmSync(path)
    else copyFileSync(long, path)
    await library[remove](id)
    // Whether or not the sound was saved, its place in the cache is empty afterwards.
    expect([trash.mock.calls.length, existsSync(wavFilePath)]).toEqual([times, false])
  },
)

test('the last sound of a note goes to the trash, also when the cache is tidied before the disk of its file answers', async () => {
  const trash = vi.spyOn(shell, 'trashItem').mockResolvedValue()
  // `/dev/shm` is a file system of its own on Linux, so this disk can be held up apart from the
  // one with the other files.
  const disk = mkdtempSync('/dev/shm/qm-library-')
  onTestFinished(() => rmSync(disk, { recursive: true }))
  pathAccess.remember([disk], 'drop')
  copyFileSync(short, join(disk, 'talk.flac'))
  const { id, filePath, wavFilePath } = await add(join(disk, 'talk.flac'))
  rmSync(filePath)
  // An access time of one second after the epoch makes the WAV look long unused to whoever tidies
  // the cache; its modification time stays.
  utimesSync(wavFilePath, 1, statSync(wavFilePath).mtime)
  let answer = () => {}
  // Takes the disk's turn and ends only when `answer` is called, so that looks at the note's file
  // have to wait behind it.
  void lookInTurn(filePath, () => new Promise<void>((resolve) => (answer = resolve)))
  // Up to its first await `remove` runs at once: the note is already marked as deleted and its WAV
  // already held by `keep` when the tidying starts on the next line.
  const removal = library.remove(id)
  await audioCacheManager.maintainNow()
  answer()
  await removal
  expect(trash).toHaveBeenCalledOnce()
})

test('a note lasts as long as the sound of its file, which may state the length of its first piece alone', async () => {
  const joined = join(folder, 'joined.flac')
  // Two whole FLAC files in a row: the header in front speaks of 3 seconds, while decoding gives
  // 6. With precision 0 the result may be off by less than half a second.
  writeFileSync(joined, Buffer.concat([readFileSync(long), readFileSync(long)]))
  expect((await add(joined)).fileDuration).toBeCloseTo(6, 0)
})

test('a rebind takes the length of the new file, and whether it has a picture', async () => {
  // A stated `isVideo` wins over what the file shows, so the note starts with a wrong value that
  // the rebind has to correct.
  const { id } = await add(short, { isVideo: true })
  await library.updateFilePath(id, long)
  expect(await library.getOne(id)).toMatchObject({ fileDuration: 3, isVideo: false })
})

test('a rebind never deletes a media file that was its own WAV', async () => {
  // This sound is usable as it is, so the note's WAV path is the media file itself, and clearing
  // the cached sound by that path would delete the user's recording.
  const ready = sound('ready.wav', 1)
  const { id, wavFilePath } = await add(ready)
  await library.updateFilePath(id, long)
  expect([wavFilePath, existsSync(ready)]).toEqual([ready, true])
})

test('a live session is saved as a finished run, without its blank segments', async () => {
  const params = { engine: 'sherpa-onnx', sherpaOnnxModel: SherpaOnnxModel.EnglishZipformer } as const
  // The first segment is found in the translations by its id, the others by their text.
  // `constructor` is a name that every plain object inherits: looked up in a `Map` it finds
  // nothing and gives an empty line.
  const segments = [{ id: 'a', text: 'one', start: 0, stop: 5 }, ...segmentsOf(' ', 'two', 'constructor')]
  const translatedBy = { service: 'DeepL', sourceLang: 'auto', targetLang: 'es', modelKey: null }
  const data = { ...newMedia(short), name: '', params, realtimePreset: 'meeting', translatedBy }
  const { currentRunHistory: run } = await library.addOneRealtime(data, segments, { a: 'uno', two: 'dos' }, 'log')
  // Two of the three lines that remain have a translation, so the state is partial at 67 percent.
  // The empty name turns into `un title`, and the scene has added its preset to the advances.
  expect(run).toMatchObject({
    isFinished: true,
    runDuration: 1.25,
    translation: ['uno', 'dos', ''],
    translationMeta: { ...translatedBy, status: 'partial', progress: 67 },
    params: { engine: 'sherpa-onnx', name: 'un title', realtime: { advances: { vadPreset: 'meeting' } } },
  })
  expect((await library.getAllLight(1))[0]?.currentRunHistory?.params).toEqual({
    version: 1,
    engine: 'sherpa-onnx',
    model: 'en-zipformer-onnx',
    language: 'en',
    vocalSeparation: false,
    advances: { vadMode: 'silero' },
  })
  // The offsets are those of the segment, not converted to another unit.
  expect(JSON.parse(outcomeOf(run!.id)!.runResult!).transcription[0]).toEqual({
    text: 'one',
    offsets: { from: 0, to: 5 },
  })
})

test('the list is light and follows changes; the full record sums up its current run', async () => {
  const [first, second] = [seedMedia({ spaceId: 9, summary: 'stored' }), seedMedia({ spaceId: 9, updatedAt: '2020' })]
  // The current run is the oldest of three. One of the others is deleted, which leaves a count of
  // 2, and the newest must not take its place.
  const run = seedRun({
    mediaId: first.id,
    transcripts: segmentsOf('x'),
    editTranscripts: segmentsOf('a', 'b'.repeat(200)),
  })
  seedRun({ mediaId: first.id, deleted: true })
  seedRun({ mediaId: first.id })
  await library.updateCurrentRunHistoryId(first.id, run.id)
  // One of two lines has text, hence the progress of 50.
  await runHistoryAction.setTranslationState(run.id, ['', 'B'], { status: 'partial' } as TranslationMeta)
  await runHistoryAction.setSpeakerDiarizationResult(run.id, { speakers: [], turns: [], meta: { speakerCount: 3 } })

  expect(await library.getAllLight(9)).toMatchObject([
    {
      id: first.id,
      summary: 'stored',
      runHistoryNumber: 2,
      currentRunHistory: {
        ...{ id: run.id, isFinished: true, speakerCount: 3 },
        translation: { status: 'partial', progress: 50 },
      },
    },
    { id: second.id, runHistoryNumber: 0, currentRunHistory: null },
  ])
  // The full record sums up the edited words, not the stored summary: `a`, a blank and 148 times
  // `b` make the 150 characters at which it is cut.
  expect((await library.getOne(first.id)).summary).toBe(`a ${'b'.repeat(148)}`)
  expect((await library.getAllLight(0)).every(({ spaceId }) => spaceId === 0)).toBe(true)
  await library.remove(first.id)
  expect(await library.getRecentMedia(10, 9)).toMatchObject([{ id: second.id }])
})

// A link is kept because `lstat` looks at the link itself, which is no regular file. The database
// is one, but is protected; it exists already, so nothing is created for it.
test.each<[string, string, (path: string) => unknown]>([
  ['file', 'removed', (path) => writeFileSync(path, '')],
  ['nothing', 'missing', () => {}],
  ['folder', 'kept', (path) => mkdirSync(path)],
  ['link', 'kept', (path) => symlinkSync(short, path)],
  ['../data/media-note.db', 'kept', () => {}],
])('deleting a note with its file: %s is %s', async (name, file, create) => {
  const filePath = join(folder, name)
  create(filePath)
  const { id } = seedMedia({ filePath })
  expect(await library.removeWithFile(id)).toEqual({ file, filePath })
  expect(existsSync(filePath)).toBe(file === 'kept')
  await expect(library.getOne(id)).rejects.toThrow('[DB_ACTION] Media not found')
})

test('a file on a drive that is not connected does not count as deleted', async () => {
  // The folder is missing along with the file. Only when the folder is there does a missing file
  // count as `missing`.
  const filePath = join(folder, 'unplugged', 'talk.mp3')
  expect(await library.removeWithFile(seedMedia({ filePath }).id)).toEqual({ file: 'kept', filePath })
})

test.runIf(CONFIG.isLinux)('a file that others put in the place of the deleted one stays', async () => {
  const [own, moved] = [join(folder, 'own'), join(folder, 'moved')]
  const filePath = join(own, 'talk.mp3')
  const fill = () => {
    mkdirSync(own)
    writeFileSync(filePath, '')
  }
  fill()
  const { id } = seedMedia({ filePath })
  // `isProtected` is asked between the look at the file and its deletion, so the mock can swap the
  // folder at just that moment. The deletion goes through the folder that was opened before, and
  // so hits the file that has moved with it.
  vi.spyOn(pathAccess, 'isProtected').mockImplementationOnce(() => {
    renameSync(own, moved)
    fill()
    return false
  })
  expect(await library.removeWithFile(id)).toEqual({ file: 'removed', filePath })
  expect([filePath, join(moved, 'talk.mp3')].map(existsSync)).toEqual([true, false])
})

// Only root can give files to another user. The owner 0 stands for the user's own folder, 4321 for
// somebody else's; the link is foreign in both cases.
test.runIf(CONFIG.isLinux && process.getuid?.() === 0).each([
  ["goes from a drive that is all somebody else's", 4321, 'removed'],
  ['stays where the link leads to a private folder', 0, 'kept'],
])('a file behind a link of others %s', async (_what, owner, file) => {
  const [drive, link] = [join(folder, `drive-${owner}`), join(folder, `link-${owner}`)]
  mkdirSync(drive)
  writeFileSync(join(drive, 'talk.mp3'), '')
  lchownSync(drive, owner, owner)
  symlinkSync(drive, link)
  // `lchownSync` changes the owner of the link and leaves that of the folder behind it, on which
  // the two cases differ.
  lchownSync(link, 4321, 4321)
  const filePath = join(link, 'talk.mp3')
  expect(await library.removeWithFile(seedMedia({ filePath }).id)).toEqual({ file, filePath })
})

test('what a recorder has written under the name of a deleted note since stays, also when it has no clock', async () => {
  const [filePath, next] = [sound('REC0.wav', 1), sound('REC1.wav', 1)]
  // The first note has stored marks of its file. The second is dated long before the file was
  // made.
  const notes = [await add(filePath), seedMedia({ filePath, spaceId: 2, updatedAt: '2001-01-01T00:00:00.000Z' })]
  const { atime, mtime } = statSync(filePath)
  // Keeps the first 100 bytes and replaces the rest, so that the new recording has the length of
  // the old one.
  const other = readFileSync(next).fill('other sound', 100)
  rmSync(filePath)
  writeFileSync(filePath, other)
  // With size and modification time equal to those of the old file, these two no longer tell the
  // recordings apart.
  utimesSync(filePath, atime, mtime)
  expect(await library.removeWithFile(notes[1]!.id)).toEqual({ file: 'shared', filePath })
  expect(await library.removeWithFile(notes[0]!.id)).toEqual({ file: 'changed', filePath })
  expect(existsSync(filePath)).toBe(true)
})

test('a note that nobody has heard takes no recording of another card with it', async () => {
  const [filePath, ofOtherCard] = [sound('CARD0.wav', 1), sound('CARD1.wav', 2)]
  const file = { name: 'CARD0.wav', filePath, isVideo: false, fileDuration: 1, params: defaultWhisperParams }
  const { runs } = await library.addBatch([file], 1)
  // The other recording is older than the note, and renaming keeps its modification time, so that
  // date would not give it away.
  renameSync(ofOtherCard, filePath)
  const { mediaId } = runs[0]!
  expect(await library.removeWithFile(mediaId)).toEqual({ file: 'changed', filePath })
})

test('a file that two notes have goes with the second', async () => {
  const filePath = join(folder, 'shared')
  writeFileSync(filePath, '')
  const [first, second] = [seedMedia({ filePath }), seedMedia({ filePath, spaceId: 2 })]
  // A note of another space protects the file just as well; once deleted, the first note no longer
  // counts, and the second takes the file with it.
  expect(await library.removeWithFile(first.id)).toEqual({ file: 'shared', filePath })
  expect(await library.removeWithFile(second.id)).toEqual({ file: 'removed', filePath })
})
