/*
 * Exercises the edits of a finished run against a real database: segments are changed, merged and
 * removed, and the translation lines, their stale and written marks and the stamps have to follow.
 * Most tests seed a run, apply edits in sequence and compare the stored row or the answer. Indexes
 * refer to the list as the edits before have left it, so the order of the calls is part of each
 * expectation. One test narrows the size limit of the shared database and must widen it again for
 * those after it.
 */
import { sqlite } from '@main/core/database/db'
import { runMigrations } from '@main/core/database/migrate'
import { fileTranscribeAction } from '@main/engines/file-transcribe.action'
import { I18nKey } from '@shared/i18n/keys'
import { displayedTranslation, type RunHistory, type TranslationMeta } from '@shared/types/records'
import { joinTexts } from '@shared/utils/join-texts'
import { beforeAll, expect, test, vi } from 'vitest'
import { seedRun, segmentsOf } from '../../tests/support/library'
import { readMediaRow } from './media-rows'
import { RunEdits } from './run-edits'
import { requeueRun } from './run-queue'
import { readRun } from './run-rows'
import { hasUnstoredEdits } from './unstored-edits'

const edits = new RunEdits()
const transcripts = segmentsOf('Hello', 'world', 'again')
/**
 * Has neither `staleLines` nor `writtenLines`. A completed translation then starts with no stale
 * line, and typed lines get no mark.
 */
const translationMeta = { status: 'completed', service: 'Bing' } as TranslationMeta
const said = (text: string) => ({ text, start: 0, stop: 1 })

beforeAll(runMigrations)

test('edits that arrive together all count, and leave the recognised text alone', async () => {
  const { id, mediaId } = seedRun({ transcripts, translationMeta })
  // Each edit reads and stores without waiting, so the batch already sees "Hi". Within the batch
  // the later entry for index 2 wins.
  const answers = await Promise.all([
    edits.editSegment(id, said('Hi'), 0),
    edits.batchEditSegments(id, [
      { segment: said('lost'), index: 2 },
      { segment: said('anew'), index: 2 },
    ]),
  ])
  expect(readRun(id)).toEqual(answers[1])
  expect(readRun(id)).toMatchObject({ transcripts, translationMeta: { status: 'stale', service: 'Bing' } })
  expect(readMediaRow(mediaId).summary).toBe('Hi world anew')
})

test('typed text is stored like any edit, and answered with only what else has changed', async () => {
  const { id } = seedRun({ transcripts, translation: ['Hallo'], translationMeta })
  // No `writtenLines` here, so the typed line is not protected, and the edit of its segment below
  // makes it stale.
  const { updatedAt: basedOn } = await edits.storeTypedTranslation(id, 'Servus', 0)
  const stamp = await edits.storeTypedSegment(id, said('Hi'), 0)
  const { updatedAt, editTranscripts, translation } = readRun(id)
  // `basedOn` is the stamp from before the edit. As it equals that of the last answer, nothing
  // else has changed the run in between.
  expect(stamp).toEqual({ basedOn, updatedAt, translationMeta: expect.objectContaining({ status: 'stale' }) })
  expect([editTranscripts?.[0], translation]).toEqual([said('Hi'), ['Servus']])
})

test('translation lines stay beside their segments through merges and removals', async () => {
  // Four lines for five segments: a translation may be shorter than its run.
  const { id } = seedRun({ transcripts: segmentsOf('a', 'b', 'c', 'd', 'e'), translation: ['A', 'B', null, null] })
  await edits.mergeSegment(id, 2, 3)
  await edits.mergeSegment(id, 0, 1)
  // Two missing lines merge into null, not into an empty text.
  expect(readRun(id).translation).toEqual(['A B', null])
  // The list has two lines by now, so it is padded: `['A B', null, 'E']`. Removing row 1 then
  // takes the null out.
  await edits.editTranslation(id, 'E', 2)
  await edits.removeSegment(id, 1)
  expect(readRun(id)).toMatchObject({
    editTranscripts: [{ text: 'a b', start: 0, stop: 200 }, { text: 'e' }],
    translation: ['A B', 'E'],
    translationMeta: null,
  })
})

