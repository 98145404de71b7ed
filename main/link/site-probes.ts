import { errorCode } from '@shared/log/errors'

const ANSWER_TIMEOUT_MS = 10_000

/** System errors, and silence. Any other failure is over somebody's answer: its certificate, say, or long headers. */
const NOBODY_THERE = /^(E(?!RR_|PROTO)|UND_ERR_(?!HEADERS_OVERFLOW))/

/** Without the body. */
async function ask(url: string, request: RequestInit, signal?: AbortSignal): Promise<Response> {
  const end = new AbortController()
  const timer = setTimeout(() => end.abort(), ANSWER_TIMEOUT_MS)
  try {
    const response = await fetch(url, {
      ...request,
      signal: AbortSignal.any([end.signal, ...(signal ? [signal] : [])]),
    })
    await response.body?.cancel()
    return response
  } finally {
    clearTimeout(timer)
  }
}

/** Whatever it says: only a site that cannot be reached does not answer, or a computer without a connection. */
export function answers(url: string, signal?: AbortSignal): Promise<boolean> {
  return ask(new URL(url).origin, { method: 'HEAD', redirect: 'manual' }, signal).then(
    () => true,
    (error) => error instanceof TypeError && !NOBODY_THERE.test(errorCode(error.cause) ?? ''),
  )
}

/** A broadcast that looks like a file: it has no length, and names its station. */
export function isRadio(url: string, signal?: AbortSignal): Promise<boolean> {
  return ask(url, {}, signal).then(
    ({ ok, headers }) =>
      ok && !headers.has('content-length') && [...headers.keys()].some((name) => name.startsWith('icy-')),
    () => false,
  )
}
