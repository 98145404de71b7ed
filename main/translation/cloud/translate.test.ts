import { once } from 'node:events'
import { createServer } from 'node:http'
import { type AddressInfo, connect } from 'node:net'
import { CONFIG } from '@main/core/config'
import { OBS_LOGGER } from '@main/core/logger'
import { proxyRoutingService } from '@main/network/proxy-routing.service'
import { BUILD } from '@shared/build-settings'
import { I18nKey } from '@shared/i18n/keys'
import { type KeyedService, TranslateService } from '@shared/translation/services'
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { startTranslationServices } from '../../../tests/support/translation-services'
import { translatorAction } from '../translator.action'
import { resolveDeepLApiBaseUrl } from './keyed-services'
import { storeServiceKey } from './service-keys'
import { translateByCloud } from './translate'

// Vitest lifts this call above the imports, so the modules under test already load with the
// replacement.
vi.mock('@platform', () => import('@platform/testing'))

const { errors, status } = I18nKey.translation
let services: Awaited<ReturnType<typeof startTranslationServices>>

beforeAll(async () => {
  services = await startTranslationServices()
})
// Tests overwrite these freely, the address included, so each one starts from the server's own
// behaviour.
beforeEach(() => {
  services.calls.length = 0
  services.answer = undefined
  services.translate = (text, to) => `[${to}] ${text}`
  BUILD.translatorUrl = services.url
})
afterAll(() => services.close())

const texts = ['Hello & welcome', 'OK']
const german = texts.map((text) => `[de] ${text}`)
/**
 * The blanks around the key are deliberate: the requests below must carry "secret" without them.
 */
const keyed = { apiKey: ' secret ', from: 'en' }

/**
 * Whatever is neither `url` nor `body` is a request header, named in lower case as the recorded
 * calls hold it.
 */
interface Expected {
  url: string
  body?: unknown
  [header: string]: unknown
}

test.each<[string, () => Promise<string[]>, Expected]>([
  ['google', () => translatorAction.google(texts, 'de', 'en'), { url: '/_/TranslateWebserverUi/data/batchexecute?' }],
  [
    'googleCloud',
    () => translatorAction.googleCloud(texts, 'de', keyed),
    { url: '/language/translate/v2?key=secret', body: { q: texts, target: 'de', format: 'text', source: 'en' } },
  ],
  [
    'deepl',
    () => translatorAction.deepl(texts, 'en-gb', { apiKey: 'secret', from: 'auto' }),
    { url: '/v2/translate', body: { text: texts, target_lang: 'EN-GB' }, authorization: 'DeepL-Auth-Key secret' },
  ],
  [
    'yandex',
    () => translatorAction.yandex(texts, 'zh-TW', { ...keyed, folderId: ' folder ' }),
    {
      url: '/translate/v2/translate',
      body: { folderId: 'folder', texts, targetLanguageCode: 'zh', sourceLanguageCode: 'en' },
      authorization: 'Api-Key secret',
    },
  ],
  [
    'azure',
    () => translatorAction.azure(texts, 'zh-cn', { apiKey: 'secret', region: '', from: 'auto' }),
    {
      url: '/translate?api-version=3.0&to=zh-Hans',
      body: texts.map((text) => ({ text })),
      'ocp-apim-subscription-key': 'secret',
      'ocp-apim-subscription-region': 'global',
    },
  ],
  [
    'microsoft',
    () => translatorAction.microsoft(texts, 'de', 'auto'),
    { url: '/translate/translatetext?to=de&isEnterpriseClient=false', body: texts },
  ],
  [
    'bing',
    () => translatorAction.bing(texts, 'de'),
    {
      url: '/ttranslatev3?isVertical=1&IG=GROUP&IID=translator.5023',
      body: { fromLang: 'auto-detect', to: 'de', text: texts[0], token: 'TOKEN', key: '1700000000' },
      cookie: 'MUID=guest',
    },
  ],
])('%s is asked in its own way, and answers in order', async (_name, translate, { url, body, ...headers }) => {
  const answers = await translate()
  // Bing gets one request for each text, so its row describes only the first of them. The others
  // send both texts in one request.
  const [call] = services.calls
  // The prefix comes from the language that the server received, so the check also holds where the
  // code was rewritten on its way, as "zh-cn" to "zh-Hans".
  expect(answers).toEqual(texts.map((text) => `[${call?.to}] ${text}`))
  expect(call?.url.href).toContain(url)
  if (body) expect(call?.body).toEqual(body)
  expect(call?.headers).toMatchObject(headers)
})

