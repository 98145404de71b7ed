/*
 * Waits until a model's download has ended, one way or another, and tells the outcome. The loop
 * looks at the download store, then sleeps until something changes, a second passes or the run is
 * aborted.
 */
import {
  type DownloadData,
  isDownloadRunning,
  isDownloadWaiting,
  useDownloadStore,
} from '@renderer/store/download.store'
import { I18nKey } from '@shared/i18n/keys'

const MODEL_WAIT_TIMEOUT_MS = 180_000
const MODEL_WAIT_INTERVAL_MS = 1000

export type ModelArrival = { outcome: 'ready' | 'timeout' | 'cancelled' } | { outcome: 'failed'; reason: string }

/** At the next change of the downloads, or after a second. */
function somethingNew(signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    // Whichever of the three comes first undoes the other two, so repeated waits leave no
    // listeners behind.
    const finish = () => {
      clearTimeout(timer)
      unsubscribe()
      signal.removeEventListener('abort', finish)
      resolve()
    }
    const timer = setTimeout(finish, MODEL_WAIT_INTERVAL_MS)
    const unsubscribe = useDownloadStore.subscribe(finish)
    signal.addEventListener('abort', finish)
  })
}

function endOf(tag: string, { history }: DownloadData): ModelArrival {
  // The last entry decides, so an earlier failure of the same model does not count against a newer
  // attempt.
  const last = history.findLast(({ task }) => task.tag === tag)
  if (last?.status === 'failed') {
    return { outcome: 'failed', reason: last.reason ?? last.error ?? I18nKey.error.downloadFailed }
  }
  const { downloadCancelled } = I18nKey.performanceBenchmark.copy
  return { outcome: 'failed', reason: last?.status === 'cancelled' ? downloadCancelled : I18nKey.error.downloadFailed }
}

/**
 * Follows a model's download to its end. Only one that has not moved for three minutes is timed out; waiting for its
 * turn does not count.
 */
export async function waitForModelReady(
  tag: string,
  isPresent: () => Promise<boolean>,
  signal: AbortSignal,
): Promise<ModelArrival> {
  let lastSign = ''
  let movedAt = performance.now()
  while (!signal.aborted) {
    const downloads = useDownloadStore.getState()
    const isWaiting = isDownloadWaiting(tag, downloads)
    if (!isWaiting && !isDownloadRunning(tag, downloads)) {
      // Presence is asked before the history, so a model that is there counts as ready whatever
      // its last download says. The signal is read again because the run may be aborted during the
      // check.
      if (await isPresent()) return { outcome: signal.aborted ? 'cancelled' : 'ready' }
      return signal.aborted ? { outcome: 'cancelled' } : endOf(tag, downloads)
    }
    const { percentage, downloadedBytes } = downloads.progress[tag] ?? {}
    // The phase is part of the sign, so moving to another phase restarts the clock even when
    // percentage and bytes stand still.
    const sign = [percentage, downloadedBytes, downloads.taskPhaseMap[tag]].join()
    if (isWaiting || sign !== lastSign) movedAt = performance.now()
    if (performance.now() - movedAt >= MODEL_WAIT_TIMEOUT_MS) return { outcome: 'timeout' }
    lastSign = sign
    await somethingNew(signal)
  }
  return { outcome: 'cancelled' }
}
