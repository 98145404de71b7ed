/*
 * Films a playing test window with the capture engine and with plain ffmpeg, and compares the
 * processor time and the pictures that reach each film. After that the engine films alone for
 * longer, to show whether its memory grows. Both sides share one display, one sound server and one
 * player, which last only as long as the benchmark. On a machine without Linux or PulseAudio it
 * prints what it needs and measures nothing.
 */
import { type ChildProcess, execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { PICTURE_CODEC, SOUND_CODEC } from '../../programs/capture-engine/picture/film'
import { startDisplay } from '../../tests/support/desktop'
import { hasSoundServer, startSoundServer } from '../../tests/support/sound-server'
import { waitFor } from '../../tests/support/wait'
import { median, report, sideBySide } from './measure'
import { megabytesOf, processorTime, treeOf } from './processes'

const FRAME_RATE = 30
/** For everything to have started. */
const SETTLE_MS = 2000
const MEASURED_MS = 10_000
const LONG_MS = 40_000

/** Pictures in each second of a film that may have been cut off. */
function pictureRate(film: string): number {
  // The rate comes from the times of the packets, so it needs no duration from the header of the
  // film.
  const args = ['-v', 'quiet', '-select_streams', 'v', '-show_entries', 'packet=pts_time', '-of', 'csv=p=0', film]
  const times = execFileSync('ffprobe', args, { encoding: 'utf8' }).trim().split('\n').map(Number.parseFloat)
  // Counts the gaps and not the pictures: 301 pictures from 0 to 10 s make 300 / 10 = 30 a second.
  return (times.length - 1) / ((times.at(-1) ?? 0) - (times[0] ?? 0))
}

if (process.platform !== 'linux' || !hasSoundServer('pulseaudio')) {
  console.log('  This needs Linux and PulseAudio.')
} else {
  const folder = mkdtempSync(join(tmpdir(), 'quillmere-bench-'))
  process.env.QM_APP_USER_DATA_DIR = folder
  // Imported only after the folder is named. A static import would run before the assignment
  // above.
  const { buildCaptureEngine, runCaptureEngine } = await import('../../tests/support/capture-engine')
  const executable = await buildCaptureEngine()
  const [display, sound] = [await startDisplay(), await startSoundServer()]
  const env = { ...process.env, ...display.env, ...sound.env } as Record<string, string>
  // One graph feeds both outputs: a moving test picture and a steady tone, so that each recorder
  // has picture and sound to encode.
  const film = `testsrc2=size=1280x720:rate=${FRAME_RATE}[out0];sine=frequency=440[out1]`
  const player = spawn('ffplay', ['-v', 'error', '-window_title', 'Film', '-f', 'lavfi', film], { env })
  try {
    const window = await waitFor('the film', () => display.findWindow('Film'))

    const startOurs = async () => {
      const options = ['--record-output', join(folder, 'ours.mov'), '--frame-rate', String(FRAME_RATE)]
      const capture = runCaptureEngine(executable, ['capture', '--source', `window:${window}`, ...options], env)
      await capture.until('capture.ready')
      return capture.child
    }
    const startBare = async () => {
      const picture = [
        '-f',
        'x11grab',
        '-framerate',
        String(FRAME_RATE),
        '-window_id',
        window,
        '-i',
        display.env.DISPLAY,
      ]
      const input = ['-nostdin', '-v', 'error', '-y', ...picture, '-f', 'pulse', '-i', 'speakers.monitor']
      const codecs = ['-pix_fmt', 'yuv420p', ...PICTURE_CODEC, ...SOUND_CODEC]
      return spawn('ffmpeg', [...input, ...codecs, join(folder, 'bare.mkv')], { env })
    }
    const rates: Record<string, number[]> = { 'ours.mov': [], 'bare.mkv': [] }
    const measure = async (start: () => Promise<ChildProcess>, film: string) => {
      const child = await start()
      await sleep(SETTLE_MS)
      // The whole tree of processes counts, so work handed to a child is not overlooked. It is
      // listed anew after the measured time, as children may have come or gone.
      const before = processorTime(treeOf(child.pid))
      await sleep(MEASURED_MS)
      const busy = processorTime(treeOf(child.pid)) - before
      // The recorder gets no chance to finish its film. Its exit is awaited before the film is
      // read.
      child.kill('SIGKILL')
      await once(child, 'exit')
      rates[film]?.push(pictureRate(join(folder, film)))
      // With `busy` in seconds, 2.5 s of work within the 10 s measured gives 25 % of a core.
      return (busy / MEASURED_MS) * 100_000
    }
    const costs = await sideBySide(
      3,
      () => measure(startOurs, 'ours.mov'),
      () => measure(startBare, 'bare.mkv'),
    )
    report('a window of 1280 x 720 filmed at 30 frames a second', { ...costs, unit: '% of a core', ratioAtMost: 2.5 })
    // `Object.values` keeps the order in which the keys were written above, so the engine's rate
    // comes first.
    const [ourRate = 0, bareRate = 0] = Object.values(rates).map(median)
    report('pictures that got into that film', { ours: ourRate, bare: bareRate, unit: 'a second', ratioAtLeast: 0.9 })

    const child = await startOurs()
    await sleep(SETTLE_MS + MEASURED_MS)
    // Both figures come from the same recording by the engine: `bare` is its memory 12 s after it
    // was ready, `ours` the memory another 40 s later.
    const bare = megabytesOf(...treeOf(child.pid))
    await sleep(LONG_MS)
    const ours = megabytesOf(...treeOf(child.pid))
    report('memory after 50 s of film, beside 10 s', { ours, bare, unit: 'MB', ratioAtMost: 1.1 })
    child.kill('SIGKILL')
  } finally {
    player.kill()
    display.stop()
    sound.stop()
    rmSync(folder, { recursive: true, force: true })
  }
}
// Ends the process even if something still holds the event loop open, and keeps an exit code that
// has been set.
process.exit()
