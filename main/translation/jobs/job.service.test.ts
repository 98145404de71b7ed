/*
 * Drives ManualTranslationJobService through whole jobs while the test itself plays the
 * translator, and compares what is then stored with the run. setUp records the calls to the
 * translator and the updates that are sent out; noteOf seeds a run with a request for it. A test
 * waits for a numbered call, may edit the run through runHistoryAction while that call is open,
 * and then answers it. Calls are numbered from 0 across all jobs of one setUp, so a second job
 * goes on counting where the first one stopped.
 */
import { runMigrations } from '@main/core/database/migrate'
import { runHistoryAction } from '@main/library/run-history.action'
import { I18nKey } from '@shared/i18n/keys'
import type { ManualTranslationJobRequest, ManualTranslationJobUpdate } from '@shared/translation/jobs'
import { TranslateService } from '@shared/translation/services'
import type { RunHistory } from '@shared/types/records'
import { beforeAll, expect, test, vi } from 'vitest'
import { seedRun, segmentsOf } from '../../../tests/support/library'
import { waitFor } from '../../../tests/support/wait'
import { buildBatchPolicy } from './batches'
import { ManualTranslationJobService } from './job.service'
import type { translateBatch } from './translate-batch'

// Vitest lifts this above the imports, so that modules which load the platform on import already
// get the one for testing.
vi.mock('@platform', () => import('@platform/testing'))

beforeAll(runMigrations)

/** A service whose translator answers when the test says so, two texts at a time. */
function setUp() {
  const updates: ManualTranslationJobUpdate[] = []
  const calls: { texts: string[]; isRepeat?: boolean; answer(texts?: string[]): void; fail(message: string): void }[] =
    []
  // The signal is not looked at here, so a canceled job has to end although its translator still
  // owes an answer.
  const translate: typeof translateBatch = ({ texts, isRepeat }) =>
    new Promise((resolve, reject) => {
      // The brackets make an answer differ from its text. Answers equal to their texts would make
      // the job fail as unchanged.
      const answer = (answers = texts.map((text) => `[${text}]`)) => resolve(answers)
      calls.push({ texts, isRepeat, answer, fail: (message) => reject(new Error(message)) })
    })
  const service = new ManualTranslationJobService({
    runHistoryAction,
    translateBatch: translate,
    // Two texts fill a batch whatever the service; the character limits stay those of the service,
    // far above these short texts.
    getBatchPolicy: (service) => ({ ...buildBatchPolicy(service), maxSegmentsPerBatch: 2 }),
    dispatch: (update) => updates.push(update),
  })
  const call = (index: number) => waitFor(`call ${index}`, () => calls[index])
  // Finds the first update that fits, even one sent long ago. Where an earlier job of the same
  // test has ended in the same way, the id must be given. The end is told after it has been
  // stored, so the run can be read right afterwards.
  const until = (status: string, id?: string) =>
    waitFor(`a job to be ${status}`, () => updates.find(({ job }) => job.status === status && (!id || job.id === id)))
  return { service, updates, calls, call, until }
}

/**
 * The blank row is not sent and its line stays null. The first batch is therefore 'one' and 'two',
 * and the second is 'three' alone.
 */
const TEXTS = ['one', ' ', 'two', 'three']

function noteOf(fields: Partial<RunHistory> = {}) {
  const run = seedRun({ transcripts: segmentsOf(...TEXTS), ...fields })
  const request: ManualTranslationJobRequest = {
    scope: 'note',
    mediaId: run.mediaId,
    runHistoryId: run.id,
    sourceTexts: TEXTS,
    service: TranslateService.Google,
    sourceLang: 'auto',
    targetLang: 'de',
    modelKey: null,
  }
  // Reads the run anew each time, so that it shows what was written and not what the job holds in
  // memory.
  const stored = async () => {
    const { translation, translationMeta } = await runHistoryAction.getOne(run.id)
    return { translation, status: translationMeta?.status }
  }
  return { run, request, stored }
}

