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
export function explainNoAnswer(error: unknown): Error {
  const { cause } = error as Error
  const isRedirect = cause instanceof Error && /redirect/i.test(cause.message)
  const isSilence = /TIMEOUT|TIMEDOUT/.test(errorCode(cause) ?? '')
  return new Error(isRedirect ? failure.redirected : isSilence ? failure.silent : failure.unreachable, { cause })
}
