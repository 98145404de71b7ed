import { ipcAction } from '@renderer/ipc/action'
import type { AiTarget } from '@shared/ai/relay'
import { tryGetErrorMessage } from '@shared/log/errors'

const { aiRelay } = ipcAction

/** The clients need an address and a key. Neither leaves the page: the main process has the real ones. */
export const CLIENT_ADDRESS = 'http://ai.invalid'
export const CLIENT_KEY = 'kept-by-the-main-process'

/** Whoever would have to wait for longer is told at once that the service is busy. */
const LONGEST_PAUSE_S = 60

/** A service names its seconds, or the moment. */
function secondsUntil(retryAfter: string): number {
  const seconds = Number(retryAfter)
  return Math.ceil(Number.isNaN(seconds) ? (Date.parse(retryAfter) - Date.now()) / 1000 : seconds)
}

export const rejectOnAbort = (signal: AbortSignal) =>
  new Promise<never>((_resolve, reject) => {
    signal.addEventListener('abort', () => reject(signal.reason), { once: true })
  })

/** A `fetch` for the official clients, to one AI service. What they call decides between its two endpoints alone. */
export function createRelayFetch(target: AiTarget): typeof fetch {
  return async (_address, { method = 'GET', body, signal } = {}) => {
    signal?.throwIfAborted()
    const id = crypto.randomUUID()
    const abort = () => void aiRelay.abort(id).catch(() => {})
    signal?.addEventListener('abort', abort, { once: true })
    const stopListening = () => signal?.removeEventListener('abort', abort)

    const opened = aiRelay.open(id, target, method === 'POST' ? 'chat' : 'models', body ? String(body) : undefined)
    const { status, contentType, retryAfter } = await (signal ? Promise.race([opened, rejectOnAbort(signal)]) : opened)
    const stream = new ReadableStream<Uint8Array>({
      async pull(controller) {
        const piece = await aiRelay.read(id)
        if (signal?.aborted) return controller.error(signal.reason)
        if (piece instanceof Uint8Array) return controller.enqueue(piece)
        stopListening()
        controller.close()
      },
      cancel() {
        stopListening()
        abort()
      },
    })
    const headers = new Headers({ 'content-type': contentType })
    // Only a question is worth the wait; a check tells how things stand now.
    const pause = retryAfter !== undefined && method === 'POST' ? secondsUntil(retryAfter) : 0
    if (pause > LONGEST_PAUSE_S) headers.set('x-should-retry', 'false')
    else if (pause > 0) headers.set('retry-after', String(pause))
    return new Response(stream, { status, headers })
  }
}

/**
 * The clients try again after any failure, so that a silent server would keep the user waiting three times as long. A
 * failure of the connection becomes an answer that ends the matter, and leaves the retries to busy servers.
 */
export function withoutRetries(send: typeof fetch): typeof fetch {
  return async (input, init) => {
    try {
      return await send(input, init)
    } catch (error) {
      if (init?.signal?.aborted) throw error
      const body = JSON.stringify({ error: { message: tryGetErrorMessage(error) } })
      const headers = { 'content-type': 'application/json', 'x-should-retry': 'false' }
      return new Response(body, { status: 503, headers })
    }
  }
}