test('a run is translated batch by batch, stopped, and resumed with only the missing lines', async () => {
  const { service, call, calls, until, updates } = setUp()
  const { request, stored } = noteOf()
  // The second start comes while the first is still reading the run, and gets the promise kept in
  // the starting map.
  const [job, again] = await Promise.all([service.startNoteJob(request), service.startNoteJob(request)])
  expect(again.id).toBe(job.id)
  ;(await call(0)).answer()
  // The second batch goes out once the first has been stored, so waiting for this call makes the
  // next check reliable.
  await call(1)
  expect(await stored()).toEqual({ translation: ['[one]', null, '[two]', null], status: 'partial' })

  expect(service.isTranslatingNotes()).toBe(true)
  expect(await service.cancelJob(job.id)).toMatchObject({ status: 'canceled', completedSegments: 2 })
  expect(service.isTranslatingNotes()).toBe(false)
  // This answer comes after the cancellation. The job no longer waits for it, so 'three' stays
  // open.
  calls[1]!.answer()
  expect(await stored()).toEqual({ translation: ['[one]', null, '[two]', null], status: 'canceled' })
  expect([await service.cancelJob(job.id), service.getJobSnapshotByRunHistory(request.runHistoryId!)]).toEqual([
    null,
    null,
  ])

  // Progress goes by the length of the texts: 3 + 3 of 3 + 3 + 5 characters are done, 6 of 11,
  // which rounds to 55. By lines it would be 67.
  expect(await service.startNoteJob(request)).toMatchObject({ mode: 'resume', progress: 55 })
  const rest = await call(2)
  expect(rest.texts).toEqual(['three'])
  rest.answer()
  expect(await until('completed')).toMatchObject({ didPersist: true, job: { progress: 100, completedSegments: 3 } })
  expect(await stored()).toEqual({ translation: ['[one]', null, '[two]', '[three]'], status: 'completed' })
  // Neither the late answer nor the second cancelJob may announce the end again.
  expect(updates.filter(({ job }) => job.status === 'canceled')).toHaveLength(1)
  // All lines at each of them would be hundreds of megabytes for ten hours of speech.
  expect(updates.some(({ job }) => job.resultTexts)).toBe(false)

  expect(await service.startNoteJob({ ...request, targetLang: 'fr' })).toMatchObject({ mode: 'restart' })
})

// No line has come in either case, so hasGrown is still false and finish skips the store;
// didPersist is false for that reason.
test.each(['failed', 'canceled'])(
  'a new start that %s before its first line keeps the old translation',
  async (end) => {
    const { service, call, until } = setUp()
    const { request, stored } = noteOf({ translation: ['eins', null, 'zwei', 'drei'] })
    const { id } = await service.startNoteJob(request)
    const first = await call(0)
    // A translation key passes through messageFor as it is. Any other message would be replaced by
    // a general one.
    const reason = I18nKey.translation.errors.quotaExceeded
    if (end === 'failed') first.fail(reason)
    else await service.cancelJob(id)
    const { job, didPersist } = await until(end)
    expect([job.errorMessage, didPersist]).toEqual([end === 'failed' ? reason : undefined, false])
    expect(await stored()).toEqual({ translation: ['eins', null, 'zwei', 'drei'], status: undefined })
  },
)