test('a row that was emptied shows no translation until it speaks again, and leaves none to its neighbour', async () => {
  const { id } = seedRun({ transcripts, translation: ['x', 'y', 'z'], translationMeta })
  // The line "y" stays stored and is merely not displayed, which is why it returns with the text.
  // A row without text needs no translation, so the status settles at completed.
  await edits.editSegment(id, said(' '), 1)
  expect(displayedTranslation(readRun(id))).toEqual(['x', null, 'z'])
  expect(readRun(id).translationMeta).toMatchObject({ status: 'completed', progress: 100 })
  await edits.editSegment(id, said('world'), 1)
  expect(displayedTranslation(readRun(id))).toEqual(['x', 'y', 'z'])
  await edits.editSegment(id, said(''), 1)
  // Row 1 is empty at the merge, so its "y" is dropped for good instead of being joined to "x".
  expect((await edits.mergeSegment(id, 0, 1)).translation).toEqual(['x', 'z'])
})

test('a corrected line does not make its translation stale, and starts none', async () => {
  const translated = seedRun({ transcripts, translation: ['x', 'y', 'z'], translationMeta })
  expect(await edits.editTranslation(translated.id, 'Y', 1)).toMatchObject({
    translation: ['x', 'Y', 'z'],
    translationMeta: { ...translationMeta, progress: 100 },
  })
  // Without a translation there is nothing to correct: the run comes back as it was.
  expect((await edits.editTranslation(seedRun({ transcripts }).id, 'Y', 1)).translation).toBeNull()
  expect(await edits.setTranslation(9999, ['x'])).toBeUndefined()
})

test('only what has no line of its own is sent again: half of a merged row, but nothing that was typed', async () => {
  const { id } = seedRun({ transcripts, translation: ['x', 'y', null], translationMeta })
  // "world" has its line "y" but "again" has none, so the merged row 1 is half translated and has
  // to be sent again.
  expect((await edits.mergeSegment(id, 1, 2)).translationMeta?.staleLines).toEqual([1])
  await edits.editSegment(id, said('Hi'), 0)
  expect((await edits.editTranslation(id, 'typed', 0)).translationMeta?.staleLines).toEqual([1])
})

test('rows are changed once nothing is heard any more, also if a full disk has kept the run in line', async () => {
  const { id } = seedRun({ transcripts, isFinished: false })
  // The run stays in line to the end of this test. What blocks the changes is `isHearing` alone,
  // so the last removal succeeds.
  requeueRun(id)
  const isHearing = vi.spyOn(fileTranscribeAction, 'isHearing').mockReturnValue(true)
  const changes = [edits.storeTypedSegment(id, said('x'), 0), edits.mergeSegment(id, 0, 1), edits.removeSegment(id, 0)]
  for (const change of changes) await expect(change).rejects.toThrow(I18nKey.warning.taskInRunning)
  isHearing.mockRestore()
  expect((await edits.removeSegment(id, 0)).editTranscripts).toHaveLength(2)
})

test('each change has a later stamp than the last, also after the clock was set back', async () => {
  const { id } = seedRun({ transcripts, updatedAt: '2099-12-31T23:59:59.999Z' })
  const stamps = [await edits.editSegment(id, said('a'), 0), await edits.editSegment(id, said('b'), 0)]
  // The stored stamp is ahead of the clock, so each edit adds one millisecond to it: 23:59:59.999
  // turns into the new year.
  expect(stamps.map(({ updatedAt }) => updatedAt)).toEqual(['2100-01-01T00:00:00.000Z', '2100-01-01T00:00:00.001Z'])
})

test('a line that the user has written keeps its mark where it goes, and never becomes stale', async () => {
  // An empty list, unlike a missing one, switches the marking of typed lines on.
  const meta = { ...translationMeta, writtenLines: [] }
  const { id } = seedRun({ transcripts: segmentsOf('a', 'b', 'c'), translation: [...'ABC'], translationMeta: meta })
  const marks = async (edit: Promise<RunHistory>) => {
    const { status, writtenLines } = (await edit).translationMeta!
    return [status, writtenLines]
  }
  expect(await marks(edits.editTranslation(id, 'mine', 2))).toEqual(['completed', [2]])
  // The mark moves from 2 to 1 because two rows above it became one.
  expect(await marks(edits.mergeSegment(id, 0, 1))).toEqual(['completed', [1]])
  expect(await marks(edits.editSegment(id, said('x'), 1))).toEqual(['completed', [1]])
  // Once the row is emptied, the merge drops its mark, since none of its line goes into the merged
  // one.
  await edits.editSegment(id, said(''), 1)
  expect(await marks(edits.mergeSegment(id, 0, 1))).toEqual(['completed', []])
})

