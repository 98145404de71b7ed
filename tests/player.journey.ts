/*
 * Puts media players into the application's page and checks that they load, play, seek and keep
 * their place. The player code is bundled once during the setup and run in the page, where it
 * provides window.players; the helpers reach it by evaluating functions there. A call of show sets
 * the list of players, and player(0) is the first of them. Positions are kept per media id and
 * outlive the player, so tests that depend on them use ids of their own. Errors thrown in the page
 * are gathered and must be none after each test.
 */
import { execFileSync } from 'node:child_process'
import { mkdirSync, readFileSync, statSync, truncateSync } from 'node:fs'
import { join } from 'node:path'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { build } from 'vite'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { rendererConfig } from '../scripts/build/renderer'
import type { ShownPlayer } from './players/players'
import { startApp, type TestApp } from './support/app'
import { segmentsOf } from './support/library'
import { shown } from './support/main-window'
import { seriousFindings } from './support/screen-checks'

let app: TestApp
let folder: string
let sound: string
let film: string
const pageErrors: string[] = []

const player = (place: number) => app.page.getByTestId(`player-${place}`)
const show = (...shown: ShownPlayer[]) => app.page.evaluate((list) => window.players.show(list), shown)
/**
 * The result of the change is dropped, because whatever evaluate returns has to be carried out of
 * the page.
 */
const speak = (language: string) =>
  app.page.evaluate((code) => window.players.changeAppLanguage(code).then(() => {}), language)
/**
 * Only plain data can be handed out of the page, so actions is blanked in a copy of the state.
 */
const stored = () => app.page.evaluate(() => ({ ...window.players.state(), actions: undefined }))
/**
 * Reads the media element itself, not the stored state. Seconds are rounded down, so 7.9 gives 7,
 * and a check for more than 100 passes from 101 on.
 */
const media = (place: number) =>
  player(place)
    .locator('audio, video')
    .evaluate(({ currentTime, paused, volume, muted, readyState }: HTMLMediaElement) => ({
      second: Math.floor(currentTime),
      canPlay: readyState >= HTMLMediaElement.HAVE_FUTURE_DATA,
      paused,
      volume,
      muted,
    }))

/**
 * Each generator becomes one ffmpeg input: a tone alone gives a sound file, a picture and a tone
 * together give a film with sound. The ending of the name decides the format.
 */
function makeMedia(name: string, ...generators: string[]): string {
  const inputs = generators.flatMap((generator) => ['-f', 'lavfi', '-i', generator])
  execFileSync('ffmpeg', ['-loglevel', 'error', ...inputs, join(folder, name)])
  return join(folder, name)
}

beforeAll(async () => {
  app = await startApp()
  // Registered before the players are loaded, so that errors during loading count as well.
  app.page.on('pageerror', (error) => pageErrors.push(error.message))
  const { dirs } = await app.page.evaluate(() => window.api.config())
  folder = dirs.audioLocation
  mkdirSync(folder, { recursive: true })
  // Large enough that no player gets all of it with one request.
  sound = makeMedia('Song #1 a%20b.wav', 'sine=duration=300')
  film = makeMedia('film.mov', 'testsrc=duration=20:rate=5:size=320x180', 'sine=duration=20')

  const outDir = join(app.home, 'players')
  const entry = join(import.meta.dirname, 'players', 'players.tsx')
  const config = rendererConfig('development')
  // The result is one self-contained script, because it is run in the page as plain text and could
  // not import further files from there.
  await build({
    ...config,
    publicDir: false,
    // The development build of React mounts everything twice, which a player must survive.
    define: { ...config.define, 'process.env.NODE_ENV': '"development"' },
    build: {
      outDir,
      emptyOutDir: true,
      minify: false,
      lib: { entry, formats: ['iife'], name: 'unused', fileName: 'players' },
    },
  })
  const output = (name: string) => readFileSync(join(outDir, name), 'utf8')
  // The order matters: the page has to stand first, the script then creates window.players, and
  // only after that can speak use it.
  await shown(app)
  await app.page.addStyleTag({ content: output('players.css') })
  await app.page.evaluate(output('players.iife.js'))
  await speak('en')
})

// Showing an empty list removes the players of the last test, and the language goes back to
// English even if that test failed half-way. splice(0) empties the error list while reading it, so
// an error is charged to one test only.
afterEach(async () => {
  await show()
  await speak('en')
  expect(pageErrors.splice(0)).toEqual([])
})