test('a translation stays until another one is complete, and a stop loses neither', async () => {
  const { service, call, calls, until } = setUp()
  const { run, request, stored } = noteOf({ translation: ['eins', null, 'zwei', 'drei'] })
  const french = { ...request, targetLang: 'fr' }
  const { id } = await service.startNoteJob(french)
  ;(await call(0)).answer()
  await call(1)
  await service.cancelJob(id)
  // The French lines are kept aside while the German ones are still shown; the next start finds
  // both of them and asks for 'three' alone.
  expect((await stored()).translation).toEqual(['eins', null, 'zwei', 'drei'])

  expect(await service.startNoteJob(french)).toMatchObject({ mode: 'resume', completedSegments: 2 })
  ;(await call(2)).answer()
  expect(calls[2]!.texts).toEqual(['three'])
  await until('completed')
  expect(await stored()).toEqual({ translation: ['[one]', null, '[two]', '[three]'], status: 'completed' })

  await runHistoryAction.editSegment(run.id, { ...segmentsOf(...TEXTS)[2]!, text: 'TWO' }, 2)
  await service.startNoteJob({ ...french, sourceTexts: TEXTS.with(2, 'TWO') })
  const last = await call(3)
  expect(last.texts).toEqual(['TWO'])
  last.answer()
  // The stored line is awaited here, since until('completed') would be content with the update of
  // the job before.
  await waitFor('the corrected line', async () => (await stored()).translation?.[2] === '[TWO]')
})

test('a row that is corrected during the job is sent once more, and then stays open', async () => {
  const { service, call, until } = setUp()
  const { run, request, stored } = noteOf()
  const correct = (text: string) => runHistoryAction.editSegment(run.id, { ...segmentsOf(...TEXTS)[0]!, text }, 0)
  await service.startNoteJob(request)
  ;(await call(0)).answer()
  const second = await call(1)
  // The line for 'one' is already stored when its row changes. After the last batch the job opens
  // the run again, finds that row open and sends its new text.
  await correct('ONE')
  second.answer()
  const third = await call(2)
  expect(third.texts).toEqual(['ONE'])
  // This correction falls into the second pass, and there is no third. The answer to 'ONE' no
  // longer fits the row, so '[one]' stays and staleLines names row 0 for a later start.
  await correct('First')
  third.answer()
  await until('completed')
  expect((await stored()).translation).toEqual(['[one]', null, '[two]', '[three]'])
  expect((await runHistoryAction.getOne(run.id)).translationMeta).toMatchObject({
    status: 'completed',
    staleLines: [0],
  })
})

// After a stop, 'three' is still missing and goes along with the corrected row; after a complete
// job the corrected row goes alone.
test.each(['completed', 'stopped'])('a row that is corrected after the job has %s is alone sent again', async (end) => {
  const { service, call, calls, until } = setUp()
  const { run, request, stored } = noteOf({ translation: ['eins', null, 'zwei', 'drei'] })
  const { id } = await service.startNoteJob(request)
  ;(await call(0)).answer()
  const second = await call(1)
  if (end === 'stopped') await service.cancelJob(id)
  else second.answer()
  await until(end === 'stopped' ? 'canceled' : 'completed')
  await runHistoryAction.editSegment(run.id, { ...segmentsOf(...TEXTS)[0]!, text: 'ONE' }, 0)
  await service.startNoteJob(request)
  const third = await call(2)
  expect(third.texts).toEqual(end === 'stopped' ? ['ONE', 'three'] : ['ONE'])
  third.answer()
  // The first job may already have told 'completed', so the stored line is what shows that the
  // second one is done.
  await waitFor('the last line', async () => (await stored()).translation?.[0] === '[ONE]')
  expect((await stored()).translation).toEqual(['[ONE]', null, '[two]', '[three]'])
  expect(calls).toHaveLength(3)
})

test('a line that the user has written outlives the correction of its row, and is open again once it is emptied', async () => {
  const { service, call, until } = setUp()
  const { run, request, stored } = noteOf()
  // Runs one job to its end and checks each batch on the way; first is the number of the job's
  // first call, and each further argument is the batch expected next.
  const translate = async (first: number, ...texts: string[][]) => {
    const { id } = await service.startNoteJob(request)
    for (const [index, expected] of texts.entries()) {
      const batch = await call(first + index)
      expect(batch.texts).toEqual(expected)
      batch.answer()
    }
    await until('completed', id)
    return (await stored()).translation
  }
  // Builds on the segments as they were seeded, so index has to be the row's place before any
  // merge.
  const correct = (index: number, text: string) =>
    runHistoryAction.editSegment(run.id, { ...segmentsOf(...TEXTS)[index]!, text }, index)
  await translate(0, ['one', 'two'], ['three'])
  await runHistoryAction.editTranslation(run.id, 'von Hand', 0)
  await correct(0, 'ONE')
  await correct(2, 'TWO')
  // Both rows were corrected, but row 0 has a line by hand and is left out.
  expect(await translate(2, ['TWO'])).toEqual(['von Hand', null, '[TWO]', '[three]'])

  // The blank row and 'TWO' become one row, which keeps '[TWO]'; three rows are left. Emptying the
  // line by hand then opens row 0, whose text is 'ONE' by now.
  await runHistoryAction.mergeSegment(run.id, 1, 2)
  await runHistoryAction.editTranslation(run.id, '', 0)
  expect(await translate(3, ['ONE'])).toEqual(['[ONE]', '[TWO]', '[three]'])
})

