/*
 * Makes sound files with awkward timing and measures how far the sound heard lies from the
 * player's clock. The tone rises steadily, so the loudest frequency tells which moment of it is
 * playing. `record` has ffmpeg write a file into the application's audio folder, and `delaysOf`
 * plays it in the page at several positions. The first table does this for the file and for the
 * WAV that the application converts from it, and both must show the same offset.
 */
import { execFileSync } from 'node:child_process'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { toPageAddress } from '@shared/page-address'
import { toCustomProtocolMediaUrl } from '@shared/utils/media-address'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startApp, type TestApp } from './support/app'
import { PATIENCE_MS } from './support/wait'

// What the engines hear of a file at a time, and what its player lets be heard then.

let app: TestApp
let folder: string

// Uses constants that are declared further down, which works because the hook runs after the whole
// module has loaded. The FLAC made here is the source for `cut.flac`.
beforeAll(async () => {
  app = await startApp()
  folder = (await app.page.evaluate(() => window.api.config())).dirs.audioLocation
  mkdirSync(folder, { recursive: true })
  record(SHORT, WHOLE)
})
afterAll(() => app?.dispose())

const record = (recipe: string[], file: string) =>
  execFileSync('ffmpeg', ['-loglevel', 'error', ...recipe, file], { cwd: folder })

/** The pitch of all sound here rises by so many Hz a second, so it tells which moment is heard. */
const RISE = 12
/**
 * The pitch at moment 0. At 20 s it is 300 + 12 * 20 = 540 Hz.
 */
const FIRST_PITCH = 300

/** How far behind its clock a player of the file is heard after going to each of these seconds. */
const delaysOf = (file: string, seconds: number[]) =>
  app.page.evaluate(
    async ({ address, seconds, rise, firstPitch }) => {
      const media = Object.assign(document.createElement('video'), { src: address })
      // Has to be called before the step that causes the event, or the event may pass unnoticed. A
      // media error rejects the promise instead of leaving it waiting.
      const next = (event: string) =>
        new Promise((done, fail) => {
          media.addEventListener(event, done, { once: true })
          media.addEventListener('error', () => fail(media.error), { once: true })
        })
      await next('loadeddata')
      const context = new AudioContext({ sampleRate: 48_000 })
      // The window covers 16384 / 48000 = 0.34 s in steps of 2.9 Hz, or a quarter of a second of
      // the rising tone. Without smoothing, nothing from an earlier position lingers.
      const analyser = new AnalyserNode(context, { fftSize: 16_384, smoothingTimeConstant: 0 })
      context.createMediaElementSource(media).connect(analyser).connect(context.destination)
      const levels = new Float32Array(analyser.frequencyBinCount)
      const delays: number[] = []
      for (const second of seconds) {
        const sought = next('seeked')
        media.currentTime = second
        await sought
        await media.play()
        // Plays 0.6 s on, so that the 0.34 s window holds just sound from after the jump.
        while (media.currentTime < second + 0.6) await next('timeupdate')
        analyser.getFloatFrequencyData(levels)
        // The index of the loudest band gives the pitch: band 184 is 184 * 48000 / 16384 = 539 Hz,
        // which is moment 19.9.
        const pitch = (levels.indexOf(Math.max(...levels)) * context.sampleRate) / analyser.fftSize
        delays.push(media.currentTime - (pitch - firstPitch) / rise)
        media.pause()
      }
      media.removeAttribute('src')
      await context.close()
      return delays
    },
    { address: toPageAddress(toCustomProtocolMediaUrl(file)), seconds, rise: RISE, firstPitch: FIRST_PITCH },
  )

const PICTURE = ['-f', 'lavfi', '-i', 'testsrc=s=64x48:r=5:d=30']
/**
 * Pitch is the rate at which the phase grows, so the squared term takes half of `RISE`: 300t + 6t²
 * grows by 300 + 12t.
 */
const rising = (seconds: number, noise = '0') => {
  const tone = `0.4*sin(2*PI*(${FIRST_PITCH}*t+${RISE / 2}*t*t))`
  return ['-f', 'lavfi', '-i', `aevalsrc='${tone}+${noise}':d=${seconds}:s=44100`]
}
const SHORT = rising(25)
const WHOLE = 'whole.flac'
/** Noise makes the bit rate vary. */
const LONG = rising(600, '0.2*(random(0)-0.5)*lt(mod(t,200),70)')
/**
 * The rising tone is the first audio track. Whoever picks the second hears 15000 Hz, which reads
 * as moment 1225 and fails by far.
 */
const TWO_TRACKS = [
  ...PICTURE,
  ...SHORT,
  '-f',
  'lavfi',
  '-i',
  'sine=f=15000:d=25',
  ...['0', '1', '2'].flatMap((input) => ['-map', input]),
]

// The last column is the clock time at which moment 0 of the tone lies. In `late.mkv` it is 4, so
// at second 6 moment 2 is heard.
test.each([
  ['late.mkv', [...PICTURE, '-itsoffset', '4', ...SHORT], [6, 20], 4],
  ['clock.mkv', [...PICTURE, ...SHORT, '-output_ts_offset', '10'], [15, 30], 10],
  ['cut.flac', ['-ss', '7.3', '-i', WHOLE, '-c', 'copy'], [9, 20], 0],
  ['tracks.mp4', [...TWO_TRACKS, '-ac:a:1', '6'], [5, 20], 0],
  ['uneven.mp3', [...LONG, '-q:a', '2'], [150, 320, 560], 0],
  ['bare.mp3', [...LONG, '-q:a', '2', '-write_xing', '0', '-id3v2_version', '0'], [150, 320, 560], 0],
  ['frames.aac', LONG, [320, 560], 0],
  ['pages.ogg', SHORT, [5, 9, 20], 0],
])('the engines hear %s as it is played', async (name, recipe, seconds, begins) => {
  const file = join(folder, name)
  record(recipe, file)
  const wav = await app.action<string>('ffmpeg.convertToWavWithName', file, name)
  for (const path of [file, wav]) {
    const worst = async () => Math.max(...(await delaysOf(path, seconds)).map((delay) => Math.abs(delay - begins)))
    // On a slow machine, the first player gets the file itself, in which it goes astray.
    await expect.poll(worst, { timeout: PATIENCE_MS }).toBeLessThan(0.5)
  }
})

test.each([
  ['podcast that plays on through its adverts, which have another format', 'adverts.mp3', ['-ac', '1', '-ar', '24000']],
  ['recording that was joined from several of one format', 'joined.mp3', []],
  ['radio stream of several songs', 'songs.ogg', []],
])('a %s', async (_what, name, secondFormat) => {
  const file = join(folder, name)
  // The parts take the tone from 0, 8 and 16 s, so joined they rise without a break for 24 s. The
  // second may have a format of its own.
  const parts = [[], secondFormat, []].map((format, index) => {
    const part = join(app.home, `${index}-${name}`)
    execFileSync('ffmpeg', ['-loglevel', 'error', ...SHORT, '-ss', String(index * 8), '-t', '8', ...format, part])
    return readFileSync(part)
  })
  // Joins the bare bytes, so the headers of the later parts stay in the middle of the file.
  writeFileSync(file, Buffer.concat(parts))
  // One position falls into each part. `closeTo` with 0 digits allows less than half a second.
  await expect
    .poll(() => delaysOf(file, [5, 12, 20]), { timeout: PATIENCE_MS })
    .toEqual(Array(3).fill(expect.closeTo(0, 0)))
})