test('a translation is stale only as long as one of its lines is', async () => {
  const { id } = seedRun({ transcripts: segmentsOf('a', 'b', 'c', 'd'), translation: [...'ABCD'], translationMeta })
  const statuses = [
    await edits.mergeSegment(id, 0, 1),
    await edits.editSegment(id, said('x'), 1),
    await edits.editSegment(id, said('y'), 2),
    await edits.editTranslation(id, 'X', 1),
    await edits.removeSegment(id, 2),
    await edits.editSegment(id, said(' '), 0),
  ].map((run) => run.translationMeta?.status)
  expect(statuses).toEqual(['completed', 'stale', 'stale', 'stale', 'completed', 'completed'])

  // Nothing is stale after the removal, but "again" still lacks a line, which makes the
  // translation partial instead of completed.
  const partial = seedRun({ transcripts, translation: ['x', 'y', null], translationMeta })
  expect((await edits.removeSegment(partial.id, 0)).translationMeta?.status).toBe('partial')
})

// The batch fails at its second entry. The first has changed only a copy of the list, as storing
// comes after the whole loop. Merging 0 and 2 names two valid rows, so it gets as far as the check
// for neighbours.
test.each<[string, (id: number) => Promise<unknown>]>([
  ['Invalid segment index: 3', (id) => edits.removeSegment(id, 3)],
  ['Invalid segment index: -1', (id) => edits.removeSegment(id, -1)],
  ['Invalid segment index: 3', (id) => edits.mergeSegment(id, 2, 3)],
  ['Only neighbouring segments', (id) => edits.mergeSegment(id, 0, 2)],
  ['Invalid segment index: 7', (id) => edits.editTranslation(id, 'x', 7)],
  [
    'Invalid segment index: 5',
    (id) =>
      edits.batchEditSegments(
        id,
        [0, 5].map((index) => ({ segment: said('x'), index })),
      ),
  ],
  ['[RunHistory] history not found', () => edits.editSegment(9999, said('x'), 0)],
])('refused with "%s", storing nothing', async (message, edit) => {
  const { id } = seedRun({ transcripts, translation: ['x', 'y', 'z'] })
  const before = readRun(id)
  await expect(edit(id)).rejects.toThrow(message)
  expect(readRun(id)).toEqual(before)
})

test('on a full disk an edit fails as a whole, and can be repeated later', async () => {
  const { id, mediaId } = seedRun({ transcripts })
  const before = [readRun(id), readMediaRow(mediaId)]
  const long = said('word '.repeat(50_000))
  // SQLite does not go below the present size, so the file just can't grow. The 250,000 characters
  // need new pages.
  sqlite.pragma('max_page_count = 1')
  await expect(edits.storeTypedSegment(id, long, 0)).rejects.toThrow('database or disk is full')
  // Run and media are written in one transaction, so neither keeps a part of the failed edit.
  expect([readRun(id), readMediaRow(mediaId)]).toEqual(before)
  expect(hasUnstoredEdits(), 'a quit would lose it').toBe(true)
  // Has to come before the repeated edit, and the tests that follow need the room too.
  sqlite.pragma('max_page_count = 1000000')
  await edits.storeTypedSegment(id, long, 0)
  expect([readRun(id).editTranscripts?.[0], hasUnstoredEdits()]).toEqual([long, false])
})

// A space is put in where neither side has one, but not next to Chinese or Japanese text, while
// Korean gets it. "𠮷" takes two UTF-16 units, so looking at a single unit would not recognise it.
test.each([
  ['Hello', 'world', 'Hello world'],
  ['Hello', ' world', 'Hello world'],
  ['Hello ', 'world', 'Hello world'],
  ['', 'world', 'world'],
  ['你好，', '世界', '你好，世界'],
  ['コーヒー', 'OK', 'コーヒーOK'],
  ['𠮷', 'a', '𠮷a'],
  ['안녕', '세상', '안녕 세상'],
])('"%s" and "%s" merge into "%s"', (first, second, merged) => {
  expect(joinTexts(first, second)).toBe(merged)
})