test('a translation that is made again is new as a whole, but for what the user writes meanwhile', async () => {
  const { service, call, until } = setUp()
  const { run, request, stored } = noteOf()
  const first = await service.startNoteJob(request)
  for (const index of [0, 1]) (await call(index)).answer()
  await until('completed', first.id)
  // Written before the new start, so the new translation replaces it with 'new two'. What is
  // written to row 0 during the job stays.
  await runHistoryAction.editTranslation(run.id, 'before', 2)

  const again = await service.startNoteJob(request)
  const batch = await call(2)
  await runHistoryAction.editTranslation(run.id, 'meanwhile', 0)
  // The batches were built at the start, so the next call still carries the old 'three'; the
  // corrected text follows in the second pass.
  await runHistoryAction.editSegment(run.id, { ...segmentsOf(...TEXTS)[3]!, text: 'THREE' }, 3)
  batch.answer(['new one', 'new two'])
  ;(await call(3)).answer(['new three'])
  // One open row of four is more than a tenth, and another translation is to be replaced, so the
  // second pass is not marked as a repeat.
  const corrected = await call(4)
  // Had a busy service refused many here, the first translation would have to stay.
  expect(corrected).toMatchObject({ texts: ['THREE'], isRepeat: false })
  corrected.answer(['new THREE'])
  await until('completed', again.id)
  expect((await stored()).translation).toEqual(['meanwhile', null, 'new two', 'new THREE'])
})

// Once lines of this job have been stored, an emptied line counts as the user's wish. Otherwise
// the second pass would take row 0 for a missing one and fill it again.
test.each(['typed', ''])('a line that the user changes to "%s" during the job stays so', async (typed) => {
  const { service, call, calls, until } = setUp()
  const { run, request, stored } = noteOf()
  await service.startNoteJob(request)
  ;(await call(0)).answer()
  const second = await call(1)
  await runHistoryAction.editTranslation(run.id, typed, 0)
  second.answer([''])
  // Only what got no answer is asked for again.
  const third = await call(2)
  expect(third).toMatchObject({ texts: ['three'], isRepeat: true })
  third.answer()
  await until('completed')
  expect((await stored()).translation).toEqual([typed, null, '[two]', '[three]'])
  // The second pass has no successor, so there are two batches and one repeat.
  expect(calls).toHaveLength(3)
})

// Five of the seven rows are sent, in batches of two, two and one. With two of the five answered,
// too much is open to replace the earlier translation; with four of five, the new one takes its
// place and leaves a gap.
test('a translation of which most lines got no answer waits aside, and the one before it stays', async () => {
  const { service, call, until } = setUp()
  const transcripts = segmentsOf('one', 'two', 'three', 'four', 'five', '♪', '♪')
  const translation = ['eins', 'zwei', 'von Hand', 'vier', 'fünf', '♪', '♪']
  const { request, stored } = noteOf({ transcripts, translation })
  const french = { ...request, targetLang: 'fr' }
  const { id } = await service.startNoteJob(french)
  ;(await call(0)).answer()
  // Calls 1 and 2 are the rest of the first pass, 3 and 4 the same three rows once more. Odd calls
  // carry two texts and even ones a single text.
  for (const index of [1, 2, 3, 4]) (await call(index)).answer(index % 2 ? ['', ''] : [''])
  expect((await until('failed', id)).didPersist).toBe(false)
  expect((await stored()).translation).toEqual(translation)

  // The failed job has kept its two French lines aside, so that this start goes on from them.
  expect(await service.startNoteJob(french)).toMatchObject({ mode: 'resume' })
  const rest = await call(5)
  expect(rest.texts).toEqual(['three', 'four'])
  rest.answer()
  ;(await call(6)).answer([''])
  ;(await call(7)).answer([''])
  await until('completed')
  expect((await stored()).translation).toEqual(['[one]', '[two]', '[three]', '[four]', null, '♪', '♪'])
})

