/*
 * Follows live captions through one session on an X11 display, with speech played by a sound
 * server. The tests tell one story and must run in order: the first starts the session and opens
 * the window held in `captions`, the second moves, fades, shrinks and unpins it, and the third
 * closes it, opens it again and ends the session. Where the window stands above or below another
 * program is read from the colour of a single pixel.
 */
import { type ChildProcess, spawn } from 'node:child_process'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { closeBy, type TestApp } from './support/app'
import { SENTENCES, wordErrorRate } from './support/librivox'
import { buttonOf } from './support/main-window'
import { startRecorder } from './support/recording'
import { type SoundServer, startSoundServer } from './support/sound-server'
import { waitFor } from './support/wait'

const [, BEFORE, DURING, , AFTER] = SENTENCES

let sound: SoundServer
let app: TestApp
let captions: Page
const programs: ChildProcess[] = []

/**
 * The desktop's own variables come last and override those of this process, so the program opens
 * on the display of the app. `app` must therefore have started.
 */
const onDisplay = (command: string, ...args: string[]) =>
  programs.push(spawn(command, args, { env: { ...process.env, ...app.desktop?.env }, stdio: 'ignore' }))
const mouse = (...args: (string | number)[]) => app.desktop!.run('xdotool', ...args)

/** The lines in the order in which they stand, the active one last. */
const lines = async () => {
  const texts = await captions.getByTestId(/^caption-(history|final|preview)-line$/).allInnerTexts()
  // Wrapped in the shape that `wordErrorRate` expects of segments.
  return texts.map((text) => ({ text }))
}
const place = () => captions.evaluate(() => [screenX, screenY, innerWidth, innerHeight])

beforeAll(async () => {
  sound = await startSoundServer()
  app = await startRecorder(sound, { display: 'x11' })
})

afterAll(async () => {
  for (const program of programs) program.kill()
  await app?.dispose()
  sound?.stop()
})

test('opened in mid-session, captions show what came before, follow, and pause the session', async () => {
  await app.page.getByTestId('home-card-real-time').click()
  await app.page.getByTestId('live-model').click()
  await app.page.getByRole('option', { name: 'English' }).click()
  await app.page.getByTestId('live-microphone-start').click()
  await app.page.getByTestId('live-pause').waitFor()
  await sound.speak(BEFORE.path)
  const toggle = app.page.getByTestId('home-realtime-caption-toggle-button')
  await toggle.click()
  captions = await app.findPage(/caption\.html/)
  await expect.poll(async () => wordErrorRate(await lines(), [BEFORE])).toBeLessThan(0.3)
  expect(await toggle.getAttribute('aria-pressed')).toBe('true')

  // Both at once, because a preview stands only while a sentence is being heard and may have
  // become a final line when the sound ends.
  await Promise.all([sound.speak(DURING.path), captions.getByTestId('caption-preview-line').waitFor()])
  await captions.getByRole('button', { name: 'Pause' }).click()
  await captions.getByRole('button', { name: 'Resume' }).waitFor()
  await app.page.getByTestId('live-pause').filter({ hasText: 'Continue' }).waitFor()
  await sound.speak(AFTER.path)
  await captions.getByRole('button', { name: 'Resume' }).click()
  await captions.getByRole('button', { name: 'Pause' }).waitFor()
  // `AFTER` was spoken during the pause and is missing from the expected sentences, so any of its
  // words in the captions would count as errors.
  await expect.poll(async () => wordErrorRate(await lines(), [BEFORE, DURING])).toBeLessThan(0.3)
})

test('they stay above another program until they are unpinned, and are moved and resized', async () => {
  const film = ['-f', 'lavfi', '-i', 'color=red:s=1440x900:r=2', '-left', '0', '-top', '0', '-window_title', 'film']
  onDisplay('ffplay', ...film)
  const id = await waitFor('the film', () => app.desktop!.findWindow('film'))
  // Activating the film raises it above ordinary windows. The captions have to stay on top all the
  // same.
  await mouse('windowactivate', '--sync', id)
  const [x = 0, y = 0, width = 0, height = 0] = await place()
  // A point 20 pixels inside the upper left corner of the captions after their move up by 100.
  // With `y` at 700 it lies at 620. The film is pure red, so the first channel tells how much of
  // it can be seen there.
  const ground = () => app.desktop!.colourAt(x + 20, y - 100 + 20)
  await app.desktop!.drag([x + 100, y + height - 20], [0, -100])
  await expect.poll(place).toEqual([x, y - 100, width, height])
  await expect.poll(() => ground()[0]).toBeLessThan(40)

  // X11 needs a compositor to show one window through another. Before this the captions are opaque
  // and the red stays below 40.
  onDisplay('xcompmgr')
  await captions.getByRole('button', { name: 'Settings' }).click()
  // Home takes the slider to its lowest value, and part of the film's red must then shine through.
  await captions.getByRole('slider', { name: 'Opacity' }).press('Home')
  await expect.poll(() => ground()[0]).toBeGreaterThan(50)

  // Grips the lower right corner two pixels inside the window. The upper left corner must stay
  // where it is.
  await app.desktop!.drag([x + width - 2, y - 100 + height - 2], [-500, -200])
  await expect.poll(place).toEqual([x, y - 100, 600, 128])

  await captions.getByRole('button', { name: 'Keep on top' }).click()
  await mouse('windowactivate', '--sync', id)
  // Nearly full red: the unpinned captions are now behind the film.
  await expect.poll(() => ground()[0]).toBeGreaterThan(240)
})

test('their settings outlive them', async () => {
  await closeBy(captions, 'Close')
  const toggle = app.page.getByTestId('home-realtime-caption-toggle-button')
  await expect.poll(() => toggle.getAttribute('aria-pressed')).toBe('false')
  await toggle.click()
  // The window is a new page after it was closed, so the old handle is of no use.
  captions = await app.findPage(/caption\.html/)
  await expect
    .poll(() => captions.getByRole('button', { name: 'Keep on top' }).getAttribute('aria-pressed'))
    .toBe('false')
  await buttonOf(app)('Stop').click()
  await buttonOf(app)('Confirm').click()
  // The placeholder shows that the lines of the ended session are gone.
  await captions.getByText('Captions appear here').waitFor()
})
