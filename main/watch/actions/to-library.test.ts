/*
 * Checks how transcribed tasks become notes in the library, and what happens to their recordings
 * then. Nothing is transcribed here: `transcribed` makes a real sound file, stores a completed
 * task with fixed words and adds the WAV copy an engine would have read. The tests then act
 * through `watchAction` and look at the resulting notes and at the files on disk. The database and
 * FFmpeg must be ready before any of that, which `beforeAll` sees to.
 */
import { existsSync, mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { CONFIG } from '@main/core/config'
import { runMigrations } from '@main/core/database/migrate'
import { readMarks } from '@main/core/same-file'
import { mediaAction } from '@main/library/media.action'
import { linkHistoryAction } from '@main/link/history/link-history.action'
import { fieldsOf } from '@main/watch/intake/known-files'
import { watchConfigDb } from '@main/watch/tables/watch-config-db'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { watchAction as action } from '@main/watch/watch.action'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { MlEngineAsrModel } from '@shared/models/ml-engine-models'
import { WhisperModel } from '@shared/types/enums'
import { WatchTaskStatus } from '@shared/types/record-status'
import type { TranscribeParams } from '@shared/types/whisper'
import { beforeAll, expect, test, vi } from 'vitest'
import { segmentsOf } from '../../../tests/support/library'
import { recordSpeech, SENTENCES } from '../../../tests/support/librivox'
import { installFfmpeg } from '../../../tests/support/runtime'

// Vitest lifts this above the imports, so the modules loaded there already get the testing
// platform.
vi.mock('@platform', () => import('@platform/testing'))

const folder = join(dirname(CONFIG.dirs.appDir), 'watched')
const whisper = { ...defaultWhisperParams, model: WhisperModel.Base, isUseGPU: false }
const mlEngine = { version: 1, engine: 'ml-engine-asr', model: MlEngineAsrModel.Parakeet, language: 'en' }

// The parent folder has to exist before `transcribed` runs, as `mkdtempSync` does not create
// missing parents.
beforeAll(async () => {
  await Promise.all([runMigrations(), installFfmpeg()])
  mkdirSync(folder)
})

/** A task that has been transcribed, with its file and the copy that the engine read. */
async function transcribed(fileName: string, params: object = whisper) {
  // A fresh folder per call, so equal file names in different tests do not meet.
  const folderPath = mkdtempSync(join(folder, 'talks-'))
  const filePath = await recordSpeech(join(folderPath, fileName), [SENTENCES[1]])
  const whisperParams = params as TranscribeParams
  const { id: watchConfigId } = watchConfigDb.create({ folderPath, name: 'Talks', whisperParams })
  // Must follow the recording, since the marks are read from the file on disk; the `!` relies on
  // that.
  const file = fieldsOf({ path: filePath, ...(await readMarks(filePath))! })
  const words = { status: WatchTaskStatus.Completed, transcripts: segmentsOf('hello') }
  const { id } = watchTaskDb.create({ watchConfigId, ...file, ...words, fileDuration: 3 })
  // The name of the copy contains the task's id, so the row is created first and gets the path in
  // a second step.
  const wavFilePath = await ffmpegAction.convertToWavWithName(filePath, `watch-${id}-v1`)
  watchTaskDb.update(id, { wavFilePath })
  return { id, filePath }
}

const noteOf = (mediaId: number) => mediaAction.getOne(mediaId)

// Each row has the name, the parameters stored with the folder, and the part of them that the
// note's run must show.
test.each([
  ['whisper', whisper, { engine: 'whisper', model: WhisperModel.Base }],
  ['the ML engine', mlEngine, { engine: 'ml-engine-asr', model: MlEngineAsrModel.Parakeet }],
])(
  'a transcript of %s becomes a note, and each answer to the question about it does what it says',
  async (name, params, shown) => {
    const { id } = await transcribed(`${name}.mp3`, params)
    const created = await action.taskExportToNote(id, 1)
    const note = await noteOf(created.mediaId)
    expect([created.type, note.isVideo, note.currentRunHistory?.transcripts]).toEqual([
      'created',
      false,
      segmentsOf('hello'),
    ])
    expect(note.currentRunHistory).toMatchObject({ id: created.runHistoryId, isFinished: true, params: shown })

    // Asked again without an answer, the export reports the conflict and the ids of the existing
    // note and run; only `type` differs.
    expect(await action.taskExportToNote(id, 1)).toEqual({ ...created, type: 'conflict' })
    const overwritten = await action.taskExportToNote(id, 1, 'overwrite')
    expect(overwritten).toMatchObject({ type: 'overwritten', mediaId: created.mediaId })
    // Overwriting keeps the note and makes the new run its current one, whereas 'reExport' below
    // makes a second note.
    expect((await noteOf(created.mediaId)).currentRunHistoryId).toBe(overwritten.runHistoryId)
    const again = await action.taskExportToNote(id, 1, 'reExport')
    expect([again.type, again.mediaId === created.mediaId]).toEqual(['reExported', false])
  },
)

test('a note whose source has gone keeps the sound, also when the task is removed', async () => {
  const { id, filePath } = await transcribed('cleared.mp3')
  // From here on the WAV copy is the one sound left for the note.
  rmSync(filePath)
  const { wavFilePath: sound } = watchTaskDb.findById(id)!
  // It cannot be copied, as on a full disk.
  watchTaskDb.update(id, { wavFilePath: folder })
  // `wavFilePath` names a directory, which cannot be copied as a file. The export must reject with
  // that error instead of making a note without sound.
  await expect(action.taskExportToNote(id, 1)).rejects.toThrow('copyfile')
  watchTaskDb.update(id, { wavFilePath: sound })
  const { mediaId } = await action.taskExportToNote(id, 1)
  // Removing the task also drops its audio, so the note passes only if it has a sound file of its
  // own. The duration of 3 is the one that `transcribed` stored.
  await action.taskAction({ taskId: id, action: 'remove' })
  const { wavFilePath, fileDuration } = await noteOf(mediaId)
  expect([existsSync(wavFilePath), fileDuration]).toEqual([true, 3])
})

// In the first case the next recording has no note, so removing the old note must leave its file:
// 'changed'. In the second it has one, and the file goes with it: 'removed'.
test.each([
  ['stays', 'changed', false],
  ['gets a note of its own, and goes with that', 'removed', true],
])('the next recording under the name of one that has gone %s', async (_what, file, isHeard) => {
  const { id, filePath } = await transcribed('REC0.mp3')
  rmSync(filePath)
  let { mediaId } = await action.taskExportToNote(id, 1)
  // Another sentence than the one in `transcribed`, so the same path now holds different content.
  await recordSpeech(filePath, [SENTENCES[0]])
  if (isHeard) {
    // The row now describes the new file, so the export must answer 'created' and not a conflict
    // with the note of the first recording.
    watchTaskDb.update(id, fieldsOf({ path: filePath, ...(await readMarks(filePath))! }))
    const next = await action.taskExportToNote(id, 1)
    expect([next.type, next.mediaId === mediaId]).toEqual(['created', false])
    mediaId = next.mediaId
  }
  await mediaAction.updateName(mediaId, 'Monday')
  // The note is called Monday by now, yet the answer must still give the path of the recording.
  expect(await mediaAction.removeWithFile(mediaId)).toEqual({ file, filePath })
})

test('a move clears the file away, but never the last sound of the note', async () => {
  const compressed = await transcribed('moved.mp3')
  const readyForEngines = await transcribed('moved.wav')
  const downloaded = await transcribed('downloaded.mp3')
  const [link] = await linkHistoryAction.createTask({ url: 'https://example.org/talk' })
  // A link task now refers to this file too, and the move is expected to leave it in place.
  await linkHistoryAction.updateTask(link!.id, { downloadedFilePath: downloaded.filePath })
  // Has no completed transcript, so it is the one failure among the four.
  const { id: unfinished } = watchTaskDb.create({ watchConfigId: 1, filePath: 'x', fileName: 'x', fileHash: '' })
  const taskIds = [compressed.id, readyForEngines.id, downloaded.id, unfinished]
  // `success` counts notes, not cleared files: three succeed, but only moved.mp3 disappears.
  // moved.wav has to stay as the sound of its note, and downloaded.mp3 because of the link.
  expect(await action.taskCopyToMedia({ taskIds, mode: 'move', spaceId: 1 })).toMatchObject({ success: 3, failed: 1 })
  expect([compressed, readyForEngines, downloaded].map(({ filePath }) => existsSync(filePath))).toEqual([
    false,
    true,
    true,
  ])
})
