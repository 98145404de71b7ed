/*
 * Drives the recorder window through live sessions fed by a sound server, and compares the stored
 * notes with the sentences that were played. Each test opens its own application and goes through
 * begin, speech and, mostly, stop; only the sound server is shared. The text is checked in the
 * database, so what counts is what was kept, not what the window showed. Within the second test
 * the sessions build on one another: the notes grow from one to four.
 */
import { execFileSync } from 'node:child_process'
import { join } from 'node:path'
import type { LightMedia, Media } from '@shared/types/records'
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest'
import type { AppOptions, TestApp } from './support/app'
import { SENTENCES, wordErrorRate } from './support/librivox'
import { buttonOf, shown } from './support/main-window'
import { installTinyModel } from './support/models'
import { hasOwnDisks } from './support/own-disks'
import { descendantsOf } from './support/processes'
import { probe, startRecorder, withoutCaptureEngine } from './support/recording'
import { type SoundServer, startSoundServer } from './support/sound-server'

const [, FIRST, UNHEARD, SECOND, LAST] = SENTENCES
/** As long as what is said in it. */
const PAUSE_SECONDS = 5
const STREAMING = 'English'
/**
 * The first test compares its model with this very object, so its table has to pass this constant
 * and not another /Tiny/.
 */
const WHISPER = /Tiny/

let sound: SoundServer

beforeAll(async () => {
  sound = await startSoundServer()
})
afterAll(() => sound?.stop())

/**
 * Disposal is registered as soon as the application is up, so it is also closed when a later step
 * of the test throws. Anything in more wins over env, as it is spread last.
 */
async function open(env: Record<string, string> = {}, more: AppOptions = {}): Promise<TestApp> {
  const app = await startRecorder(sound, { env, ...more })
  onTestFinished(() => app.dispose())
  return app
}

const preview = ({ page }: TestApp) => page.getByTestId('live-preview')
const transcript = ({ page }: TestApp) => page.getByRole('region', { name: 'Live transcription' })
const lines = ({ page }: TestApp) => page.getByRole('log').locator('> div')
const status = ({ page }: TestApp) => page.getByTestId('live-microphone-status')

async function begin(app: TestApp, model: string | RegExp): Promise<void> {
  await buttonOf(app)('Home').click()
  await app.page.getByTestId('home-card-real-time').click()
  await app.page.getByTestId('live-model').click()
  await app.page.getByRole('option', { name: model }).click()
  await buttonOf(app)('Start').click()
  // Waiting for Pause keeps a test from playing speech before the session runs.
  await buttonOf(app)('Pause').waitFor()
}

async function stop(app: TestApp): Promise<void> {
  await buttonOf(app)('Stop').click()
  await buttonOf(app)('Confirm').click()
  await status(app).filter({ hasText: 'Finished' }).waitFor()
}

/** All notes, newest first, with their text. */
async function notes(app: TestApp): Promise<Media[]> {
  const all = await app.database<LightMedia[]>('media.getAllLight')
  // The order comes from the ids alone: a higher id counts as newer, so ids 3, 1 and 2 give the
  // notes 3, 2 and 1.
  const ids = all.map(({ id }) => id).toSorted((a, b) => b - a)
  return Promise.all(ids.map((id) => app.database<Media>('media.getOne', id)))
}

const transcriptsOf = (note?: Media) => note?.currentRunHistory?.transcripts ?? []

test.each([
  ['the streaming engine', STREAMING, 'capture-engine'],
  ['whisper', WHISPER, 'capture-engine'],
  ['the streaming engine, heard by the window,', STREAMING, 'webview'],
  ['whisper, heard by the window,', WHISPER, 'webview'],
])('%s writes down what is said, but for the pause', async (_case, model, path) => {
  const app = await open(path === 'webview' ? withoutCaptureEngine() : {})
  // The model is put into the folder of an application that already runs, so the page is reloaded
  // before the model is looked for among the options.
  if (model === WHISPER) {
    await installTinyModel(join(app.userData, 'data', 'models'))
    await app.page.reload()
    await shown(app)
  }
  await begin(app, model)
  await expect.poll(() => app.output).toContain(`audioPath=${path}`)

  // Not awaited yet, so that the wait for text below starts while the sentence is still playing.
  const talk = sound.speak(FIRST.path)
  // Whisper leaves previews out when it has no time for them.
  await (model === WHISPER ? transcript(app) : preview(app)).filter({ hasText: /\w/ }).waitFor()
  await talk
  await buttonOf(app)('Pause').click()
  await lines(app).first().waitFor()
  await sound.speak(UNHEARD.path)
  await buttonOf(app)('Continue').click()
  await buttonOf(app)('Pause').waitFor()
  await sound.speak(SECOND.path)
  await stop(app)
  // The first two numbers in the status are taken as minutes and seconds, so 0 and 12 make 12
  // seconds. They are read before the restart, while the finished session is still on the screen.
  const [minutes = 0, shownSeconds = 0] = (await status(app).innerText()).match(/\d+/g)!.map(Number)
  await app.restart()
  await shown(app)

  const [note, ...others] = await notes(app)
  const transcripts = transcriptsOf(note)
  expect(others).toEqual([])
  expect(wordErrorRate(transcripts, [FIRST, SECOND])).toBeLessThan(0.35)
  // The pause is neither in the recording nor in the times.
  const { seconds } = await probe(note!.filePath)
  // Half the pause, 2.5 seconds, is the tolerance. With 12 seconds shown, a file of 13 passes,
  // while one that also held the pause of about 5 would have 17 and fail.
  expect(Math.abs(seconds - (minutes * 60 + shownSeconds))).toBeLessThan(PAUSE_SECONDS / 2)
  // Transcript times count hundredths of a second, so a stop of 1250 means 12.5 seconds. Had the
  // clock run on through the pause, the last stop would lie about 5 seconds past the end of the
  // file.
  expect(transcripts.at(-1)!.stop / 100).toBeLessThan(seconds + PAUSE_SECONDS / 2)
})

