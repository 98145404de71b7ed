/*
 * Runs the export of link transcripts to notes against a migrated database and a recorded sound
 * file. Each test gets a new task, gives it a transcript in some state and exports it through the
 * link action. What comes back is then compared with the notes and runs that the library holds.
 * Within the first test the order of exports matters, since each one looks for the note that the
 * last one left.
 */
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { runMigrations } from '@main/core/database/migrate'
import { mediaAction } from '@main/library/media.action'
import { runHistoryAction } from '@main/library/run-history.action'
import { spaceAction } from '@main/library/space.action'
import { AudioFileType } from '@shared/types/enums'
import { LinkTranscriptionTranscriptStatus as TranscriptStatus } from '@shared/types/record-status'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { recordSpeech, SENTENCES } from '../../tests/support/librivox'
import { installFfmpeg } from '../../tests/support/runtime'
import { linkHistoryAction as history } from './history/link-history.action'
import { linkTranscriptAction as transcripts } from './history/link-transcript.action'
import { linkTranscriptionAction as links } from './link-transcription.action'

vi.mock('@platform', () => import('@platform/testing'))

/**
 * Stored against the order of time, so that the note shows whether its segments come back sorted
 * by their start.
 */
const segments = [
  { text: 'two', start: 200, stop: 300 },
  { text: 'one', start: 0, stop: 100 },
]
let downloadedFilePath: string
let id: string

beforeAll(async () => {
  await Promise.all([runMigrations(), installFfmpeg()])
  downloadedFilePath = await recordSpeech(join(CONFIG.dirs.appDir, 'talk.mp3'), [SENTENCES[1]])
})
beforeEach(async () => {
  const [task] = await history.createTask({ url: 'https://example.org/talk', title: 'A talk', downloadedFilePath })
  id = task!.id
})

test('a transcript becomes a note once, unless the user wants another or a new run of the same', async () => {
  await transcripts.create({ taskId: id, status: TranscriptStatus.Completed, segments })
  // Both exports go to space 1 and start together. The lock on the task makes the second wait
  // until the first has stored its ids, so it finds them and reports a conflict.
  const [created, repeated] = await Promise.all([1, 1].map((spaceId) => links.exportTranscriptionToNote(id, spaceId)))
  expect([created!.type, repeated]).toEqual(['created', { ...created, type: 'conflict' }])
  const note = await mediaAction.getOne(created!.mediaId)
  expect(note).toMatchObject({ name: 'A talk', spaceId: 1, fileType: AudioFileType.Link, filePath: downloadedFilePath })
  expect(note.currentRunHistory?.transcripts.map(({ text }) => text)).toEqual(['one', 'two'])

  const overwritten = await links.exportTranscriptionToNote(id, 1, 'overwrite')
  expect(overwritten).toMatchObject({ type: 'overwritten', mediaId: created!.mediaId })
  // Overwriting keeps the note and gives it a second run; the first run is still counted.
  expect((await runHistoryAction.getByMediaId(created!.mediaId)).total).toBe(2)
  const another = await links.exportTranscriptionToNote(id, 1, 'reExport')
  expect(another.type).toBe('reExported')
  expect(another.mediaId).not.toBe(created!.mediaId)
  // The transcript remembers only its latest export. With that note gone, the next export counts
  // as a first one, although the note from the beginning still exists.
  await mediaAction.remove(another.mediaId)
  const anew = await links.exportTranscriptionToNote(id, 1)
  expect(anew.type).toBe('created')
  // The note still exists, but in space 2, so an export to space 1 does not meet it.
  await spaceAction.moveDataToSpace('media', anew.mediaId, 2)
  expect((await links.exportTranscriptionToNote(id, 1)).type).toBe('created')
})

test('a text without times becomes one segment', async () => {
  await transcripts.create({ taskId: id, status: TranscriptStatus.Completed, fullText: 'abc', duration: 7 })
  const { runHistoryId } = await links.exportTranscriptionToNote(id)
  // A duration of 7 becomes a stop of 700, as segments count in hundredths of a second.
  expect((await runHistoryAction.getOne(runHistoryId)).transcripts).toMatchObject([
    { start: 0, stop: 700, text: 'abc' },
  ])
})

test('what has no finished transcript gives no note', async () => {
  await expect(links.exportTranscriptionToNote(id)).rejects.toThrow('Transcript not found')
  // This transcript exists but is not completed, and gets the same answer as none at all.
  await transcripts.create({ taskId: id })
  await expect(links.exportTranscriptionToNote(id)).rejects.toThrow('Transcript not found')
  // Skipping is checked before the transcript is read, so the message changes.
  await history.updateTask(id, { skipTranscription: true })
  await expect(links.exportTranscriptionToNote(id)).rejects.toThrow('Task transcription was skipped')
})
