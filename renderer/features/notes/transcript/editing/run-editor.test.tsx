/*
 * Checks that typed words reach the right run and row when saves, merges, switches and failures
 * cross their way. The tests put a run on the page, change it through the editor, and look at two
 * copies: what the library has stored and what the page shows. These differ until a flush or a row
 * change publishes the result, so the order of typing, moving the clock and flushing matters. The
 * editor is one instance for the whole module, while the library and the clock are set up anew for
 * each test.
 */
import { flushBeforeLeaving, flushPendingSaves, SAVE_AGAIN_MS } from '@renderer/services/pending-saves'
import { useMediaStore } from '@renderer/store/media.store'
import { refuse } from '@renderer/testing/answers'
import { sendError, sendWarning } from '@renderer/utils/notification'
import { IpcMainSendType } from '@shared/types/ipc'
import { displayedSegments, type RunHistory } from '@shared/types/records'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { mergeWithNextRow } from '../rows/row-commands'
import { installLibrary } from '../testing'
import { currentRun, runEditor, SAVE_DELAY_MS } from './run-editor'

vi.mock('@renderer/utils/notification')

let library: ReturnType<typeof installLibrary>
const type = (run: RunHistory, index: number, text: string) => runEditor.type(run, { kind: 'text', index, text })
/**
 * Reads the page's copy, not the drafts, so a typed word shows up here only after it was
 * published.
 */
const shownTexts = () => displayedSegments(currentRun()!).map(({ text }) => text)

beforeEach(() => {
  // The fake clock also drives `Date`, so the tests decide which of two `updatedAt` values is the
  // later one.
  vi.useFakeTimers()
  vi.mocked(sendError).mockClear()
  library = installLibrary()
})
afterEach(() => void vi.useRealTimers())

// The second draft for row 0 replaces the first, so "a1" is never sent. The speaker's turn covers
// row 0 alone, hence row 1 is stored without one. The timer saves without publishing: the page
// keeps "a" and "b", and the stored draft stays to answer `typedText`. The flush then publishes
// and drops it.
test('a pause saves each field once, with its speaker, and the page takes the result only when asked', async () => {
  const turns = [{ speaker: 'spk_1', startMs: 0, endMs: 1000 }]
  const speakerDiarizationResult = { turns, speakers: [], meta: { speakerCount: 1 } }
  const run = library.show(['a', 'b'], { translation: ['x', null], speakerDiarizationResult })
  type(run, 0, 'a1')
  type(run, 0, 'a12')
  runEditor.type(run, { kind: 'translation', index: 0, text: 'x1' })
  type(run, 1, 'b1')
  await vi.advanceTimersByTimeAsync(SAVE_DELAY_MS)
  expect(library.bridge.callsTo('runHistory.storeTypedSegment')).toEqual([
    [run.id, { text: 'a12', start: 0, stop: 100, speaker: 'spk_1' }, 0],
    [run.id, { text: 'b1', start: 100, stop: 200 }, 1],
  ])
  expect([shownTexts(), runEditor.typedText(run.id, 'text', 0)]).toEqual([['a', 'b'], 'a12'])

  await flushPendingSaves()
  expect([shownTexts(), currentRun()?.translation]).toEqual([
    ['a12', 'b1'],
    ['x1', null],
  ])
  expect(runEditor.typedText(run.id, 'text', 0)).toBeUndefined()
})

// Keys come every 100 ms. The timer set by the first one fires at 400 ms with four letters, the
// next one at 800 ms with eight. A timer that each key started anew would not have fired at all by
// the end of the loop.
test('who types without a pause is saved all the same', async () => {
  const run = library.show([''])
  for (let keys = 1; keys <= 10; keys++) {
    type(run, 0, 'x'.repeat(keys))
    await vi.advanceTimersByTimeAsync(SAVE_DELAY_MS / 4)
  }
  expect(library.storedTexts(run)[0]!.length).toBeGreaterThan(4)
})

