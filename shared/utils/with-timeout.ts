/**
 * Races a promise against a timer and tells by `timedOut` which one won.
 */
export type TimedResult<Result> = { timedOut: false; result: Result } | { timedOut: true; result?: undefined }

/** Stops waiting after the given time. The work itself goes on. */
export async function withTimeout<Result>(work: Promise<Result>, limitMs: number): Promise<TimedResult<Result>> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const limit = new Promise<TimedResult<Result>>((resolve) => {
    timer = setTimeout(() => resolve({ timedOut: true }), limitMs)
  })
  try {
    return await Promise.race([work.then((result) => ({ timedOut: false as const, result })), limit])
  } finally {
    // Also runs when the work fails. A timer left pending would keep a Node process alive until
    // the limit.
    clearTimeout(timer)
  }
}
