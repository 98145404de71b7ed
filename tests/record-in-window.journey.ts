/*
 * Records a voice and then the whole screen, and judges the files by their transcribed words,
 * picture size and length. The first test gives the browser a prepared sound file as its
 * microphone. The second takes one application through a finished film, a kill in the middle of
 * another and its recovery, and looks for the recovered film in the folder of the first.
 */
import { mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterAll, expect, onTestFinished, test } from 'vitest'
import { recordSpeech, SENTENCES, wordErrorRate } from './support/librivox'
import { buttonOf } from './support/main-window'
import {
  probe,
  reached,
  recordVoice,
  startRecorder,
  transcribeRecording,
  withoutCaptureEngine,
} from './support/recording'
import { startSoundServer } from './support/sound-server'

// What happens where the capture engine cannot work: the window records by itself.

const [, FIRST, SECOND] = SENTENCES
const folder = mkdtempSync(join(tmpdir(), 'qm-in-window-'))
afterAll(() => rmSync(folder, { recursive: true }))

test('without a sound server, the microphone that the browser finds is recorded', async () => {
  // The talk runs from the moment in which the microphone opens, a little before the recording.
  const talk = await recordSpeech(join(folder, 'talk.wav'), [4, FIRST, 4])
  // Chromium takes the file for its microphone. The ending %noloop plays it once; a repeated
  // sentence would count as wrong words.
  const args = ['--use-fake-device-for-media-stream', `--use-file-for-fake-audio-capture=${talk}%noloop`]
  const app = await startRecorder(undefined, { args })
  onTestFinished(() => app.dispose())
  await recordVoice(app)
  // A browser that is held up plays it late.
  await reached(app.page.getByRole('timer'), 11)
  await buttonOf(app)('Stop').click()
  expect(wordErrorRate((await transcribeRecording(app)).transcripts, [FIRST])).toBeLessThan(0.3)
})

test('when the sound server cannot be asked, the screen is recorded with what the loudspeakers play', async () => {
  const sound = await startSoundServer()
  onTestFinished(sound.stop)
  const app = await startRecorder(sound, { display: 'x11', env: withoutCaptureEngine() })
  onTestFinished(() => app.dispose())
  const button = buttonOf(app)
  // Matches when at least one stream of the film is 1440 by 900, whatever other streams stand
  // beside it.
  const screen = { streams: expect.arrayContaining([expect.objectContaining({ width: 1440, height: 900 })]) }

  async function recordScreen() {
    await app.page.getByTestId('home-card-record-app').click()
    await app.page.getByRole('button', { name: /Entire screen/ }).click()
    await button('Record').click()
  }

  await recordScreen()
  await button('Continue').click()
  await button('Pause').waitFor()
  await sound.speak(SECOND.path, 'speakers')
  // The browser's own notice would be in the film.
  expect(await app.desktop?.findWindow('.*is sharing.*')).toBe('')
  await button('Stop').click()
  const { transcripts, filePath } = await transcribeRecording(app)
  expect(wordErrorRate(transcripts, [SECOND])).toBeLessThan(0.3)
  expect(await probe(filePath)).toMatchObject(screen)

  await button('Home').click()
  await recordScreen()
  await reached(app.page.getByTestId('session-status-indicator-duration'), 4)
  // The kill comes without a stop, so the film stays unfinished until the recovery at the next
  // start.
  await app.kill()
  await app.start()
  await button('Recover (1)').click()
  await app.page.getByTestId('recording-recovery').waitFor({ state: 'hidden' })
  const saved = dirname(filePath)
  const film = await probe(join(saved, readdirSync(saved).find((name) => name.endsWith('-Recovered.mp4')) ?? ''))
  expect(film).toMatchObject(screen)
  // The timer had reached 4 before the kill; asking for more than 2 seconds allows for an end that
  // was not yet on the disk.
  expect(film.seconds).toBeGreaterThan(2)
})
