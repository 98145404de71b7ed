/*
 * Takes voice recordings from the microphone to the saved note, with a sound server of its own
 * that plays sentences into virtual microphones. The tests share that server and one application,
 * and later ones build on what earlier ones left: the headset chosen in the first is still in use
 * when the microphones are unplugged, and is expected back after the server's restart. Changing
 * the order, or leaving out a step that restores a device, can therefore break a test further
 * down.
 */
import { mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { LightMedia } from '@shared/types/records'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { TestApp } from './support/app'
import { SENTENCES, wordErrorRate } from './support/librivox'
import { buttonOf } from './support/main-window'
import { descendantsOf } from './support/processes'
import {
  openMicrophones,
  peakOf,
  playRecording,
  probe,
  reached,
  recordVoice,
  startRecorder,
  transcribeRecording,
} from './support/recording'
import { type SoundServer, startSoundServer } from './support/sound-server'

/**
 * UNHEARD is spoken during the pause; if it got into the file, its words would raise the error
 * rate.
 */
const [, FIRST, UNHEARD, SECOND] = SENTENCES

let sound: SoundServer
let app: TestApp

/**
 * Looks app up at the time of the call, as it is unset until beforeAll has run.
 */
const button = (name: string | RegExp) => buttonOf(app)(name)
const notes = () => app.database<LightMedia[]>('media.getAllLight')
/**
 * The highest id is taken for the newest note, so at least one note has to exist.
 */
const newest = async () => (await notes()).toSorted((a, b) => b.id - a.id)[0]!
const folder = () => join(app.home, 'Music', 'Quillmere')
/** Everything that a recording has left on the disk. */
const files = () =>
  [folder(), join(app.userData, 'recovery')]
    .flatMap((path) => readdirSync(path, { encoding: 'utf8', recursive: true }))
    .sort()

const close = () => app.page.getByRole('dialog').getByRole('button', { name: 'Close', exact: true }).click()

/**
 * The notes are read after the focus has reached Transcribe; an earlier read could return the note
 * of a previous recording.
 */
async function stopAndSave(): Promise<LightMedia> {
  await button('Stop').press('Enter')
  // The keyboard stays in use: the focus goes on to what comes next.
  await app.page.locator('button:focus', { hasText: 'Transcribe' }).waitFor()
  return newest()
}

beforeAll(async () => {
  sound = await startSoundServer()
  app = await startRecorder(sound)
})

afterAll(async () => {
  await app?.dispose()
  sound?.stop()
})

test('a voice is recorded with a pause and a second microphone, played, and turned into its words', async () => {
  await recordVoice(app)
  await sound.speak(FIRST.path)
  await button('Pause').click()
  await sound.speak(UNHEARD.path)
  await button('Resume').click()
  await app.page.getByRole('combobox', { name: 'Microphone' }).click()
  await app.page.getByRole('option', { name: 'Headset' }).click()
  // A remapped source listens to its master all the time.
  await expect.poll(() => openMicrophones(sound)).toContain('mic-2')
  await sound.speak(SECOND.path, 'mic-2')
  const { filePath } = await stopAndSave()
  // A loud voice is held back, and not cut off.
  expect(await peakOf(filePath)).toBeLessThan(-3)
  await playRecording(app)
  expect(wordErrorRate((await transcribeRecording(app)).transcripts, [FIRST, SECOND])).toBeLessThan(0.3)
})

test.each([
  ['Compact', 'm4a', { codec_name: 'aac' }],
  ['Lossless', 'wav', { codec_name: 'pcm_s16le', sample_rate: '16000', channels: 2 }],
  ['Balanced', 'm4a', { codec_name: 'aac' }],
])('the quality "%s" gives a file of its kind', async (quality, extension, stream) => {
  await button('Home').click()
  await button('Settings').click()
  await app.page.getByRole('tab', { name: 'Recording' }).click()
  await app.page.getByRole('combobox', { name: 'Sound quality' }).click()
  await app.page.getByRole('option', { name: quality }).click()
  await close()

  await recordVoice(app)
  await reached(app.page.getByRole('timer'), 1)
  const { filePath } = await stopAndSave()
  await close()
  // Besides the extension this checks folder and name: the second row needs a path that ends in
  // /Quillmere/Recording-, some characters without a slash, and .wav.
  expect(filePath).toMatch(new RegExp(`/Quillmere/Recording-[^/]+\\.${extension}$`))
  // Comparing with a list of one entry also demands that the file has a single stream.
  expect((await probe(filePath)).streams).toEqual([expect.objectContaining(stream)])
})

test('a microphone that goes during a recording is replaced by another, and never by what the speakers play', async () => {
  const unplug = async (name: string) => {
    const modules = (await sound.pactl('list', 'short', 'modules')).split('\n')
    // The first tab-separated column is the module's number, which unload-module takes. The blank
    // after the name matters: with it, a search for mic does not hit the row of mic-2.
    await sound.pactl('unload-module', modules.find((row) => row.includes(`source_name=${name} `))!.split('\t')[0]!)
  }
  await recordVoice(app)
  await expect.poll(() => openMicrophones(sound)).toEqual(['mic-2'])
  await unplug('mic-2')
  await app.page.getByText('Switched back to the default microphone').waitFor()
  await expect.poll(() => openMicrophones(sound)).toEqual(['mic'])
  await unplug('mic')
  await app.page.getByText('Microphone capture interrupted').waitFor()
  // With both microphones gone nothing may stay open; a fallback to the sound of the speakers
  // would show up here.
  expect(await openMicrophones(sound)).toEqual([])
  await button('Confirm').click()
  await button('Transcribe').waitFor()
  await close()
  // Puts a microphone back under the old name, because the following tests record again.
  await sound.pactl('load-module', 'module-remap-source', 'master=mouth.monitor', 'source_name=mic')
})

test('a recording cannot be closed by mistake; once it is cancelled nothing is left of it', async () => {
  // Taken before the start and compared after the deletion, so that a leftover file in either
  // folder or an extra note is noticed.
  const before = [files(), (await notes()).length]
  await recordVoice(app)
  await close()
  await app.page.getByText('Stop the recording before you close this window.').waitFor()
  await button('Cancel').click()
  await button('Keep recording').click()
  await button('Cancel').click()
  await button('Delete').click()
  await button('Record').waitFor()
  expect([files(), (await notes()).length]).toEqual(before)
  await close()
})

test('a folder that cannot take recordings is refused before the start, and another one takes its place', async () => {
  const chosen = join(app.home, 'Elsewhere')
  mkdirSync(chosen)
  // A plain file takes the place of the folder. While it stands there, files() throws, because it
  // reads that path as a folder.
  rmSync(folder(), { recursive: true })
  writeFileSync(folder(), 'not a folder')
  await button('Home').click()
  await app.page.getByTestId('home-card-recording').click()
  await button('Record').click()
  await app.page.getByText('The place for your recordings is not a folder').waitFor()
  await button('Choose a folder').click()
  // Nobody may write there, not even the system's administrator.
  await app.answerFileDialog('/proc')
  await app.page.getByText('Quillmere cannot write to the folder for your recordings').waitFor()
  await button('Choose a folder').click()
  await app.answerFileDialog(chosen)
  // Before its first sound there is nothing to save.
  await reached(app.page.getByRole('timer'), 1)
  expect((await stopAndSave()).filePath).toContain(`${chosen}/`)
  await close()
})

test('a sound server that dies ends the recording, which is saved, and the next one hears the new server', async () => {
  await recordVoice(app)
  await sound.speak(FIRST.path)
  // Nobody presses Stop here: the loss of the server ends the recording, and the saved note is
  // looked up afterwards.
  await sound.crash()
  await app.page.getByText('Microphone capture interrupted').waitFor()
  await button('Confirm').click()
  await button('Transcribe').waitFor()
  expect((await probe((await newest()).filePath)).seconds).toBeGreaterThan(2)
  await close()

  // The browser's process for sound stays with the server that it found first.
  const soundProcess = () =>
    descendantsOf(app.process.pid!).find(({ command }) => command.includes('AudioService'))?.pid
  // Kept to tell the processes apart: the next recording starts once the lookup no longer finds
  // the old one.
  const old = soundProcess()
  await sound.restart()
  await expect.poll(soundProcess).not.toBe(old)
  await recordVoice(app)
  // The headset, which was chosen before it was pulled out, is back with it.
  await expect.poll(() => openMicrophones(sound)).toContain('mic-2')
  await sound.speak(SECOND.path, 'mic-2')
  const { filePath } = await stopAndSave()
  // Tells sound from silence: the loudest point has to lie above -30, while the first test wants
  // it below -3.
  expect(await peakOf(filePath)).toBeGreaterThan(-30)
})
