/*
 * Serves model files from a local mirror and lets the app download one, then translates
 * transcripts with it on the machine. One app is shared, and so is a recording that is transcribed
 * during the setup. The first test fetches and chooses the model that the second and third need,
 * so they can't run alone. The last one copies the test models in itself, calls the translation
 * directly and then moves the model folder.
 */
import { once } from 'node:events'
import { cpSync, mkdirSync, readFileSync } from 'node:fs'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { OpusMTType } from '@shared/translation/opus-mt'
import { AudioFileType } from '@shared/types/enums'
import { displayedSegments, type Media, type RunHistory } from '@shared/types/records'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startApp, type TestApp } from './support/app'
import { sendFile } from './support/file-server'
import { segmentsOf } from './support/library'
import { recordSpeech, SENTENCES } from './support/librivox'
import { TEST_TRANSDUCER, transducerParams } from './support/ml-engine'
import { NotePage } from './support/note-page'
import { flawsOf } from './support/screen-checks'
import { enginesOf, PageRun } from './support/transcription'
import { TEST_TRANSLATION_MODELS, TEST_TRANSLATOR } from './support/translation'

// The tests tell one story: a model is fetched, and translates without a word leaving the machine.

/** So much that no machine is done with it before the test has stopped it. */
const LONG_NOTE = ['Hello world.', ...Array<string>(1000).fill('Hello world. '.repeat(100))]

let app: TestApp
let notes: NotePage
let spoken: RunHistory
let mirror: Server
/** What was asked of the decoder's file, by its range. */
const ranges: (string | undefined)[] = []

/**
 * A function and not a constant, because the app and its folder exist only once the setup has run.
 */
const inData = (...names: string[]) => join(app.userData, 'data', ...names)
const translationOf = async ({ id }: RunHistory) =>
  (await app.database<RunHistory>('runHistory.getOne', id)).translation ?? []
const panel = () => app.page.getByRole('dialog', { name: 'Translation' })
const settings = () => app.page.getByRole('dialog', { name: 'Settings' })

/** A mirror of the model hub. The first download of the decoder stalls half way. */
async function startMirror(): Promise<string> {
  mirror = createServer((request, response) => {
    // Takes the hub's path scheme back to the folder on disk:
    // "/some-model/resolve/main/config.json" is read from "some-model/config.json" below the test
    // models.
    const content = readFileSync(join(TEST_TRANSLATION_MODELS, request.url?.replace('/resolve/main/', '/') ?? ''))
    const isDecoder = request.url?.endsWith('/decoder_model_merged.onnx')
    // Noted before the length is compared below. The first request makes it 1 and is stalled, the
    // second makes it 2 and is served to its end.
    if (isDecoder) ranges.push(request.headers.range)
    const isStalling = isDecoder && ranges.length === 1
    sendFile(content, isStalling ? { cutAfter: content.length / 2, after: 'stall' } : {})(request, response)
  }).listen(0, '127.0.0.1')
  await once(mirror, 'listening')
  return `http://127.0.0.1:${(mirror.address() as AddressInfo).port}`
}

/**
 * Stores a note with a finished transcript and no engine involved. finishRun returns the run,
 * whose id the tests use to read the translation back.
 */
async function addNote(name: string, texts: string[]): Promise<RunHistory> {
  const note = { name, filePath: inData('clips', 'talk.wav'), fileType: AudioFileType.File, spaceId: 1 }
  const media = await app.database<Media>('media.addOne', note)
  const run = await app.database<RunHistory>('runHistory.addOne', media.id, transducerParams())
  return app.database('runHistory.finishRun', run.id, segmentsOf(...texts))
}

async function openPanel(): Promise<void> {
  await app.page.getByTestId('note-translation').click()
  await panel().waitFor()
}

async function openSettings(): Promise<void> {
  await app.page.getByRole('navigation').getByRole('button', { name: 'Settings' }).click()
  await app.page.getByTestId('settings-tab-translation').click()
}

async function choose(service: string | RegExp): Promise<void> {
  await app.page.getByRole('combobox', { name: 'Service' }).click()
  await app.page.getByRole('option', { name: service }).click()
}