// The first row repeats the key in the refusal, which is how it could reach the log. The last one
// has status 200 and valid JSON, yet fails because every text is empty and `mayBeEmpty` is not
// set.
test.each([
  ['a wrong key', 403, '{"message":"Wrong auth key secret"}', errors.invalidApiKey],
  ['a spent quota', 429, '', errors.quotaExceeded],
  ['a page instead of an answer', 200, '<html>', status.error],
  ['an empty answer', 200, '', status.error],
  ['nothing but empty texts', 200, '{"translations":[{"text":""}]}', status.error],
])('%s has a message of its own, and the log never holds the key', async (_name, code, body, key) => {
  const log = vi.spyOn(OBS_LOGGER, 'error')
  // A truthy result tells the server that the answer has been given. After a falsy one it answers
  // by itself.
  services.answer = (_call, response) => Boolean(response.writeHead(code).end(body))
  await expect(translateByCloud(TranslateService.DeepL, texts, { to: 'de', apiKey: 'secret' })).rejects.toThrow(key)
  expect(log).toHaveBeenCalledOnce()
  expect(JSON.stringify(log.mock.calls)).not.toContain('secret')
  log.mockRestore()
})

test.each(Object.values(TranslateService).filter((service) => service !== TranslateService.OpusMT))(
  '%s: what is no translation of these lines is a failure',
  async (service) => {
    // One set of options serves all services: only Yandex needs the folder, and those without a
    // key ignore it.
    const ask = () => translateByCloud(service, texts, { to: 'de', apiKey: 'secret', folderId: 'f' })
    services.answer = (_call, response) => Boolean(response.end('<html>Are you a robot?'))
    await expect(ask()).rejects.toThrow('translation.')
    // Takes the first text out of the request and returns false, so the server answers for one
    // text fewer than was asked.
    services.answer = ({ texts: asked }) => asked.shift() === undefined
    await expect(ask()).rejects.toThrow('translation.')
    // The connection breaks after the first letter of the body, which must count as a network
    // failure and not as malformed JSON.
    services.answer = (_call, response) => response.write('[', () => response.destroy())
    await expect(ask()).rejects.toThrow(errors.networkError)
  },
)

test('an answer that stalls in its body ends with the time limit, and so does its request', async () => {
  // Settles once the server sees the connection close, which shows that the time-out ended the
  // request and not just the waiting for it.
  const closed = new Promise((resolve) => {
    services.answer = (_call, response) => {
      response.on('close', resolve)
      return response.write('[')
    }
  })
  // Only the functions that the time limit uses are faked.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const fetched = vi.spyOn(globalThis, 'fetch')
  const timeoutMs = 60_000
  // The expectation is attached before the clock moves, so the rejection finds a handler.
  const call = expect(translatorAction.microsoft(texts, 'de', undefined, { timeoutMs })).rejects.toMatchObject({
    ...{ message: errors.timeout, kind: 'timeout' },
  })
  // A resolved fetch means that the headers are there and the body is being read. Moving the clock
  // sooner could end the call before it reaches the stalled body. The "[" may restart the timer,
  // but the fake clock has not moved by then, so the full limit still runs out below.
  await expect.poll(() => fetched).toHaveResolved()
  vi.advanceTimersByTime(timeoutMs)
  await call
  await closed
})

