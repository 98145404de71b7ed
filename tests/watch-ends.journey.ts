/*
 * Puts the folder watch through interruptions: quitting, killing, signals, stops, a change of
 * space and swapped folders. Progress is read from the app's task list, while the number of engine
 * processes tells whether work is really going on. The app is shared throughout. The third test
 * creates long.mp3, which the signal and stop tests take up again, so they depend on it having
 * run.
 */
import { mkdirSync, readdirSync, renameSync, rmdirSync } from 'node:fs'
import { basename, join } from 'node:path'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { CaptionFormat } from '@shared/export/formats'
import { I18nKey } from '@shared/i18n/keys'
import type { ActionResult } from '@shared/types/ipc'
import type {
  StartupPendingConfig,
  WatchConfig,
  WatchTask,
  WatchTaskBrief,
  WatchTaskBriefList,
} from '@shared/types/watch'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startApp, type TestApp } from './support/app'
import { ffmpeg, recordSpeech, SENTENCES, wordErrorRate } from './support/librivox'
import { shown } from './support/main-window'
import { installTinyModel } from './support/models'
import { enginesOf } from './support/transcription'

let app: TestApp
let folder: string

/**
 * Searches running and finished tasks alike and gives the first with that file name, or undefined
 * while the app doesn't know the file yet. Polling callers can therefore start before the task
 * exists.
 */
async function taskOf(name: string): Promise<WatchTaskBrief | undefined> {
  const { active, finished } = await app.action<WatchTaskBriefList>('watch.taskListBrief')
  return [...active, ...finished].find(({ fileName }) => fileName === name)
}
const statusOf = async (name: string) => (await taskOf(name))?.status

/**
 * Needed after each start or reload: the watchers of space 1 are set going once the window is
 * shown.
 */
async function enterSpace(): Promise<void> {
  await shown(app)
  await app.action('watch.initWatchForSpace', 1)
}

async function transcribeLongFile(): Promise<void> {
  const task = await taskOf('long.mp3')
  // The action's own answer isn't looked at. What counts is the single engine that must be running
  // afterwards.
  await app.action('watch.taskAction', { taskId: task?.id, action: 'retry' })
  await expect.poll(() => enginesOf(app).length).toBe(1)
}

async function pickFolder(name: string): Promise<string> {
  const path = join(app.home, name)
  // Fails if the name is taken, so each test needs a folder name of its own.
  mkdirSync(path)
  expect(await app.pickFiles({ directory: true }, path)).toEqual([path])
  return path
}

/** Watches the folder, and has all the files transcribed that it holds. */
async function watchFolder(folderPath: string, settings: Partial<WatchConfig> = {}): Promise<void> {
  // Sorted, because the order decides who is heard first: long.mp3 goes ahead of short.mp3, which
  // then has to wait.
  const files = readdirSync(folderPath)
    .sort()
    .map((name) => ({ path: join(folderPath, name), name, size: 0 }))
  // The settings are spread last, so a test can override any of the values given here.
  const created = await app.action<ActionResult<WatchConfig>>('watch.configCreate', {
    folderPath,
    name: basename(folderPath),
    spaceId: 1,
    whisperParams: defaultWhisperParams,
    selectedFilePaths: files.map(({ path }) => path),
    allScannedFiles: files,
    ...settings,
  })
  expect(created).toMatchObject({ type: 'success' })
}

beforeAll(async () => {
  // The model is put in place before the first start, so no download is needed.
  app = await startApp({ prepare: (userData) => installTinyModel(join(userData, 'data', 'models')) })
  folder = await pickFolder('Recordings')
})
afterAll(() => app?.dispose())