beforeAll(async () => {
  // The mirror must be listening before the app starts, because its address is handed over in the
  // environment.
  app = await startApp({ env: { QM_OPUS_MT_URL: await startMirror() } })
  notes = new NotePage(app)
  mkdirSync(inData('clips'))
  // The speech model has to be in place before the run below, which transcribes for real.
  cpSync(join(import.meta.dirname, 'fixtures/models', TEST_TRANSDUCER), inData('models', TEST_TRANSDUCER), {
    recursive: true,
  })
  const talk = await recordSpeech(inData('clips', 'talk.wav'), [SENTENCES[1], 1, SENTENCES[2]])
  // Adds the recording, starts its run and waits for the end. The finished run is kept, since the
  // second test compares the export with its segments.
  spoken = await (await (await PageRun.add(app, talk, transducerParams())).start()).finish()
  await app.page.reload()
})

afterAll(async () => {
  await app?.dispose()
  mirror?.close()
  // close() alone would leave a connection open that is still stalled, so the remaining ones are
  // cut.
  mirror?.closeAllConnections()
})

test('a model is downloaded with progress, cancelled, fetched to its end and chosen', async () => {
  await openSettings()
  await settings().getByRole('switch', { name: 'Translate on this computer' }).click()
  const row = settings().getByRole('listitem', { name: 'English to German' })
  await row.getByRole('button', { name: 'Download' }).click()
  // The stalled decoder holds the progress at this figure. That makes it a stable text to wait
  // for, and Cancel is sure to meet a download that is still running.
  await row.getByText('76%').waitFor()
  await row.getByRole('button', { name: 'Cancel' }).click()
  await row.getByText(/unfinished download/).waitFor()
  await row.getByRole('button', { name: 'Download' }).click()
  await row.getByTestId('translation-model-delete').waitFor()
  // The first request has no range; the second asks from an offset to the end, in the form
  // "bytes=500-". So the part already fetched is kept after the cancel, and the list shows no
  // third request for the decoder.
  expect(ranges).toEqual([undefined, expect.stringMatching(/^bytes=\d+-$/)])

  await choose(/English to German/)
  await settings().getByTestId('translation-model-status').getByText('Ready', { exact: true }).waitFor()
  expect(await flawsOf(app.page)).toEqual([])

  await settings().getByRole('button', { name: 'Test', exact: true }).click()
  const trial = app.page.getByRole('dialog', { name: 'Try a translation' })
  await trial.getByRole('textbox').fill('Good morning.')
  await trial.getByRole('button', { name: 'Translate' }).click()
  // The wording is what the small test model gives for this sentence. The last test expects the
  // same from both model types.
  await trial.getByRole('status').getByText('Gut Morgen.').waitFor()
  expect(await flawsOf(app.page)).toEqual([])
  // Closes the trial dialog first. The settings below it are closed by their own button.
  await app.page.keyboard.press('Escape')
  await settings().getByRole('button', { name: 'Close' }).click()
})

test('what was spoken is read in German, also after a restart and in an export', async () => {
  await notes.open('Clip')
  await openPanel()
  await panel().getByRole('button', { name: 'Translate', exact: true }).click()
  await panel().getByRole('button', { name: 'Translate again', exact: true }).waitFor()
  // The phrase may be spread over several segments, so they are joined before it is looked for.
  const german = (await translationOf(spoken)).join(' ')
  expect(german).toMatch(/JUNG.*MANN/)
  await notes.transcript.getByText(/JUNG.*MANN/).waitFor()

  await app.restart()
  await notes.open('Clip')
  await notes.transcript.getByText(/JUNG.*MANN/).waitFor()
  await notes.button('Export').click()
  const dialog = app.page.getByRole('dialog')
  await dialog.getByRole('switch', { name: 'Include the translation' }).setChecked(true)
  await dialog.getByRole('radio', { name: 'SRT' }).click()
  await dialog.getByRole('button', { name: 'Export', exact: true }).click()
  await dialog.waitFor({ state: 'detached' })
  const captions = readFileSync(inData('clips', 'Clip.srt'), 'utf8')
  // The export holds the spoken text as well as the German one, so including the translation
  // doesn't replace the original.
  expect(captions).toContain(displayedSegments(spoken)[0]?.text)
  expect(captions).toMatch(/JUNG.*MANN/)
})

