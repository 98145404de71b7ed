import type { Stats } from 'node:fs'
import { stat } from 'node:fs/promises'
import { setTimeout as sleep } from 'node:timers/promises'
import { digestOfFile } from '@main/core/files'
import { OBS_LOGGER } from '@main/core/logger'
import { errorCode, tryGetErrorMessage } from '@shared/log/errors'

export const PARTIAL_HASH_BYTES = 1024 * 1024
const WatchFileStableDelay = 2000
const WatchFileStableRounds = 2
const WatchFileStableTimeout = 10 * 60_000

type State = Pick<Stats, 'size' | 'mtimeMs'>

/** The size and time by which a change of the file shows, or nothing when there is no such file. */
export async function readFileState(path: string): Promise<Stats | undefined> {
  try {
    const state = await stat(path)
    return state.isFile() ? state : undefined
  } catch (error) {
    if (errorCode(error) !== 'ENOENT') throw error
    return undefined
  }
}

const isUnchanged = (before: State, after: State) => before.size === after.size && before.mtimeMs === after.mtimeMs

/** What tells a file from a later one under its name. */
export interface FileMarks {
  /** When it was created; its inode where the disk keeps no such time. */
  fileOrigin: number
  fileModifiedAt: number
}

export const marksOf = ({ birthtimeMs, ino, mtimeMs }: Stats): FileMarks => ({
  fileOrigin: Math.floor(birthtimeMs) || ino,
  fileModifiedAt: Math.floor(mtimeMs),
})

/** Answers an empty text for a file that cannot be read. */
export async function computePartialHash(filePath: string, bytes = PARTIAL_HASH_BYTES): Promise<string> {
  try {
    return await digestOfFile(filePath, 'sha256', bytes)
  } catch (error) {
    OBS_LOGGER.warn({
      event: 'filestableservice.compute-partial-hash-failed',
      message: 'Failed to compute partial hash',
      context: { filePath },
      extra: { error: tryGetErrorMessage(error) },
    })
    return ''
  }
}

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