test('whoever quits, starts and changes the space in the middle of the work finds every transcript there once', async () => {
  const talks = await pickFolder('Talks')
  // The first is still being heard whenever this test looks.
  const recordings = { '1.mp3': Array(12).fill(SENTENCES).flat(), '2.mp3': [SENTENCES[1]], '3.mp3': [SENTENCES[2]] }
  for (const [name, parts] of Object.entries(recordings)) await recordSpeech(join(talks, name), parts)
  await enterSpace()
  // This becomes space 2, the one that the watchers are switched to and back from below.
  await app.database('space.addOne', { name: 'Work' })
  await watchFolder(talks, { autoExport: true, exportFormat: CaptionFormat.Srt })
  const isAtWork = () => expect.poll(() => enginesOf(app).length).toBe(1)
  await isAtWork()
  // An exit code of 0 is asked for while an engine is still busy, so quitting has to end that work
  // in an orderly way.
  expect(await app.quit()).toBe(0)

  await app.start()
  await enterSpace()
  // No retry is sent. The interrupted task must come back by itself after the start.
  await isAtWork()
  await app.action('watch.switchSpaceWatchers', 1, 2, { stopOldSpaceTasks: true })
  // Read as soon as the switch has resolved, so the old space's engine has to be gone by then.
  expect(enginesOf(app)).toEqual([])
  await app.action('watch.switchSpaceWatchers', 2, 1)
  const names = Object.keys(recordings)
  // Minutes of speech: only the limit of the whole test counts.
  for (const name of names) await expect.poll(() => statusOf(name), { timeout: 600_000 }).toBe('completed')
  const { active, finished } = await app.action<WatchTaskBriefList>('watch.taskListBrief')
  // A file that was taken up twice would appear twice among the finished names and break the
  // comparison.
  expect([active.length, finished.map(({ fileName }) => fileName).sort()]).toEqual([0, names])
  // Each recording has one export beside it: 1.mp3, 1.srt, 2.mp3 and so on, which is already the
  // sorted order.
  await expect
    .poll(() => readdirSync(talks).sort())
    .toEqual(names.flatMap((name) => [name, name.replace('mp3', 'srt')]))
})

test('two cards with the same names take turns, and each recording is heard once and deleted only then', async () => {
  const reader = await pickFolder('Reader')
  const [one, two, three, four, five] = SENTENCES
  // The last recording of Card 2 joins three sentences, so its transcript differs from those that
  // hold a single one.
  const cards = { 'Card 1': [[one], [two], [three]], 'Card 2': [[four], [five], [three, four, five]] }
  const cardOf = (name: string) => join(app.home, name)
  for (const [card, recordings] of Object.entries(cards)) {
    mkdirSync(cardOf(card))
    // Both cards get REC0.mp3 to REC2.mp3. Once they are swapped, path and name no longer tell the
    // recordings apart.
    for (const [index, said] of recordings.entries()) await recordSpeech(join(cardOf(card), `REC${index}.mp3`), said)
  }
  await enterSpace()
  // Makes room for the card: the empty folder goes, and the card takes over the path that was
  // picked.
  rmdirSync(reader)
  renameSync(cardOf('Card 1'), reader)
  await watchFolder(reader, { deleteSourceFile: true })
  // Two files left means that one has been heard and deleted. The card is then pulled out with the
  // rest unheard.
  await expect.poll(() => readdirSync(reader).length).toBe(2)
  renameSync(reader, cardOf('Card 1'))
  renameSync(cardOf('Card 2'), reader)

  const offered = async () => (await app.action<StartupPendingConfig[]>('watch.getStartupPendingConfigs'))[0]
  // All three are offered, even though a file called REC0.mp3 at this very path has been finished
  // before.
  await expect.poll(async () => (await offered())?.newFiles.length).toBe(3)
  // Nothing is deleted while the offer is still unanswered.
  expect(readdirSync(reader)).toHaveLength(3)
  const { config, newFiles } = (await offered())!
  await app.action(
    'watch.confirmStartupConfig',
    config.id,
    newFiles.map(({ path }) => path),
  )
  await expect.poll(() => readdirSync(reader)).toEqual([])
  // The first card returns with its two unheard files. They are worked off without a new
  // confirmation.
  renameSync(reader, cardOf('Card 2'))
  renameSync(cardOf('Card 1'), reader)
  await expect.poll(() => readdirSync(reader)).toEqual([])

  const { finished } = await app.action<WatchTaskBriefList>('watch.taskListBrief', { watchConfigId: config.id })
  const heard = await Promise.all(finished.map(({ id }) => app.action<WatchTask>('watch.taskGet', id)))
  // Counts, for each recording, the transcripts that come close to its words. The limit leaves
  // room for a tiny model's mistakes: 3 wrong words in 10 pass, 4 don't.
  const timesHeard = Object.values(cards)
    .flat()
    .map((said) => heard.filter(({ transcripts }) => wordErrorRate(transcripts ?? [], said) < 0.4).length)
  // Two cards of three make six tasks. A zero would be a recording that was lost, a two one that
  // was heard again.
  expect([heard.length, timesHeard]).toEqual([6, [1, 1, 1, 1, 1, 1]])
})