test('without a network the details name the cause', async () => {
  BUILD.translatorUrl = 'http://127.0.0.1:4'
  await expect(translatorAction.google(texts, 'de')).rejects.toMatchObject({
    message: errors.networkError,
    fingerprint: 'network:network-error:127.0.0.1:4',
  })
})

// The order matters: the first call must find no stored key, the second has a key but only a blank
// folder, and neither may send a request. Only then does the third go out, where an empty `apiKey`
// falls back to the stored one.
test('the stored key serves a call that brings none', async () => {
  const service: KeyedService = TranslateService.Yandex
  await expect(translatorAction.yandex(texts, 'de', { folderId: 'f' })).rejects.toThrow(errors.apiKeyMissing)
  await storeServiceKey(service, 'kept')
  await expect(translatorAction.yandex(texts, 'de', { folderId: ' ' })).rejects.toThrow(errors.folderIdMissing)
  expect(services.calls).toEqual([])
  expect(await translatorAction.yandex(texts, 'de', { folderId: 'f', apiKey: '' })).toEqual(german)
  expect(services.calls[0]?.headers.authorization).toBe('Api-Key kept')

  const fingerprint = await translatorAction.getServiceKeyFingerprint(service)
  expect(fingerprint).toMatch(/^[0-9a-f]{64}$/)
  // Besides checking the removal, this leaves no key behind for later tests.
  await storeServiceKey(service, '')
  expect([
    await translatorAction.hasServiceKey(service),
    await translatorAction.getServiceKeyFingerprint(service),
  ]).toEqual([false, ''])
})

test('a text that Google refuses costs the others nothing', async () => {
  const inner = JSON.stringify([null, [[[null, null, null, null, null, [['Hallo']]]], 'de', 1, 'en'], 'en'])
  // Builds Google's batch answer: one row for each text, with the text's position in base 36 as
  // its last cell. A null in place of the inner JSON stands for a refused text.
  const answerWith = (...answers: (string | null)[]) => {
    const rows = answers.map((answer, index) => ['wrb.fr', 'MkEWBc', answer, null, null, null, index.toString(36)])
    services.answer = (_call, response) => Boolean(response.end(`)]}'\n\n${JSON.stringify(rows)}\n`))
  }
  answerWith(null, inner)
  expect(await translatorAction.google(texts, 'de')).toEqual(['', 'Hallo'])
  // With every text refused and no `mayBeEmpty`, the same nulls count as a refusal by the service.
  answerWith(null, null)
  await expect(translatorAction.google(texts, 'de')).rejects.toThrow(errors.serviceUnavailable)
  const ask = (count: number, isRepeat = false) =>
    translateByCloud(TranslateService.Google, Array(count).fill('Hm'), { to: 'de', mayBeEmpty: true, isRepeat })
  // Two texts are within `GOOGLE_FEW_TEXTS`, so with `mayBeEmpty` they may all have been refused
  // for their words.
  expect(await ask(2)).toEqual(['', ''])
  // Twenty are too many for that and fail, unless `isRepeat` says that others had already got an
  // answer.
  answerWith(...Array(20).fill(null))
  await expect(ask(20)).rejects.toThrow(errors.serviceUnavailable)
  expect(await ask(20, true)).toEqual(Array(20).fill(''))
})

test('Microsoft may leave lines as they are', async () => {
  services.translate = (text) => text
  expect(await translatorAction.microsoft(['2026', '♪'], 'de')).toEqual(['2026', '♪'])
})

test('Bing gets long texts in pieces, refuses with status 200, and what had come before is kept', async () => {
  // 300 times five letters, less the last blank, makes 1499, which is over the 1000 that Bing gets
  // at once. Each piece comes back with its own "[de] ", so taking all of them out must give the
  // text with its blanks intact.
  const long = 'word '.repeat(300).trim()
  const [answer] = await translatorAction.bing([long], 'de')
  expect(answer?.replaceAll('[de] ', '')).toBe(long)
  // The first text gets its normal answer, and the other one a captcha notice, which
  // `translateByBing` turns into HTTP 429.
  services.answer = (call, response) => call.texts[0] !== texts[0] && Boolean(response.end('{"ShowCaptcha":true}'))
  await expect(translatorAction.bing(texts, 'de')).rejects.toThrow(errors.quotaExceeded)
  const answers = await translateByCloud(TranslateService.Bing, texts, { to: 'de', mayBeEmpty: true })
  expect(answers).toEqual([`[de] ${texts[0]}`, ''])
})

