import { ManualStop } from '@main/core/manual-stop'

/** Waits for somebody else's work. A stop ends the wait and leaves the work alone. */
export function unlessStopped<Result>(work: Promise<Result>, signal?: AbortSignal): Promise<Result> {
  return new Promise((resolve, reject) => {
    const stop = () => reject(new ManualStop())
    if (signal?.aborted) stop()
    signal?.addEventListener('abort', stop, { once: true })
    work.then(resolve, reject).finally(() => signal?.removeEventListener('abort', stop))
  })
}