afterAll(() => app?.dispose())

test('a film plays, seeks and shows the captions of its run', async () => {
  const segments = segmentsOf(...Array.from({ length: 20 }, (_, second) => `Line ${second}`))
  const data = { name: 'Film', filePath: film, fileType: 'real-time', params: defaultWhisperParams }
  const note = await app.database<{ currentRunHistoryId: number }>('media.addOneRealtime', data, segments, {}, '')
  await show({ file: film, mediaId: 1, captionsOfRun: note.currentRunHistoryId })
  await expect.poll(() => media(0)).toMatchObject({ canPlay: true })

  await app.page.evaluate(() => window.players.controller.seek(1, 7))
  await expect.poll(() => player(0).locator('.plyr__captions').innerText()).toBe('Line 7')

  await player(0).hover()
  const play = player(0).getByRole('button', { name: 'Play', exact: true })
  // An icon with nothing drawn in it would have a box without width, although the button itself is
  // there.
  expect(await play.locator('svg:visible').evaluate((icon: SVGSVGElement) => icon.getBBox().width)).toBeGreaterThan(0)
  await play.click()
  await expect.poll(async () => (await stored()).playingProgress[1]).toBeGreaterThan(8)

  // The film is still playing and has one of its 20 seconds left. Reaching the end has to stop it
  // and set its place back to 0.
  await app.page.evaluate(() => window.players.controller.seek(1, 19))
  await expect.poll(stored).toMatchObject({ isPlaying: false, playingProgress: { 1: 0 } })
})

test('ten players on a page all load, seek and play, and requests still get through', async () => {
  const places = [...Array(10).keys()]
  // The name of this file holds blanks, # and %20, which have a meaning of their own in an
  // address, so loading it also shows that the name is passed on correctly.
  await show(...places.map(() => ({ file: sound })))
  for (const place of places) {
    await expect.poll(() => media(place)).toMatchObject({ canPlay: true })
    // The click lands in the middle of the slider, at about 150 of 300 seconds. A place beyond 150
    // therefore needs both the seek and the playing.
    await player(place).getByRole('slider', { name: 'Seek' }).click()
    await player(place).getByRole('button', { name: 'Play', exact: true }).click()
  }
  for (const place of places) await expect.poll(async () => (await media(place)).second).toBeGreaterThan(150)
  // Ten players with open media must not keep an ordinary request of the page from being answered.
  expect(await app.page.evaluate(async () => (await fetch('/icons/logo.svg')).status)).toBe(200)
})

test('what plays goes on in the next player and after a change of language, at its position and volume', async () => {
  await show({ file: sound, mediaId: 2 })
  await expect.poll(() => media(0)).toMatchObject({ canPlay: true })
  await app.page.evaluate(async () => {
    window.players.controller.seek(2, 100)
    window.players.controller.setVolume(0.3)
    await window.players.controller.play(2)
  })
  await expect.poll(async () => (await media(0)).second).toBeGreaterThan(100)

  // The same media is now shown twice, with the first player inactive: that one has to pause, and
  // the second to take over while playing.
  await show({ file: sound, mediaId: 2, isInactive: true }, { file: sound, mediaId: 2 })
  await expect.poll(() => media(0)).toMatchObject({ paused: true })
  await expect.poll(() => media(1)).toMatchObject({ paused: false, volume: 0.3 })
  // Its place is known to within the last moment, and is taken up once it can play.
  await expect.poll(async () => (await media(1)).second).toBeGreaterThanOrEqual(100)
  // Taken before the language changes, as the lower bound for the last check. A player that began
  // again from 0 would fall below it.
  const { second } = await media(1)

  await speak('de')
  // The German names show that the new language has arrived. Muting stores a volume of 0, yet
  // unmuting has to bring back 0.3, so the earlier value must survive.
  await player(1).getByRole('button', { name: 'Ton aus' }).click()
  await expect.poll(stored).toMatchObject({ playingVolume: 0 })
  await player(1).getByRole('button', { name: 'Ton an' }).click()
  await expect.poll(() => media(1)).toMatchObject({ paused: false, volume: 0.3, muted: false })
  await expect.poll(async () => (await media(1)).second).toBeGreaterThanOrEqual(second)
})

