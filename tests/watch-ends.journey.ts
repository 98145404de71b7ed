import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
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

beforeAll(async () => {
  app = await startApp({ prepare: (userData) => installTinyModel(join(userData, 'data', 'models')) })
  folder = join(app.home, 'Recordings')
  mkdirSync(folder)
  const short = await recordSpeech(join(folder, 'short.mp3'), [...SENTENCES])
  await ffmpeg('-stream_loop', '60', '-i', short, '-c', 'copy', join(folder, 'long.mp3'))
  const picked = app.action<string[]>('file.selectFiles', { directory: true })
  await app.answerFileDialog(folder)
  expect(await picked).toEqual([folder])
})
afterAll(() => app?.dispose())

test('a killed application leaves no process and no task that claims to run, and what waited goes on', async () => {
  await enterSpace()
  const files = ['long.mp3', 'short.mp3'].map((name) => ({ path: join(folder, name), name, size: 0 }))
  const created = await app.action<ActionResult<WatchConfig>>('watch.configCreate', {
    folderPath: folder,
    name: 'Recordings',
    spaceId: 1,
    whisperParams: defaultWhisperParams,
    selectedFilePaths: files.map(({ path }) => path),
    allScannedFiles: files,
  })
  expect(created).toMatchObject({ type: 'success' })
  await expect.poll(() => enginesOf(app).length, patient).toBe(1)

  await app.page.reload()
  await enterSpace()
  expect([await statusOf('long.mp3'), await statusOf('short.mp3')]).toEqual(['transcribing', 'pending'])
  await app.kill()
  await expect.poll(() => app.leftProcesses()).toEqual([])

  await app.start()
  await enterSpace()
  const { processingInterrupted } = I18nKey.watch.fsErrors
  expect(await taskOf('long.mp3')).toMatchObject({
    ...{ status: 'failed', errorMessage: processingInterrupted },
    completedAt: expect.any(String),
  })
  await expect.poll(() => statusOf('short.mp3'), patient).toBe('completed')
})

test.each(['SIGTERM', 'SIGINT'] as const)('%s ends the engine, and the task says so at once', async (signal) => {
  await transcribeLongFile()
  expect(await app.endBy(() => app.process.kill(signal))).toBe(0)
  await expect.poll(() => app.leftProcesses()).toEqual([])
  await app.start()
  expect(await statusOf('long.mp3')).toBe('failed')
  await enterSpace()
})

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
