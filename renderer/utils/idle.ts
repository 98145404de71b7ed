const WITHOUT_IDLE_CALLBACKS_MS = 100

/** Runs the work once the window has nothing else to do, or after `timeout` ms. Answers the function that calls it off. */
export function runWhenIdle(work: () => void, timeout?: number): () => void {
  if (typeof requestIdleCallback !== 'function') {
    const timer = setTimeout(work, WITHOUT_IDLE_CALLBACKS_MS)
    return () => clearTimeout(timer)
  }
  const handle = requestIdleCallback(work, { timeout })
  return () => cancelIdleCallback(handle)
}
