/*
 * Answers translation requests on the loopback address in place of the real services. The path of
 * a request picks a pair from SERVICES: the first function reads texts and target language out of
 * what was sent, the second wraps the translations in the form that service uses. The returned
 * object is shared with the request handler, which looks up `answer` and `translate` on it anew
 * for each call, so a test can change them while the server runs. Recognised calls gather in
 * `calls`, in the order in which their bodies were fully read.
 */
import { once } from 'node:events'
import { createServer, type IncomingHttpHeaders, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'
import { TranslateService } from '@shared/translation/services'

export interface TranslationCall {
  service: TranslateService
  url: URL
  headers: IncomingHttpHeaders
  /** As it was sent: parsed JSON, or the fields of a form. */
  body: unknown
  texts: string[]
  to: string
}

type Read = (url: URL, body: string) => Pick<TranslationCall, 'service' | 'body' | 'texts' | 'to'>
/**
 * A string goes out exactly as it is; anything else is sent as JSON.
 */
type Write = (translations: string[], call: TranslationCall) => unknown

/**
 * The type of the body is only asserted, so `read` must pick the fields that the service really
 * gets. A missing target language becomes an empty string.
 */
const json =
  <Body>(service: TranslateService, read: (body: Body, url: URL) => { texts: string[]; to: string | null }): Read =>
  (url, sent) => {
    const body = JSON.parse(sent)
    const { texts, to } = read(body, url)
    return { service, body, texts, to: to ?? '' }
  }

const inParameter = (url: URL) => url.searchParams.get('to')
const textList: Write = (texts) => ({ translations: texts.map((text) => ({ text })) })
const answerForEach: Write = (texts, { to }) =>
  texts.map((text) => ({ detectedLanguage: { language: 'en' }, translations: [{ text, to }] }))

/** How each service is asked and answers, by its path. */
const SERVICES: Record<string, [Read, Write]> = {
  '/_/TranslateWebserverUi/data/batchexecute': [
    (_url, sent) => {
      const body = new URLSearchParams(sent).get('f.req') ?? ''
      // The field is JSON within JSON. From [[["id","[[\"Hello\",\"auto\",\"de\"]]"]]] the outer
      // parse gives one pair, and parsing its second half gives ["Hello","auto","de"].
      const asked = (JSON.parse(body)[0] as [string, string][]).map(([, inner]) => JSON.parse(inner)[0])
      // The language of the first text counts for the whole call.
      return { service: TranslateService.Google, body, texts: asked.map(([text]) => text), to: asked[0]?.[2] }
    },
    (texts, { to }) => {
      const inner = (text: string) =>
        JSON.stringify([null, [[[null, null, null, null, null, [[text]]]], to, 1, 'en'], 'en'])
      // The position is written in base 36: row 0 is "0", row 10 is "a", row 36 is "10".
      const rows = texts.map((text, index) => ['wrb.fr', 'MkEWBc', inner(text), null, null, null, index.toString(36)])
      // With this prefix the answer is not valid JSON as a whole, so a client has to cut it off
      // before parsing.
      return `)]}'\n\n${JSON.stringify(rows)}\n`
    },
  ],
  '/language/translate/v2': [
    json<{ q: string[]; target: string }>(TranslateService.GoogleCloud, ({ q, target }) => ({ texts: q, to: target })),
    (texts) => ({ data: { translations: texts.map((translatedText) => ({ translatedText })) } }),
  ],
  '/v2/translate': [
    json<{ text: string[]; target_lang: string }>(TranslateService.DeepL, (body) => ({
      texts: body.text,
      to: body.target_lang,
    })),
    textList,
  ],
  '/translate/v2/translate': [
    json<{ texts: string[]; targetLanguageCode: string }>(TranslateService.Yandex, ({ texts, targetLanguageCode }) => ({
      texts,
      to: targetLanguageCode,
    })),
    textList,
  ],
  '/translate': [
    json<{ text: string }[]>(TranslateService.MicrosoftAzure, (body, url) => ({
      texts: body.map(({ text }) => text),
      to: inParameter(url),
    })),
    answerForEach,
  ],
  '/translate/translatetext': [
    json<string[]>(TranslateService.Microsoft, (texts, url) => ({ texts, to: inParameter(url) })),
    answerForEach,
  ],
  '/ttranslatev3': [
    (_url, sent) => {
      const body = Object.fromEntries(new URLSearchParams(sent))
      return { service: TranslateService.Bing, body, texts: [body.text ?? ''], to: body.to ?? '' }
    },
    answerForEach,
  ],
}

const BING_PAGE = `<script>_G={IG:"GROUP"};var params_AbusePreventionHelper = [1700000000,"TOKEN",3600000];</script>
  <div data-iid="translator.5023"></div>`

/**
 * All seven services on one loopback port; the path tells them apart. "Hello" comes back as "[de] Hello". Set `answer`
 * to take over a call: it answers true when it has, or will.
 */
export async function startTranslationServices() {
  const calls: TranslationCall[] = []
  const services = {
    url: '',
    port: 0,
    calls,
    answer: undefined as ((call: TranslationCall, response: ServerResponse) => boolean) | undefined,
    translate: (text: string, to: string) => `[${to}] ${text}`,
    close: () => {
      server.close()
      // Ends connections that are still in use too, such as one whose answer a test has held back.
      server.closeAllConnections()
    },
  }
  const server = createServer(async (request, response) => {
    // A request carries only path and query, so the base address is needed to build a full URL.
    const url = new URL(request.url ?? '', services.url)
    if (url.pathname === '/translator') {
      response.writeHead(200, { 'Set-Cookie': 'MUID=guest; path=/' }).end(BING_PAGE)
      return
    }
    const [read, write] = SERVICES[url.pathname] ?? []
    if (!read || !write) return void response.writeHead(404).end('No such service')
    const call = { url, headers: request.headers, ...read(url, await text(request)) }
    // Recorded before `answer` is asked, so a call that a test takes over is counted as well.
    calls.push(call)
    if (services.answer?.(call, response)) return
    const translations = call.texts.map((one) => services.translate(one, call.to))
    const answer = write(translations, call)
    response.end(typeof answer === 'string' ? answer : JSON.stringify(answer))
  })
  // Port 0 lets the system choose a free one, which is known only once the server listens.
  await once(server.listen(0, '127.0.0.1'), 'listening')
  services.port = (server.address() as AddressInfo).port
  services.url = `http://127.0.0.1:${services.port}`
  return services
}
