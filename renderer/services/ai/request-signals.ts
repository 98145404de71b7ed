/** None given makes none. */
export function combineAbortSignals(signals: (AbortSignal | null | undefined)[]): AbortSignal | undefined {
  const given = signals.filter((signal) => signal != null)
  return given.length > 1 ? AbortSignal.any(given) : given[0]
}

/** Bounds the wait for the head of a response, not the reading of its body. */
export function createTimeoutFetch(send: typeof fetch, timeout: number, message: string): typeof fetch {
  return async (input, init) => {
    const timer = new AbortController()
    const timeoutId = setTimeout(() => timer.abort(new Error(message)), timeout)
    try {
      return await send(input, { ...init, signal: combineAbortSignals([init?.signal, timer.signal]) })
    } finally {
      clearTimeout(timeoutId)
    }
  }
}
