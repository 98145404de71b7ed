/*
 * Checks the live transcription of the computer's sound and of a single program, with small
 * programs that play sentences on the application's desktop. One application is shared, except by
 * the test without the capture engine, which starts its own. Sentences that must not be heard are
 * played between those that must, and the word error rate of the newest note shows whether they
 * slipped in. Programs are stopped after each test, while the shared application goes on to the
 * next.
 */
import { join } from 'node:path'
import type { LightMedia, Media } from '@shared/types/records'
import { afterAll, afterEach, beforeAll, expect, onTestFinished, test } from 'vitest'
import { closeBy, type TestApp } from './support/app'
import { SENTENCES, wordErrorRate } from './support/librivox'
import { buttonOf, shown } from './support/main-window'
import { installTinyModel } from './support/models'
import { Programs } from './support/programs'
import { openLive, openMicrophones, probe, startLive, startRecorder, withoutCaptureEngine } from './support/recording'
import { type SoundServer, startSoundServer } from './support/sound-server'

// Live transcription of everything that the computer plays, and of one program.

const [OTHER, FIRST, SECOND, UNHEARD, LAST] = SENTENCES

let sound: SoundServer
let app: TestApp
let programs: Programs

const button = (name: string | RegExp) => buttonOf(app)(name)
const toggle = () => app.page.getByTestId('home-global-realtime-toggle')

/**
 * The default application is looked up at each call, so it is the one that the setup has assigned
 * by then. At least one note has to exist, or reading the id throws.
 */
async function newestNote(inApp = app): Promise<Media> {
  const [newest] = await inApp.database<LightMedia[]>('media.getRecentMedia', 1)
  return inApp.database<Media>('media.getOne', newest!.id)
}

const wordsOf = ({ currentRunHistory }: Media) => currentRunHistory?.transcripts ?? []

beforeAll(async () => {
  sound = await startSoundServer()
  app = await startRecorder(sound, { display: 'x11' })
  await installTinyModel(join(app.userData, 'data', 'models'))
  await app.page.reload()
  await shown(app)
  // Programs need the desktop of the started application, so they can only be created after it.
  programs = new Programs(app.desktop!, sound)
})
afterEach(async () => {
  await programs?.stop()
  // What the session left on the screen makes room for the next.
  await app?.page.keyboard.press('Escape')
})
afterAll(async () => {
  await app?.dispose()
  sound?.stop()
})

test('two programs and the microphone, while it is on, are read above other windows and kept as a note', async () => {
  const [one, other] = [await programs.open('One', 'red'), await programs.open('Other', 'blue')]
  await openLive(app, 'global')
  await toggle().click()
  const floating = await app.findPage(/global-realtime\.html/)
  const text = floating.getByRole('log')
  await one.say(FIRST.path)
  // The microphone is still off, so this sentence must not reach the note. The words awaited next
  // belong to the sentence before it.
  await sound.speak(UNHEARD.path)
  await text.getByText('ill disposed young man').waitFor()
  await floating.getByRole('button', { name: 'Pause' }).click()
  // A pause in the floating window has to show in the main window, and resuming there has to show
  // in the floating one. Each wait also makes sure that the state has changed before more is said.
  await button('Resume').waitFor()
  await other.say(UNHEARD.path)
  await button('Resume').click()
  await floating.getByRole('button', { name: 'Pause' }).waitFor()
  await other.say(SECOND.path)
  // The microphone may be opened only once it is turned on: the list goes from empty to mic.
  expect(await openMicrophones(sound)).toEqual([])
  await button('Turn microphone on').click()
  await expect.poll(() => openMicrophones(sound)).toEqual(['mic'])
  await sound.speak(LAST.path)
  // Closing the floating window is what ends this session; no stop is pressed in the main window.
  await closeBy(floating, 'Close')
  await button('View details').waitFor()

  const note = await newestNote()
  expect(wordErrorRate(wordsOf(note), [FIRST, SECOND, LAST])).toBeLessThan(0.3)
  const { seconds } = await probe(note.filePath)
  // Times count hundredths of a second. For a file of 30 seconds the last stop has to stay below
  // 3050.
  expect(wordsOf(note).at(-1)!.stop / 100).toBeLessThan(seconds + 0.5)
  await app.restart()
  await shown(app)
  await button('Note').click()
  await app.page.getByText('ill disposed young man').first().waitFor()
})

