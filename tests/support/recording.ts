import { cpSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import type { LightMedia, Media } from '@shared/types/records'
import { execa } from 'execa'
import type { Locator } from 'playwright-core'
import { expect, onTestFinished } from 'vitest'
import { type AppOptions, startApp, type TestApp } from './app'
import { buttonOf, shown } from './main-window'
import { TEST_TRANSDUCER } from './ml-engine'
import type { SoundServer } from './sound-server'

const MODEL = join(import.meta.dirname, '..', 'fixtures', 'models', TEST_TRANSDUCER)

/** The application with a small model to transcribe with and, if given, a sound server to listen to. */
export async function startRecorder(sound?: SoundServer, options: AppOptions = {}): Promise<TestApp> {
  const app = await startApp({
    ...options,
    env: { ...sound?.env, ...options.env },
    prepare: (userData) => cpSync(MODEL, join(userData, 'data', 'models', TEST_TRANSDUCER), { recursive: true }),
  })
  await shown(app)
  return app
}

/** A folder whose `pactl` fails, before all others: the capture engine then leaves all sound to the window. */
export function withoutCaptureEngine(): Record<string, string> {
  const folder = mkdtempSync(join(tmpdir(), 'qm-no-pactl-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  writeFileSync(join(folder, 'pactl'), '#!/bin/sh\nexit 1\n', { mode: 0o755 })
  return { PATH: `${folder}${delimiter}${process.env.PATH}` }
}

export async function muteMicrophone(app: TestApp): Promise<void> {
  const microphone = buttonOf(app)(/^Turn microphone (on|off)$/)
  if ((await microphone.getAttribute('aria-pressed')) === 'true') await microphone.click()
}

/** Opens a live transcription from the home page, ready to start with this model and without the microphone. */
export async function openLive(app: TestApp, card: string, model = 'English'): Promise<void> {
  await buttonOf(app)('Home').click()
  await app.page.getByTestId(`home-card-${card}`).click()
  await app.page.getByTestId('live-model').click()
  await app.page.getByRole('option', { name: model, exact: true }).click()
  await muteMicrophone(app)
}

/** Chooses one of the programs to listen to, and starts. That is refused while their list is still being read. */
export async function startLive(app: TestApp, program: string): Promise<void> {
  await buttonOf(app)(program).click()
  await app.page.locator('section[aria-busy=true]').first().waitFor({ state: 'detached' })
  await buttonOf(app)('Start').click()
}

/** Begins a recording of the microphone, from the home page. */
export async function recordVoice(app: TestApp): Promise<void> {
  await buttonOf(app)('Home').click()
  await app.page.getByTestId('home-card-recording').click()
  await buttonOf(app)('Record').click()
  await buttonOf(app)('Pause').waitFor()
}

/** Resolves once a recording's clock shows as many seconds, or more: of those that pass quickly, some are never seen. */
export async function reached(clock: Locator, seconds: number): Promise<void> {
  const read = async () => {
    const [, minutes, rest] = /(\d+):(\d+)/.exec(await clock.innerText()) ?? []
    return Number(minutes) * 60 + Number(rest)
  }
  await expect.poll(read).toBeGreaterThanOrEqual(seconds)
}

/** What ffprobe tells of a file's streams and of its length in seconds. */
export async function probe(file: string) {
  const entries = 'format=duration:stream=codec_type,codec_name,sample_rate,channels,width,height'
  const { stdout } = await execa('ffprobe', ['-v', 'error', '-of', 'json', '-show_entries', entries, file])
  const { format, streams } = JSON.parse(stdout)
  return { seconds: Number(format.duration), streams: streams as Record<string, unknown>[] }
}

/** The loudest moment of a file, in decibels below the most that it can hold. */
export async function peakOf(file: string): Promise<number> {
  const { stderr } = await execa('ffmpeg', ['-i', file, '-af', 'volumedetect', '-f', 'null', '-'])
  return Number(/max_volume: (\S+) dB/.exec(stderr)?.[1])
}

/** Presses play, and waits until the player has moved on. */
export async function playRecording(app: TestApp): Promise<void> {
  const media = app.page.getByRole('dialog').locator('audio, video')
  await app.page.getByRole('dialog').getByRole('button', { name: 'Play', exact: true }).first().click()
  await expect.poll(() => media.evaluate((element: HTMLMediaElement) => element.currentTime)).toBeGreaterThan(0.2)
}

/** The microphones that somebody listens to at this moment. */
export async function openMicrophones({ pactl }: SoundServer): Promise<string[]> {
  const rows = async (kind: string) => (await pactl('list', 'short', kind)).split('\n').map((line) => line.split('\t'))
  const names = new Map((await rows('sources')).map(([index, name = '']) => [index, name]))
  const opened = (await rows('source-outputs')).map(([, source]) => names.get(source) ?? '')
  return opened.filter((name) => name === 'mic' || name === 'mic-2')
}

/** Goes on from a recording that is being saved to its words. */
export async function transcribeRecording(app: TestApp) {
  await buttonOf(app)('Transcribe').click()
  await buttonOf(app)('Confirm').click()
  const newest = async () => {
    const notes = await app.database<LightMedia[]>('media.getAllLight')
    return app.database<Media>('media.getOne', Math.max(...notes.map(({ id }) => id)))
  }
  await expect.poll(async () => (await newest()).currentRunHistory?.isFinished).toBe(true)
  const { filePath, currentRunHistory } = await newest()
  return { filePath, transcripts: currentRunHistory?.transcripts ?? [] }
}
