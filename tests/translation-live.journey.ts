/*
 * Plays recorded sentences to an app that records the entire screen live, while a double of the
 * translation service first refuses and then answers. Transcription has to go on during the
 * refusal, and the next sentence has to arrive translated on the page and in the caption window.
 * At the end the saved run is read from the database and compared with the line that was seen.
 */
import type { LightMedia, Media } from '@shared/types/records'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { TestApp } from './support/app'
import { SENTENCES } from './support/librivox'
import { buttonOf } from './support/main-window'
import { startLive, startRecorder } from './support/recording'
import { type SoundServer, startSoundServer } from './support/sound-server'
import { startTranslationServices } from './support/translation-services'

const [, FIRST, SECOND] = SENTENCES

let sound: SoundServer
let app: TestApp
let services: Awaited<ReturnType<typeof startTranslationServices>>

beforeAll(async () => {
  // The double and the sound server come first, since the app is given both when it starts.
  services = await startTranslationServices()
  sound = await startSoundServer()
  app = await startRecorder(sound, { display: 'x11', env: { QM_TRANSLATOR_URL: services.url } })
})

afterAll(async () => {
  await app?.dispose()
  sound?.stop()
  services?.close()
})

test('a service that fails is reported while the words go on, and translates again when it can', async () => {
  const { page } = app
  const button = buttonOf(app)
  await page.getByTestId('home-card-real-time-app').click()
  await page.getByRole('combobox', { name: 'Model' }).click()
  await page.getByRole('option', { name: 'English' }).click()
  await button('Translation is off').click()
  await button('Translate as it is spoken').click()
  await startLive(app, 'Entire screen')
  await button('Continue').click()
  await button('Pause').waitFor()

  // Until the hook is cleared, requests get a 429 with an empty body. The true result keeps the
  // double from replying as well.
  services.answer = (_call, response) => Boolean(response.writeHead(429).end())
  // The notice may go before the last sound has been played.
  const notice = page.getByText(/^Your quota at this service is used up/)
  await Promise.all([notice.waitFor(), sound.speak(FIRST.path, 'speakers')])
  await page.getByText(/young man/i).waitFor()

  await page.getByTestId('home-realtime-caption-toggle-button').click()
  const captions = await app.findPage(/caption\.html/)
  // Cleared before the second sentence is spoken, so that one is the first with a chance of being
  // translated.
  services.answer = undefined
  await sound.speak(SECOND.path, 'speakers')
  // The line can be on the page more than once, and a locator that matches several elements would
  // make waitFor() throw.
  const translated = page.getByText(/^\[en\]/).first()
  await translated.waitFor()
  const line = await translated.innerText()
  // The caption may have moved from the final line to the history by now, so either place will do.
  await captions
    .getByTestId(/^caption-(history|final)-line$/)
    .filter({ hasText: line })
    .waitFor()
  await button('Stop').click()
  await button('Confirm').click()
  await button('View details').waitFor()

  const [newest] = await app.database<LightMedia[]>('media.getRecentMedia', 1)
  const { currentRunHistory: run } = await app.database<Media>('media.getOne', newest!.id)
  expect(run?.transcripts[0]?.text).toMatch(/young man/i)
  // Translations share their index with the transcripts. The sentence spoken during the refusal
  // keeps its empty place, so the later ones don't slip onto the wrong words.
  expect(run?.translation?.[0]).toBeFalsy()
  expect(run?.translation).toContain(line)
})
