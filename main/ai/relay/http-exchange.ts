import type { AiEndpoint, AiResponseHead, AiTarget } from '@shared/ai/relay'
import { I18nKey } from '@shared/i18n/keys'
import { isWorthBlanking, keyBlanker } from './blank-key'
import { fetchFromServer } from './network'
import { findRoute } from './route'

/** One request to an AI service, whose answer is read piece by piece. */
export class HttpExchange {
  private reader?: ReadableStreamDefaultReader<Uint8Array>
  private blank = keyBlanker(undefined)

  constructor(private readonly signal: AbortSignal) {}

  async open(target: AiTarget, endpoint: AiEndpoint, body: string | undefined): Promise<AiResponseHead> {
    const { url, headers, key } = await findRoute(target, endpoint)
    const isQuestion = endpoint === 'chat'
    const response = await fetchFromServer(url, {
      method: isQuestion ? 'POST' : 'GET',
      headers,
      body: isQuestion ? body : undefined,
      signal: this.signal,
    })
    if (key && isWorthBlanking(key, !response.ok)) this.blank = keyBlanker(key)
    const reader = response.body?.getReader()
    this.reader = reader
    // After a garbage collection a `fetch` that refuses redirects no longer hears its signal: the service would write on.
    this.signal.addEventListener('abort', () => void reader?.cancel().catch(() => {}), { once: true })
    const { headers: told } = response
    return {
      status: response.status,
      contentType: told.get('content-type') ?? '',
      retryAfter: told.get('retry-after') ?? undefined,
    }
  }

  /** Undefined at the end. */
  async read(): Promise<Uint8Array | undefined> {
    const { reader } = this
    if (!reader) return undefined
    try {
      const { done, value } = await reader.read()
      if (!done) return this.blank(value)
      this.reader = undefined
      return this.blank()
    } catch (cause) {
      throw new Error(I18nKey.aiChat.failure.cutOff, { cause })
    }
  }
}
