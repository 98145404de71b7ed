/*
 * Takes runs through their whole life (put in line, begun, cut off, ended, cancelled, removed) and
 * checks what the database, the line and the output folder hold afterwards. No recording is
 * transcribed: the tests hand over segments as an engine would, partly as arguments of finishRun
 * or failRun and partly through the store of half-heard words. A run is begun with a fake page
 * whose listeners are collected, so that a test can play the page's end. The database and the line
 * are shared by all tests here, so each works with the ids of its own runs, or empties the line
 * before it compares it as a whole.
 */
import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { runMigrations } from '@main/core/database/migrate'
import { EngineFault } from '@main/engines/failure-key'
import { fileTranscribeAction } from '@main/engines/file-transcribe.action'
import { openHalfHeard, ownerOf } from '@main/engines/half-heard'
import { vocalSeparationBridge } from '@main/engines/ml-engine/vocal-separation-bridge'
import { modelPathOf } from '@main/engines/shortage'
import type { PageEnd, Sender } from '@platform'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { WhisperLanguage } from '@shared/types/enums'
import type { Segment } from '@shared/types/segment'
import type { TranscribeParams } from '@shared/types/whisper'
import { afterEach, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { outcomeOf, seedMedia, seedRun, segmentsOf } from '../../tests/support/library'
import { transducerParams } from '../../tests/support/ml-engine'
import { mediaAction } from './media.action'
import { readMediaRow } from './media-rows'
import { RunHistoryAction, runHistoryAction as runs } from './run-history.action'
import { updateRun } from './run-rows'

/**
 * The file counts in milliseconds, segments in hundredths of a second: an offset of 1500 comes
 * back as a stop of 150.
 */
const OUTPUT = JSON.stringify({
  result: { language: 'de' },
  transcription: [{ text: ' from the file', offsets: { from: 0, to: 1500 } }],
})

/**
 * It is never emptied, so `leaving.at(-1)` is the listener of the run that was begun last.
 */
const leaving: ((why: PageEnd) => void)[] = []
const page = { onGone: (listener: (why: PageEnd) => void) => leaving.push(listener) } as unknown as Sender
/** One whose file or model is away would stay in line. */
const filePath = process.execPath
/**
 * The default is evaluated at each call, so a call without an id gets a media of its own. Passing
 * an id adds a further run to the same media, which then becomes its current one.
 */
const addRun = (mediaId = seedMedia({ filePath }).id) => runs.addOne(mediaId, defaultWhisperParams)

/** Stores what the engine hears, as it comes. With other parameters the run begins anew. */
async function hear(id: number, segments: Segment[], params: TranscribeParams = transducerParams()): Promise<void> {
  // The owner must be built just as the run history builds it, or hasGotFurther and goOnAfter
  // would look for these words under another key.
  const heard = await openHalfHeard(ownerOf('run', id), { params, source: filePath, audioPath: filePath })
  heard?.add(segments)
}

const currentOf = (mediaId: number) => readMediaRow(mediaId).currentRunHistoryId

/**
 * Without content it only names the path, which lets a test ask whether the file is still there.
 * The name has to be the run's id, because finishRun reads no other file.
 */
function outputOf(id: number, content?: string): string {
  const path = join(CONFIG.whisperCpp.outputJsonDir, `${id}.json`)
  if (content !== undefined) writeFileSync(path, content)
  return path
}

// Folders come before files, as writeFileSync creates none. The model file has to exist, or a run
// that fails would wait for its model in line instead of ending as failed.
beforeAll(async () => {
  await runMigrations()
  mkdirSync(CONFIG.whisperCpp.outputJsonDir, { recursive: true })
  mkdirSync(CONFIG.dirs.modelLocation, { recursive: true })
  writeFileSync(modelPathOf(defaultWhisperParams), '')
})
// A clock that was set with setSystemTime would otherwise stand still for the tests that follow.
afterEach(() => vi.useRealTimers())

test('a run claims separated voices only where their model is there', async () => {
  const isAvailable = vi.spyOn(vocalSeparationBridge, 'isModelAvailable')
  onTestFinished(() => isAvailable.mockRestore())
  for (const isThere of [true, false]) {
    isAvailable.mockReturnValue(isThere)
    const run = await runs.addOne(seedMedia({ filePath }).id, { ...defaultWhisperParams, vocalSeparation: true })
    expect(run.params.vocalSeparation).toBe(isThere)
  }
})

test('a finished run holds its words, time and logs, and tells its note', async () => {
  const { id, mediaId } = await addRun()
  // This second run takes over as the current one, so the check on currentRunHistoryId below
  // proves that finishing the first brings the role back to it.
  await addRun(mediaId)
  vi.setSystemTime('2030-01-01T00:00:00Z')
  await runs.run(id, page)
  // The duration is rounded down to whole seconds: 59.9 seconds after the start are stored as 59.
  vi.setSystemTime('2030-01-01T00:00:59.900Z')
  vi.spyOn(fileTranscribeAction, 'getLog').mockReturnValueOnce({ runLog: 'loaded', failedLog: null } as never)
  // The segments arrive in reverse and must be stored in order of time. As some were streamed, the
  // words in the file are ignored, but its language is still taken, and the file is deleted once
  // it has been used.
  const finished = await runs.finishRun(id, segmentsOf('one', 'two').toReversed(), outputOf(id, OUTPUT))

  expect(await runs.getOne(id)).toEqual(finished)
  expect(finished).toMatchObject({
    isFinished: true,
    runDuration: 59,
    transcripts: segmentsOf('one', 'two'),
  })
  expect(outcomeOf(id)).toEqual({ runLog: 'loaded', runResult: expect.stringContaining('"source":"output-json"') })
  expect(readMediaRow(mediaId)).toMatchObject({ currentRunHistoryId: id, summary: 'one two', detectedLanguage: 'de' })
  expect(existsSync(outputOf(id))).toBe(false)
})

// An empty list and no list differ: with `[]` the engine heard nothing and the run is finished,
// while null means that nobody knows, and the run fails. The half-written file is kept, and the
// last case has no file to keep.
test.each([
  ['words', OUTPUT, { isFinished: true, transcripts: [{ text: 'from the file', start: 0, stop: 150 }] }, false],
  ['silence', '{"transcription":[]}', { isFinished: true, isFailed: false, transcripts: [] }, false],
  [
    'half a file',
    '{"transcr',
    { isFinished: false, isFailed: true, failedLog: expect.stringContaining('parse') },
    true,
  ],
  ['no file', undefined, { isFinished: false, isFailed: true }, false],
])('without streamed segments the output decides: %s', async (_case, content, outcome, isKept) => {
  const { id } = await addRun()
  await runs.finishRun(id, [], outputOf(id, content))
  expect(await runs.getOne(id)).toMatchObject(outcome)
  expect(existsSync(outputOf(id))).toBe(isKept)
})

test("another run's output is neither read nor deleted", async () => {
  const { id } = await addRun()
  // This path belongs to another id, so it counts as missing: no summary is stored, and the
  // cleanup is skipped.
  const foreign = outputOf(id + 1000, OUTPUT)
  expect(await runs.finishRun(id, segmentsOf('own'), foreign)).toMatchObject({ isFinished: true })
  expect(outcomeOf(id)?.runResult).toBeNull()
  expect(existsSync(foreign)).toBe(true)
})

test.each([true, false])(
  'a run that ends early keeps what was heard (stopped by the user: %s)',
  async (isManualStop) => {
    vi.setSystemTime('2030-01-01T00:00:00Z')
    const { id, mediaId } = await addRun()
    // The run was added an hour ago but never begun. Counted from the stored start it would last
    // 3600 seconds; an untried run takes the present as its start instead.
    vi.setSystemTime('2030-01-01T01:00:00Z')
    await runs.failRun(id, segmentsOf('so far'), isManualStop)
    const flags = { isFinished: false, isFailed: !isManualStop }
    expect(await runs.getOne(id)).toMatchObject({
      ...flags,
      transcripts: segmentsOf('so far'),
      endDate: expect.any(String),
      // It only waited.
      runDuration: 0,
    })
    const listed = (await mediaAction.getAllLight()).find((media) => media.id === mediaId)
    expect(listed).toMatchObject({ summary: 'so far', currentRunHistory: flags })
  },
)

test('rows that were edited too early do not hide what was heard later', async () => {
  const { id, mediaId } = await addRun()
  const [first, ...others] = segmentsOf('one', 'two', 'three')
  // The edit covers only the first row. When the run ends, the rows that come after it are
  // appended, and the summary is built from the edited text rather than from what was heard.
  updateRun(await runs.getOne(id), { editTranscripts: [{ ...first!, text: 'One' }] })
  expect((await runs.finishRun(id, [first!, ...others])).editTranscripts).toEqual([
    { ...first, text: 'One' },
    ...others,
  ])
  expect(readMediaRow(mediaId).summary).toBe('One two three')
})

test('what was left in line goes on, with the words of a run that was cut off; one that is cut off twice fails', async () => {
  // Asking for the line also changes it: takeUpQueue counts a run that got further afresh, and
  // fails one that has used up its two tries.
  const lineOf = async () => (await runs.takeUpQueue()).map(({ id }) => id)
  // Runs that other tests left in line would show up in the lists compared below.
  for (const id of await lineOf()) await runs.cancelWaiting(id)
  const [begun, waiting, cancelled, ended] = [await addRun(), await addRun(), await addRun(), await addRun()]
  await hear(cancelled.id, segmentsOf('cut off'))
  await runs.cancelWaiting(cancelled.id)
  // With an end, its note says that it was stopped.
  expect(await runs.getOne(cancelled.id)).toMatchObject({
    transcripts: segmentsOf('cut off'),
    endDate: expect.any(String),
  })
  await runs.finishRun(ended.id, segmentsOf('all'))
  for (const why of ['reloaded', 'closed'] as const) {
    await runs.run(begun.id, page)
    // Each start counts as a try, and this takes it back. Otherwise the start after the loop would
    // be the third, and the run would fail instead of staying in line.
    leaving.at(-1)?.(why)
  }
  await runs.run(begun.id, page)
  await hear(begun.id, segmentsOf('one', 'two'))
  // One try is used up, which is below the limit of two, so the run stays, and in its old place.
  expect(await lineOf()).toEqual([begun.id, waiting.id])
  expect((await runs.getOne(begun.id)).transcripts).toEqual(segmentsOf('one', 'two'))

  await runs.run(begun.id, page)
  // Other parameters make the engine begin anew and reach only the first word. The second try is
  // now used up, and the row must still keep the longer text of the first.
  await hear(begun.id, segmentsOf('one'), defaultWhisperParams)
  expect(await lineOf()).toEqual([waiting.id])
  expect(await runs.getOne(begun.id)).toMatchObject({ isFailed: true, transcripts: segmentsOf('one', 'two') })

  await runs.run(waiting.id, page)
  // From here on the application counts as closing, so even a stop by the user leaves the run in
  // line, without an end date. The flag is set back, or later tests would see the same.
  await fileTranscribeAction.stopAll()
  onTestFinished(() => {
    fileTranscribeAction.isClosing = false
  })
  await runs.failRun(waiting.id, segmentsOf('so far'), true)
  expect(await lineOf()).toEqual([waiting.id])
  expect(await runs.getOne(waiting.id)).toMatchObject({ endDate: null, transcripts: segmentsOf('so far') })

  // Back in line, it counts afresh, also when the page that had begun it is loaded anew.
  leaving.at(-1)?.('reloaded')
  // Two tries must be enough to fail it. If the late reload had pushed the count to -1, they would
  // only bring it to 1, and the run would stay.
  for (const _try of [1, 2]) await runs.run(waiting.id, page)
  expect(await lineOf()).toEqual([])
})

test('a run that gets further each time is taken up as often as it is cut off, until it stands still', async () => {
  const { id } = await addRun()
  async function getTo(stop: number) {
    await runs.run(id, page)
    await hear(id, [{ text: 'so far', start: stop - 100, stop }])
  }
  const isInLine = async () => (await runs.takeUpQueue()).some((run) => run.id === id)
  // Each of these stops lies well beyond the one before, so the tries start over every time and
  // the limit is never reached.
  for (const stop of [10_000, 20_000, 30_000]) {
    await getTo(stop)
    expect(await isInLine()).toBe(true)
  }
  // A gain of 100, one second, is too little to count as getting further. The run stays only
  // because this is its first such try; the same stop again makes two, and it fails.
  await getTo(30_100)
  expect(await isInLine()).toBe(true)
  await getTo(30_100)
  expect(await isInLine()).toBe(false)
})

test('a run whose engine finds no more memory goes on as long as it gets further, and then when it is asked for anew', async () => {
  const fault = vi.spyOn(fileTranscribeAction, 'getFault').mockReturnValue(EngineFault.Memory)
  onTestFinished(() => fault.mockRestore())
  const { id, mediaId } = await addRun()
  // Here no tries are counted: the run goes on only if it got further. The first stop does, the
  // second adds a mere 100 and ends it as failed.
  for (const [stop, isFailed] of [
    [10_000, false],
    [10_100, true],
  ] as const) {
    await runs.run(id, page)
    const heard = [{ text: 'so far', start: stop - 100, stop }]
    await hear(id, heard)
    expect(await runs.failRun(id, heard)).toMatchObject({ isFailed })
  }
  // A run that ended for lack of memory leaves its words behind, and `run` offers them to the next
  // run of the same media. The engine then starts at 10_100 instead of 0, given the same
  // parameters and source.
  const next = await addRun(mediaId)
  await runs.run(next.id, page)
  const order = { params: transducerParams(), source: filePath, audioPath: filePath }
  expect(await openHalfHeard(ownerOf('run', next.id), order)).toMatchObject({ from: 10_100 })
})

test('of two runs that found too little memory at once, the next one of their note goes on from one, once it hears the same', async () => {
  const fault = vi.spyOn(fileTranscribeAction, 'getFault').mockReturnValue(EngineFault.Memory)
  onTestFinished(() => fault.mockRestore())
  const { id, mediaId } = await addRun()
  const both = [id, (await addRun(mediaId)).id]
  const words = segmentsOf('one', 'two')
  // Three separate loops, so that both runs have begun before either ends. In a single loop the
  // second would start after the first had failed, and would be offered its words.
  for (const each of both) await runs.run(each, page)
  for (const each of both) await hear(each, words)
  for (const each of both) await runs.failRun(each, words)
  const next = await addRun(mediaId)
  await runs.run(next.id, page)
  expect((await runs.getOne(next.id)).transcripts).toEqual([])
  // Opening the store with the same parameters and source is what takes the words over; no new
  // segment is needed.
  await hear(next.id, [])
  expect((await runs.getOne(next.id)).transcripts).toEqual(words)
})

test('a run whose note was removed meanwhile is not stored', async () => {
  const { id, mediaId } = await addRun()
  await mediaAction.remove(mediaId)
  await expect(runs.finishRun(id, segmentsOf('late'))).rejects.toThrow('[RunHistory] history not found')
  await expect(addRun(mediaId)).rejects.toThrow('[DB_ACTION] Media not found')
  // Beginning such a run is answered with nothing, whereas finishing it throws.
  expect(await runs.run(id, page)).toBeUndefined()
})

test('cancelling a queued re-run shows the run that was shown before', async () => {
  const { id: chosen, mediaId } = seedRun()
  seedRun({ mediaId })
  // The older of the two is chosen on purpose: falling back to the newest would give the other
  // one, so the check shows that the earlier choice was remembered.
  await mediaAction.updateCurrentRunHistoryId(mediaId, chosen)
  const queued = await addRun(mediaId)
  expect(currentOf(mediaId)).toBe(queued.id)
  await runs.cancelWaiting(queued.id)
  expect(currentOf(mediaId)).toBe(chosen)
  // This run has already ended, so cancelling it must not move the role to another.
  await runs.cancelWaiting(chosen)
  expect(currentOf(mediaId)).toBe(chosen)

  // As after a restart. The one that was cancelled before is empty.
  const { id } = await addRun(mediaId)
  // A new instance remembers no earlier choice. It takes a finished run, and passes over the newer
  // one that was cancelled unstarted.
  await new RunHistoryAction().cancelWaiting(id)
  expect(await runs.getOne(currentOf(mediaId)!)).toMatchObject({ isFinished: true })
})

test('only removing the current run moves that role, to the latest that remains', async () => {
  const mediaId = seedMedia().id
  const [first, second, third, fourth] = [
    await addRun(mediaId),
    await addRun(mediaId),
    await addRun(mediaId),
    await addRun(mediaId),
  ]
  const shown = []
  // The fourth is current at first, so removing the second changes nothing. Removing the fourth
  // hands over to the third, removing the third to the first, as the second is gone, and removing
  // the last leaves null.
  for (const { id } of [second, fourth, third, first]) {
    await runs.removeOne(id)
    shown.push(currentOf(mediaId))
  }
  expect(shown).toEqual([fourth.id, third.id, first.id, null])
  expect(await runs.getByMediaId(mediaId)).toEqual({ total: 0, data: [] })
})

test('parameters of an old row are brought up to date, and can be changed in part', async () => {
  // The row holds its parameters as a JSON string instead of an object. They have to be read into
  // an object before the change is merged, or the 3 threads would be lost.
  const params = JSON.stringify({ ...defaultWhisperParams, threads: 3 }) as unknown as TranscribeParams
  const { id } = seedRun({ params })
  await runs.updateParams(id, { language: WhisperLanguage.French })
  // The page has to be larger than the number of stored runs, as the next check compares its
  // length with the total.
  const { data, total } = await runs.getAll(1000, 0)
  expect(data).toHaveLength(total)
  expect(data.find((run) => run.id === id)?.params).toMatchObject({
    version: 1,
    engine: 'whisper',
    threads: 3,
    language: 'fr',
  })
})

test('an invention that was dropped from the stream does not come back through the file', async () => {
  // The language matters, because the text from the file is cleaned according to the run's own.
  // Here nothing of it remains, so the row is dropped, and the run counts as silent rather than
  // failed.
  const { id } = await runs.addOne(seedMedia().id, { ...defaultWhisperParams, language: WhisperLanguage.Chinese })
  const output = JSON.stringify({ transcription: [{ text: '中文字幕:YK', offsets: { from: 0, to: 1500 } }] })
  expect(await runs.finishRun(id, [], outputOf(id, output))).toMatchObject({ isFinished: true, transcripts: [] })
})
