/*
 * Transcribes prepared clips in the running application and compares the events of a run with what
 * is stored in the end. A table of two engines goes through the same group of tests; the ones
 * after it cover what is asked of Whisper alone, the preparation of the sound, and the slots. All
 * of them share one application, its clips and its models, so a test that damages something has to
 * repair it. After each test the engines must be gone. The test that kills the application has to
 * stay last, as nothing starts it again.
 */
import { cpSync, mkdirSync, readdirSync, readFileSync, rmSync, truncateSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { WhisperLanguage, WhisperModel } from '@shared/types/enums'
import { IpcMainSendType } from '@shared/types/ipc'
import type { RunHistory } from '@shared/types/records'
import type { TranscribeParams, VadMode, WhisperParams } from '@shared/types/whisper'
import { execa } from 'execa'
import { afterAll, afterEach, beforeAll, describe, expect, onTestFinished, test } from 'vitest'
import { startApp, type TestApp } from './support/app'
import { ffmpeg, recordSpeech, SENTENCES, wordErrorRate } from './support/librivox'
import { TEST_TRANSDUCER, transducerParams } from './support/ml-engine'
import { installTinyModel } from './support/models'
import { descendantsOf } from './support/processes'
import { enginesOf, PageRun } from './support/transcription'
import { waitFor } from './support/wait'

const [, FIRST, SECOND] = SENTENCES
/** In the talk, in hundredths of a second: the first sentence lasts 3 s, and a pause of 4 s follows. */
const PAUSE = { start: 300, stop: 700 }

let app: TestApp
/**
 * A function, since the folder is known only once the application has started.
 */
const inData = (...names: string[]) => join(app.userData, 'data', ...names)
const clip = (name: string) => inData('clips', name)
/**
 * Refusals show here: an unusable file or a missing model rejects before there is a run to finish.
 */
const start = async (name: string, params: TranscribeParams) => (await PageRun.add(app, clip(name), params)).start()
/** An engine that ends before that says why. */
const hearWords = (run: PageRun) =>
  Promise.race([
    expect.poll(() => run.segments, { interval: 10 }).not.toEqual([]),
    run.ended.then((end) => Promise.reject(new Error(`Nothing was heard: ${JSON.stringify(end)}`))),
  ])
/**
 * For tests that need only the stored result and not the events on the way to it.
 */
const transcribe = async (name: string, params: TranscribeParams) => (await start(name, params)).finish()

/**
 * The changes come last, so they win over the language set here.
 */
const whisper = (changes?: Partial<WhisperParams>) => ({
  ...defaultWhisperParams,
  language: WhisperLanguage.English,
  ...changes,
})
/**
 * Copies over what is there, so it also repairs a damaged model.
 */
const installTransducer = () =>
  cpSync(join(import.meta.dirname, 'fixtures', 'models', TEST_TRANSDUCER), inData('models', TEST_TRANSDUCER), {
    recursive: true,
  })

/**
 * What the shared tests need to know of an engine. `modelFile` is relative to the folder of the
 * models, and its first part is what must be deleted to remove the model. `install` is called
 * later, when the application runs, while `params` is made at once.
 */
const ENGINES = [
  {
    name: 'whisper',
    params: whisper(),
    detecting: (vadMode: VadMode) => whisper({ vadMode }),
    modelFile: 'tiny.bin',
    install: () => installTinyModel(inData('models')),
  },
  {
    name: 'the test transducer',
    params: transducerParams(),
    // This engine takes the mode one level deeper than Whisper does.
    detecting: (vadMode: VadMode) => transducerParams({ advances: { vadMode } }),
    modelFile: join(TEST_TRANSDUCER, 'encoder.onnx'),
    install: installTransducer,
  },
]

beforeAll(async () => {
  app = await startApp()
  // An empty name gives the folder itself. It is made without its parents, so the application must
  // have created its data folder before.
  mkdirSync(clip(''))
  // Numbers among the sentences are seconds of silence: 4 for the pause in the talk, 600 for ten
  // minutes. A loop count of 200 plays the sentence 201 times, long enough to interrupt. The last
  // clip has a picture but no sound.
  await Promise.all([
    ...ENGINES.map(({ install }) => install()),
    recordSpeech(clip('talk.mp3'), [FIRST, 4, SECOND], '-ar', '44100'),
    recordSpeech(clip('silence.wav'), [600]),
    ffmpeg('-stream_loop', '200', '-i', SECOND.path, clip('long.wav')),
    ffmpeg('-f', 'lavfi', '-i', 'color=s=32x32:d=1', clip('mute.mp4')),
  ])
  writeFileSync(clip('damaged.mp3'), 'This was a recording once.')
})

// An engine may need a moment to end, hence the poll. Without this, a leftover would be mistaken
// for the engine of the next test.
afterEach(() => expect.poll(() => enginesOf(app)).toEqual([]))
afterAll(() => app?.dispose())

describe.each(ENGINES)('$name', ({ params, detecting, modelFile, install }) => {
  test('turns a media file into stored words, reporting all the way', async () => {
    const run = await start('talk.mp3', params)
    const stored = await run.finish()
    // The words that were reported on the way and the words that were stored must be the same.
    expect(stored).toMatchObject({ isFinished: true, isFailed: false, transcripts: run.segments })
    expect(wordErrorRate(stored.transcripts, [FIRST, SECOND])).toBeLessThan(0.2)

    const progress = run.payloads('progress')
    const percentages = progress.map((event) => event.progress as number)
    expect(progress.map((event) => event.stage)).toEqual(expect.arrayContaining(['model_loading', 'transcribing']))
    // Progress may stand still but not go back: the list has to equal its own sorted copy.
    expect(percentages).toEqual(percentages.toSorted((a, b) => a - b))
    expect(percentages.at(-1)).toBe(100)
    // Asking for both kinds at once shows that there was one end and no error.
    expect(run.payloads('close', 'error')).toEqual([{ runId: run.id, code: 0, signal: null }])
    // Nothing may be reported after the end, or a page that has finished with the run would miss
    // it.
    expect(run.events.at(-1)?.kind).toBe('close')
    expect(readdirSync(inData('output-json'))).toEqual([])
  })

  test.each(['silero', 'energy'] as const)(
    '%s leaves out a pause, and hears nothing in ten minutes of silence',
    async (mode) => {
      const { transcripts } = await transcribe('talk.mp3', detecting(mode))
      expect(wordErrorRate(transcripts, [FIRST, SECOND])).toBeLessThan(0.2)
      // With 1 s of tolerance on both sides, a segment lies in the pause if it starts before 600
      // and stops after 400. One from 0 to 380 passes, and so does one from 610 on; one from 300
      // to 450 does not.
      expect(transcripts.filter(({ start, stop }) => start < PAUSE.stop - 100 && stop > PAUSE.start + 100)).toEqual([])
      // Silence is a success without words, not a failure.
      expect(await transcribe('silence.wav', detecting(mode))).toMatchObject({ isFinished: true, transcripts: [] })
    },
  )

  test('hears the words after noise reduction', async () => {
    // The test runs once for each engine, and a result kept from the first would spare the second
    // the work.
    rmSync(inData('caches', 'audio-transforms'), { recursive: true, force: true })
    const { transcripts } = await transcribe('talk.mp3', { ...params, fileAudioDenoise: 'light' })
    expect(wordErrorRate(transcripts, [FIRST, SECOND])).toBeLessThan(0.3)
    expect(readdirSync(inData('caches', 'audio-transforms'))).toEqual([expect.stringMatching(/^denoise-light__/)])
  })

  test('a stop in the middle ends the engine and keeps what was heard', async () => {
    const run = await start('long.wav', params)
    await hearWords(run)
    expect(await app.action('fileTranscribe.stop', run.id)).toBe(true)
    await run.ended
    // Checked without a poll: the end may be reported only when the process is gone.
    expect(enginesOf(app)).toEqual([])
    // A stopped run is neither finished nor failed, and its words so far stay.
    expect(await run.finish()).toMatchObject({ isFinished: false, isFailed: false, transcripts: run.segments })
    expect(run.payloads('close', 'error')).toMatchObject([{ isManualStop: true }])
  })

  test('a killed engine is a failure, not a stop', async () => {
    const run = await start('long.wav', params)
    await hearWords(run)
    // By this, Linux chooses between an engine and a page when memory runs out.
    const rankOf = ({ pid }: { pid: number }) => Number(readFileSync(`/proc/${pid}/oom_score_adj`, 'utf8'))
    // Chromium starts its page processes with this argument.
    const page = descendantsOf(app.process.pid!).find(({ command }) => command.includes('--type=renderer'))
    // The higher the value, the sooner the kernel picks a process, so an engine goes before the
    // page.
    expect(rankOf(enginesOf(app)[0]!)).toBeGreaterThan(rankOf(page!))
    // This signal can't be caught, so the engine has no chance to report anything. The application
    // must tell from the end alone that nobody asked for it.
    for (const { pid } of enginesOf(app)) process.kill(pid, 'SIGKILL')
    expect(await run.finish()).toMatchObject({ isFinished: false, isFailed: true })
    expect(run.payloads('close', 'error')).toMatchObject([{ isManualStop: false }])
  })

  test('a damaged model leaves the run in line, and a missing one refuses its start', async () => {
    // Set up before the damage is done, so that the model is whole again for the next tests even
    // if this one fails.
    onTestFinished(async () => void (await install()))
    // The file still exists, so the start is accepted and the engine fails only on loading it.
    truncateSync(inData('models', modelFile), 100_000)
    const run = await start('talk.mp3', params)
    // Without an end date and without a failure the run still counts as waiting; the log says what
    // holds it up.
    expect(await run.finish()).toMatchObject({
      isFailed: false,
      endDate: null,
      transcripts: [],
      failedLog: expect.stringMatching(/model/i),
    })
    expect(run.payloads('error')).toMatchObject([{ messageKey: 'error.invalidModel' }])

    // For Whisper the first part is the file itself, for the transducer it is the folder around
    // the encoder.
    rmSync(inData('models', modelFile.split('/')[0] as string), { recursive: true })
    await expect(start('talk.mp3', params)).rejects.toThrow(/Model file not found|not available/)
  })

  test('a reload of the page ends its engine and frees its slots, and the next page has it go on', async () => {
    // This slot is taken and not given back here. The reload has to free it.
    expect(await app.action('transcriptionLimiter.acquireSlot', 'batch')).toBeGreaterThan(0)
    const run = await start('long.wav', { ...params, threads: 1 })
    const findEngine = () => enginesOf(app).find(({ command }) => command.includes('long.wav'))?.pid
    const first = await waitFor('the engine', findEngine)
    await app.page.reload()
    // True only for an engine that exists and has another process id than the first. In between
    // there may be none at all.
    await waitFor('the next engine', () => ![first, undefined].includes(findEngine()))
    // The run that goes on holds the one slot. A 2 would mean that a slot from before the reload
    // was left behind.
    expect(await app.action('transcriptionLimiter.getStatus')).toMatchObject({ active: 1 })
    // The same id still works, so it is the old run that went on and not a new one.
    expect(await app.action('fileTranscribe.stop', run.id)).toBe(true)
    expect(await app.database<RunHistory>('runHistory.getOne', run.id)).toMatchObject({ isFinished: false })
  })
})

test('whisper hears only the chosen range, with the times of the whole file', async () => {
  // The range begins at 7 s, where the pause ends: 7 × 100 = 700, the value of `PAUSE.stop`. Times
  // counted from the start of the range would begin near 0 and fail the check below.
  const { transcripts } = await transcribe('talk.mp3', whisper({ isOffset: true, offsetRange: [7, 5.3] }))
  expect(wordErrorRate(transcripts, [SECOND])).toBeLessThan(0.2)
  expect(transcripts[0]?.start).toBeGreaterThanOrEqual(PAUSE.stop)
})

test('whisper detects the language, during a run and on request', async () => {
  const run = await start('talk.mp3', whisper({ language: WhisperLanguage.Auto }))
  const { mediaId } = await run.finish()
  expect(run.payloads('language-detect')).toMatchObject([{ language: 'en' }])
  expect(await app.database('media.getOne', mediaId)).toMatchObject({ detectedLanguage: 'en' })

  const wav = await app.action('ffmpeg.convertToWavWithName', clip('talk.mp3'), mediaId)
  const detect = (path: unknown) => app.action('whisperTranscribe.detectLanguage', mediaId, path, WhisperModel.Tiny)
  // Closeness to one digit means a difference below 0.05, so the probability must be over 0.95.
  expect(await detect(wav)).toEqual({ language: 'en', probability: expect.closeTo(1, 1) })
  // Without speech there is no language, rather than a guess.
  expect(await detect(clip('silence.wav'))).toBeNull()
})

test('vocal separation and then noise reduction lead to the words, and leave only their results behind', async () => {
  const model = 'vocal-separation-mdx'
  cpSync(join(import.meta.dirname, 'fixtures', 'models', model), inData('models', model), { recursive: true })
  // Emptied first, so that what is found at the end comes from this run alone.
  rmSync(inData('caches', 'audio-transforms'), { recursive: true, force: true })
  const run = await start('talk.mp3', whisper({ vocalSeparation: true, fileAudioDenoise: 'light' }))
  const { transcripts } = await run.finish()
  expect(run.payloads('progress').map(({ stage }) => stage)).toContain('vocal_separating')
  expect(wordErrorRate(transcripts, [FIRST, SECOND])).toBeLessThan(0.4)
  // Cuts each name down to its kind: "vocal-sep__1a2b.wav" becomes "vocal-sep". A file left over
  // from a step in between would appear as one more entry.
  const kept = readdirSync(inData('caches', 'audio-transforms')).map((name) => name.replace(/__\w+\.wav$/, ''))
  expect(kept.sort()).toEqual(['denoise-light', 'vocal-sep'])
})

test.each(['damaged.mp3', 'mute.mp4'])('%s never reaches an engine', async (name) => {
  await expect(start(name, whisper())).rejects.toThrow(/Invalid|does not contain any stream/)
})

test('under a limit of one, the second caller gets its slot when the first has finished', async () => {
  await app.action('transcriptionLimiter.setSharedLimit', 1)
  // Listening starts before a slot is released, so the announcement can't be missed.
  const announcements = await app.collectEvents(IpcMainSendType.TranscriptionSlotAvailable)
  const acquire = (source: string) => app.action<number>('transcriptionLimiter.acquireSlot', source)

  const [first, refused] = await Promise.all([acquire('link'), acquire('batch')])
  // A slot is a number above 0, and 0 is a refusal. Of two requests made together, the first one
  // wins.
  expect([first > 0, refused]).toEqual([true, 0])
  // A run that ends in the meantime must not free the slot that the first caller holds.
  expect(await transcribe('talk.mp3', transducerParams())).toMatchObject({ isFinished: true })
  expect(await acquire('batch')).toBe(0)
  await app.action('transcriptionLimiter.releaseSlot', first)
  await expect.poll(() => announcements).toHaveLength(1)
  // The announcement hands out nothing: the slot has to be asked for again. Its number is a new
  // one, so a late release of the old number can't hit it.
  expect(await acquire('batch')).toBeGreaterThan(first)
})

test('no engine and no conversion outlives a killed application', async () => {
  // Nobody ever writes to this pipe, so its ffmpeg would wait for ever.
  await execa('mkfifo', [clip('endless.mp3')])
  // Not awaited, because this call can't finish. It may fail when the application is killed, and
  // that is expected.
  app.action('ffmpeg.getMediaInfo', clip('endless.mp3')).catch(() => {})
  const runs = await Promise.all(ENGINES.map(({ params }) => start('long.wav', params)))
  // Waits for words from the transducer, the second in the table, so that at least one engine is
  // in full work when the application dies.
  await expect.poll(() => runs[1]?.segments, { interval: 10 }).not.toEqual([])
  await app.kill()
  await expect.poll(() => app.leftProcesses()).toEqual([])
})
