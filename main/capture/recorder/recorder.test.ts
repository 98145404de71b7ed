/*
 * Drives the recorder, the recovery service and `HeldRecording` against real files, with ffmpeg
 * making the sample sound. `record` hands a test a recorder that has its media but is not yet
 * ended; the test saves, leaves or cancels it, then looks at the folder and at the list of pending
 * sessions. The tests share one folder, session index and config store, and several compare the
 * complete pending list. So a test that leaves a session pending has to cancel or discard it at
 * its end, and one that changes `CONFIG` or the config store has to put that back.
 */
import { execFileSync } from 'node:child_process'
import {
  chmodSync,
  cpSync,
  existsSync,
  lchownSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs'
import { dirname, join } from 'node:path'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { runMigrations } from '@main/core/database/migrate'
import { lookInTurn } from '@main/core/disk-turns'
import { asidePath } from '@main/core/files'
import { mediaAction } from '@main/library/media.action'
import type { PageEnd, Sender } from '@platform'
import { I18nKey } from '@shared/i18n/keys'
import { AudioFileType, RecordingMode } from '@shared/types/enums'
import type { SaveInfo } from '@shared/types/recording'
import { beforeAll, expect, test, vi } from 'vitest'
import { installFfmpeg } from '../../../tests/support/runtime'
import { recordingRecoveryAction } from '../recovery/recording-recovery.action'
import { RecordingRecoveryService, recordingRecoveryService } from '../recovery/recording-recovery.service'
import { recordingRecoveryIndexService } from '../recovery/session-index'
import { HeldRecording, isRecording } from './held-recording'
import { Recorder } from './recorder'
import { checkSaveInfo } from './save-info'
import { recordingStorageAction } from './storage-guard'

// Vitest hoists this above the imports, so the modules under test get the testing platform as
// well.
vi.mock('@platform', () => import('@platform/testing'))

const folder = join(CONFIG.dirs.cacheDir, 'recordings')
let sound: Buffer

/**
 * `more` is spread last, so it can also take a default away: `{ recovery: undefined }` gives a
 * save info without recovery options.
 */
const saveInfo = (name: string, more: Partial<SaveInfo> = {}): SaveInfo => ({
  isSave: true,
  saveLocation: folder,
  tempFileName: `${name}.webm`,
  saveFileName: `${name}.m4a`,
  recordingMode: RecordingMode.Audio,
  recovery: { scene: 'microphone-record', tempFileStrategy: 'central-recovery-dir' },
  ...more,
})

/**
 * Does not wait for the bytes to reach the disk, so a test that needs them there must poll for
 * them. The halves may differ by one byte: 5 bytes are written as 2 and 3.
 */
async function record(info: SaveInfo, media: Buffer = sound): Promise<Recorder> {
  const recorder = new Recorder()
  await recorder.start(info)
  const half = media.length >> 1
  recorder.write(media.subarray(0, half))
  recorder.write(media.subarray(half))
  return recorder
}

const pendingIds = async () => (await recordingRecoveryService.listPendingSessions()).map(({ sessionId }) => sessionId)

beforeAll(async () => {
  // ffmpeg has to be there before the call below that makes the sound. That sound lasts one
  // second, which is the duration the tests check later.
  await Promise.all([installFfmpeg(), runMigrations()])
  const file = join(CONFIG.dirs.cacheDir, 'sound.webm')
  mkdirSync(CONFIG.dirs.cacheDir, { recursive: true })
  const tone = ['-f', 'lavfi', '-i', 'sine=duration=1', '-c:a', 'libopus']
  execFileSync('ffmpeg', ['-v', 'error', ...tone, file])
  sound = readFileSync(file)
})

test('what was stopped before its first sound leaves nothing', async () => {
  // Both halves are empty buffers here, so `write` is called and yet no sound arrives.
  const recorder = await record(saveInfo('nothing'), Buffer.alloc(0))
  expect([await recorder.saveRecordFile(), await pendingIds()]).toEqual([undefined, []])
})

test('a recording is cancelled while some of it is still being written', async () => {
  const recorder = await record(saveInfo('unwanted'))
  await recorder.cancel()
  expect([existsSync(recorder.saveTempFilePath!), await pendingIds()]).toEqual([false, []])
})

// The two m4a recordings compete for one name, while the wav has its own. The test ends by
// counting the whole folder, so the tests before it must leave no file there.
test('two recordings with one name both survive, each in its own format', async () => {
  const recorders = [
    await record(saveInfo('talk')),
    await record(saveInfo('talk', { recovery: undefined })),
    await record(saveInfo('talk', { saveFileName: 'talk.wav', audioArchivePreset: 'lossless' })),
  ]
  // Saved at the same moment, so either m4a recording may get the plain name. Hence the sorting
  // below, where "talk-2.m4a" comes first because "-" sorts before ".".
  const paths = await Promise.all(recorders.map((recorder) => recorder.saveRecordFile()))
  expect(paths.toSorted()).toEqual(['talk-2.m4a', 'talk.m4a', 'talk.wav'].map((name) => join(folder, name)))
  for (const path of paths) expect((await ffmpegAction.getMediaInfo(path!)).duration).toBeCloseTo(1, 0)
  // The first four bytes show that the content is a wav file, and not just its extension.
  expect(readFileSync(join(folder, 'talk.wav'), 'latin1').slice(0, 4)).toBe('RIFF')
  // Nothing is left of the temporary files, nor of their records.
  expect([readdirSync(folder).length, await pendingIds()]).toEqual([3, []])
})

test('a recording that is left behind is offered, and recovered in its format beside what is there', async () => {
  const info = saveInfo('left', { saveFileName: 'left.wav', audioArchivePreset: 'lossless' })
  const recorder = await record(info)
  const { sessionId } = recorder.recoverySession!
  // While the recorder still runs, its session is neither offered nor open to being discarded.
  expect(await pendingIds()).toEqual([])
  expect(await recordingRecoveryService.discardSessions([sessionId])).toMatchObject({ discarded: [] })

  await recorder.leave('page-closed')
  // Takes the first recovered name, so that the recovery has to go on to "left-Recovered-2.wav".
  writeFileSync(join(folder, 'left-Recovered.wav'), '')
  expect(await recordingRecoveryService.listPendingSessions()).toMatchObject([
    { sessionId, tempFileSize: sound.length },
  ])
  // The unknown id is reported under `failed` and does not keep the other session from being
  // recovered.
  const { recovered, failed } = await recordingRecoveryService.recoverSessions([sessionId, 'nobody'])
  const outputPath = join(folder, 'left-Recovered-2.wav')
  expect(recovered).toEqual([{ sessionId, outputPath, outputDirectoryPath: folder, mediaId: expect.any(Number) }])
  expect(failed).toEqual([{ sessionId: 'nobody', message: 'Recovery session not found' }])
  expect(readFileSync(outputPath, 'latin1').slice(0, 4)).toBe('RIFF')
  expect([await pendingIds(), existsSync(recorder.saveTempFilePath!)]).toEqual([[], false])
})

test('a page that was reloaded is offered its recording at once', async () => {
  const held = new HeldRecording<Recorder>()
  let reload: (why: PageEnd) => void = () => {}
  // Catches the listener that `begin` registers, so that the test can play the page's end itself.
  // The function it returns stands in for the one that stops the watching.
  const onGone = (listener: typeof reload) => {
    reload = listener
    return () => {}
  }
  const recorder = await held.begin({ onGone } as Sender, () => record(saveInfo('reloaded')))
  const { sessionId } = recorder.recoverySession!
  // The listener starts `leave` and does not wait for it, so the recording may still be on its way
  // out when the list is asked for.
  reload('reloaded')
  expect(await recordingRecoveryAction.listPending()).toMatchObject({ value: [{ sessionId }] })
  await recorder.cancel()
})

test('a recording runs until its file is made, so that quitting asks first', async () => {
  const held = new HeldRecording<Recorder>()
  await held.begin({ onGone: () => () => {} } as unknown as Sender, () => record(saveInfo('asked')))
  // Not awaited yet. `finish` has already let go of the recording, and it is the count of endings
  // that keeps `isRecording` true. The array below is evaluated from left to right: once before
  // the save settles and once after.
  const saving = held.finish((recorder) => recorder.saveRecordFile())
  expect([isRecording(), await saving, isRecording()]).toEqual([true, join(folder, 'asked.m4a'), false])
})

test('a recording of bare samples is recovered too', async () => {
  const session = await recordingRecoveryService.createSession({
    ...saveInfo('bare'),
    scene: 'realtime-app',
    finalFileName: 'bare.m4a',
    rawPcm: { sampleRate: 16_000, channels: 1, sampleFormat: 's16le' },
  })
  // 64,000 bytes at 16,000 samples a second, one channel and two bytes a sample make the two
  // seconds expected below.
  writeFileSync(session.tempFilePath, Buffer.alloc(64_000))
  await recordingRecoveryService.leaveSession(session.sessionId, 'quit')
  const { recovered } = await recordingRecoveryService.recoverSessions([session.sessionId])
  expect((await ffmpegAction.getMediaInfo(recovered[0]!.outputPath)).duration).toBeCloseTo(2, 0)
})

// The first fault breaks the file stream, reached through `Reflect.get` because it is private. The
// second needs no action, as the bytes written below are no media and the conversion fails on
// them.
test.each([
  [
    'a disk that fills',
    (recorder: Recorder) => void Reflect.get(recorder, 'stream').destroy(new Error('ENOSPC')),
    'ENOSPC',
  ],
  ['media that cannot be converted', () => {}, /Invalid data/],
])('%s fails the save, and keeps what was recorded', async (_fault, breakIt, message) => {
  const onFatalWriteError = vi.fn()
  const recorder = new Recorder({ onFatalWriteError })
  await recorder.start(saveInfo('broken'))
  recorder.write(Buffer.alloc(5000, 'x'))
  // Waits until the bytes are in the file, so that the broken stream cannot take them along.
  await expect.poll(() => readFileSync(recorder.saveTempFilePath!)).toHaveLength(5000)
  breakIt(recorder)
  // Two saves at once must not report the failure twice: the callback is expected once for the
  // broken stream, and not at all for a failed conversion.
  await expect(Promise.all([recorder.saveRecordFile(), recorder.saveRecordFile()])).rejects.toThrow(message)
  expect(onFatalWriteError).toHaveBeenCalledTimes(message === 'ENOSPC' ? 1 : 0)
  const [pending] = await recordingRecoveryService.listPendingSessions()
  expect(pending).toMatchObject({ status: 'failed', lastError: expect.stringMatching(message) })

  // A failed session can still be cancelled, and its temporary folder goes with it.
  await recorder.cancel()
  expect([await pendingIds(), existsSync(pending!.tempDirPath!)]).toEqual([[], false])
})

test.each([
  ['a final file', folder],
  ['a recovered one', join(folder, 'elsewhere')],
])('what a killed application had written of %s is gone at the next start', async (_what, target) => {
  const recorder = await record(saveInfo('killed'))
  const { sessionId } = recorder.recoverySession!
  if (target !== folder) {
    await recorder.leave('quit')
    // A conversion that never settles leaves the recovery as a killed application would: begun,
    // with its target folder known, and not ended.
    const converting = vi.spyOn(ffmpegAction, 'convertToAudioArchive').mockReturnValueOnce(new Promise(() => {}))
    void recordingRecoveryService.recoverSessions([sessionId], { targetDirectory: target })
    await expect.poll(() => converting).toHaveBeenCalled()
  } else await recordingRecoveryService.markFinalizing(sessionId)
  // Two calls for one path give two different names, so both files can lie side by side.
  const [old, young] = [asidePath(join(target, 'a.m4a')), asidePath(join(target, 'a.m4a'))]
  const foreign = join(target, '.partial-drafts')
  for (const path of [old, young, foreign]) writeFileSync(path, '')
  // Age and name both count. The old partial file goes, the young one stays because it may still
  // be in use, and the foreign one stays although it is just as old.
  for (const path of [old, foreign]) utimesSync(path, 0, 0)
  // A new service stands for the next start of the application. The leftovers have to be gone by
  // the time it answers.
  const pending = await new RecordingRecoveryService().listPendingSessions()
  expect(pending).toContainEqual(expect.objectContaining({ sessionId }))
  expect([old, young, foreign].map((path) => existsSync(path))).toEqual([false, true, true])
  await recorder.cancel()
})

test('in a copy of the data folder, an interrupted recording is a copy too', async () => {
  const recorder = await record(saveInfo('copied'))
  const { sessionId, tempFilePath } = recorder.recoverySession!
  await recorder.leave('quit')
  const copy = join(folder, 'copy')
  const [from, to] = [dirname(CONFIG.dirs.appDir), copy].map((userData) => join(userData, 'recovery')) as [
    string,
    string,
  ]
  cpSync(from, to, { recursive: true })
  // The copied records still hold paths into the original folder. This move tells the service
  // where those paths lie now, so that discarding touches the copy.
  CONFIG.moves = [{ from, to }]
  const result = await new RecordingRecoveryService(copy).discardSessions([sessionId])
  // Put back before `pendingIds` runs, because that asks about the original folder.
  CONFIG.moves = []
  expect([result.discarded, existsSync(tempFilePath), await pendingIds()]).toEqual([[sessionId], true, [sessionId]])
  expect(existsSync(tempFilePath.replace(from, to))).toBe(false)
  await recorder.cancel()
})

test('a recording whose page goes while its file is made is a note all the same', async () => {
  const held = new HeldRecording<Recorder>()
  let isGone = false
  const page = { onGone: () => () => {}, isGone: () => isGone } as unknown as Sender
  const recorder = await held.begin(page, () => record(saveInfo('orphan')))
  const saving = held.save(RecordingMode.Audio, () => recorder.saveRecordFile())
  // The page goes after `save` has begun. `save` keeps hold of the page before it lets go of the
  // recording, and asks whether it is gone once the file is made.
  isGone = true
  const filePath = await saving
  expect(await mediaAction.getAllLight()).toContainEqual(expect.objectContaining({ filePath }))
})

test('a recording that cannot be deleted is offered for that again', async () => {
  const recorder = await record(saveInfo('stuck'))
  const { sessionId, tempFilePath } = recorder.recoverySession!
  rmSync(tempFilePath)
  // A folder in place of the file makes the deletion fail, so `cancel` rejects and the session
  // stays in the list. Once nothing is left at that path, the session drops out without another
  // `cancel`.
  mkdirSync(tempFilePath)
  await expect(recorder.cancel()).rejects.toThrow()
  expect(await pendingIds()).toEqual([sessionId])
  rmSync(tempFilePath, { recursive: true })
  expect(await pendingIds()).toEqual([])
})

test('a recording whose temporary file cannot be deleted is saved all the same', async () => {
  const recorder = await record(saveInfo('lingering'))
  const { sessionId, tempFilePath } = recorder.recoverySession!
  // Kept from before the spy, so that the mock can run the real conversion first. The output is
  // then complete when the temporary file turns into something that cannot be deleted.
  const convert = ffmpegAction.convertToAudioArchive
  vi.spyOn(ffmpegAction, 'convertToAudioArchive').mockImplementationOnce(async (...conversion) => {
    await convert(...conversion)
    rmSync(tempFilePath)
    mkdirSync(tempFilePath)
  })
  expect(await recorder.saveRecordFile()).toBe(join(folder, 'lingering.m4a'))
  expect(await pendingIds()).toEqual([sessionId])
  rmSync(tempFilePath, { recursive: true })
  // The recording is already saved, but its session stayed pending because of the leftover.
  // Recovering it now clears that session.
  await recordingRecoveryService.recoverSessions([sessionId])
  expect(await pendingIds()).toEqual([])
})

test('a saved recording is offered at the next start unless it became a note, also if that was removed', async () => {
  const paths: (string | undefined)[] = []
  for (const name of ['forgotten', 'noted']) paths.push(await (await record(saveInfo(name))).saveRecordFile())
  const [forgotten, noted] = paths as [string, string]
  const { id } = await mediaAction.addOne({ name: 'noted', filePath: noted, fileType: AudioFileType.Recording })
  // Having been a note once is enough: removing the note must not bring the recording back as
  // forgotten.
  await mediaAction.remove(id)
  // A full disk takes no shorter index.
  vi.spyOn(recordingRecoveryIndexService, 'removeSession').mockRejectedValueOnce(new Error('ENOSPC'))
  const next = new RecordingRecoveryService()
  const pending = await next.listPendingSessions()
  const offered = pending.map(({ finalFilePath }) => finalFilePath)
  // Looks for its own two paths and not at the whole list, as recordings that earlier tests saved
  // without a note may be offered too.
  expect([offered.includes(forgotten), offered.includes(noted)]).toEqual([true, false])
  const { recovered } = await next.recoverSessions([pending.find((one) => one.finalFilePath === forgotten)!.sessionId])
  // The file is already in its place, so recovery answers that same path and no "-Recovered" name.
  expect(recovered).toMatchObject([{ outputPath: forgotten }])
})

test('a saved recording that did not become a note is offered once its disk is back', async () => {
  const [disk, pulledOut] = [join(folder, 'stick'), join(folder, 'pulled-out')]
  const recorder = await record(saveInfo('away', { saveLocation: join(disk, 'talks') }))
  const { sessionId } = recorder.recoverySession!
  await recorder.saveRecordFile()
  renameSync(disk, pulledOut)
  // Marks the path as a disk, so that its absence means a disk that is away and not a recording
  // that was deleted. The session is then held back but kept, and the same service offers it when
  // the folder returns.
  configStore.setValue('watchedDisks', [disk])
  const next = new RecordingRecoveryService()
  const isOffered = async () => (await next.listPendingSessions()).some((one) => one.sessionId === sessionId)
  expect(await isOffered()).toBe(false)
  expect(await next.recoverSessions([sessionId])).toMatchObject({ recovered: [], failed: [{ sessionId }] })
  renameSync(pulledOut, disk)
  expect(await isOffered()).toBe(true)
  configStore.setValue('watchedDisks')
})

// Giving the link to another user takes root. Where `getuid` does not exist, as on Windows, the
// test is skipped.
test.runIf(process.getuid?.() === 0)(
  'where others may write to the save folder, no other file of the user is saved or deleted for a recording',
  async () => {
    const [team, diary] = [join(folder, 'team'), join(folder, 'diary.webm')]
    mkdirSync(team, { recursive: true })
    // Set separately, because the umask would cut down a mode given to `mkdirSync`.
    chmodSync(team, 0o777)
    writeFileSync(diary, sound)
    const recovery = { scene: 'microphone-record', tempFileStrategy: 'save-location-temp-dir' } as const
    const recorder = await record(saveInfo('talk', { saveLocation: team, recovery }))
    const { sessionId, tempFilePath, sessionFilePath } = recorder.recoverySession!
    renameSync(tempFilePath, `${tempFilePath}.away`)
    // The temporary path now leads to the diary through a link that belongs to another user.
    // Saving must refuse it and not follow it.
    symlinkSync(diary, tempFilePath)
    lchownSync(tempFilePath, 4321, 4321)
    await expect(recorder.saveRecordFile()).rejects.toThrow(I18nKey.error.pathNotAllowed)

    const stored = JSON.parse(readFileSync(sessionFilePath, 'utf8'))
    // Next the stored record itself names the diary as its temporary file. Discarding the session
    // must leave the diary where it is.
    writeFileSync(sessionFilePath, JSON.stringify({ ...stored, tempFilePath: diary }))
    await recordingRecoveryService.discardSessions([sessionId])
    expect([readdirSync(team), existsSync(diary)]).toEqual([['.quillmere-temp'], true])
  },
)

test('records that change at the same moment all stay in the index', async () => {
  const recorders = await Promise.all(['a', 'b', 'c', 'd'].map((name) => record(saveInfo(name))))
  // The sessions are begun together and left together, and each change goes to the same index. An
  // update that overwrote another would lose an id from the list below.
  await Promise.all(recorders.map((recorder) => recorder.leave('quit')))
  const ids = await pendingIds()
  expect(ids.toSorted()).toEqual(recorders.map(({ recoverySession }) => recoverySession!.sessionId).toSorted())
  expect((await recordingRecoveryService.discardSessions(ids)).discarded).toEqual(ids)
  // Lists the recorders whose temporary folder is still there, so an empty result means that all
  // are gone.
  expect(recorders.filter(({ recoverySession }) => existsSync(recoverySession!.tempDirPath!))).toEqual([])
})

// Each row spoils one field of an otherwise valid save info. `checkSaveInfo` throws the refusal,
// while the storage action answers with it.
test.each([
  ['a folder that nobody chose', { saveLocation: '/etc' }],
  ['a name that leaves the folder', { saveFileName: '../talk.m4a' }],
  ['a temporary file that starts programs', { tempFileName: 'talk.desktop' }],
  ['a hidden file', { tempFileName: '.profile.webm' }],
])('a page cannot record into %s', async (_place, more) => {
  const info = saveInfo('talk', more)
  expect(() => checkSaveInfo(info)).toThrow(I18nKey.error.pathNotAllowed)
  expect(await recordingStorageAction.validate(info)).toMatchObject({ messageKey: I18nKey.error.pathNotAllowed })
})

test('nothing is saved into the empty folder that a disk has left, and the recording is offered', async () => {
  const disk = join(folder, 'disk')
  const info = saveInfo('away', { saveLocation: join(disk, 'talks') })
  const recorder = await record(info)
  // Removes the save folder but leaves `disk` itself, like a mount point without its disk. Making
  // the folder anew would put the file in the wrong place, so `disk` has to stay empty.
  rmSync(info.saveLocation, { recursive: true })
  configStore.setValue('watchedDisks', [disk])
  const refusal = I18nKey.error.diskMissing
  await expect(recorder.saveRecordFile()).rejects.toThrow(refusal)
  await expect(record(info)).rejects.toThrow(refusal)
  // One session is left, that of the first recorder. The refused second start adds none.
  const left = await pendingIds()
  expect([left.length, readdirSync(disk)]).toEqual([1, []])
  configStore.setValue('watchedDisks')
  await recordingRecoveryService.discardSessions(left)
})

test.runIf(CONFIG.isLinux)('a folder whose disk hangs is refused, so that another one can take its place', async () => {
  vi.useFakeTimers()
  // This look never ends, so the check that follows has to wait behind it for the same path. The
  // fake timers let its time run out at once, and they are in place before the check sets its own.
  void lookInTurn('/dev/shm/talks', () => new Promise(() => {}))
  const checking = recordingStorageAction.validate(saveInfo('talk', { saveLocation: '/dev/shm/talks' }))
  await vi.advanceTimersByTimeAsync(60_000)
  vi.useRealTimers()
  expect(await checking).toMatchObject({ reason: 'target_not_writable', messageKey: I18nKey.error.diskMissing })
})

test('a file in place of the folder is refused before anything is made', async () => {
  const saveLocation = join(CONFIG.dirs.cacheDir, 'a-file')
  writeFileSync(saveLocation, '')
  const info = saveInfo('talk', { saveLocation })
  const messageKey = I18nKey.recording.errors.saveDirectoryNotFolder
  const refusal = { valid: false, reason: 'target_not_directory', path: saveLocation, messageKey }
  // The action answers with the refusal, while `start` throws its message key, before a session is
  // registered.
  expect(await recordingStorageAction.validate(info)).toEqual(refusal)
  await expect(new Recorder().start(info)).rejects.toThrow(messageKey)
  expect(await pendingIds()).toEqual([])
})