test('the small window stays above a film until it is unpinned, and is moved and resized', async () => {
  // The film is red and covers 1440 by 900 pixels, so red at a place of the small window means
  // that the film lies above it.
  const film = await programs.open('Film', 'red', '-left 0 -top 0 -x 1440 -y 900')
  const desktop = app.desktop!
  await openLive(app, 'global')
  await toggle().click()
  const floating = await app.findPage(/global-realtime\.html/)
  await floating.getByRole('button', { name: 'Pause' }).waitFor()
  const place = () => floating.evaluate(() => [screenX, screenY, innerWidth, innerHeight])
  // Its page can be there before the window stands at the bottom of the screen.
  await expect.poll(() => floating.evaluate(() => screenY + outerHeight)).toBe(900)
  const [x = 0, y = 0, width = 0, height = 0] = await place()
  await desktop.run('xdotool', 'windowactivate', '--sync', film.window)
  // The first drag takes the window near its top edge and lifts it by 300. The second takes its
  // lower right corner, 2 pixels inside. A window of 600 by 200 at y 700 thus ends at y 400 with
  // 400 by 300.
  await desktop.drag([x + 100, y + 10], [0, -300])
  await expect.poll(place).toEqual([x, y - 300, width, height])
  await desktop.drag([x + width - 2, y - 300 + height - 2], [-200, 100])
  await expect.poll(place).toEqual([x, y - 300, width - 200, height + 100])
  // The point lies 20 pixels from the left and 100 above the new bottom edge, where the resized
  // window begins to reach further down than before. A low red value is the window, one near 255
  // the film.
  const red = () => desktop.colourAt(x + 20, y - 300 + height)[0]
  await expect.poll(red).toBeLessThan(40)
  await floating.getByRole('button', { name: 'Keep on top' }).click()
  // Activating the film raises it, and it may cover the small window only while that is not
  // pinned.
  await desktop.run('xdotool', 'windowactivate', '--sync', film.window)
  await expect.poll(red).toBeGreaterThan(240)
  await floating.getByRole('button', { name: 'Keep on top' }).click()
  await expect.poll(red).toBeLessThan(40)
  await closeBy(floating, 'Close')
  await button('View details').waitFor()
})

test('without the capture engine the window hears for whisper, and a logout loses no word', async () => {
  const inWindow = await startRecorder(sound, { display: 'x11', env: withoutCaptureEngine() })
  onTestFinished(() => inWindow.dispose())
  await installTinyModel(join(inWindow.userData, 'data', 'models'))
  await inWindow.page.reload()
  await openLive(inWindow, 'global', 'Tiny')
  await inWindow.page.getByTestId('home-global-realtime-toggle').click()
  await buttonOf(inWindow)('Pause').waitFor()
  await sound.speak(FIRST.path, 'speakers')
  // Played without the speakers as its target, so it must be missing from the note.
  await sound.speak(UNHEARD.path)
  await sound.speak(SECOND.path, 'speakers')
  // The session still runs when the application goes down, and nobody has pressed a button to end
  // it. The note has to hold both sentences all the same.
  await inWindow.restart()
  expect(wordErrorRate(wordsOf(await newestNote(inWindow)), [FIRST, SECOND])).toBeLessThan(0.4)
})

test.each(['English', 'Tiny'])('with %s, of two programs only the chosen one is heard, and filmed', async (model) => {
  // The save mode has to be set before the session starts. The second model repeats the steps in
  // the same application, where the choice is already made.
  await app.page.keyboard.press('Control+,')
  await app.page.getByRole('tab', { name: 'Recording' }).click()
  await app.page.getByTestId('settings-recording-save-realtime-save-mode-trigger').click()
  await app.page.getByRole('option', { name: 'Sound and picture' }).click()
  await app.page.keyboard.press('Escape')
  const [one, other] = [await programs.open('One', 'red'), await programs.open('Other', 'blue')]
  await openLive(app, 'real-time-app', model)
  await startLive(app, 'One')
  await button('Pause').waitFor()
  // Not awaited: the loop plays on through the whole session, so the other program is never silent
  // for long while the chosen one speaks. Ending it is left to afterEach.
  other.run(`while true; do paplay ${OTHER.path}; done`)
  await one.say(FIRST.path)
  await button('Pause').click()
  await button('Continue').waitFor()
  await one.say(UNHEARD.path)
  await button('Continue').click()
  await button('Pause').waitFor()
  await one.say(SECOND.path)
  // As the tray does.
  await app.action('realtimeSessionControl.dispatchCommand', { scope: 'app', command: 'stop', skipConfirm: true })
  await button('View details').waitFor()

  const note = await newestNote()
  expect(wordErrorRate(wordsOf(note), [FIRST, SECOND])).toBeLessThan(0.3)
  expect(note.isVideo).toBe(true)
  // Sorted, because the order of the streams in the file does not matter. Exactly one of each kind
  // is allowed.
  expect((await probe(note.filePath)).streams.map(({ codec_type }) => codec_type).sort()).toEqual(['audio', 'video'])
})
