/*
 * Takes away, one after another, the parts that a running live transcription rests on, and checks
 * that the user is told and that the words heard so far are kept in a single note. Each case plays
 * two recorded sentences into a window, waits until they are on the screen, and only then ends its
 * part. The order matters: the sound server crashes in the last case, and the final test relies on
 * it still being gone.
 */
import { rmSync } from 'node:fs'
import { join } from 'node:path'
import type { LightMedia, Media } from '@shared/types/records'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import type { TestApp } from './support/app'
import { SENTENCES, wordErrorRate } from './support/librivox'
import { buttonOf, shown } from './support/main-window'
import { installTinyModel } from './support/models'
import { descendantsOf } from './support/processes'
import { Programs } from './support/programs'
import { openLive, startLive, startRecorder } from './support/recording'
import { type SoundServer, startSoundServer } from './support/sound-server'

// Whatever a live session of one program needs can end without warning. The tests share one application, so that each
// also shows that the next start works.

const [, FIRST, SECOND] = SENTENCES

let sound: SoundServer
let app: TestApp
let programs: Programs
let whisper: string

const button = (name: string | RegExp) => buttonOf(app)(name)
const notes = () => app.database<LightMedia[]>('media.getAllLight')
const shownText = () => app.page.getByRole('region', { name: 'Live transcription' }).innerText()

/**
 * Looks for the name anywhere in the command lines of the app's descendants. If none matches,
 * reading the pid throws, so a case cannot pass without having ended anything.
 */
function kill(name: string): void {
  const found = descendantsOf(app.process.pid!).find(({ command }) => command.includes(name))
  process.kill(found!.pid, 'SIGKILL')
}

/** For good, since no other runner can start. */
function loseWhisper(): void {
  // The model goes first. In the other order, a new runner could start while the file is still
  // there.
  rmSync(whisper)
  kill('quillmere-realtime-app')
}

beforeAll(async () => {
  sound = await startSoundServer()
  app = await startRecorder(sound, { display: 'x11' })
  // The folder lies in the user data of the running app, so the model comes after the start, and
  // the page is loaded again with it in place.
  whisper = await installTinyModel(join(app.userData, 'data', 'models'))
  await app.page.reload()
  await shown(app)
  programs = new Programs(app.desktop!, sound)
})
// The case of the lost window has already stopped the programs itself, so there this is a second
// call.
afterEach(() => programs?.stop())
afterAll(async () => {
  await app?.dispose()
  sound?.stop()
})

// Each row gives the title, the model, the act that ends something and the notice expected. Only
// the first row uses Tiny, whose file it deletes for good, so the later rows need the other model.
test.each<[string, string, () => unknown, string | RegExp]>([
  ['the whisper model, and then its runner', 'Tiny', loseWhisper, 'missing or damaged'],
  ['the capture engine', 'English', () => kill('quillmere-capture-engine.files/main.mjs capture'), /interrupted/i],
  ['the window that is heard', 'English', () => programs.stop(), /interrupted/i],
  ['the sound server', 'English', () => sound.crash(), /interrupted/i],
])('%s goes: that is told, and one note holds what was heard', async (_what, model, end, notice) => {
  // Notes of earlier cases remain, so only the difference counts.
  const before = (await notes()).length
  const one = await programs.open('One', 'red')
  await openLive(app, 'real-time-app', model)
  await startLive(app, 'One')
  await button('Pause').waitFor()
  await one.say(FIRST.path)
  await one.say(SECOND.path)
  // What has been played may still be on its way.
  await expect.poll(async () => wordErrorRate([{ text: await shownText() }], [FIRST, SECOND])).toBeLessThan(0.35)
  await end()
  await app.page.getByText(notice).first().waitFor()
  // The question does not come up in every case. isVisible answers at once without waiting, so it
  // is asked only after the notice has appeared.
  const confirm = app.page.getByRole('alertdialog').getByRole('button')
  if (await confirm.first().isVisible()) await confirm.first().click()
  await button('View details').waitFor()
  await app.page.getByRole('dialog').getByRole('button', { name: 'Close' }).first().click()

  const all = await notes()
  expect(all).toHaveLength(before + 1)
  const [newest] = await app.database<LightMedia[]>('media.getRecentMedia', 1)
  const { currentRunHistory } = await app.database<Media>('media.getOne', newest!.id)
  // A note without transcripts counts as no words at all, and so fails here instead of throwing.
  expect(wordErrorRate(currentRunHistory?.transcripts ?? [], [FIRST, SECOND])).toBeLessThan(0.35)
})

// Needs the crash from the last case above, so it cannot pass when run by itself.
test('without the sound server that has gone, the next start says why it fails', async () => {
  await programs.open('One', 'red')
  await button('Home').click()
  await app.page.getByTestId('home-card-real-time-app').click()
  await startLive(app, 'One')
  await app.page.getByText('The sound of this computer cannot be reached').waitFor()
})