// The limit is a tenth of the rows: with ten rows, one open line is still few and is marked as a
// repeat, while two are not.
test.each([
  [1, true],
  [2, false],
])('with %i of ten lines refused, may a new translation take the place of another? %s', async (refused, isRepeat) => {
  const { service, call } = setUp()
  const texts = Array.from({ length: 10 }, (_, index) => `line ${index}`)
  const { request } = noteOf({ transcripts: segmentsOf(...texts), translation: texts.map((text) => `Zeile ${text}`) })
  await service.startNoteJob({ ...request, targetLang: 'fr' })
  for (const index of [0, 1, 2, 3]) (await call(index)).answer()
  ;(await call(4)).answer(refused === 1 ? ['', 'ligne'] : ['', ''])
  // Eight lines came with the first four calls, so the refused ones are row 8, or rows 8 and 9.
  expect(await call(5)).toMatchObject({ texts: texts.slice(8, 8 + refused), isRepeat })
})

// The second job brings no new line either way. Without an answer it still ends as completed,
// because the stored translation already was; when refused it fails, but writes nothing.
test.each<[string, string]>([
  ['gets no answer', 'completed'],
  ['is refused', 'failed'],
])('a translation that is complete but for one line stays so when that line %s', async (_case, end) => {
  const { service, call, until } = setUp()
  const { request, stored } = noteOf()
  const { id } = await service.startNoteJob(request)
  ;(await call(0)).answer()
  // Call 1 is the first try for 'three' and call 2 the repeat; after two empty answers the job
  // completes with the gap.
  for (const index of [1, 2]) (await call(index)).answer([''])
  await until('completed', id)
  const before = await stored()
  expect(before.status).toBe('completed')
  const again = await service.startNoteJob(request)
  const third = await call(3)
  if (end === 'failed') third.fail(I18nKey.translation.errors.networkError)
  else {
    third.answer([''])
    ;(await call(4)).answer([''])
  }
  await until(end, again.id)
  expect(await stored()).toEqual(before)
})

// The source language is 'auto' and the target 'de'. Were both the same, equal texts would be
// accepted.
test('a transcript that comes back as it was sent is no translation, and the reason is told', async () => {
  const { service, call, until } = setUp()
  const { request, stored } = noteOf()
  await service.startNoteJob(request)
  for (const index of [0, 1]) {
    const { texts, answer } = await call(index)
    answer(texts)
  }
  expect((await until('failed')).job.errorMessage).toBe(I18nKey.translation.errors.unchanged)
  // The echoed lines were stored batch by batch, so they are emptied before the failed end is
  // written; otherwise they would stay with the run.
  expect((await stored()).translation).toEqual([null, null, null, null])
})