test('an engine that dies ends no session; whatever does, there is one note with what was heard', async () => {
  const app = await open()
  await begin(app, STREAMING)
  await sound.speak(FIRST.path)
  await lines(app).first().waitFor()
  // The engine is a process below the application, found by its command line. SIGKILL gives it no
  // chance to finish anything, and the second sentence must still get into the same note.
  const engine = descendantsOf(app.process.pid!).find(({ command }) => command.includes('ml-engine'))
  process.kill(engine!.pid, 'SIGKILL')
  await sound.speak(SECOND.path)
  await stop(app)
  expect(wordErrorRate(transcriptsOf((await notes(app))[0]), [FIRST, SECOND])).toBeLessThan(0.35)

  await buttonOf(app)('Restart').click()
  await buttonOf(app)('Pause').waitFor()
  await sound.speak(FIRST.path)
  // The reload takes the page away in mid-session, without Stop. The count is polled, as nothing
  // else here tells when the note is stored.
  await app.page.reload()
  await shown(app)
  await expect.poll(async () => (await notes(app)).length).toBe(2)
  expect(wordErrorRate(transcriptsOf((await notes(app))[0]), [FIRST])).toBeLessThan(0.35)

  await begin(app, STREAMING)
  await sound.speak(FIRST.path)
  // The close request waits for an answer, so it is started first, the message box is answered
  // next, and the exit code is awaited last. Awaiting it at once would hang.
  const end = app.endBy(() => app.action('windows.requestClose'))
  expect(await app.answerMessageBox('Confirm')).toContain('The current task will be stopped')
  expect(await end).toBe(0)
  await app.start()
  await shown(app)
  const [newest, ...others] = await notes(app)
  expect(others).toHaveLength(2)
  expect(wordErrorRate(transcriptsOf(newest), [FIRST])).toBeLessThan(0.35)

  await begin(app, STREAMING)
  await sound.speak(FIRST.path)
  // A line must be there before the kill, or there might be nothing to recover. Afterwards only
  // some text is asked for, not a word error rate.
  await lines(app).first().waitFor()
  await app.kill()
  await app.start()
  await buttonOf(app)('Recover (1)').click()
  await expect.poll(async () => (await notes(app)).length).toBe(4)
  expect(transcriptsOf((await notes(app))[0]).length).toBeGreaterThan(0)
})

test.runIf(hasOwnDisks).each(['capture-engine', 'webview'])(
  'a disk that fills ends the sound, heard by %s, and no word',
  async (path) => {
    // A disk that only this application sees.
    const mount = `mkdir -p "$0" && mount -t tmpfs -o size=1g small "$0" && exec "$@"`
    const recovery = (userData: string) => join(userData, 'recovery')
    const app = await open(path === 'webview' ? withoutCaptureEngine() : {}, {
      // unshare gives the process its own user and mount namespaces, and the shell mounts the
      // small disk on the recovery folder, which it gets as $0. It then replaces itself by the
      // command in $@, so the process id stays the one that nsenter needs below.
      launcher: (userData) => ['unshare', '-Urm', 'sh', '-c', mount, recovery(userData)],
    })
    await begin(app, STREAMING)
    const inside = ['-t', String(app.process.pid), '-U', '-m', '--preserve-credentials']
    // The disk is shrunk to what it holds plus 128 KiB: with 900 KiB used, the new size is 1028k.
    // The session thus starts with room and runs out of it while the next sentences are said.
    const fill = 'mount -t tmpfs -o remount,size=$(($(du -sk "$0" | cut -f1) + 128))k small "$0"'
    execFileSync('nsenter', [...inside, 'sh', '-c', fill, recovery(app.userData)])
    for (const { path } of [FIRST, SECOND]) await sound.speak(path)
    await expect.poll(() => app.output).toContain('A live session is no longer recorded')
    await app.page.getByRole('status').filter({ hasText: 'The disk took no more sound' }).waitFor()
    // Said after the recording of the sound has ended, this sentence has to be in the text all the
    // same.
    await sound.speak(LAST.path)
    await stop(app)
    await app.page.getByText('The recording is shorter than the text').first().waitFor()
    const [note] = await notes(app)
    expect(wordErrorRate(transcriptsOf(note), [FIRST, SECOND, LAST])).toBeLessThan(0.35)
    expect((await probe(note!.filePath)).seconds).toBeGreaterThan(1)
  },
)
