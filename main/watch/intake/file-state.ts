import type { Stats } from 'node:fs'
import { setTimeout as sleep } from 'node:timers/promises'
import { OBS_LOGGER } from '@main/core/logger'
import { readFileState } from '@main/core/same-file'
import { tryGetErrorMessage } from '@shared/log/errors'

const WatchFileStableDelay = 2000
const WatchFileStableRounds = 2
const WatchFileStableTimeout = 10 * 60_000

type State = Pick<Stats, 'size' | 'mtimeMs'>

const isUnchanged = (before: State, after: State) => before.size === after.size && before.mtimeMs === after.mtimeMs

/** For each path, the way to end its wait. */
const waits = new Map<string, () => void>()

/**
 * "still" comes after about 8 seconds without a change, "restless" after ten minutes with changes. A wait is "ended"
 * when another one begins for the same path, or by `clearAllTimers`.
 */
export async function waitForFileStable(filePath: string): Promise<'still' | 'restless' | 'unreadable' | 'ended'> {
  waits.get(filePath)?.()
  const ended = new AbortController()
  const end = () => ended.abort()
  waits.set(filePath, end)
  // Counted by its pauses: a computer that slept has not waited.
  let waitedMs = 0
  const pause = () => {
    waitedMs += WatchFileStableDelay
    return sleep(WatchFileStableDelay, undefined, { signal: ended.signal })
  }
  try {
    for (let quietRounds = 0; quietRounds < WatchFileStableRounds; ) {
      await pause()
      if (waitedMs > WatchFileStableTimeout) return 'restless'
      const before = await readFileState(filePath)
      if (!before) continue
      await pause()
      const after = await readFileState(filePath)
      if (after) quietRounds = isUnchanged(before, after) ? quietRounds + 1 : 0
    }
    return ended.signal.aborted ? 'ended' : 'still'
  } catch (error) {
    if (ended.signal.aborted) return 'ended'
    OBS_LOGGER.error({
      event: 'filestableservice.check-stability-error',
      message: 'Error checking file stability',
      context: { filePath },
      extra: { error: tryGetErrorMessage(error) },
    })
    return 'unreadable'
  } finally {
    if (waits.get(filePath) === end) waits.delete(filePath)
  }
}

export function clearAllTimers(): void {
  for (const end of [...waits.values()]) end()
}
