import { createTranslationAbortError, throwIfAborted } from './failures'

/** Starts the time of a piece of work anew, by the signal that ends its requests. */
const restarts = new WeakMap<AbortSignal, () => void>()

/**
 * Settles with the work, the time-out or the abort, whichever comes first. The latter two also end the work's requests.
 * The time counts standstill: whatever arrives starts it anew.
 */
export async function withTranslationTimeout<Result>(
  work: (signal: AbortSignal) => Promise<Result>,
  timeoutMs: number,
  signal?: AbortSignal,
): Promise<Result> {
  throwIfAborted(signal)
  const requests = new AbortController()
  const interrupted = new Promise<never>((_, reject) => {
    requests.signal.addEventListener('abort', () => reject(requests.signal.reason), { once: true })
  })
  const onAbort = () => requests.abort(createTranslationAbortError())
  const expire = () => requests.abort(new Error(`Translation timeout after ${timeoutMs}ms`))
  let timer = setTimeout(expire, timeoutMs)
  restarts.set(requests.signal, () => {
    clearTimeout(timer)
    timer = setTimeout(expire, timeoutMs)
  })
  signal?.addEventListener('abort', onAbort, { once: true })
  try {
    return await Promise.race([work(requests.signal), interrupted])
  } catch (error) {
    throw error instanceof Error ? error : new Error(String(error))
  } finally {
    restarts.delete(requests.signal)
    clearTimeout(timer)
    signal?.removeEventListener('abort', onAbort)
  }
}

/** Letters. A hundred times what any service sends for the texts that it gets at once. */
const LONGEST_ANSWER = 10_000_000

/** A refusal fails with what the service said. */
export async function readText(response: Response, signal?: AbortSignal | null): Promise<string> {
  const decoder = new TextDecoder()
  let body = ''
  for await (const chunk of response.body ?? []) {
    if (signal) restarts.get(signal)?.()
    body += decoder.decode(chunk, { stream: true })
    if (body.length > LONGEST_ANSWER) throw new Error('Service unavailable: its answer has no end')
  }
  if (!response.ok) throw new Error(`HTTP ${response.status} ${response.statusText} ${body}`)
  return body
}

export const requestText = async (url: string | URL, options: RequestInit) =>
  readText(await fetch(url, options), options.signal)

export async function requestJson<Answer>(url: string | URL, options: RequestInit): Promise<Answer> {
  const body = await requestText(url, options)
  if (!body) throw new Error('Empty response')
  return JSON.parse(body)
}