test('after a refusal Bing is asked no more, and nobody is told of a key that there is none of', async () => {
  const lines = Array.from({ length: 24 }, (_, line) => `Line ${line}`)
  const refuseWith = (status: number) => {
    services.calls.length = 0
    services.answer = (_call, response) => Boolean(response.writeHead(status).end())
  }
  refuseWith(429)
  await expect(translatorAction.bing(lines, 'de')).rejects.toThrow(errors.quotaExceeded)
  // Requests that were already under way when the first refusal came cannot be taken back, so up
  // to the limit of parallel ones may be counted. The remaining lines find the refusal and are
  // never sent.
  expect(services.calls.length).toBeLessThanOrEqual(CONFIG.limits.translation)
  // The 403 that means a wrong key for DeepL must read as an unavailable service here, since
  // Microsoft's public translator takes no key.
  refuseWith(403)
  await expect(translatorAction.microsoft(lines, 'de')).rejects.toThrow(errors.serviceUnavailable)
})

test('an answer without an end is given up', async () => {
  services.answer = (_call, response) => {
    // Each write starts the next once it is through, until the closed connection reports an error.
    // Every chunk restarts the time limit, so it is the length limit that ends this: ten chunks
    // just reach 10,000,000 letters, and the eleventh goes over.
    const send = (error?: Error | null) => void (error || response.write('x'.repeat(1_000_000), send))
    send()
    return true
  }
  await expect(translatorAction.microsoft(texts, 'de')).rejects.toThrow(errors.serviceUnavailable)
})

test("Google Cloud's entities are decoded once", async () => {
  // "&amp;lt;" must end as "&lt;" and not as "<", because the ampersand is decoded last.
  services.translate = () => 'a &amp;lt; b &quot;c&quot;'
  expect(await translatorAction.googleCloud(['x'], 'de', keyed)).toEqual(['a &lt; b "c"'])
})

test('keys of the free tier go to an address of their own', () => {
  // The second key holds ":fx" as well, but not at its end.
  expect([resolveDeepLApiBaseUrl('a:fx'), resolveDeepLApiBaseUrl('a:fx-b')]).toEqual([
    'https://api-free.deepl.com',
    'https://api.deepl.com',
  ])
})

test("a request goes through the user's proxy, which alone knows the host", async () => {
  const proxy = createServer().listen(0, '127.0.0.1')
  // A minimal tunnel: it confirms the CONNECT request, then passes the bytes both ways between the
  // client and the test server, whatever host was asked for.
  proxy.on('connect', (request, client) => {
    expect(request.url).toBe('translator.test:80')
    const upstream = connect(services.port, '127.0.0.1', () => {
      client.write('HTTP/1.1 200 OK\r\n\r\n')
      upstream.pipe(client).pipe(upstream)
    })
  })
  // The port is chosen by the system and can be read only once the proxy listens.
  await once(proxy, 'listening')
  proxyRoutingService.installGlobalFetch()
  const { port } = proxy.address() as AddressInfo
  proxyRoutingService.updateConfig({ enabled: true, protocol: 'http', host: '127.0.0.1', port })
  onTestFinished(() => {
    proxyRoutingService.updateConfig()
    proxy.close()
  })
  // Names under ".test" are reserved and do not resolve publicly, so the call succeeds only if the
  // name reaches the proxy unresolved.
  BUILD.translatorUrl = 'http://translator.test'
  expect(await translatorAction.google(texts, 'de')).toEqual(german)
})