test.each([undefined, ['eins', null, 'zwei', 'drei']])(
  'rows that are merged and removed during the job take their lines along (before: %j)',
  async (translation) => {
    const { service, call, until } = setUp()
    const transcripts = segmentsOf('one', 'two', 'three', 'four', 'five', 'six')
    const { run, request, stored } = noteOf({ transcripts, translation })
    await service.startNoteJob(request)
    ;(await call(0)).answer()
    const second = await call(1)
    // One has its line, and the other is under way.
    await runHistoryAction.mergeSegment(run.id, 1, 2)
    // Places shift while batches are under way: 'four' was sent as row 3 and is row 1 after the
    // merge and the removal. Its answer has to land there.
    await runHistoryAction.removeSegment(run.id, 0)
    second.answer()
    ;(await call(2)).answer()
    const last = await call(3)
    // Neither the line of 'two' nor that of 'three' fits the merged row, so its whole text is
    // asked for in the second pass.
    expect(last.texts).toEqual(['two three'])
    last.answer()
    await until('completed')
    expect(await stored()).toEqual({
      translation: ['[two three]', '[four]', '[five]', '[six]'],
      status: 'completed',
    })
  },
)

test('a line without letters stands for itself, and one that gets no answer twice leaves a gap and no failure', async () => {
  const { service, call, calls, until } = setUp()
  // The request still carries TEXTS. What is sent comes from the run's own transcripts, as the
  // expected batches show.
  const { request, stored } = noteOf({ transcripts: segmentsOf('one', '♪', 'Hm'), translation: ['eins', null, null] })
  // The second round replaces a finished translation, the first does not; a gap must be left in
  // both cases. The language code serves as the answer, so that the rounds can be told apart.
  for (const targetLang of ['de', 'fr']) {
    const start = calls.length
    const { id } = await service.startNoteJob({ ...request, targetLang })
    const first = await call(start)
    expect(first.texts).toEqual(['one', 'Hm'])
    first.answer([targetLang, ''])
    const second = await call(start + 1)
    expect(second.texts).toEqual(['Hm'])
    second.answer([''])
    await until('completed', id)
    expect(await stored()).toEqual({ translation: [targetLang, '♪', null], status: 'completed' })
  }
})

test('notes that a local model translates wait for each other, and can leave the queue', async () => {
  const { service, call, calls, until } = setUp()
  const local = { service: TranslateService.OpusMT, modelKey: 'Xenova/opus-mt-en-de|fp32' }
  const notes = [noteOf(), noteOf(), noteOf()]
  const jobs = []
  // Started one after the other, because the order of the starts decides who is next.
  for (const { request } of notes) jobs.push(await service.startNoteJob({ ...request, ...local }))
  expect(jobs.map(({ status }) => status)).toEqual(['running', 'queued', 'queued'])
  // A queued job has no run to wait for, so it is ended directly, and the running one is not
  // disturbed.
  expect(await service.cancelJob(jobs[1]!.id)).toMatchObject({ status: 'canceled' })
  ;(await call(0)).answer()
  ;(await call(1)).answer()
  await until('completed', jobs[0]!.id)
  // The end of the first job starts the next local one in line, which is the third now that the
  // second is gone.
  await until('running', jobs[2]!.id)
  await call(2)
  // Two batches of the first note and one of the third; the canceled note was not sent at all.
  expect(calls).toHaveLength(3)
  expect(await notes[1]!.stored()).toEqual({ translation: null, status: undefined })
  // The third job still waits for its answer and would otherwise stay open after the test.
  await service.cancelAll()
})

// A trial has no record to store to, so its lines travel in the update as resultTexts, which the
// updates of a note leave out.
test('a text on trial writes nothing, and a service that answers nothing has failed', async () => {
  const { service, call, until } = setUp()
  const { request } = noteOf()
  const trial: ManualTranslationJobRequest = { ...request, scope: 'test', sourceTexts: ['one'] }
  const { id } = await service.startTestJob(trial)
  ;(await call(0)).answer()
  expect(await until('completed', id)).toMatchObject({
    didPersist: false,
    job: { scope: 'test', resultTexts: ['[one]'] },
  })
  // A trial sends each text it is given, even one without letters. The empty answer leaves the job
  // without a first line, which ends it with the general error.
  await service.startTestJob({ ...trial, sourceTexts: ['2026'] })
  ;(await call(1)).answer([''])
  expect((await until('failed')).job.errorMessage).toBe(I18nKey.translation.status.error)
})
