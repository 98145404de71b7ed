import { createTranslationAbortError, throwIfAborted } from './failures'

/** Settles with the work, the time-out or the abort, whichever comes first. The latter two also end the work's requests. */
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
  const timer = setTimeout(() => requests.abort(new Error(`Translation timeout after ${timeoutMs}ms`)), timeoutMs)
  signal?.addEventListener('abort', onAbort, { once: true })
  try {
    return await Promise.race([work(requests.signal), interrupted])
  } catch (error) {
    throw error instanceof Error ? error : new Error(String(error))
  } finally {
    clearTimeout(timer)
    signal?.removeEventListener('abort', onAbort)
  }
}

/** A refusal fails with what the service said. */
export async function requestText(url: string | URL, options: RequestInit): Promise<string> {
  const response = await fetch(url, options)
  const body = await response.text()
  if (!response.ok) throw new Error(`HTTP ${response.status} ${response.statusText} ${body}`)
  return body
}

export async function requestJson<Answer>(url: string | URL, options: RequestInit): Promise<Answer> {
  const body = await requestText(url, options)
  if (!body) throw new Error('Empty response')
  return JSON.parse(body)
}