// The clock stands still here, so the save timer cannot be what stores "a!". The switch itself has
// to flush before the other note is shown.
test('what is typed just before a switch goes to the note that was left, and is there on the way back', async () => {
  const [other, run] = [library.add(['other']), library.show(['a'])]
  const { loadMediaToDisplay } = useMediaStore.getState().actions
  type(run, 0, 'a!')
  await loadMediaToDisplay(other.mediaId)
  expect([library.storedTexts(run), library.storedTexts(other), shownTexts()]).toEqual([['a!'], ['other'], ['other']])
  await loadMediaToDisplay(run.mediaId)
  expect(shownTexts()).toEqual(['a!'])
})

// Publishing hands over a run that is no longer the current one. It must renew that run in the
// list, or choosing it again would show the old "a", and must leave the choice alone.
test('a save that ends after another run was chosen renews its own run, and does not bring it back', async () => {
  const run = library.show(['a'])
  const { refreshCurrentMediaRunHistory, updateCurrentRunHistoryId } = useMediaStore.getState().actions
  type(run, 0, 'a!')
  refreshCurrentMediaRunHistory(library.add(['second run'], { mediaId: run.mediaId }))
  await flushPendingSaves()
  expect(shownTexts()).toEqual(['second run'])
  updateCurrentRunHistoryId(run.id)
  expect(shownTexts()).toEqual(['a!'])
})

test('a save does not undo what a newer copy has brought to the page meanwhile', async () => {
  const run = library.show(['a'])
  type(run, 0, 'a!')
  // The extra millisecond makes the copy below later than the save, which is what lets the editor
  // take it over as its record.
  await vi.advanceTimersByTimeAsync(SAVE_DELAY_MS + 1)
  const newer = { ...library.runs.get(run.id)!, translation: ['new'], updatedAt: new Date().toISOString() }
  useMediaStore.getState().actions.refreshCurrentMediaRunHistory(newer)
  await flushPendingSaves()
  // Nothing is left to write, so the editor passes on the very object it found on the page. A copy
  // rebuilt from its own older record would fail this.
  expect(currentRun()).toBe(newer)

  // Now a draft is still unsaved when the newer copy arrives. The save has to take that copy first
  // and write the words on top of it, so both survive.
  type(newer, 0, 'a!?')
  await vi.advanceTimersByTimeAsync(1)
  const newest = { ...newer, translation: ['newest'], updatedAt: new Date().toISOString() }
  library.runs.set(run.id, newest)
  useMediaStore.getState().actions.refreshCurrentMediaRunHistory(newest)
  await flushPendingSaves()
  expect([shownTexts(), currentRun()?.translation]).toEqual([['a!?'], ['newest']])
})

// Only the database knows of "y" at first; the page's copy still has null there. The changed
// `updatedAt` tells the save that its record is out of date, so it reads the whole run again
// instead of adding its own line to the old copy.
test('a typed line does not hide what a translation under way has stored since', async () => {
  const run = library.show(['a', 'b'], { translation: ['x', null] })
  runEditor.type(run, { kind: 'translation', index: 0, text: 'x!' })
  library.runs.set(run.id, { ...run, translation: ['x', 'y'], updatedAt: new Date(Date.now() - 1).toISOString() })
  await flushPendingSaves()
  expect(currentRun()?.translation).toEqual(['x!', 'y'])
})

