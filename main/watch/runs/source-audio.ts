import type { Stats } from 'node:fs'
import { readdir, rm, stat, utimes } from 'node:fs/promises'
import { join } from 'node:path'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { CONFIG } from '@main/core/config'
import { isNoteFile } from '@main/core/database/library-paths'
import { pathExists } from '@main/core/files'
import { isManualStop, throwIfStopped } from '@main/core/manual-stop'
import { keyOfFailure } from '@main/engines/failure-key'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { I18nKey } from '@shared/i18n/keys'
import { buildWatchTaskWavCacheName } from '@shared/utils/wav-cache-name'

/** Dates are stored with a little less than a millisecond. */
const ROUNDING_MS = 2
const WITHOUT_SOUND = /not contain any stream/
const LONGEST_IDLE_MS = 14 * 24 * 60 * 60_000

const audioCopyOf = (taskId: number) => join(CONFIG.dirs.cacheDir, `${buildWatchTaskWavCacheName(taskId)}.wav`)

/** The WAV that the engines read: the source itself if it is one, else a copy that this task keeps for its next run. */
export async function prepareSourceAudio(
  task: { id: number; filePath: string; fileSize: number },
  source: Stats,
  signal: AbortSignal,
): Promise<{ path: string; duration: number }> {
  const copy = audioCopyOf(task.id)
  // The converter reuses whatever bears the name. The copy bears the date of the source that it was made from.
  const earlier = await stat(copy).catch(() => undefined)
  const isOfThisSource = earlier && Math.abs(earlier.mtimeMs - source.mtimeMs) < ROUNDING_MS
  if (!isOfThisSource || task.fileSize !== source.size) await rm(copy, { force: true })
  const probe = ffmpegAction.getMediaInfo(task.filePath)
  const [wav] = await Promise.allSettled([
    ffmpegAction.ensureWhisperFormat(task.filePath, buildWatchTaskWavCacheName(task.id), signal),
  ])
  throwIfStopped(signal)
  const { duration } = await probe
  if (wav.status === 'rejected') {
    if (isManualStop(wav.reason)) throw wav.reason
    // What the converter says about a damaged file helps nobody but its makers; it stands in the log.
    if (WITHOUT_SOUND.test(String(wav.reason))) throw new Error(I18nKey.watch.fsErrors.fileWithoutSound)
    throw new Error(keyOfFailure(wav.reason) ?? I18nKey.watch.fsErrors.fileCorrupted, { cause: wav.reason })
  }
  const { path, isOriginal } = wav.value
  if (!isOriginal) await utimes(copy, new Date(), source.mtime)
  return { path, duration }
}

/** For a task that nobody will run again. Audio that a note plays stays. */
export async function dropTaskAudio(taskId: number): Promise<void> {
  const copy = audioCopyOf(taskId)
  if (!isNoteFile(copy)) await rm(copy, { force: true }).catch(() => {})
}

/** An hour of sound takes 230 MB. Copies that lay idle for long go, if their source is there to make them anew. */
export async function dropIdleAudio(): Promise<void> {
  for (const name of await readdir(CONFIG.dirs.cacheDir).catch(() => [])) {
    const taskId = Number(/^watch-(\d+)-/.exec(name)?.[1])
    const copy = taskId ? await stat(audioCopyOf(taskId)).catch(() => undefined) : undefined
    if (!copy || Date.now() - copy.atimeMs < LONGEST_IDLE_MS) continue
    if (await pathExists(watchTaskDb.findById(taskId)?.filePath ?? '')) await dropTaskAudio(taskId)
  }
}