test('behind a long note a second one waits, and is taken out of the queue', async () => {
  const long = await addNote('Long', LONG_NOTE)
  const short = await addNote('Short', ['Good morning.'])
  await app.page.reload()
  // Starts a translation and leaves it to itself. "Stop" is shown for a note that is merely queued
  // too, so the same steps serve both notes. Escape closes the panel, which would otherwise cover
  // the next note.
  const begin = async (name: string) => {
    await notes.open(name)
    await openPanel()
    await panel().getByRole('button', { name: 'Translate', exact: true }).click()
    await panel().getByRole('button', { name: /^Stop/ }).waitFor()
    await app.page.keyboard.press('Escape')
  }
  await begin('Long')
  // The first line is short and is stored while the 1000 long ones are still to come. Seeing it
  // proves that the job is really running before the second note is queued.
  await expect.poll(async () => (await translationOf(long))[0]).toBe('Hallo Welt.')
  await begin('Short')
  await app.page.getByTestId('task-running-open-button').click()
  const tasks = app.page.getByTestId('task-row')
  // One and the same row must carry the name and the running status. Two separate checks could be
  // met by different rows.
  await tasks.filter({ hasText: 'Long' }).and(app.page.locator('[data-status=running]')).waitFor()
  await app.page.getByRole('button', { name: 'Remove from the queue: Short' }).click()
  await tasks.filter({ hasText: 'Short' }).waitFor({ state: 'detached' })
  await app.page.getByRole('dialog').getByRole('button', { name: 'Close' }).click()

  // A page that is loaded again still knows of the job.
  await app.page.reload()
  await notes.open('Long')
  await openPanel()
  await panel().getByRole('button', { name: /^Stop/ }).waitFor()
  await panel().getByRole('button', { name: /^Stop/ }).click()
  await panel().getByRole('button', { name: 'Translate the rest' }).waitFor()
  // LONG_NOTE has 1001 lines. Fewer translated ones show that the stop took effect before the job
  // was through.
  expect((await translationOf(long)).filter(Boolean).length).toBeLessThan(LONG_NOTE.length)
  // The short note was removed while it waited, so nothing may have been stored for it.
  expect(await translationOf(short)).toEqual([])

  // Killed in the middle, it leaves no engine, and the rest is still offered.
  await panel().getByRole('button', { name: 'Translate the rest' }).click()
  await panel().getByRole('button', { name: /^Stop/ }).waitFor()
  await app.kill()
  // Waits until the old engine is gone before the next start, so that a process left by the kill
  // can't be taken for a new one.
  await expect.poll(() => app.leftProcesses()).toEqual([])
  await app.start()
  await notes.open('Long')
  await openPanel()
  // This offer shows that the lines saved before the kill have survived, and that the job isn't
  // taken up again without a click.
  await panel().getByRole('button', { name: 'Translate the rest' }).waitFor()
  await app.page.keyboard.press('Escape')
})

test('both types translate, also after the model folder has moved', async () => {
  // Brings in the files for both types, whichever one the first test has downloaded.
  cpSync(TEST_TRANSLATION_MODELS, inData('models', 'onnx'), { recursive: true })
  const translate = (type: OpusMTType) =>
    app.action('translation.translateByOpusMT', ['Good morning.'], { ...TEST_TRANSLATOR, type })
  // The types are tried one after the other, so each call is finished before the next type is
  // asked for.
  const both = async () => [await translate(OpusMTType.Fp32), await translate(OpusMTType.Q8)]
  const german = [['Gut Morgen.'], ['Gut Morgen.']]
  expect(await both()).toEqual(german)

  const newFolder = join(app.home, 'models')
  // The app is offered a folder that exists and is empty, so what is found there later has come
  // with the move.
  mkdirSync(newFolder)
  await openSettings()
  await settings().getByRole('tab', { name: 'Downloads' }).click()
  await settings().getByTestId('settings-download-model-modify-button').click()
  await app.answerFileDialog(newFolder)
  await app.page.getByRole('alertdialog').getByRole('button', { name: 'Confirm' }).click()
  await app.page.getByText('The save was successful').waitFor()
  // The same calls as before the move, with no new download in between: the models must be found
  // at their new place.
  expect(await both()).toEqual(german)
  expect(await app.action('translation.readModelFolder')).toHaveLength(2)
  await app.action('translation.releaseOpusMtWorker')
  // Checked without polling, so the release may resolve only when the engine's process has ended.
  expect(enginesOf(app)).toEqual([])
})
