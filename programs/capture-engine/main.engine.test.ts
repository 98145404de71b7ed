/*
 * Tests the built capture engine as a whole program on Linux, against a display and a sound server
 * of the tests' own, in one pass for PulseAudio and one for PipeWire. Every source of sound hums
 * at its own pitch, so the level of a pitch in the output or the film tells who was recorded.
 * `beforeAll` makes the display, the server and the `programs` that the tests of a pass share, and
 * `afterEach` stops what a test has started. A test usually opens programs, starts a capture,
 * waits for "capture.ready", listens, tells it to stop, and then examines events, sound or film.
 */
import { execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdtempSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { CONFIG } from '@main/core/config'
import { SOUND_SERVER_RETURNED } from '@shared/capture-engine/protocol'
import { afterAll, afterEach, beforeAll, describe, expect, onTestFinished, test } from 'vitest'
import { buildCaptureEngine, runCaptureEngine } from '../../tests/support/capture-engine'
import { startDisplay, type TestDisplay } from '../../tests/support/desktop'
import { hasOwnDisks } from '../../tests/support/own-disks'
import { descendantsOf, listProcesses } from '../../tests/support/processes'
import { Programs, toneTo } from '../../tests/support/programs'
import { hasSoundServer, type SoundServer, startSoundServer } from '../../tests/support/sound-server'
import { soundOf, toneLevel } from '../../tests/support/tones'
import { waitFor } from '../../tests/support/wait'

/**
 * A tone above this level counts as heard, and one below `SILENT` as absent. What lies between
 * proves neither, so a faint trace fails a test for silence without passing for a tone.
 */
const CLEAR = 0.02
const SILENT = 0.002
/** Pitches that tell who is heard. */
const [PROGRAM, OTHER, VOICE, SECOND_VOICE] = [440, 1000, 2000, 3000]

/**
 * Shared by the tests that film, so no two of them may run at the same time.
 */
const film = join(CONFIG.dirs.appDir, 'film.mov')
let executable: string
let display: TestDisplay
let sound: SoundServer
let programs: Programs

/**
 * Reads `executable` and `programs` when it is called, so it works only after `beforeAll`.
 */
const capture = (...args: string[]) => runCaptureEngine(executable, ['capture', ...args], programs.env)

function describeFilm() {
  const entries = 'stream=codec_type,width,height,duration'
  const { streams } = JSON.parse(
    execFileSync('ffprobe', ['-v', 'error', '-show_entries', entries, '-of', 'json', film], { encoding: 'utf8' }),
  )
  const [picture, audio] = ['video', 'audio'].map((type) =>
    streams.find((stream: { codec_type: string }) => stream.codec_type === type),
  )
  // A film without sound throws here. One without a picture gives NaN as its difference, which
  // fails any comparison with a limit.
  const [pictureEnd, soundEnd] = [Number(picture?.duration), Number(audio.duration)]
  return { width: picture?.width, height: picture?.height, soundEnd, difference: Math.abs(pictureEnd - soundEnd) }
}

/** The mean colour of the film's picture at a time: how red, green and blue it is. */
function colourAt(seconds: number): number[] {
  // Scaling to a single pixel averages the whole picture, and as rgb24 that pixel is exactly three
  // bytes: red, green and blue.
  const args = ['-v', 'error', '-ss', String(seconds), '-i', film, '-vf', 'scale=1:1:flags=area', '-frames:v', '1']
  return [...execFileSync('ffmpeg', [...args, '-pix_fmt', 'rgb24', '-f', 'rawvideo', '-'])]
}

type Levels = [seconds: number, level: number][]

/**
 * Answers the time and the mean brightness of each picture after the filter. A row "1.5,120"
 * becomes [1.5, 120].
 */
function brightnessOf(file: string, filter: string): Levels {
  const entries = 'frame=pts_time:frame_tags=lavfi.signalstats.YAVG'
  const source = ['-f', 'lavfi', `movie=${file},${filter},signalstats`]
  const rows = execFileSync('ffprobe', ['-v', 'error', ...source, '-show_entries', entries, '-of', 'csv=p=0'])
  return String(rows)
    .trim()
    .split('\n')
    .map((row) => row.split(',').map(Number) as Levels[number])
}

function loudnessOf(file: string): Levels {
  const pcm = soundOf(file)
  // 320 bytes are 160 samples of 16 bits, a hundredth of a second at 16,000 samples a second, so
  // piece 150 begins at 1.5 seconds. Its level is its highest sample, where 1 is full scale. An
  // incomplete piece at the end is left out.
  return Array.from({ length: Math.floor(pcm.length / 320) }, (_, index) => [
    index / 100,
    Math.max(...new Int16Array(pcm.buffer, pcm.byteOffset + index * 320, 160)) / 32_768,
  ])
}

/** When the level rises above the limit, after a tenth of a second below it. */
function beginnings(levels: Levels, limit: number): number[] {
  // Minus infinity lets a level that is high from the start count as a beginning. Every high entry
  // moves this on, so a long tone begins once: with high levels at 0, 0.05 and 1.0 seconds and low
  // ones between, the answer is 0 and 1.0.
  let lastHigh = Number.NEGATIVE_INFINITY
  return levels.flatMap(([time, level]) => {
    const isNew = level > limit && time - lastHigh > 0.1
    if (level > limit) lastHigh = time
    return isNew ? [time] : []
  })
}

/** Red is redder than all else. */
const isRed = ([red = 0, green = 0, blue = 0]: number[]) => red > 60 && red > 2 * green && red > 2 * blue

describe.each(['pulseaudio', 'pipewire'] as const)('the capture engine on %s', (kind) => {
  const isHere = process.platform === 'linux' && hasSoundServer(kind)
  const whenHere = test.runIf(isHere)
  // For what need not be repeated on the second server: these tests run in the PulseAudio pass
  // alone.
  const onceHere = test.runIf(isHere && kind === 'pulseaudio')

  beforeAll(async () => {
    if (!isHere) return
    // Built once and kept for the second pass, while display, sound server and programs are made
    // anew in each.
    executable ??= await buildCaptureEngine()
    display = await startDisplay()
    sound = await startSoundServer(kind)
    programs = new Programs(display, sound)
  })

  afterEach(() => programs?.stop())

  afterAll(() => {
    if (!isHere) return
    display.stop()
    sound.stop()
  })

  whenHere('films a window with what its program plays, and with nothing else', async () => {
    const { window, run } = await programs.open('One', 'red')
    // One hums on the same output as the filmed program, the other into the sink that feeds a
    // microphone. Neither may get into the film.
    await Promise.all([programs.hum(OTHER), programs.hum(VOICE, 'mouth')])

    const running = capture('--source', `window:${window}`, '--record-output', film)
    await running.until('capture.ready')
    // `hear` answers the second up to which sound has come. These times serve below to find the
    // same moments in the film.
    const silentUntil = await running.hear(1)
    run(`${toneTo(PROGRAM)} & tone=$!`)
    const heardUntil = await waitFor('the tone', async () => {
      // The condition yields `end` itself in place of true, so `waitFor` hands back the time at
      // which the tone was there.
      const end = await running.hear(0.5)
      return toneLevel(running.heard(), PROGRAM, end - 0.5, end) > CLEAR && end
    })
    run('kill $tone')
    // After its end, a server might hand the recording another source.
    await running.hear(5)
    running.tell('stop')
    expect(await running.end()).toBe(0)
    // The film has to be announced as finished before the end of the capture is.
    expect(running.events.slice(-2).map(({ event }) => event)).toEqual(['capture.recordingFinished', 'capture.ended'])

    const recorded = soundOf(film)
    expect(toneLevel(recorded, PROGRAM, 0, silentUntil)).toBeLessThan(SILENT)
    expect(toneLevel(recorded, PROGRAM, heardUntil - 0.5, heardUntil)).toBeGreaterThan(CLEAR / 2)
    for (const tone of [OTHER, VOICE]) {
      // 32,000 bytes are one second of sound. Looking second by second finds a short burst that an
      // average over the whole film would hide. Of 5.5 seconds, those that begin at 0 to 4 are
      // looked at.
      for (let from = 0; from < recorded.length / 32_000 - 1; from++) {
        expect(toneLevel(recorded, tone, from, from + 1)).toBeLessThan(SILENT)
      }
    }
    expect(describeFilm()).toMatchObject({ width: 640, height: 360 })
    expect(describeFilm().difference).toBeLessThan(0.1)
    expect(isRed(colourAt(2))).toBe(true)
  })

  onceHere('tells two programs apart that have the same number in their sandboxes', async () => {
    for (const [name, tone] of Object.entries({ Radio: PROGRAM, Lecture: OTHER })) {
      // Both claim to be process 2, as two programs in sandboxes may, so only the name can tell
      // them apart.
      const properties = `application.process.id=2 application.name=${name}`
      programs.start('sh', '-c', `PULSE_PROP='${properties}' exec ${toneTo(tone)}`)
    }
    const running = capture('--source', 'app:2:Lecture')
    await running.until('capture.ready')
    await waitFor('the lecture', async () => {
      const end = await running.hear(0.5)
      return toneLevel(running.heard(), OTHER, end - 0.5, end) > CLEAR
    })
    expect(toneLevel(running.heard(), PROGRAM)).toBeLessThan(SILENT)
    running.tell('stop')
    await running.end()
  })

  // Gives the script its own process numbers, which begin again at 1, as in a real sandbox. The
  // closing `wait` keeps the sandbox's shell alive while its background programs run, so a script
  // has to end in "&".
  const inSandbox = (script: string) => `unshare -Urpf --mount-proc sh -c '${script} wait'`

  test.runIf(isHere && hasOwnDisks).each([
    [
      'is in a sandbox with its whole program',
      async () => {
        const picture = 'ffplay -v error -window_title Inside -f lavfi color=red'
        // Where it can speak to PipeWire itself, it does, and then only its connection tells what it is.
        const directly = kind === 'pipewire' ? `env SDL_AUDIODRIVER=pipewire PIPEWIRE_RUNTIME_DIR=${sound.folder}` : ''
        programs.start('sh', '-c', inSandbox(`${picture} & sleep 99 & ${directly} ${toneTo(PROGRAM)} &`))
        return waitFor('Inside', () => display.findWindow('Inside'))
      },
    ],
    [
      'plays in a sandbox, as those of GNOME Web do',
      async () => {
        const { window, run } = await programs.open('Outside', 'red')
        // The window's program stays outside here, and just its sound comes from a sandbox that it
        // has started.
        run(`${inSandbox(`sleep 99 & ${toneTo(PROGRAM)} &`)} &`)
        return window
      },
    ],
  ])('hears a window that %s, and no other sandbox', async (_what, open) => {
    // Of the same name, and with a number that the first one has not.
    programs.start('sh', '-c', inSandbox(`${'sleep 99 & '.repeat(4)} ${toneTo(OTHER)} &`))
    const running = capture('--source', `window:${await open()}`)
    await running.until('capture.ready')
    await waitFor('the program', async () => {
      const end = await running.hear(0.5)
      return toneLevel(running.heard(), PROGRAM, end - 0.5, end) > CLEAR
    })
    expect(toneLevel(running.heard(), OTHER)).toBeLessThan(SILENT)
    running.tell('stop')
    await running.end()
  })

  whenHere('hears a microphone only while it is asked for, and not in a pause', async () => {
    const tones = [PROGRAM, VOICE, SECOND_VOICE]
    await Promise.all([programs.hum(PROGRAM), programs.hum(VOICE, 'mouth'), programs.hum(SECOND_VOICE, 'mouth-2')])
    const running = capture('--global')
    /** Resolves once these tones are heard, and no others. */
    const hears = (...expected: number[]) =>
      waitFor(`nothing but ${expected} Hz`, async () => {
        const end = await running.hear(1)
        // Compares "is heard" with "is expected" for every tone, so one tone too many fails just
        // as a missing one does. The first tenth of the second is left out, where an earlier state
        // may still sound.
        const heard = running.heard()
        return tones.every((tone) => toneLevel(heard, tone, end - 0.9, end) > CLEAR === expected.includes(tone))
      })
    await running.until('capture.ready')
    await hears(PROGRAM)
    // In one write: only the device that is meant opens, if its name follows at once.
    running.child.stdin.cork()
    running.tell('mic.unmute')
    running.tell('mic.switch', 'mic-2')
    running.child.stdin.uncork()
    expect(await running.until('mic.started')).toMatchObject({ uid: 'mic-2' })
    await hears(PROGRAM, SECOND_VOICE)
    const isLoud = ({ event, payload }: (typeof running.events)[number]) =>
      event === 'capture.micVolume' && Number(payload.rms) > CLEAR
    // The volume events must show the voice as well, not just the sound output.
    expect(running.events.some(isLoud)).toBe(true)
    running.tell('mic.switch', 'mic')
    await hears(PROGRAM, VOICE)
    // What somebody has chosen stays, though the server takes it along whenever the system's choice changes.
    for (const preferred of ['mic-2', 'mic', 'mic-2']) {
      await sound.pactl('set-default-source', preferred)
      await sleep(1000)
    }
    await hears(PROGRAM, VOICE)
    await sound.pactl('set-default-source', 'mic')
    running.tell('mic.mute')
    await hears(PROGRAM)
    running.tell('pause')
    // The length in bytes, which is turned into seconds further down by dividing by 32,000.
    const atPause = running.heard().length
    running.tell('mic.unmute')
    // Searches from the "mic.muted" event on; otherwise an earlier "mic.started" would answer at
    // once.
    await running.until(
      'mic.started',
      running.events.findIndex(({ event }) => event === 'mic.muted'),
    )
    // The microphone closes before the capture goes on, so nothing that was said in the pause may
    // come out afterwards.
    running.tell('mic.stop')
    running.tell('resume')
    await hears(PROGRAM)
    running.tell('stop')
    await running.end()

    // At most what was on its way when the pause began.
    expect(toneLevel(running.heard(), VOICE, atPause / 32_000 + 0.1)).toBeLessThan(SILENT)
    // An exact number, so that an opening too many fails the test as well as one too few.
    expect(running.events.filter(({ event }) => event === 'mic.started')).toHaveLength(5)
  })

  whenHere('follows the default output, and never hands a recording to the microphone', async () => {
    const module = await sound.pactl('load-module', 'module-null-sink', 'sink_name=headphones')
    await Promise.all([programs.hum(PROGRAM), programs.hum(OTHER, 'headphones'), programs.hum(VOICE, 'mouth')])
    const running = capture('--source', 'screen:0')
    await running.until('capture.ready')
    const hears = (tone: number) =>
      waitFor(`${tone} Hz`, async () => {
        const end = await running.hear(0.5)
        return toneLevel(running.heard(), tone, end - 0.5, end) > CLEAR
      })
    await hears(PROGRAM)
    await sound.pactl('set-default-sink', 'headphones')
    await hears(OTHER)
    // On a busy computer the news of it comes late.
    running.child.kill('SIGSTOP')
    // The sink vanishes while the engine is halted, so the engine learns of it a second late, when
    // its recording has already lost its source.
    await sound.pactl('unload-module', module)
    await sleep(1000)
    running.child.kill('SIGCONT')
    await sound.pactl('set-default-sink', 'speakers')
    await hears(PROGRAM)
    // As where there is no microphone until one is plugged in.
    for (const source of ['speakers.monitor', 'mic']) {
      await sound.pactl('set-default-source', source)
      await running.hear(1)
    }
    await hears(PROGRAM)
    const heard = running.heard()
    // It is gone and back before anybody has looked.
    running.child.kill('SIGSTOP')
    for (const source of ['speakers.monitor', 'mic']) await sound.pactl('set-default-source', source)
    running.child.kill('SIGCONT')
    await running.hear(1)
    await hears(PROGRAM)
    running.tell('stop')
    await running.end()
    // Pieces of a fifth of a second, because a short slip to the microphone would vanish in the
    // average over the whole recording.
    for (let from = 0; from < heard.length / 32_000 - 0.2; from += 0.2) {
      expect(toneLevel(heard, VOICE, from, from + 0.2)).toBeLessThan(CLEAR)
    }
  })

  whenHere(
    'hears everybody once while a call has a headset to itself, with effects, and when that is gone',
    async () => {
      const device = ['sink_name=headset', 'norewinds=1', 'sink_properties=device.api=test']
      const headset = await sound.pactl('load-module', 'module-null-sink', ...device)
      // What is played to the effects comes out of the headset too. An engine that records both
      // would hear that voice twice.
      const effects = await sound.pactl('load-module', 'module-remap-sink', 'sink_name=effects', 'master=headset')
      const pullOut = async () => {
        await sound.pactl('set-default-sink', 'speakers')
        // The effects go first, since they rest on the headset. This runs again when the test is
        // over, and then the modules are already gone, hence the ignored errors.
        for (const module of [effects, headset]) await sound.pactl('unload-module', module).catch(() => {})
      }
      // Registered before anything can fail, so that the devices do not stay behind for later
      // tests.
      onTestFinished(pullOut)
      await Promise.all([programs.hum(PROGRAM), programs.hum(OTHER, 'headset'), programs.hum(VOICE, 'effects')])
      const running = capture('--global')
      await running.until('capture.ready')
      // For a moment, somebody may be heard at the old place and the new one.
      const hearsAllOnce = async () => {
        const end = await running.hear(1)
        const levels = [PROGRAM, OTHER, VOICE].map((tone) => toneLevel(running.heard(), tone, end - 0.9, end))
        // A voice that is recorded twice stands out from the others. Levels of 0.10, 0.11 and 0.10
        // pass, as 0.11 is below 0.12; with 0.20 among them they do not.
        return Math.min(...levels) > CLEAR && Math.max(...levels) < 1.2 * Math.min(...levels)
      }
      await waitFor('the call beside the default output', hearsAllOnce)
      // Muting silences the loudspeakers for the user, yet their programs must stay in the
      // recording.
      await sound.pactl('set-sink-mute', 'speakers', '1')
      await waitFor('those who play on muted loudspeakers', hearsAllOnce)
      await sound.pactl('set-sink-mute', 'speakers', '0')
      await sound.pactl('set-sink-volume', 'speakers', '0')
      await waitFor('those who play on loudspeakers that are turned down', hearsAllOnce)
      await sound.pactl('set-sink-volume', 'speakers', '100%')
      await sound.pactl('set-default-sink', 'effects')
      await waitFor('the call at the default output', hearsAllOnce)
      // The headset disappears while programs still play on it; the server has to move them, and
      // the engine has to follow.
      await pullOut()
      await waitFor('the call without its headset', hearsAllOnce)
      running.tell('stop')
      await running.end()
    },
  )

  onceHere('goes on filming a window that is covered, moved, resized and hidden, until it closes', async () => {
    const { window } = await programs.open('Filmed', 'red')
    const running = capture('--source', `window:${window}`, '--record-output', film)
    await running.until('capture.ready')
    await running.hear(0.5)
    await programs.open('Cover', 'blue')
    for (const deed of ['windowmove 300 200', 'windowsize 500 500', 'windowminimize', 'windowmap']) {
      // The window's number belongs between the verb and its values: "windowmove 300 200" is run
      // as "windowmove", the window, "300", "200". "windowminimize" has no values.
      const [verb = '', ...values] = deed.split(' ')
      await display.run('xdotool', verb, window, ...values)
      await running.hear(1)
    }
    await display.run('xdotool', 'windowclose', window)
    // A window that closes is a regular end, so the exit code is 0 without anybody having told the
    // engine to stop.
    expect(await running.end()).toBe(0)
    expect(running.find('capture.ended')).toMatchObject({ reason: 'source-closed' })
    const { soundEnd, difference, width, height } = describeFilm()
    // The film keeps the size it began with, although the window was made 500 by 500. Half a
    // second at first and one after each of the four deeds make at least 4.5 seconds.
    expect([width, height, difference < 0.1, soundEnd > 4.5]).toEqual([640, 360, true, true])
    // The time stands on both sides so that a failure tells which moment was not red.
    for (let time = 0.2; time < soundEnd - 0.2; time += 0.4) expect([time, isRed(colourAt(time))]).toEqual([time, true])
  })

  // A player that gets no time shows its pictures late. Then it is tried again: what the engine does wrong, it always does.
  onceHere('keeps picture and sound together, also after the computer had no time for it', { retry: 4 }, async () => {
    // On a small screen, even a busy computer can keep up.
    const screen = await startDisplay({ isBare: true, size: '320x240' })
    onTestFinished(screen.stop)
    // Plays on the small screen but through the shared sound server, so it has to be stopped
    // separately.
    const player = new Programs(screen, sound)
    onTestFinished(() => player.stop())
    const clip = join(CONFIG.dirs.appDir, 'clip.mkv')
    // Flash and beep both fill the first fifth of every second. The remaining 0.8 seconds are dark
    // and silent, far more than the tenth that `beginnings` needs to tell one from the next.
    const [flash, beep] = ["drawbox=c=white:t=fill:enable='lt(mod(t,1),0.2)'", 'sin(2*PI*1000*t)*lt(mod(t,1),0.2)/2']
    const inputs = [`color=black:s=320x240:r=60:d=60,${flash}`, `aevalsrc='${beep}':s=48000:d=60`]
    const args = ['-v', 'error', ...inputs.flatMap((input) => ['-f', 'lavfi', '-i', input])]
    execFileSync('ffmpeg', [...args, '-preset', 'ultrafast', '-c:a', 'pcm_s16le', '-y', clip])
    player.start('ffplay', '-v', 'error', '-window_title', 'Clip', '-left', '0', '-top', '0', clip)
    await waitFor('the clip', () => screen.findWindow('Clip'))
    const running = runCaptureEngine(executable, ['capture', '--global', '--record-output', film], player.env)
    await running.until('capture.ready')
    await running.hear(4)
    // Halts the engine for a second while the clip plays on, as a computer without time for it
    // would.
    running.child.kill('SIGSTOP')
    await sleep(1000)
    running.child.kill('SIGCONT')
    await running.hear(8)
    running.tell('stop')
    await running.end()

    // Looks at an inner part of the picture, away from its edges. The limit of 120 lies between
    // the clip's black and its white.
    const flashes = beginnings(brightnessOf(film, 'crop=200:150:50:50'), 120)
    const sounds = beginnings(loudnessOf(film), CLEAR)
    /** A single picture may come late. */
    const usualDistance = (from: number, to: number) => {
      const heard = sounds.filter((time) => time > from && time < to)
      const distances = heard.map((time) => Math.min(...flashes.map((each) => Math.abs(each - time))))
      // Takes the middle distance in place of the mean, so one late picture does not count: 0.03,
      // 0.04, 0.04, 0.05 and 0.40 give 0.04. If no beep was heard, this is undefined and the
      // expectation fails.
      return distances.toSorted((a, b) => a - b)[distances.length >> 1]
    }
    // The first range ends before the halt and the second begins after it, so a lasting shift
    // would show in the second.
    expect(usualDistance(0.5, 4)).toBeLessThan(0.09)
    expect(usualDistance(6, 12)).toBeLessThan(0.09)
  })

  onceHere('leaves a film that plays, and no process, when it is killed', async () => {
    const { window } = await programs.open('Killed', 'red')
    const running = capture('--source', `window:${window}`, '--record-output', film)
    await running.until('capture.ready')
    const seconds = await running.hear(4)
    // Noted before the kill, because afterwards the processes can no longer be found as
    // descendants of the engine.
    const children = descendantsOf(running.child.pid!).map(({ pid }) => pid)
    // Without children there would be nothing to wait for, and the test would pass without having
    // proved a thing.
    expect(children.length).toBeGreaterThan(2)
    running.child.kill('SIGKILL')
    await waitFor('the last process to end', () => !listProcesses().some(({ pid }) => children.includes(pid)))
    // No `finish` runs after a kill. The film may lack about the last two seconds, but has to be
    // readable up to there.
    expect(describeFilm().soundEnd).toBeGreaterThan(seconds - 2)
  })

  test.runIf(isHere && kind === 'pulseaudio' && hasOwnDisks)(
    'says why when the disk is full, and keeps what there was room for',
    async () => {
      // Noise hardly compresses, so the film soon fills the small disk.
      const noise = await programs.openNoise()
      const folder = join(CONFIG.dirs.appDir, 'small')
      // The small disk of 4 MB exists in this mount namespace alone and disappears with it, so the
      // film is copied out at the end. The ";" lets that happen although the engine has failed.
      // "$0" is the executable and "$@" are its arguments.
      const script = `mkdir -p ${folder} && mount -t tmpfs -o size=4m small ${folder} && "$0" "$@"; cp ${folder}/film.mov ${film}`
      const command = ['capture', '--source', `window:${noise}`, '--record-output', join(folder, 'film.mov')]
      const running = runCaptureEngine('unshare', ['-Urm', 'sh', '-c', script, executable, ...command], programs.env)
      const { details } = await running.until('capture.error')
      expect(details?.reason).toContain('No space left')
      await running.end()
      expect(describeFilm().soundEnd).toBeGreaterThan(0.5)
    },
  )

  onceHere('answers what can be captured, and tells of a new microphone', async () => {
    const { window } = await programs.open('Listed', 'red')
    const service = spawn(executable, ['serve'], { env: programs.env, stdio: 'pipe' })
    let output = ''
    service.stdout.on('data', (text) => {
      output += text
    })
    // The piece after the last line break is empty or a line that is still arriving, so it is
    // dropped before anything is parsed.
    const answers = () =>
      output
        .split('\n')
        .slice(0, -1)
        .map((line) => JSON.parse(line))
    const ask = async (method: string, params?: object) => {
      // The number of answers so far keeps ids apart when a method is asked again, as long as each
      // question waits for its answer.
      const id = `${method} ${answers().length}`
      service.stdin.write(`${JSON.stringify({ type: 'request', id, method, params })}\n`)
      return waitFor(method, () => answers().find((answer) => answer.id === id))
    }
    const { sources } = (await ask('sources.list', { 'include-thumbnail': true })).result
    const thumbnail = { mimeType: 'image/png', width: 640, height: 360 }
    expect(sources).toMatchObject([
      { uiSourceId: 'screen:0', sourceKind: 'screen' },
      { uiSourceId: `window:${window}`, sourceKind: 'window', displayName: 'Listed', appName: 'ffplay', thumbnail },
    ])
    const desk = { uid: 'mic', name: 'Desk', manufacturer: '', isDefault: true }
    // The system's own choice may be what the speakers play.
    for (const source of ['speakers.monitor', 'mic']) {
      // What the speakers play may be the system's choice, but it is no microphone: it must not be
      // listed, and "mic" has to stay the default in the answer.
      await sound.pactl('set-default-source', source)
      expect((await ask('microphones.list')).result.devices).toMatchObject([desk, { uid: 'mic-2', name: 'Headset' }])
    }
    expect(await ask('sources.preview', { sourceId: 'window:1' })).toMatchObject({ ok: false })
    // A name that every object inherits: a careless lookup would find a function here and not an
    // unknown method.
    expect(await ask('toString')).toMatchObject({ ok: false, error: { code: 'unknown_method' } })

    // The letter outside ASCII shows that names come through the helper and the protocol
    // undamaged.
    const properties = 'source_properties=device.description=Neü'
    const source = ['module-remap-source', 'master=mouth.monitor', 'source_name=new', properties]
    const module = await sound.pactl('load-module', ...source)
    const changed = await waitFor('the event', () => answers().find(({ type }) => type === 'event'))
    expect(changed.payload.devices).toContainEqual(expect.objectContaining({ uid: 'new', name: 'Neü' }))
    await sound.pactl('unload-module', module)

    // Whoever is still connected has lost only us, not the server.
    const listener = programs.start('pactl', 'subscribe')
    await waitFor('its connection', async () => (await sound.pactl('list', 'clients')).includes(`"${listener.pid}"`))
    // Kills the helper with which the engine follows the server. To the engine this looks like a
    // lost server, while the server and the listener carry on.
    process.kill(descendantsOf(service.pid!).find(({ command }) => command.includes('subscribe'))!.pid, 'SIGKILL')
    const returned = await waitFor('the return', () => answers().find(({ event }) => event === SOUND_SERVER_RETURNED))
    expect(returned.payload.clients).toContain(listener.pid)
    listener.kill()
    // The end of its standard input is what tells the service to exit.
    service.stdin.end()
    await once(service, 'exit')
  })

  /** Puts a script in the place of the program that asks the sound server. */
  function withPactl(script: string) {
    const folder = mkdtempSync(join(CONFIG.dirs.appDir, 'slow-'))
    writeFileSync(join(folder, 'pactl'), `#!/bin/sh\n${script}\n`, { mode: 0o755 })
    // The folder comes first in PATH, so the script is found before the real program, which
    // remains reachable for whoever knows its full path.
    return { ...programs.env, PATH: `${folder}:${process.env.PATH}` }
  }

  onceHere('opens the microphone that was chosen last, though the server was slow to tell of the first', async () => {
    // Asked before PATH changes, and written into the script as a full path; a plain "pactl" there
    // would call the script itself without end.
    const real = execFileSync('which', ['pactl'], { encoding: 'utf8' }).trim()
    // Only the first list of microphones is late: the marker goes with it.
    const marker = join(CONFIG.dirs.appDir, 'late')
    writeFileSync(marker, '')
    // `rm` succeeds just once, so the first list of microphones comes two seconds late and later
    // ones at once.
    const late = `[ "$1 $2" = "list sources" ] && rm '${marker}' 2>/dev/null && sleep 2`
    const running = runCaptureEngine(executable, ['capture', '--global'], withPactl(`${late}\nexec ${real} "$@"`))
    await running.until('capture.ready')
    running.tell('mic.switch', 'mic')
    // The missing marker shows that the question about "mic" is under way, so the second choice
    // really overtakes it.
    await waitFor('the first question', () => !existsSync(marker))
    running.tell('mic.switch', 'mic-2')
    await running.until('mic.started')
    // Longer than the delay of two seconds, so the late answer arrives while the capture still
    // runs and could do its damage.
    await running.hear(3)
    running.tell('stop')
    await running.end()
    const started = running.events.filter(({ event }) => event === 'mic.started')
    expect(started.map(({ payload }) => payload.uid)).toEqual(['mic-2'])
  })

  onceHere('ends with a whole film when the sound server dies', async () => {
    const { window } = await programs.open('Lost', 'red')
    const running = capture('--source', `window:${window}`, '--record-output', film)
    await running.until('capture.ready')
    // The film may end at most a fifth of a second before what had been heard by the time of the
    // crash.
    const seconds = await running.hear(1)
    await sound.crash()
    expect(await running.until('capture.error')).toMatchObject({ type: 'sound_server_lost' })
    // The film is kept, but the capture counts as failed.
    expect(await running.end()).toBe(1)
    expect(describeFilm().soundEnd).toBeGreaterThan(seconds - 0.2)
  })

  onceHere('names a missing sound server, whichever of its questions fails first', async () => {
    // The subscription fails a second after the other questions, so one of those fails first. The
    // error must name the sound server all the same, and not a start that went wrong.
    const env = withPactl('[ "$1" != subscribe ] || sleep 1\nexit 1')
    const running = runCaptureEngine(executable, ['capture', '--global'], env)
    expect(await running.until('capture.error')).toMatchObject({ type: 'sound_server_lost' })
    expect(await running.end()).toBe(1)
  })
})
