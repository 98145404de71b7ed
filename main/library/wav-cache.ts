import { rmSync } from 'node:fs'
import { stat, utimes } from 'node:fs/promises'
import { join } from 'node:path'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { CONFIG } from '@main/core/config'
import { OBS_LOGGER } from '@main/core/logger'
import { buildMediaWavCacheName } from '@shared/utils/wav-cache-name'
import { readMediaRow, updateMediaRow } from './media-rows'

/** Dates are stored with a little less than a millisecond. */
const ROUNDING_MS = 2

const wavCacheBuildTasks = new Map<number, { done: Promise<string>; stopper: AbortController }>()
/** Media that got another file since their build began. */
const rebound = new Set<number>()

/**
 * The WAV that the engines read: the media file itself if it is one, else a copy, which is made anew once the file has
 * changed. Callers share one conversion.
 */
export async function ensureWavCache(id: number): Promise<string> {
  const { filePath, wavFilePath } = readMediaRow(id)
  const stored = wavFilePath.trim()
  const copy = stored ? await stat(stored).catch(() => undefined) : undefined
  if (copy) {
    const isOutdated = stored !== filePath && (await lastChangeOf(filePath)) - copy.mtimeMs > ROUNDING_MS
    // Another file may have been bound while the disk was asked.
    if (readMediaRow(id).wavFilePath.trim() !== stored) return ensureWavCache(id)
    if (!isOutdated) return stored
    // The build removes a copy that the record does not know.
    updateMediaRow(id, { wavFilePath: '' })
  }
  const underWay = wavCacheBuildTasks.get(id)
  if (underWay) return underWay.done
  const stopper = new AbortController()
  const done = build(id, stopper.signal).finally(() => wavCacheBuildTasks.delete(id))
  wavCacheBuildTasks.set(id, { done, stopper })
  return done
}

/** Ends a conversion that is under way, for all who wait for it. Completes when the converter has gone. */
export async function cancelWavCache(id: number): Promise<void> {
  const underWay = wavCacheBuildTasks.get(id)
  underWay?.stopper.abort()
  await Promise.allSettled([underWay?.done])
}

/** Forgets all sound that was made from the media's earlier file, also what is being made right now. */
export function dropWavCache(id: number, mediaFiles: string[]): void {
  if (wavCacheBuildTasks.has(id)) rebound.add(id)
  try {
    removeCopies(id, mediaFiles)
  } catch (error) {
    OBS_LOGGER.warn({
      event: 'media_action.updateFilePath.remove_stale_wav_failed',
      message: 'Failed to remove stale wav cache when rebinding media',
      context: { id },
      extra: { wavFilePath: cachePath(buildMediaWavCacheName(id)), error: String(error) },
    })
  }
}

async function build(id: number, signal: AbortSignal): Promise<string> {
  rebound.delete(id)
  const { filePath, wavFilePath: stored } = readMediaRow(id)
  // The converter reuses whatever bears the name. A copy that the record does not know is of some other file.
  if (!stored) removeCopies(id, [filePath])
  const conversion = convert(id, filePath, signal)
  await Promise.allSettled([conversion])
  if (rebound.has(id)) return build(id, signal)
  const wavFilePath = await conversion
  if (wavFilePath !== stored) updateMediaRow(id, { wavFilePath })
  return wavFilePath
}

/** A copy bears the date of its source: a change during the conversion shows, and no clock makes the copy look old. */
async function convert(id: number, source: string, signal: AbortSignal): Promise<string> {
  const changedAt = await lastChangeOf(source)
  const wav = await ffmpegAction.convertToWavWithName(source, buildMediaWavCacheName(id), signal)
  if (changedAt && wav !== source) await utimes(wav, new Date(), new Date(changedAt))
  return wav
}

/** In milliseconds; 0 for a missing file. One that was moved here keeps its `mtime`, but not its `ctime`. */
async function lastChangeOf(path: string): Promise<number> {
  const status = await stat(path).catch(() => undefined)
  return status ? Math.max(status.mtimeMs, status.ctimeMs) : 0
}

/** Language detection may have made a copy of its own, under the bare id. */
function removeCopies(id: number, mediaFiles: string[]): void {
  for (const copy of [buildMediaWavCacheName(id), String(id)].map(cachePath)) {
    if (!mediaFiles.includes(copy)) rmSync(copy, { force: true })
  }
}

const cachePath = (name: string) => join(CONFIG.dirs.cacheDir, `${name}.wav`)
