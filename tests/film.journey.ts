/*
 * Known sentences are played through coloured windows and a microphone while the application
 * records, and the saved film is then judged by its words, its average colour and its length. The
 * tests share one sound server, one application and one set of programs, all started before the
 * first test; the programs are stopped after each. Order matters: the last case of the
 * interruption table crashes the shared sound server, and the test after it needs that server
 * dead. The disk test at the end therefore brings a server and an application of its own.
 */
import { execFileSync } from 'node:child_process'
import { readdirSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { afterAll, afterEach, beforeAll, expect, onTestFinished, test } from 'vitest'
import type { TestApp } from './support/app'
import { SENTENCES, wordErrorRate } from './support/librivox'
import { buttonOf } from './support/main-window'
import { hasOwnDisks } from './support/own-disks'
import { descendantsOf } from './support/processes'
import { Programs } from './support/programs'
import {
  muteMicrophone,
  openMicrophones,
  probe,
  reached,
  startRecorder,
  transcribeRecording,
} from './support/recording'
import { type SoundServer, startSoundServer } from './support/sound-server'

// Films that the capture engine makes, from the home page to the notes.

const [OTHER, FIRST, SECOND, UNHEARD, LAST] = SENTENCES

let sound: SoundServer
let app: TestApp
let programs: Programs

/**
 * Looks `app` up at each call, because it is still unset when this module loads.
 */
const button = (name: string | RegExp) => buttonOf(app)(name)
const filmedFor = (seconds: number, inApp = app) =>
  reached(inApp.page.getByTestId('session-status-indicator-duration'), seconds)

/**
 * Stops short of pressing Record, so that the disk test can change the disks between choosing a
 * source and recording it.
 */
async function chooseSource(source: RegExp, inApp = app): Promise<void> {
  await buttonOf(inApp)('Home').click()
  await inApp.page.getByTestId('home-card-record-app').click()
  await inApp.page.getByRole('dialog').getByRole('button', { name: source }).click()
  await muteMicrophone(inApp)
}

/**
 * The Pause button is the sign that recording has begun. A sentence played before it appears could
 * be missing from the film.
 */
async function film(source: RegExp): Promise<void> {
  await chooseSource(source)
  await button('Record').click()
  await button('Pause').waitFor()
}

const filmFolder = () => join(app.home, 'Music', 'Quillmere')

const close = () => app.page.getByRole('dialog').getByRole('button', { name: 'Close', exact: true }).click()

/** How red, green and blue a film is on the whole at a time. */
function colourAt(file: string, seconds: number): number[] {
  // Averages the frame into one pixel, written as three raw bytes. A moment past the end yields no
  // bytes and so an empty array, which is why callers default each colour to 0.
  const picture = ['-vf', 'scale=1:1:flags=area', '-frames:v', '1', '-pix_fmt', 'rgb24', '-f', 'rawvideo', '-']
  return [...execFileSync('ffmpeg', ['-v', 'error', '-ss', String(seconds), '-i', file, ...picture])]
}

// The application is started on the sound server, and the programs need the application's desktop,
// so this order is fixed.
beforeAll(async () => {
  sound = await startSoundServer()
  app = await startRecorder(sound, { display: 'x11' })
  programs = new Programs(app.desktop!, sound)
})
afterEach(() => programs?.stop())
afterAll(async () => {
  await app?.dispose()
  sound?.stop()
})

test('one of two windows is filmed whatever happens to it, with its own words and those of the microphone', async () => {
  // Plain red and plain blue make a foreign window show up in the average colour of a frame.
  const [other, filmed] = [await programs.open('Other', 'blue'), await programs.open('Filmed', 'red')]
  // Loops for the whole film. Were this program recorded too, its words would raise the error
  // rate.
  other.run(`while true; do paplay ${OTHER.path}; done`)
  await film(/Filmed/)
  // Covers the filmed window with the blue one, which must not get into the picture.
  await app.desktop!.run('xdotool', 'windowraise', other.window)
  await filmed.say(FIRST.path)
  // The microphone is still muted here, so this sentence is left out of the expected words below.
  await sound.speak(UNHEARD.path)
  await app.desktop!.run('xdotool', 'windowsize', filmed.window, 500, 400)
  await button('Turn microphone on').click()
  // Waits until the microphone is really open; otherwise the start of the next spoken sentence
  // could be lost.
  await expect.poll(() => openMicrophones(sound)).toContain('mic')
  await app.desktop!.run('xdotool', 'windowminimize', filmed.window)
  await sound.speak(SECOND.path)
  await button('Turn microphone off').click()
  await app.desktop!.run('xdotool', 'windowmap', filmed.window)
  await filmed.say(LAST.path)
  await button('Stop').click()

  const { filePath, transcripts } = await transcribeRecording(app)
  expect(wordErrorRate(transcripts, [FIRST, SECOND, LAST])).toBeLessThan(0.3)
  const { seconds } = await probe(filePath)
  // Looks at the middle of each whole second: a film of 10.7 s is sampled from 0.5 to 9.5, never
  // past its end.
  const colours = Array.from({ length: Math.floor(seconds) }, (_, second) => colourAt(filePath, second + 0.5))
  // Red must outweigh twice the rest: [120, 20, 10] passes as red because 120 > 60, while [90, 40,
  // 20] does not because 90 <= 120.
  const withoutRed = colours.filter(([red = 0, green = 0, blue = 0]) => red <= 2 * (green + blue))
  // A frame that is not red has to be nearly black. One of [0, 0, 200] would mean that the other
  // window was filmed.
  expect(withoutRed.filter((colour) => Math.max(...colour) > 16)).toEqual([])
  // A window that is shown again is black until its program has drawn it. It was hidden for longer than that.
  expect(withoutRed.length).toBeLessThan(4)
})

test('the screen is filmed with what every program plays', async () => {
  const [one, other] = [await programs.open('One', 'red'), await programs.open('Other', 'blue')]
  await film(/Entire screen/)
  await one.say(FIRST.path)
  await other.say(SECOND.path)
  await button('Stop').click()
  expect(wordErrorRate((await transcribeRecording(app)).transcripts, [FIRST, SECOND])).toBeLessThan(0.3)
})

/**
 * Ways to break off a film without pressing Stop. Each leaves the application running again, ready
 * to offer the recovery.
 */
const ENDS = {
  'a killed application': async () => {
    await app.kill()
    // The next start must not meet processes of the killed run.
    await expect.poll(() => app.leftProcesses()).toEqual([])
    await app.start()
  },
  'a page that was reloaded': () => app.page.reload(),
  'an application that was ended': () => app.restart(),
}

test.each(Object.entries(ENDS))('the film of %s is recovered but for its last moments', async (_end, deed) => {
  await programs.open('Filmed', 'red')
  await film(/Filmed/)
  await filmedFor(4)
  // Listed while the film is still running, so that the recovered file is what the later listing
  // has in addition.
  const before = readdirSync(filmFolder())
  await deed()
  await button('Recover (1)').click()
  await app.page.getByTestId('recording-recovery').waitFor({ state: 'hidden' })
  // Without a new file the name is empty, and the next check fails.
  const [name = ''] = readdirSync(filmFolder()).filter((each) => !before.includes(each))
  expect(name).toContain('-Recovered')
  // Of at least 4 s filmed, more than 2 must survive.
  expect((await probe(join(filmFolder(), name))).seconds).toBeGreaterThan(2)
})

/**
 * Searched anew at each call, since the engine's process belongs to a film. It has to be called
 * while one is being made: without a match, reading `pid` throws.
 */
const engine = () => descendantsOf(app.process.pid!).find(({ command }) => /capture-engine.* capture /.test(command))!

// The crash of the sound server has to stay last, because nothing starts that server again.
test.each([
  ['a window that closes', (window: string) => app.desktop!.run('xdotool', 'windowclose', window)],
  ['an engine that is killed', () => process.kill(engine().pid, 'SIGKILL')],
  ['a sound server that dies', () => sound.crash()],
])('%s ends the film with a notice, and what came before is saved', async (_end, deed) => {
  const { window } = await programs.open('Filmed', 'red')
  await film(/Filmed/)
  await filmedFor(3)
  await deed(window)
  await app.page.getByText('App capture interrupted').waitFor()
  await button('Confirm').click()
  await button('Transcribe').waitFor()
  // Asks the application's own records for the newest film, so this also proves that the
  // interrupted film was entered there.
  const [newest] = await app.database<{ id: number; filePath: string }[]>('media.getRecentMedia', 1)
  expect((await probe(newest!.filePath)).seconds).toBeGreaterThan(1)
  await close()
})

// Depends on the crash in the last case above and cannot pass when run alone.
test('without the sound server that died, a film is still made, and the user is told that it is silent', async () => {
  await programs.open('Filmed', 'red')
  await film(/Filmed/)
  await app.page.getByText('No system audio was detected').waitFor()
  await filmedFor(2)
  await button('Stop').click()
  await button('Transcribe').waitFor()
  const [newest] = await app.database<{ filePath: string }[]>('media.getRecentMedia', 1)
  const [red = 0, green = 0, blue = 0] = colourAt(newest!.filePath, 1)
  // An empty picture fails too, as 0 is not greater than 0.
  expect(red).toBeGreaterThan(2 * (green + blue))
  await close()
})

test.runIf(hasOwnDisks)(
  'a disk that is locked or too small is refused, and one that fills ends the film with a notice',
  async () => {
    const server = await startSoundServer()
    // Vitest runs these handlers in reverse order: the programs stop first, then the application,
    // then the server.
    onTestFinished(server.stop)
    // Disks that only this application sees. They hold nothing yet, and so take no memory.
    const [saved, growing] = ['home/Music/Quillmere', 'user-data/recovery']
    // The shell receives the parent of the user data folder as `$0` and the application's command
    // as `"$@"`. Because of `exec`, the application takes over the shell's process id, which
    // `remount` needs.
    const mount = `for disk in ${saved} ${growing}; do mkdir -p "$0/$disk" && mount -t tmpfs -o size=2g films "$0/$disk"; done
    exec "$@"`
    const small = await startRecorder(server, {
      display: 'x11',
      // A user namespace with a mapped root allows mounting without real root rights, and the
      // mount namespace hides the disks from everything outside.
      launcher: (userData) => ['unshare', '-Urm', 'sh', '-c', mount, dirname(userData)],
    })
    onTestFinished(() => small.dispose())
    const others = new Programs(small.desktop!, server)
    onTestFinished(() => others.stop())
    // Enters the namespaces of the running application, as its disks do not exist elsewhere. The
    // disk is given relative to the parent of the user data folder.
    const remount = (disk: string, options: string) =>
      execFileSync('nsenter', [
        ...['-t', String(small.process.pid), '-U', '-m', '--preserve-credentials'],
        // Told what is mounted, it does not add an owner that means nobody in there.
        ...['mount', '-t', 'tmpfs', '-o', `remount,${options}`, 'films', join(dirname(small.userData), disk)],
      ])
    await others.openNoise()
    await chooseSource(/Noise/, small)
    // The second case restores the size, so that write protection alone can be the reason for the
    // refusal.
    for (const [options, refusal] of [
      ['size=300m', 'There is too little free space for a recording'],
      ['size=2g,ro', 'Quillmere cannot write to the folder for your recordings'],
    ] as const) {
      remount(saved, options)
      await buttonOf(small)('Record').click()
      const question = small.page.getByRole('alertdialog').filter({ hasText: refusal })
      await question.getByRole('button', { name: 'Cancel' }).click()
      // The next round must not find the old question still on the screen.
      await question.waitFor({ state: 'hidden' })
    }
    remount(saved, 'size=2g,rw')
    await buttonOf(small)('Record').click()
    await filmedFor(2, small)
    // A disk cannot become smaller than what it holds by then, which is some 3 MB for each second.
    remount(growing, 'size=32m')
    // No limit of its own, only that of the test: at 3 MB a second, 32 MB take about ten seconds
    // to fill.
    await small.page.getByText('App capture interrupted').waitFor({ timeout: 0 })
    await buttonOf(small)('Confirm').click()
    await buttonOf(small)('Transcribe').waitFor()
  },
)
