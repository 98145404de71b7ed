/*
 * Sends texts to the translation services that want a key, and turns each answer into a plain list
 * of strings. A translator lays out its own address, key and body, hands them to `post`, and picks
 * the texts out of the parsed JSON. An entry without a text becomes an empty string, so the ones
 * after it keep their places. Whether the count fits and whether empty answers are acceptable is
 * left to `translateByCloud`.
 */
import { requestJson } from './requests'
import { serviceUrl } from './service-url'
import type { TranslateTexts } from './types'

// Each takes the user's own key. A redirect would carry the key to another address, so none is followed.

interface PostRequest {
  headers: Record<string, string>
  body: unknown
  signal: AbortSignal
}

function post<Answer>(url: URL, { headers, body, signal }: PostRequest): Promise<Answer> {
  return requestJson<Answer>(url, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', ...headers },
    body: JSON.stringify(body),
    redirect: 'error',
    signal,
  })
}

/**
 * "auto" in any case, an empty string and undefined all come out as undefined. JSON.stringify
 * drops such a field, so the service is sent no source language and detects it.
 */
const known = (language?: string) => (language && language.toLowerCase() !== 'auto' ? language : undefined)

const HTML_ENTITIES: [entity: string, character: string][] = [
  ['&lt;', '<'],
  ['&gt;', '>'],
  ['&quot;', '"'],
  ['&#39;', "'"],
  // Last, or "&amp;lt;" would lose two layers.
  ['&amp;', '&'],
]

export const decodeHtmlEntities = (text: string) =>
  HTML_ENTITIES.reduce((decoded, [entity, character]) => decoded.replaceAll(entity, character), text)

export const translateByGoogleCloud: TranslateTexts = async (texts, { to, from, apiKey }, signal) => {
  const url = serviceUrl('https://translation.googleapis.com/language/translate/v2')
  url.searchParams.set('key', apiKey)
  const body = { q: texts, target: to, format: 'text', source: known(from) }
  const { data } = await post<{ data?: { translations?: { translatedText?: string }[] } }>(url, {
    headers: {},
    body,
    signal,
  })
  return (data?.translations ?? []).map(({ translatedText = '' }) => decodeHtmlEntities(translatedText))
}

/**
 * DeepL and Yandex answer with one such list for all texts, Azure with one list for each text.
 */
interface TextList {
  translations?: { text?: string }[]
}

const textsOf = ({ translations = [] }: TextList) => translations.map(({ text = '' }) => text)

/** Keys of the free tier end in ":fx". */
export const resolveDeepLApiBaseUrl = (apiKey: string) =>
  apiKey.endsWith(':fx') ? 'https://api-free.deepl.com' : 'https://api.deepl.com'

export const translateByDeepL: TranslateTexts = async (texts, { to, from, apiKey }, signal) =>
  textsOf(
    await post<TextList>(serviceUrl(`${resolveDeepLApiBaseUrl(apiKey)}/v2/translate`), {
      headers: { Authorization: `DeepL-Auth-Key ${apiKey}` },
      body: { text: texts, target_lang: to, source_lang: known(from) },
      signal,
    }),
  )

export const translateByYandex: TranslateTexts = async (texts, { to, from, apiKey, folderId }, signal) =>
  textsOf(
    await post<TextList>(serviceUrl('https://translate.api.cloud.yandex.net/translate/v2/translate'), {
      headers: { Authorization: `Api-Key ${apiKey}` },
      body: { folderId, texts, targetLanguageCode: to, sourceLanguageCode: known(from) },
      signal,
    }),
  )

export const translateByAzure: TranslateTexts = async (texts, { to, from, apiKey, region }, signal) => {
  const url = serviceUrl('https://api.cognitive.microsofttranslator.com/translate')
  url.searchParams.set('api-version', '3.0')
  url.searchParams.set('to', to)
  const source = known(from)
  // Unlike JSON, a query would carry undefined as the word "undefined", so the parameter has to be
  // left out by hand.
  if (source) url.searchParams.set('from', source)
  const answers = await post<TextList[]>(url, {
    headers: { 'Ocp-Apim-Subscription-Key': apiKey, 'Ocp-Apim-Subscription-Region': region || 'global' },
    body: texts.map((text) => ({ text })),
    signal,
  })
  // One target language was asked for, so the first entry of each list is the translation.
  return answers.map((answer) => textsOf(answer)[0] ?? '')
}
