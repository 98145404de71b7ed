import { tryGetErrorMessage } from '@shared/log/errors'

const PROXY_ERROR_KEYWORDS = /proxy|socks|tunnel|407/i
const NETWORK_ERROR_KEYWORDS =
  /ehostunreach|econnrefused|econnreset|enotfound|eai_again|etimedout|network|connection|socket|dns|getaddrinfo/i

/** A guess from the words of a message, good enough for choosing a hint. Where there is a code, go by the code. */
export function detectNetworkErrorKind(error: unknown): 'proxy' | 'network' | undefined {
  const message = error ? tryGetErrorMessage(error) : ''
  if (PROXY_ERROR_KEYWORDS.test(message)) return 'proxy'
  return NETWORK_ERROR_KEYWORDS.test(message) ? 'network' : undefined
}

/** For failures of which only the words are known, such as another program's. @public */
export function isRequestTimeoutError(error: unknown): boolean {
  return /timeout|timed ?out/i.test(error ? tryGetErrorMessage(error) : '')
}
