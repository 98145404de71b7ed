/*
 * Puts whole batches through a running app and checks what is stored for each file: a finish, a
 * stop, a failure or a wait. The tests share one app, one model folder and one long recording,
 * which `beforeAll` prepares, so each must put back what it moves. From the second test on, a long
 * file heads the batch and is still at work while something happens to it, to the files behind it
 * or to the app. Collected events and lists of processes tell which stage has been reached, so
 * nothing depends on fixed pauses. After each test no slot, worker or running task may be left,
 * because the next one counts processes from zero.
 */
import { copyFileSync, cpSync, mkdirSync, readdirSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { LimiterStatus } from '@main/engines/transcription-limiter'
import type { Segment } from '@shared/types/segment'
import { execa } from 'execa'
import { afterAll, afterEach, beforeAll, describe, expect, onTestFinished, test } from 'vitest'
import { ROOT } from '../scripts/setup/folders.mjs'
import { startApp, type TestApp } from './support/app'
import { BatchScreens } from './support/batch-screens'
import { ffmpeg, recordSpeech, SENTENCES, wordErrorRate } from './support/librivox'
import { installTinyModel } from './support/models'
import { descendantsOf } from './support/processes'
import { flawsOf } from './support/screen-checks'
import { enginesOf } from './support/transcription'

/**
 * The gaps skip entries, so these are the second, third and fifth sentences of the list.
 */
const [, FIRST, SECOND, , THIRD] = SENTENCES
const SEPARATION_MODEL = 'vocal-separation-mdx'
/**
 * Three seconds at two frames a second, so six frames of one colour and no sound. ffmpeg applies
 * `-f lavfi` to the input that follows it, so these arguments must stay together and in this
 * order.
 */
const PICTURE = ['-f', 'lavfi', '-i', 'color=c=teal:s=64x64:r=2:d=3']

/** Each with its sentence, and whether it has a picture. */
const MIXED = [
  ['会议 记录.mp3', FIRST, false],
  ['100% #1.m4a', THIRD, false],
  [`it's "quoted".flac`, FIRST, false],
  ['film %20 one.mp4', THIRD, true],
  ['$(film) & two.mkv', FIRST, true],
  ['screen.webm', THIRD, true],
] as const

/**
 * The end date tells a stop from a wait: both are neither finished nor failed, but a file that
 * never had its turn has `endDate: null`.
 */
const STOPPED = { isFinished: false, isFailed: false, endDate: expect.any(String) }

let app: TestApp
let screens: BatchScreens
/**
 * An empty name gives the folder itself, which is how `beforeAll` creates it.
 */
const file = (name: string) => join(app.home, 'Recordings', name)
const modelFolder = () => join(app.userData, 'data', 'models')
const runOf = async (name: string) => (await screens.note(name))?.currentRunHistory
/**
 * The pattern is tried on the whole command line, arguments included. That is also why tests can
 * recognise a worker by the file it was given.
 */
const workers = () =>
  descendantsOf(app.process.pid as number).filter(({ command }) => /ffmpeg|quillmere-/.test(command))
const heldSlots = async () => (await app.action<LimiterStatus>('transcriptionLimiter.getStatus')).active
const flaws = () => flawsOf(app.page, '[role=dialog]')

/**
 * Counts on across all tests: the first file gets a pause of 0.01, the second 0.02. Equal files in
 * one batch would be taken for duplicates and left out, as happens to `copy.mp3` in the first
 * test.
 */
let shortFiles = 0
/** A sentence, after a pause of its own so that no two files are equal. */
const short = (name: string) => recordSpeech(file(name), [++shortFiles / 100, FIRST])

/** A quarter of an hour of speech: no test waits for its end. */
function long(name: string): string {
  // Copying the finished recording is much quicker than encoding it again. The path is returned so
  // that a call can stand directly in the list given to `drop`.
  copyFileSync(file('long.wav'), file(name))
  return file(name)
}

/** Whoever opens it waits for ever, as on a drive that no longer answers. */
async function replaceByPipe(path: string): Promise<void> {
  // `mkfifo` refuses a path that exists, so the file has to go first. Opening a pipe to read
  // blocks until somebody opens it to write, and here nobody does.
  rmSync(path)
  await execa('mkfifo', [path])
}

beforeAll(async () => {
  // A limit on file sizes stands in for a full disk. Unlike the disk, it also sends a signal, which must end nothing.
  const env = { NODE_OPTIONS: `--import=data:text/javascript,process.on('SIGXFSZ',()=>{})` }
  app = await startApp({
    env,
    async prepare(userData) {
      const models = join(userData, 'data', 'models')
      await installTinyModel(models)
      cpSync(join(ROOT, 'tests/fixtures/models', SEPARATION_MODEL), join(models, SEPARATION_MODEL), { recursive: true })
    },
  })
  screens = new BatchScreens(app)
  mkdirSync(file(''))
  // `-stream_loop 170` repeats the input 170 times after its first round, 171 rounds in all. It is
  // an input option and has to stand before `-i`.
  await ffmpeg('-stream_loop', '170', '-i', SECOND.path, file('long.wav'))
})

// `app` is still undefined if the start failed, and this hook runs even then.
afterAll(() => app?.dispose())

afterEach(async () => {
  // Slots and processes go shortly after the line has ended, hence the polling.
  await expect.poll(heldSlots).toBe(0)
  await expect.poll(workers).toEqual([])
  expect(await app.page.getByTestId('task-running-open-button').getAttribute('aria-description')).toBe(
    'No tasks are running',
  )
})

test('a mixed batch with odd names is transcribed, while its bad files are named and left out', async () => {
  // With a picture the arguments become `-i <sound> -f lavfi -i <colour> -map 0 -map 1`. Without
  // the two maps ffmpeg would choose the order of the streams itself and put the picture first.
  await Promise.all([
    // The sound comes first, as in a browser's recordings.
    ...MIXED.map(([name, { path }, hasPicture]) =>
      ffmpeg('-i', path, ...(hasPicture ? [...PICTURE, '-map', '0', '-map', '1'] : []), file(name)),
    ),
    ffmpeg(...PICTURE, file('silent.mp4')),
    short('vanishing.mp3'),
    short('unwanted.mp3'),
  ])
  // Both have the ending of a sound file, so they can be told from good ones only by their
  // content.
  writeFileSync(file('empty.mp3'), '')
  writeFileSync(file('text.mp3'), 'This is no sound.')
  // The same bytes under another name: neither name nor path gives this duplicate away.
  copyFileSync(file(MIXED[0][0]), file('copy.mp3'))
  const good = MIXED.map(([name]) => name)

  // Here and below: a notice goes by itself, perhaps before the step that it belongs to has ended.
  await Promise.all([
    screens.notice('Files that cannot be transcribed (3): empty.mp3, silent.mp4, text.mp3').waitFor(),
    screens.notice('Duplicates left out: 1').waitFor(),
    screens.drop(['empty.mp3', 'silent.mp4', ...good.slice(0, -1), 'text.mp3', 'copy.mp3', 'vanishing.mp3'].map(file)),
  ])
  await app.dropFiles(
    screens.dialog.getByRole('group', { name: 'Files' }),
    [...good.slice(-1), 'unwanted.mp3'].map(file),
  )
  // Ten files came first, of which three are bad and one is a copy, which leaves six. The second
  // drop adds `screen.webm` and `unwanted.mp3`, so eight, and the deletion below makes it seven.
  await screens.dialog.getByText('8 in all').waitFor()
  await screens.dialog.getByRole('button', { name: 'Delete: unwanted.mp3' }).press('Enter')
  await screens.confirm()
  await screens.dialog.getByText('7 in all').waitFor()
  // The focused button disappeared with its row. The focus must land somewhere in the dialog, or
  // whoever works by keyboard would lose their place.
  await screens.dialog.and(app.page.locator(':focus-within')).waitFor()
  expect(await flaws()).toEqual([])
  // Removed after the list has accepted it and before the start, so it is the start that must
  // notice. Of the seven files the six of `MIXED` remain.
  rmSync(file('vanishing.mp3'))
  await Promise.all([screens.notice('Files that cannot be transcribed (1): vanishing.mp3').waitFor(), screens.start()])
  await screens.finish()

  // After a restart the answers below come from what was stored, not from what the page still
  // remembered.
  await app.restart()
  expect(await app.database('media.getAllLight')).toHaveLength(MIXED.length)
  for (const [name, sentence, isVideo] of MIXED) {
    const note = await screens.note(name)
    expect(note).toMatchObject({ filePath: file(name), isVideo, runHistory: [{ isFinished: true }] })
    // A loose limit, as the tiny model mishears words. It still shows that the file's own sentence
    // was heard, since neighbouring files hold different ones.
    expect(wordErrorRate(note!.currentRunHistory!.transcripts, [sentence]), name).toBeLessThan(0.5)
  }
})

test('a stop at any stage is stored as a stop, with the words heard so far', async () => {
  const others = await Promise.all(['converting.mp3', 'loading.mp3', 'waiting.mp3', 'last.mp3'].map(short))
  // Collecting begins before the start, or the first words could be missed and the comparison with
  // the stored transcript would fail.
  const words = await app.collectEvents('whisper.run.data')
  await screens.drop([long('talking.wav'), ...others])
  await screens.start()
  // By now the batch has been accepted with a real file. From here on its conversion hangs, which
  // holds that stage open for as long as the test needs.
  await replaceByPipe(file('converting.mp3'))

  expect(await flaws()).toEqual([])
  await screens.row('waiting.mp3').getByRole('button', { name: 'Remove from the queue' }).click()
  // Words have arrived, so the stop below hits `talking.wav` in the middle of its transcription.
  await expect.poll(() => words.length).toBeGreaterThan(0)
  await screens.stop('talking.wav')
  await expect.poll(() => workers().map(({ command }) => command)).toEqual([expect.stringContaining('converting.mp3')])
  // The model is swapped for a pipe while the conversion still hangs. The engine for `loading.mp3`
  // then blocks as it opens its model, so the next stop falls into the loading stage.
  const model = join(modelFolder(), 'tiny.bin')
  renameSync(model, `${model}.kept`)
  await execa('mkfifo', [model])
  await screens.stop('converting.mp3')
  await expect
    .poll(() => workers().map(({ command }) => command))
    .toEqual([expect.stringContaining('quillmere-transcribe')])
  // The rename puts the real model in the pipe's place before the stop, since `last.mp3` needs it
  // right afterwards. The blocked engine keeps waiting on the old pipe, which no longer has a
  // name.
  renameSync(`${model}.kept`, model)
  await screens.stop('loading.mp3')
  await screens.finish()

  for (const name of ['talking.wav', 'converting.mp3', 'loading.mp3'])
    expect(await runOf(name), name).toMatchObject(STOPPED)
  const { id, transcripts } = (await runOf('talking.wav'))!
  // The events are nested and cover every run, so they are flattened and reduced to this run.
  // `runningId` is dropped for the comparison because stored segments do not carry it.
  const heard = (words.flat(2) as (Segment & { runningId: number })[]).filter(({ runningId }) => runningId === id)
  expect(transcripts).toEqual(heard.map(({ runningId, ...segment }) => segment))
  expect(await runOf('waiting.mp3')).toMatchObject({ isFinished: false, endDate: null })
  expect(await runOf('last.mp3')).toMatchObject({ isFinished: true })
})

test('a stop while the voice is separated or noise is reduced leaves no half-made sound behind', async () => {
  const { page } = app
  // Matches the button only while it is collapsed and is looked up anew at each click, so a click
  // can open the options but not close them.
  const moreOptions = screens.dialog.getByRole('button', { name: 'More options', expanded: false })
  await ffmpeg('-stream_loop', '400', '-i', SECOND.path, file('noise.mp3'))
  await screens.drop([long('music.wav'), file('noise.mp3')])
  await moreOptions.click()
  await screens.dialog.getByRole('switch', { name: 'Vocal Separation' }).click()
  await screens.dialog.getByRole('button', { name: /^noise\.mp3/ }).click()
  await moreOptions.click()
  await screens.dialog.getByRole('button', { name: /^(Settings|Fine-tune this scene)$/ }).click()
  await page.getByRole('radio', { name: 'Strong' }).check()
  await page.getByRole('button', { name: 'Confirm' }).click()
  await screens.start()

  for (const [name, work] of [
    ['music.wav', 'vocal-separat'],
    ['noise.mp3', 'arnndn'],
  ] as const) {
    // The comparison is with a list of exactly one command: the second file must not begin its
    // work while the first is still busy. `arnndn` is ffmpeg's noise reduction filter.
    await expect.poll(() => workers().map(({ command }) => command)).toEqual([expect.stringContaining(work)])
    await screens.stop(name)
    // No transcripts, because the stop comes before any speech has reached an engine.
    expect(await runOf(name), name).toMatchObject({ ...STOPPED, transcripts: [] })
  }
  await screens.finish()
  expect(readdirSync(join(app.userData, 'data', 'caches', 'audio-transforms'))).toEqual([])
})

describe('trouble in the middle of a batch', () => {
  test('an engine that dies fails its file, and a file whose model has gone waits for it', async () => {
    const model = join(modelFolder(), 'tiny.bin')
    const words = await app.collectEvents('whisper.run.data')
    await screens.drop([long('killed.wav'), await short('next.mp3')])
    await screens.start()
    await expect.poll(() => words.length).toBeGreaterThan(0)
    // SIGKILL cannot be caught, so the engine has no chance to report anything before it goes.
    process.kill(enginesOf(app)[0]!.pid, 'SIGKILL')
    await screens.notice('killed.wav').getByText('Transcribe failed').waitFor()
    await screens.finish()
    expect(await runOf('killed.wav')).toMatchObject({ isFailed: true })

    await screens.drop([await short('no model.mp3'), await short('nor here.mp3')])
    // The model goes after the files were accepted and before they start. Once it is back, both
    // must finish without another press.
    renameSync(model, `${model}.away`)
    await Promise.all([screens.notice('Waiting for its model').waitFor(), screens.start()])
    renameSync(`${model}.away`, model)
    await screens.finish()
    for (const name of ['no model.mp3', 'nor here.mp3']) expect(await runOf(name)).toMatchObject({ isFinished: true })
  })

  test.runIf(process.platform === 'linux')('a full disk is reported, and holds nothing up', async () => {
    // The colon after the number sets the soft limit alone. The hard limit stays as it was, which
    // is what allows the soft one to be raised again.
    const limitFileSize = (bytes: string) => execa('prlimit', ['--pid', String(app.process.pid), `--fsize=${bytes}:`])
    await screens.drop([long('unsaved.wav'), await short('unstarted.mp3')])
    await screens.start()
    // Processes inherit the limit when they are started. `unsaved.wav` already has its engine and
    // fails at saving, while whatever is started for `unstarted.mp3` cannot write at all.
    await expect.poll(() => enginesOf(app)).toHaveLength(1)
    await limitFileSize('0')
    // Lifted even if an expectation fails, since the later tests use the same app.
    onTestFinished(async () => void (await limitFileSize('unlimited')))

    await Promise.all([
      screens.notice('unsaved.wav').getByText('could not be saved').waitFor(),
      screens.notice('unstarted.mp3').getByText('Transcribe failed').waitFor(),
      screens.stop('unsaved.wav'),
    ])
    await screens.finish()
    await limitFileSize('unlimited')
    for (const name of ['unsaved.wav', 'unstarted.mp3']) {
      const run = (await runOf(name))!
      expect(run).toMatchObject({ isFinished: false })
      // What could not be stored stays in line for the next page, where this test's files are not wanted.
      await app.database('runHistory.cancelWaiting', run.id)
    }
  })

  test('files whose card is away let the others go first, also after a restart, and go on when it is back', async () => {
    const card = file('card')
    mkdirSync(card)
    const others = await Promise.all(['card/one.mp3', 'card/two.mp3', 'here.mp3'].map(short))
    await screens.drop([long('first.wav'), ...others])
    await screens.start()
    // The folder vanishes while `first.wav` is at work, so the files on the card are still waiting
    // in line, ahead of `here.mp3`.
    renameSync(card, `${card} away`)
    await app.restart()
    await Promise.all([
      screens.notice('Waiting for its file').waitFor(),
      expect.poll(() => enginesOf(app)).toHaveLength(1),
    ])
    await app.page.getByTestId('task-running-open-button').press('Enter')
    await screens.stop('first.wav')
    // `here.mp3` leaves the list while the card is still away, which proves that it has overtaken
    // the two files before it.
    await screens.row('here.mp3').waitFor({ state: 'detached' })
    for (const name of ['one.mp3', 'two.mp3']) await screens.row(name).getByText('Waiting for its file').waitFor()
    expect(await flaws()).toEqual([])
    renameSync(`${card} away`, card)
    await screens.finish()
    for (const name of ['one.mp3', 'two.mp3', 'here.mp3']) expect(await runOf(name)).toMatchObject({ isFinished: true })
  })

  test.each([
    ['a reload of the page', 'reloaded', () => app.page.reload()],
    [
      'kill -9',
      'killed',
      async () => {
        await app.kill()
        // Anything left of the killed app must be gone before the new one starts, so that the
        // engine counted later belongs to the new one.
        await expect.poll(() => app.leftProcesses()).toEqual([])
        await app.start()
      },
    ],
  ])('after %s the whole line goes on by itself', async (_event, name, interrupt) => {
    const words = await app.collectEvents('whisper.run.data')
    await screens.drop([long(`${name}.wav`), await short(`${name} next.mp3`)])
    await screens.start()
    await expect.poll(() => words.length).toBeGreaterThan(0)
    await interrupt()
    await app.page.getByTestId('home-dropzone').waitFor()
    // Exactly one engine: the interrupted file is taken up again, and not twice.
    await expect.poll(() => enginesOf(app)).toHaveLength(1)
    await app.page.getByTestId('task-running-open-button').press('Enter')
    await screens.stop(`${name}.wav`)
    await screens.finish()
    // This stop comes from the press above. The interruption itself must not have ended the run.
    expect(await runOf(`${name}.wav`)).toMatchObject(STOPPED)
    expect(await runOf(`${name} next.mp3`)).toMatchObject({ isFinished: true })
  })
})
