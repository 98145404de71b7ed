/*
 * Exercises live translation together with the session authority, against a translation service
 * that the test support starts. Sentences enter through the sessions, or requests go straight to
 * the action; what counts is which calls the service received, which events were sent and what the
 * session holds in the end. The service is shared by all tests, so its calls and its `answer` hook
 * are reset before each one, while the action and the sessions are made anew.
 */
import { RealtimeSessionAuthorityAction } from '@main/live/session-authority.action'
import { BUILD } from '@shared/build-settings'
import { I18nKey } from '@shared/i18n/keys'
import type { RealtimeTranslationConfig } from '@shared/translation/live'
import { TranslateService } from '@shared/translation/services'
import { IpcMainSendType } from '@shared/types/ipc'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { recordEvents } from '../../tests/support/ml-engine'
import { startTranslationServices } from '../../tests/support/translation-services'
import { RealtimeTranslationAction } from './realtime-translation.action'

// Vitest lifts this above the imports, so the modules loaded there already get the testing
// platform.
vi.mock('@platform', () => import('@platform/testing'))

const config: RealtimeTranslationConfig = {
  service: TranslateService.Microsoft,
  sourceLang: 'auto',
  targetLang: 'de',
  timeoutMs: 10_000,
}
/**
 * The id equals the text, which makes `failedIds` and the translation maps readable.
 */
const tasks = ['one', 'two', 'three'].map((text) => ({ id: text, text }))

let services: Awaited<ReturnType<typeof startTranslationServices>>
let events: ReturnType<typeof recordEvents>
let live: RealtimeTranslationAction
let sessions: RealtimeSessionAuthorityAction

beforeAll(async () => {
  services = await startTranslationServices()
  BUILD.translatorUrl = services.url
})
beforeEach(() => {
  // Emptied in place, because the service keeps writing to this same array.
  services.calls.length = 0
  services.answer = undefined
  events = recordEvents()
  live = new RealtimeTranslationAction()
  sessions = new RealtimeSessionAuthorityAction()
  live.connect(sessions)
})
afterAll(() => services.close())

/** Commits a sentence, and answers the session's translations once none is awaited. */
async function speak(text: string, policy: RealtimeTranslationConfig | null) {
  // The policy has to stand before the sentence is committed, since the batch reads it at its
  // turn.
  sessions.updateTranslationPolicy('app', { enabled: true, config: policy, configKey: 'key' })
  sessions.applyRealtimeData('app', { text, isNew: true, commitId: text })
  await sessions.waitForTranslationsSettled('app')
  return sessions.getSnapshot('app').translationMap
}

test('a spoken sentence is translated for its session and for the windows', async () => {
  // Without a config the session's wait still ends. That the events below hold a single result
  // shows that this sentence produced none.
  expect(await speak('nobody asked', null)).toEqual({})
  expect(await speak('one', config)).toEqual({ one: '[de] one' })
  expect(events(IpcMainSendType.RealtimeTranslationResult)).toEqual([
    {
      scope: 'realtime-app',
      configKey: 'key',
      items: [{ id: 'one', text: 'one', translation: '[de] one' }],
      failedIds: [],
    },
  ])
})

test('a text that is refused costs the others nothing', async () => {
  // A hook that returns true has dealt with the request; false leaves it to the normal answer. The
  // batch of three contains "two" and fails, then each text is sent alone and only "two" fails
  // again.
  services.answer = ({ texts }, response) => texts.includes('two') && Boolean(response.writeHead(500).end())
  await live.request({ scope: 'global-realtime', tasks, config })
  expect(events(IpcMainSendType.RealtimeTranslationResult)).toMatchObject([
    { items: [{ translation: '[de] one' }, { translation: '' }, { translation: '[de] three' }], failedIds: ['two'] },
  ])
})

test('a service that has had too many requests gets no more of them', async () => {
  services.answer = (_call, response) => Boolean(response.writeHead(429, { 'retry-after': '60' }).end())
  await live.request({ scope: 'global-realtime', tasks, config })
  expect(events(IpcMainSendType.RealtimeTranslationError)).toMatchObject([{ errorKind: 'quota' }])
  // One call for three texts: the batch was refused for quota, so no single attempts followed.
  expect(services.calls).toHaveLength(1)
})

test('a silent service is asked once, holds up no other source, and no longer gets what is not wanted', async () => {
  // Says that German requests are dealt with but never writes a response, so they hang until a
  // time-out or an abort.
  services.answer = ({ to }) => to === 'de'
  const french = { ...config, targetLang: 'fr' }
  const say = (text: string) => sessions.applyRealtimeData('microphone', { text, isNew: true, commitId: text })
  // An array in a template string is joined by commas, so a batch of two reads "one,two de".
  const asked = () => services.calls.map(({ texts, to }) => `${texts} ${to}`)
  sessions.updateTranslationPolicy('microphone', {
    enabled: true,
    config: { ...config, timeoutMs: 500 },
    configKey: 'de',
  })
  say('silence')
  expect(await sessions.waitForTranslationsSettled('microphone')).toBe(true)
  expect(asked()).toEqual(['silence de'])

  sessions.updateTranslationPolicy('microphone', { enabled: true, config, configKey: 'long' })
  for (const text of ['one', 'two']) say(text)
  // Makes sure that the German request is really hanging before the other source speaks.
  await expect.poll(asked).toContain('one,two de')
  sessions.updateTranslationPolicy('app', { enabled: true, config: french, configKey: 'fr' })
  sessions.applyRealtimeData('app', { text: 'app', isNew: true, commitId: 'app' })
  expect(await sessions.waitForTranslationsSettled('app')).toBe(true)

  // The new key aborts the hanging batch, and the same two sentences go out again in French.
  sessions.updateTranslationPolicy('microphone', { enabled: true, config: french, configKey: 'fr' })
  expect(await sessions.waitForTranslationsSettled('microphone')).toBe(true)
  expect(sessions.getSnapshot('microphone').translationMap).toMatchObject({ one: '[fr] one', two: '[fr] two' })
  sessions.updateTranslationPolicy('microphone', { enabled: true, config, configKey: 'de' })
  say('four')
  await expect.poll(asked).toContain('four de')
  say('five')
  // "four" is under way and "five" still waits. Switching off aborts the first and leaves the
  // second unwanted at its turn.
  sessions.updateTranslationPolicy('microphone', { enabled: false })
  // Shares the lock of the microphone and comes after "five" in its queue, so once this is done,
  // the absence of "five" from the calls is certain and not just early.
  await live.request({ scope: 'realtime-microphone', tasks: [{ id: 'x', text: 'last' }], config: french })
  expect(asked().slice(1)).toEqual(['one,two de', 'app fr', 'one,two fr', 'four de', 'last fr'])
})

test('a failure is told, its session does not wait for ever, and the next request has its turn', async () => {
  // No `opusMTModel` is set, so the request fails before any engine is asked. The empty
  // translation is what ends the session's wait.
  expect(await speak('one', { ...config, service: TranslateService.OpusMT })).toEqual({ one: '' })
  expect(events(IpcMainSendType.RealtimeTranslationError)).toEqual([
    {
      scope: 'realtime-app',
      configKey: 'key',
      items: [{ id: 'one', text: 'one' }],
      errorMessage: I18nKey.translation.opusMT.noTranslationModelTip,
    },
  ])
  // The failed sentence keeps its empty entry, and the lock is free again for the next one.
  expect(await speak('two', config)).toEqual({ one: '', two: '[de] two' })
})
