import { proxyRoutingService } from '@main/network/proxy-routing.service'
import { loadUndici } from '@main/network/proxy-utils'
import { I18nKey } from '@shared/i18n/keys'
import { errorCode } from '@shared/log/errors'
import type { Dispatcher } from 'undici'

/**
 * Follows the user's proxy, and waits for as long as the page does: a model on the user's own computer may read a long
 * transcript for many minutes before it says a word.
 */
export async function patientDispatcher(): Promise<Dispatcher> {
  const { getGlobalDispatcher } = await loadUndici()
  const dispatch: Dispatcher['dispatch'] = (request, handler) => {
    proxyRoutingService
      .getUndiciDispatcher(String(request.origin))
      .then((agent) =>
        (agent ?? getGlobalDispatcher()).dispatch({ ...request, headersTimeout: 0, bodyTimeout: 0 }, handler),
      )
      .catch((error) => handler.onError?.(error))
    return true
  }
  return { dispatch } as Dispatcher
}

const { failure } = I18nKey.aiChat

/** A request that found no server, in words for the user. */
function explainNoAnswer(error: unknown): Error {
  const { cause } = error as Error
  const isSilence = /TIMEOUT|TIMEDOUT/.test(errorCode(cause) ?? '')
  return new Error(isSilence ? failure.silent : failure.unreachable, { cause })
}

const MOST_REDIRECTS = 5

/** Follows a redirect only to another place of the same server: any other would get the key. */
export async function fetchFromServer(url: URL, request: RequestInit & { signal: AbortSignal }): Promise<Response> {
  const dispatcher = await patientDispatcher()
  const options: object = { ...request, redirect: 'manual', dispatcher }
  let address = url
  for (let count = 0; count <= MOST_REDIRECTS; count++) {
    const response = await fetch(address, options).catch((error) => {
      throw request.signal.aborted ? error : explainNoAnswer(error)
    })
    const { status, headers } = response
    if (status < 300 || status >= 400) return response
    await response.body?.cancel()
    const next = URL.parse(headers.get('location') ?? '', address.href)
    // The others would turn a question into a request for a page.
    const isSameRequest = status === 307 || status === 308 || request.method === 'GET'
    if (!isSameRequest || next?.origin !== url.origin) break
    address = next
  }
  throw new Error(failure.redirected)
}