test('a player given other media starts where that media was left, and keeps the place of the first', async () => {
  // Both places are set before a player for these ids is shown, so they have to be kept without a
  // media element.
  await app.page.evaluate(() => [window.players.controller.seek(3, 100), window.players.controller.seek(4, 12)])
  await show({ file: sound, mediaId: 3 })
  await expect.poll(() => media(0)).toMatchObject({ canPlay: true, second: 100 })
  await show({ file: film, mediaId: 4 })
  await expect.poll(() => media(0)).toMatchObject({ canPlay: true, second: 12 })
  expect((await stored()).playingProgress).toMatchObject({ 3: 100, 4: 12 })
})

test('a recording that was cut off plays again from another place once its end was reached', async () => {
  const file = join(folder, 'cut.m4a')
  const sine = ['-f', 'lavfi', '-i', 'sine=duration=20']
  // faststart puts the index at the front of the file; at the end it would be lost with the cut,
  // and the file could not be opened. Of 20 seconds about 12 remain, while the index still
  // promises 20.
  execFileSync('ffmpeg', ['-loglevel', 'error', ...sine, '-movflags', '+faststart', file])
  truncateSync(file, Math.floor(statSync(file).size * 0.6))
  await show({ file, mediaId: 6 })
  await expect.poll(() => media(0)).toMatchObject({ canPlay: true })
  const playFrom = (second: number) =>
    app.page.evaluate((from) => {
      window.players.controller.seek(6, from)
      return window.players.controller.play(6)
    }, second)
  // Playing from 9 runs into the cut after some 3 seconds, which must count as the end: stopped,
  // and the place back at 0. Starting from 3 must then really move on, past 4.
  await playFrom(9)
  await expect.poll(stored, { timeout: 60_000 }).toMatchObject({ isPlaying: false, playingProgress: { 6: 0 } })
  await playFrom(3)
  await expect.poll(async () => (await media(0)).second).toBeGreaterThan(4)
})

test('a file that has gone fails to play instead of waiting for ever', async () => {
  await show({ file: join(folder, 'gone.mp3'), mediaId: 5 })
  // A player whose file is missing still has to become ready. Only then is play called, and its
  // promise must resolve with failed instead of staying open.
  await expect.poll(stored).toMatchObject({ activeMediaId: 5, isReady: true })
  expect(await app.page.evaluate(() => window.players.controller.play(5))).toBe('failed')
  await expect.poll(stored).toMatchObject({ isPlaying: false, playbackError: expect.any(String) })
})

test.each([520, 420, 300])('no control is cut off or left in English in a German player of %i px', async (width) => {
  await speak('de')
  await show({ file: film, captionsOfRun: 1, width }, { file: sound, width })
  for (const place of [0, 1]) {
    await expect.poll(() => media(place)).toMatchObject({ canPlay: true })
    // With a frame at x 20 that is 300 wide, the first button may not begin before 20, nor the
    // last one end after 320. The seek bar must keep more than 60 pixels, so the buttons cannot
    // fit at its expense.
    const frame = (await player(place).boundingBox())!
    const last = (await player(place).getByRole('button').last().boundingBox())!
    const first = (await player(place).getByRole('button').first().boundingBox())!
    const bar = player(place).locator('[data-plyr=seek]')
    expect(first.x).toBeGreaterThanOrEqual(frame.x)
    expect(last.x + last.width).toBeLessThanOrEqual(frame.x + frame.width)
    expect((await bar.boundingBox())!.width).toBeGreaterThan(60)
    // Looks for quoted values such as "Duration" or "0:05 of 0:20", which would be English labels
    // left in the markup.
    expect(await player(place).innerHTML()).not.toMatch(/"(Current time|Duration|[\d:]+ of [\d:]+)"/)
  }
})

test('the controls have names for screen readers and work by keyboard', async () => {
  await show({ file: film }, { file: sound })
  await expect.poll(() => media(0)).toMatchObject({ canPlay: true })
  // One Tab from Rewind has to reach Play, since Enter must start the film.
  await player(0).getByRole('button', { name: 'Rewind' }).focus()
  await app.page.keyboard.press('Tab')
  await app.page.keyboard.press('Enter')
  await expect.poll(() => media(0)).toMatchObject({ paused: false })

  expect(await seriousFindings(app.page, '.qm-player')).toEqual([])
})
