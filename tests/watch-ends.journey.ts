import { mkdirSync, readdirSync } from 'node:fs'
import { basename, join } from 'node:path'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { CaptionFormat } from '@shared/export/formats'
import { I18nKey } from '@shared/i18n/keys'
import type { ActionResult } from '@shared/types/ipc'
import type { WatchConfig, WatchTaskBrief, WatchTaskBriefList } from '@shared/types/watch'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startApp, type TestApp } from './support/app'
import { ffmpeg, recordSpeech, SENTENCES } from './support/librivox'
import { shown } from './support/main-window'
import { installTinyModel } from './support/models'
import { enginesOf } from './support/transcription'

let app: TestApp
let folder: string

async function taskOf(name: string): Promise<WatchTaskBrief | undefined> {
  const { active, finished } = await app.action<WatchTaskBriefList>('watch.taskListBrief')
  return [...active, ...finished].find(({ fileName }) => fileName === name)
}
const statusOf = async (name: string) => (await taskOf(name))?.status
const patient = { timeout: 120_000 }

async function enterSpace(): Promise<void> {
  await shown(app)
  await app.action('watch.initWatchForSpace', 1)
}

async function transcribeLongFile(): Promise<void> {
  const task = await taskOf('long.mp3')
  await app.action('watch.taskAction', { taskId: task?.id, action: 'retry' })
  await expect.poll(() => enginesOf(app).length, patient).toBe(1)
}

async function pickFolder(name: string): Promise<string> {
  const path = join(app.home, name)
  mkdirSync(path)
  expect(await app.pickFiles({ directory: true }, path)).toEqual([path])
  return path
}

/** Watches the folder, and has all the files transcribed that it holds. */
async function watchFolder(folderPath: string, settings: Partial<WatchConfig> = {}): Promise<void> {
  const files = readdirSync(folderPath)
    .sort()
    .map((name) => ({ path: join(folderPath, name), name, size: 0 }))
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
  await app.database('space.addOne', { name: 'Work' })
  await watchFolder(talks, { autoExport: true, exportFormat: CaptionFormat.Srt })
  const isAtWork = () => expect.poll(() => enginesOf(app).length, patient).toBe(1)
  await isAtWork()
  expect(await app.quit()).toBe(0)

  await app.start()
  await enterSpace()
  await isAtWork()
  await app.action('watch.switchSpaceWatchers', 1, 2, { stopOldSpaceTasks: true })
  expect(enginesOf(app)).toEqual([])
  await app.action('watch.switchSpaceWatchers', 2, 1)
  const names = Object.keys(recordings)
  for (const name of names) await expect.poll(() => statusOf(name), patient).toBe('completed')
  const { active, finished } = await app.action<WatchTaskBriefList>('watch.taskListBrief')
  expect([active.length, finished.map(({ fileName }) => fileName).sort()]).toEqual([0, names])
  await expect
    .poll(() => readdirSync(talks).sort())
    .toEqual(names.flatMap((name) => [name, name.replace('mp3', 'srt')]))
})

test('a killed application leaves no process, and tries the file once more before the others go on without it', async () => {
  const short = await recordSpeech(join(folder, 'short.mp3'), [...SENTENCES])
  await ffmpeg('-stream_loop', '60', '-i', short, '-c', 'copy', join(folder, 'long.mp3'))
  await watchFolder(folder)
  await expect.poll(() => enginesOf(app).length, patient).toBe(1)

  await app.page.reload()
  await enterSpace()
  expect([await statusOf('long.mp3'), await statusOf('short.mp3')]).toEqual(['transcribing', 'pending'])
  for (let crash = 1; crash <= 2; crash++) {
    await expect.poll(() => statusOf('long.mp3'), patient).toBe('transcribing')
    await app.kill()
    await expect.poll(() => app.leftProcesses()).toEqual([])
    await app.start()
    await enterSpace()
  }
  const { processingInterrupted } = I18nKey.watch.fsErrors
  expect(await taskOf('long.mp3')).toMatchObject({
    ...{ status: 'failed', errorMessage: processingInterrupted },
    completedAt: expect.any(String),
  })
  await expect.poll(() => statusOf('short.mp3'), patient).toBe('completed')
})

test.each(['SIGTERM', 'SIGINT'] as const)(
  '%s ends the engine, and the task goes on at the next start',
  async (signal) => {
    await transcribeLongFile()
    expect(await app.endBy(() => app.process.kill(signal))).toBe(0)
    await expect.poll(() => app.leftProcesses()).toEqual([])
    await app.start()
    await enterSpace()
    await expect.poll(() => statusOf('long.mp3'), patient).toBe('transcribing')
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
  await expect.poll(() => app.action('transcriptionLimiter.getStatus')).toMatchObject({ active: 0 })
})
