import { CONFIG } from '@main/core/config'
import { cutAtBlanks } from '@shared/translation/cut-text'
import { joinTexts } from '@shared/utils/join-texts'
import googleTranslate from 'google-translate-api-x'
import pLimit from 'p-limit'
import { logUnchanged } from './log-unchanged'
import { readText, requestJson, requestText } from './requests'
import { serviceUrl } from './service-url'
import type { TranslateTexts } from './types'

// The public translators that need no key. They are made for browsers and say nothing of how they may change.

const BROWSER = {
  'User-Agent':
    'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/131.0.0.0 Safari/537.36',
}

/** So few may all be refused for what they say, as at the end of a transcript. */
const GOOGLE_FEW_TEXTS = 4

export const translateByGoogle: TranslateTexts = async (texts, { to, from, mayBeEmpty, isRepeat }, signal) => {
  const answers = await googleTranslate(texts, {
    to,
    from: from || 'auto',
    forceBatch: true,
    fallbackBatch: true,
    autoCorrect: false,
    rejectOnPartialFail: false,
    requestFunction: async (url: string, { method, headers, body }: RequestInit) =>
      new Response(await requestText(serviceUrl(url), { method, headers, body, signal })),
  })
  // Where it has had too many requests, it answers with a page, or refuses every text. One that it refuses is null.
  const isForTheirWords = mayBeEmpty && (isRepeat || texts.length <= GOOGLE_FEW_TEXTS)
  const isRefused = !isForTheirWords && texts.every((_, index) => !answers[index])
  return texts.map((_, index) => {
    const answer = answers[index]
    if (isRefused || answer === undefined) throw new Error('Service unavailable: a text has no answer')
    return answer?.text ?? ''
  })
}

interface MicrosoftAnswer {
  detectedLanguage?: { language: string }
  translations?: { text?: string; to?: string }[]
}

export const translateByMicrosoft: TranslateTexts = async (texts, { to, from }, signal) => {
  if (texts.length === 0) return []
  const url = serviceUrl('https://edge.microsoft.com/translate/translatetext')
  url.searchParams.set('to', to)
  if (from && from !== 'auto-detect') url.searchParams.set('from', from)
  url.searchParams.set('isEnterpriseClient', 'false')
  const headers = { ...BROWSER, 'Content-Type': 'application/json' }
  const answers = await requestJson<MicrosoftAnswer[]>(url, {
    method: 'POST',
    headers,
    body: JSON.stringify(texts),
    signal,
  })
  const results = answers.map(({ translations }) => translations?.[0]?.text ?? '')

  for (const [index, text] of texts.entries()) {
    if (results[index]?.trim() !== text.trim() || from?.trim().toLowerCase() === to.trim().toLowerCase()) continue
    logUnchanged(text, {
      sourceLang: from,
      targetLang: to,
      detectedLanguage: answers[index]?.detectedLanguage?.language,
      responseTo: answers[index]?.translations?.[0]?.to,
    })
  }
  return results
}

const BING_LONGEST_TEXT = 1000

interface BingSession {
  url: URL
  fields: { token: string; key: string }
  headers: Record<string, string>
}

/** The page holds what each of its own requests must show. */
async function openBing(signal: AbortSignal): Promise<BingSession> {
  const response = await fetch(serviceUrl('https://www.bing.com/translator'), { headers: BROWSER, signal })
  const page = await readText(response, signal)
  const group = /IG:"([^"]+)"/.exec(page)?.[1]
  const panel = /data-iid="([^"]+)"/.exec(page)?.[1]
  const [, key, token] = /params_AbusePreventionHelper\s*=\s*\[(\d+),"([^"]+)"/.exec(page) ?? []
  if (!group || !panel || !key || !token) throw new Error('Service unavailable: its page has changed')

  // It may have led to a regional address, which then takes the texts.
  const url = new URL('/ttranslatev3', response.url)
  url.search = new URLSearchParams({ isVertical: '1', IG: group, IID: panel }).toString()
  const cookies = response.headers.getSetCookie().map((cookie) => cookie.split(';')[0])
  return { url, fields: { token, key }, headers: { ...BROWSER, Referer: response.url, Cookie: cookies.join('; ') } }
}

interface BingRefusal {
  statusCode?: number
  errorMessage?: string
  ShowCaptcha?: boolean
}

export const translateByBing: TranslateTexts = async (texts, { to, from, mayBeEmpty }, signal) => {
  if (texts.length === 0) return []
  const { url, fields, headers } = await openBing(signal)
  const limit = pLimit(CONFIG.limits.translation)
  let refusal: unknown

  async function ask(text: string): Promise<string> {
    const body = new URLSearchParams({ fromLang: from || 'auto-detect', to, text, ...fields })
    const answer = await requestJson<MicrosoftAnswer[] | BingRefusal>(url, { method: 'POST', headers, body, signal })
    if (Array.isArray(answer)) return answer[0]?.translations?.[0]?.text ?? ''
    // It refuses with status 200.
    throw new Error(`HTTP ${answer.ShowCaptcha ? 429 : answer.statusCode} ${answer.errorMessage ?? ''}`)
  }

  async function translatePiece(text: string): Promise<string> {
    if (signal.aborted || !text.trim()) return ''
    // The rest would only make it refuse for longer.
    if (refusal) throw refusal
    return ask(text).catch((error) => {
      refusal = error
      throw error
    })
  }

  const answers = await Promise.allSettled(
    texts.map(async (text) => {
      const pieces = cutAtBlanks(text, BING_LONGEST_TEXT).map((piece) => limit(translatePiece, piece))
      return (await Promise.all(pieces)).reduce(joinTexts)
    }),
  )
  const translations = answers.map((answer) => (answer.status === 'fulfilled' ? answer.value : ''))
  // What has come need not be asked for again, and the next request hears the refusal.
  if (refusal && !(mayBeEmpty && translations.some(Boolean))) throw refusal
  return translations
}
