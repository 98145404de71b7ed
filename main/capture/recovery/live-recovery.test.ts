/*
 * Runs recovery against real files, a real database and ffmpeg, to show what survives when the
 * application dies during a recording. Before each test one service creates a session, fills its
 * temporary file with sound and keeps a spoken line with its translation. The tests then recover
 * through a fresh service, which shares nothing with the first but the disk. They cover a plain
 * crash, a file already saved, a drive that is away, and a file that cannot be examined.
 */
import { execFileSync } from 'node:child_process'
import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, statSync, symlinkSync } from 'node:fs'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { runMigrations } from '@main/core/database/migrate'
import { mediaAction } from '@main/library/media.action'
import { spaceAction } from '@main/library/space.action'
import { RecordingMode, WhisperModel } from '@shared/types/enums'
import type { RecordingRecoverySession } from '@shared/types/recording'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { installFfmpeg } from '../../../tests/support/runtime'
import { RecordingRecoveryService } from './recording-recovery.service'

// Vitest hoists this above the imports, so the modules under test load the testing platform too.
vi.mock('@platform', () => import('@platform/testing'))

const drive = join(CONFIG.dirs.cacheDir, 'drive')
const words = { id: 'a', text: 'Hello.', start: 10, stop: 90 }
/**
 * Two seconds of sound. The "-f ogg" before the path sets the container, so the file's extension,
 * .webm or .m4a, does not matter.
 */
const tone = (path: string) =>
  execFileSync('ffmpeg', ['-v', 'error', '-f', 'lavfi', '-i', 'sine=duration=2', '-f', 'ogg', path])

/** An application that starts anew knows only what is on the disk. */
let service: RecordingRecoveryService
let session: RecordingRecoverySession

beforeAll(async () => {
  await Promise.all([runMigrations(), installFfmpeg()])
  await spaceAction.addOne({ name: 'Work' })
})
beforeEach(async () => {
  mkdirSync(drive, { recursive: true })
  service = new RecordingRecoveryService()
  session = await service.createSession({
    scene: 'realtime-app',
    recordingMode: RecordingMode.Audio,
    saveLocation: drive,
    tempFileName: 'talk.webm',
    finalFileName: 'talk.m4a',
    tempFileStrategy: 'save-location-temp-dir',
  })
  tone(session.tempFilePath)
  service.keepText(session, { params: { engine: 'whisper-realtime', model: WhisperModel.Tiny }, spaceId: 2 })
  service.addText(session.sessionId, { segment: words })
  service.addText(session.sessionId, { translationMap: { a: 'Hallo.' } })
  // addText is not awaited, so the test waits until the later of the two entries is on the disk.
  // Without this, the fresh service could start before there is any text to read.
  const written = join(CONFIG.dirs.appDir, '..', 'recovery', 'texts', `${session.sessionId}.jsonl`)
  await expect.poll(() => existsSync(written) && readFileSync(written, 'utf8')).toContain('Hallo.')
})

async function recoverNext() {
  const next = new RecordingRecoveryService()
  // The session of beforeEach was created first and is listed first, also where a test adds a
  // second one.
  const [pending] = await next.listPendingSessions()
  // Whoever recovers it looks at another space, which has been removed meanwhile.
  const { recovered } = await next.recoverSessions([pending!.sessionId], { spaceId: 77 })
  const { currentRunHistory: run, ...media } = await mediaAction.getOne(recovered[0]!.mediaId)
  expect(run).toMatchObject({ transcripts: [words], translation: ['Hallo.'], isFinished: true })
  expect(media.spaceId).toBe(1)
  return { next, pending, media }
}

test('what was said until the application was killed is in the note of its recording', async () => {
  const { next, media } = await recoverNext()
  // closeTo with 0 digits accepts a difference below half a second, as encoding may shift the
  // length a little.
  expect(media).toMatchObject({ filePath: join(drive, 'talk-Recovered.m4a'), fileDuration: expect.closeTo(2, 0) })
  expect(await next.listPendingSessions()).toEqual([])
})

test('a recording that was saved, but is no note yet, becomes one with the file that it got', async () => {
  const filePath = join(drive, 'talk-2.m4a')
  tone(filePath)
  // Marks the session as saved without making a note, so it stays pending. Recovery must then use
  // this very file and its size, not make another from the temporary one.
  await service.completeSession(session.sessionId, filePath)
  const { pending, media } = await recoverNext()
  expect([pending!.tempFileSize, media.filePath]).toEqual([statSync(filePath).size, filePath])
})

test.each(['no folder', 'an empty folder'])(
  'a drive that leaves %s takes only the sound, which is offered when it is back',
  async (left) => {
    // No text is kept for this second session, so without its sound there is nothing to make a
    // note from.
    const silent = await service.createSession({
      ...session,
      mimeType: undefined,
      tempFileStrategy: 'save-location-temp-dir',
    })
    tone(silent.tempFilePath)
    const unplugged = `${drive}-unplugged`
    // Renaming takes the files away without harming them. What is left at the path is nothing or
    // an empty folder, the two cases of the table.
    renameSync(drive, unplugged)
    if (left === 'an empty folder') mkdirSync(drive)
    const { next, pending, media } = await recoverNext()
    // The note is made from the text alone: the size is 0, and the path names where the sound
    // belongs once it can be saved.
    expect([pending!.tempFileSize, media.filePath]).toEqual([0, join(drive, 'talk.m4a')])
    expect((await next.recoverSessions([silent.sessionId])).recovered).toEqual([])
    // Both sessions are hidden while the drive is away, but not forgotten: they are listed again
    // below, even the one that already has a note.
    expect(await next.listPendingSessions()).toEqual([])
    // Whatever stands at the path must go before the drive is renamed back; force allows for there
    // being nothing.
    rmSync(drive, { recursive: true, force: true })
    renameSync(unplugged, drive)
    const back = [session, silent].map(({ sessionId }) => sessionId)
    expect((await next.listPendingSessions()).map(({ sessionId }) => sessionId)).toEqual(back)
    // Sessions outlive a test, and one left here would be the first that the next recoverNext
    // picks up.
    await next.discardSessions(back)
    rmSync(drive, { recursive: true })
  },
)

test('a recording that cannot be looked at stays where it is', async () => {
  const silent = await service.createSession({
    ...session,
    mimeType: undefined,
    tempFileStrategy: 'central-recovery-dir',
  })
  // A link to itself makes stat fail with ELOOP instead of ENOENT, so the file is neither readable
  // nor known to be missing.
  symlinkSync(silent.tempFilePath, silent.tempFilePath)
  const next = new RecordingRecoveryService()
  // This listing meets the broken link and must not drop the session. Then a real file takes its
  // place, and the same service has to offer it.
  await next.listPendingSessions()
  rmSync(silent.tempFilePath)
  tone(silent.tempFilePath)
  expect(await next.listPendingSessions()).toContainEqual(expect.objectContaining({ sessionId: silent.sessionId }))
  await next.discardSessions([session, silent].map(({ sessionId }) => sessionId))
})
