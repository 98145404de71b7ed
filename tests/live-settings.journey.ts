/*
 * Checks, in one running application, that the settings of a live session take effect: translation
 * by a service, a tuned scene, and three whisper sessions side by side. The tests share the
 * application and run in order, since the second closes the dialog that the first leaves open and
 * relies on the translation being off. Speech is played to the speakers; results are read from the
 * session snapshot, the windows, the process list and the database.
 */
import { join } from 'node:path'
import { createPresetWhisperParams } from '@shared/constants/live/engine-params'
import type { RealtimeSessionContentSnapshot } from '@shared/live/session-content'
import { WhisperModel } from '@shared/types/enums'
import type { LightMedia, Media } from '@shared/types/records'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { TestApp } from './support/app'
import { SENTENCES, type Sentence, wordErrorRate } from './support/librivox'
import { buttonOf, shown } from './support/main-window'
import { installTinyModel } from './support/models'
import { descendantsOf } from './support/processes'
import { openLive, startRecorder } from './support/recording'
import { type SoundServer, startSoundServer } from './support/sound-server'
import { startTranslationServices } from './support/translation-services'

// What a user may set for a live session: its scene, and whether a service translates it.

const [, BEFORE, TRANSLATED, AFTER] = SENTENCES

let sound: SoundServer
let app: TestApp
let services: Awaited<ReturnType<typeof startTranslationServices>>

const button = (name: string | RegExp) => buttonOf(app)(name)
const dialog = () => app.page.getByTestId('global-realtime')
const toggle = () => app.page.getByTestId('home-global-realtime-toggle')
const translates = () => dialog().getByRole('switch', { name: 'Translate as it is spoken' })

const content = () => app.action<RealtimeSessionContentSnapshot>('realtimeSessionAuthority.getSnapshot', 'global')

/** Plays a sentence, and waits until its last word stands in the text for good. */
async function say({ path, text }: Sentence): Promise<void> {
  await sound.speak(path, 'speakers')
  // Only the last segment is looked at. For a sentence ending in "man" the pattern becomes
  // /man\W*$/i, so "young Man." matches and "man who" does not. Before the first segment the value
  // is undefined, and the poll tries again.
  const lastWords = async () => (await content()).segments.at(-1)?.text
  await expect.poll(lastWords).toMatch(new RegExp(`${text.split(' ').at(-1)}\\W*$`, 'i'))
}

// The translation service has to be up first, because its address goes into the environment that
// the application starts with. The reload lets the page find the model, which is installed after
// the start.
beforeAll(async () => {
  services = await startTranslationServices()
  sound = await startSoundServer()
  app = await startRecorder(sound, { display: 'x11', env: { QM_TRANSLATOR_URL: services.url } })
  await installTinyModel(join(app.userData, 'data', 'models'))
  await app.page.reload()
  await shown(app)
})

// The optional calls keep a failed setup from causing a second error here, when some of the three
// were never started.
afterAll(async () => {
  await app?.dispose()
  sound?.stop()
  services?.close()
})

test('only what is said while the translation is on goes to the service, and its answer into the note', async () => {
  await openLive(app, 'global', 'English')
  expect(await translates().getAttribute('aria-checked')).toBe('false')
  await toggle().click()
  await button('Pause').waitFor()
  await say(BEFORE)
  expect(services.calls).toEqual([])
  await translates().click()
  await say(TRANSLATED)
  const floating = await app.findPage(/global-realtime\.html/)
  await floating.getByText('[en]').first().waitFor()
  // The translation is switched off only when no answer is outstanding, or the comparison of sent
  // and stored texts at the end could miss one.
  await expect.poll(async () => (await content()).pendingTranslationIds).toEqual([])
  // Pressed just before a setting changes in the main window, so that the check further down can
  // tell whether that change overwrote the floating window's own state.
  const pin = floating.getByRole('button', { name: 'Keep on top' })
  await pin.click()
  await translates().click()
  // Kept as a fixed list: after the next sentence, said with the translation off, the calls must
  // still equal it.
  const sent = services.calls.flatMap(({ texts }) => texts)
  expect(
    wordErrorRate(
      sent.map((text) => ({ text })),
      [TRANSLATED],
    ),
  ).toBeLessThan(0.5)
  await say(AFTER)
  // The floating window takes the main window's settings, but this one is its own.
  expect(await pin.getAttribute('aria-pressed')).toBe('false')
  await toggle().click()
  await button('View details').waitFor()
  expect(services.calls.flatMap(({ texts }) => texts)).toEqual(sent)

  const [newest] = await app.database<LightMedia[]>('media.getRecentMedia', 1)
  const { currentRunHistory } = await app.database<Media>('media.getOne', newest!.id)
  // Segments without a translation may leave empty places, which filter(Boolean) drops. A sent
  // text "good day" must then be stored as "[en] good day", in the order of sending.
  expect(currentRunHistory?.translation?.filter(Boolean)).toEqual(sent.map((text) => `[en] ${text}`))
})

test('a tuned scene reaches the runner, and is still there after a restart', async () => {
  await dialog().getByRole('button', { name: 'Close' }).click()
  await openLive(app, 'global', 'Tiny')
  await dialog().getByRole('button', { name: 'Fine-tune this scene' }).click()
  const scene = () => app.page.getByTestId('scene-dialog')
  await scene().getByRole('spinbutton', { name: 'Window (ms)' }).fill('7000')
  await scene().getByRole('button', { name: 'Confirm' }).click()
  await dialog().getByRole('combobox', { name: 'Scene' }).filter({ hasText: 'Custom' }).waitFor()
  await toggle().click()
  await button('Pause').waitFor()
  // The blanks around the option keep 70000 from matching 7000. Exactly one process may carry it.
  expect(descendantsOf(app.process.pid!).filter(({ command }) => command.includes(' --length 7000 '))).toHaveLength(1)
  await toggle().click()
  await button('View details').waitFor()

  // Switched on here, after the session has ended, so that its state after the restart shows
  // whether it was stored.
  await translates().click()
  await app.restart()
  await shown(app)
  await openLive(app, 'global', 'Tiny')
  expect(await translates().getAttribute('aria-checked')).toBe('true')
  await dialog().getByRole('button', { name: 'Settings' }).click()
  expect(await scene().getByRole('spinbutton', { name: 'Window (ms)' }).inputValue()).toBe('7000')
})

test('three whisper sessions at once all keep their runners', async () => {
  const groups = ['whisperMicrophone', 'whisperRealtimeApp', 'whisperGlobalRealtime']
  // Evaluated anew at each call, since the processes change between the checks.
  const runners = () => descendantsOf(app.process.pid!).filter(({ command }) => command.includes('realtime-app-v3'))
  const params = { ...createPresetWhisperParams('general'), model: WhisperModel.Tiny }
  // Each start is awaited before the next, and all three runners must exist as soon as the last
  // one returns: the count below is not polled.
  for (const group of groups) await app.action(`${group}.start`, { params }, { isSave: false })
  expect(runners()).toHaveLength(groups.length)
  await sound.speak(AFTER.path, 'speakers')
  expect(await Promise.all(groups.map((group) => app.action(`${group}.isRunning`)))).toEqual([true, true, true])
  expect(runners()).toHaveLength(groups.length)
  // The same holds for the end: once the stops have resolved, no runner may be left.
  await Promise.all(groups.map((group) => app.action(`${group}.stop`)))
  expect(runners()).toEqual([])
})