// The numbers are rows as the page shows them while the change is still held, so they count in the
// four old rows. Row 3, for example, becomes row 2 once rows 1 and 2 are joined or row 1 is gone.
test.each<[string, 'mergeRows' | 'removeRow', number, string[]]>([
  ['above a merge', 'mergeRows', 0, ['typed', 'b! c', 'd']],
  ['in the first merged row', 'mergeRows', 1, ['a', 'typed c', 'd']],
  ['in the second merged row', 'mergeRows', 2, ['a', 'b! typed', 'd']],
  ['below a merge', 'mergeRows', 3, ['a', 'b! c', 'typed']],
  ['below a removal', 'removeRow', 3, ['a', 'c', 'typed']],
])('words typed %s that is on its way stay in their row', async (_where, change, row, expected) => {
  const run = library.show(['a', 'b', 'c', 'd'])
  type(run, 1, 'b!')
  await vi.advanceTimersByTimeAsync(SAVE_DELAY_MS)
  // By now "b!" is stored but not published. Holding the writes keeps the change unfinished while
  // the next words are typed, so their draft has to be moved when it ends.
  const release = library.holdWrites()
  const changed = runEditor[change](run, 1)
  await vi.advanceTimersByTimeAsync(1)
  type(run, row, 'typed')
  release()
  await changed
  await flushPendingSaves()
  expect([library.storedTexts(run), shownTexts()]).toEqual([expected, expected])
})

// Both calls use the rows of the same old copy. The first stores "b!" and joins rows 0 and 1,
// which moves "c" from 2 to 1. The second finds "c" by its start and stop; going by the number 2
// would join "d" and "e".
test('a merge takes in the last key, and a second one that is asked for at once finds its rows', async () => {
  const run = library.show(['a', 'b', 'c', 'd', 'e'])
  type(run, 1, 'b!')
  await Promise.all([runEditor.mergeRows(run, 0), runEditor.mergeRows(run, 2)])
  expect(shownTexts()).toEqual(['a b!', 'c d', 'e'])
})

// A failed save does not make the flush reject: it reports the error, keeps the draft and sets a
// timer for another try. The merge does reject, since it saves first and never gets to its own
// write.
test('a failed save is said, holds up a merge, and succeeds later by itself', async () => {
  const run = library.show(['a', 'b'])
  const { answers } = library.bridge
  const working = answers['runHistory.storeTypedSegment']!
  answers['runHistory.storeTypedSegment'] = refuse('database or disk is full')
  type(run, 1, 'b!')
  await flushPendingSaves()
  expect(sendError).toHaveBeenCalledOnce()
  expect(shownTexts(), 'what an export takes').toEqual(['a', 'b!'])
  await expect(runEditor.mergeRows(run, 0)).rejects.toThrow('disk is full')
  expect(runEditor.typedText(run.id, 'text', 1)).toBe('b!')

  answers['runHistory.storeTypedSegment'] = working
  await vi.advanceTimersByTimeAsync(SAVE_AGAIN_MS)
  expect(library.storedTexts(run)).toEqual(['a', 'b!'])
})

// Goes through the row command and not the editor, because the editor only rejects; it is the
// command that has to turn this into one warning.
test('a merge that fails is said', async () => {
  library.show(['a', 'b'])
  delete library.bridge.answers['runHistory.mergeSegment']
  await mergeWithNextRow(0)
  expect([shownTexts(), vi.mocked(sendWarning).mock.calls.length]).toEqual([['a', 'b'], 1])
})

// Trying again could never succeed here, so the draft is dropped without a message or a new timer.
test('the words of a run that was deleted are given up quietly', async () => {
  const run = library.show(['a'])
  type(run, 0, 'a!')
  library.runs.delete(run.id)
  await flushPendingSaves()
  expect([runEditor.typedText(run.id, 'text', 0), vi.mocked(sendError).mock.calls]).toEqual([undefined, []])
})

test('the page lets a quit go on only once the last key is stored', async () => {
  // Has to come before the request is emitted, as it sets up the answer to it.
  flushBeforeLeaving()
  const run = library.show(['a'])
  const release = library.holdWrites()
  type(run, 0, 'a!')
  library.bridge.emit(IpcMainSendType.PendingSavesRequest)
  await vi.advanceTimersByTimeAsync(1)
  expect(library.bridge.sent).toEqual([])
  release()
  await vi.advanceTimersByTimeAsync(1)
  expect([library.storedTexts(run), library.bridge.sent]).toEqual([['a!'], [[IpcMainSendType.PendingSavesResponse]]])
})