test('a killed application leaves no process, and tries the file once more before the others go on without it', async () => {
  const short = await recordSpeech(join(folder, 'short.mp3'), [...SENTENCES])
  // The input is repeated 60 times after its first pass, so it runs 61 times. Copying the stream
  // avoids encoding hours of sound.
  await ffmpeg('-stream_loop', '60', '-i', short, '-c', 'copy', join(folder, 'long.mp3'))
  await watchFolder(folder)
  await expect.poll(() => enginesOf(app).length).toBe(1)

  await app.page.reload()
  await enterSpace()
  expect([await statusOf('long.mp3'), await statusOf('short.mp3')]).toEqual(['transcribing', 'pending'])
  // After the first kill the file is transcribed again, which the poll in the second round
  // confirms. After the second kill it is given up.
  for (let crash = 1; crash <= 2; crash++) {
    await expect.poll(() => statusOf('long.mp3')).toBe('transcribing')
    await app.kill()
    await expect.poll(() => app.leftProcesses()).toEqual([])
    await app.start()
    await enterSpace()
  }
  const { processingInterrupted } = I18nKey.watch.fsErrors
  // The task carries the key of the message and not its text, so the check doesn't depend on the
  // language.
  expect(await taskOf('long.mp3')).toMatchObject({
    ...{ status: 'failed', errorMessage: processingInterrupted },
    completedAt: expect.any(String),
  })
  // The waiting file must still get its turn, so a recording that fails doesn't block the queue.
  await expect.poll(() => statusOf('short.mp3')).toBe('completed')
})

test.each(['SIGTERM', 'SIGINT'] as const)(
  '%s ends the engine, and the task goes on at the next start',
  async (signal) => {
    await transcribeLongFile()
    // A process that simply died of the signal would have no exit code of 0, so the app must catch
    // it and shut down by itself.
    expect(await app.endBy(() => app.process.kill(signal))).toBe(0)
    await expect.poll(() => app.leftProcesses()).toEqual([])
    await app.start()
    await enterSpace()
    // Unlike after the second kill, the file is taken up again: an orderly end doesn't use up its
    // attempts.
    await expect.poll(() => statusOf('long.mp3')).toBe('transcribing')
  },
)

test('a stop reaches the engine and gives its slot back', async () => {
  await transcribeLongFile()
  const task = await taskOf('long.mp3')
  expect(await app.action('watch.taskAction', { taskId: task?.id, action: 'stopAndIgnore' })).toMatchObject({
    type: 'success',
  })
  expect(enginesOf(app)).toEqual([])
  expect(await statusOf('long.mp3')).toBe('skipped')
  // Polled, since the slot may be given back a moment after the stop has been answered. A slot
  // that stayed taken would hold up later work.
  await expect.poll(() => app.action('transcriptionLimiter.getStatus')).toMatchObject({ active: 0 })
})
