import { rename } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { dropSoundCopies } from '@main/converter/cache/sound-copies'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { isWholeWav } from '@main/converter/wav-header'
import { isNoteFile } from '@main/core/database/library-paths'
import { OBS_LOGGER } from '@main/core/logger'
import { readMarks } from '@main/core/same-file'
import { shell } from '@platform'
import { I18nKey } from '@shared/i18n/keys'
import type { MediaRow } from '@shared/types/records'
import { toFileStem } from '@shared/utils/file-stem'
import { buildMediaWavCacheName } from '@shared/utils/wav-cache-name'
import { findMediaRow, readMediaRow, updateMediaRow } from './media-rows'
import { lookForFile } from './own-file'

/** A film's picture may go on for a moment after its sound. */
const LENGTH_TOLERANCE_S = 1

const wavCacheBuildTasks = new Map<number, { done: Promise<string>; stopper: AbortController }>()

/**
 * The WAV that the engines read: the media file itself if it is one, else a copy, which is made anew once the file has
 * changed. Callers share one conversion.
 */
export function ensureWavCache(id: number): Promise<string> {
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

/** For a copy that can't be made again, under a name that tells the user what it is. */
export async function trashSound({ id, name, filePath, wavFilePath }: MediaRow): Promise<void> {
  if (!wavFilePath || wavFilePath === filePath || isNoteFile(wavFilePath) || !(await isWholeWav(wavFilePath))) return
  // Another note of this name may have left its sound there, where there is no trash.
  const named = join(dirname(wavFilePath), `${[toFileStem(name), id].filter(Boolean).join(' ')}.wav`)
  try {
    await rename(wavFilePath, named)
    await shell.trashItem(named)
  } catch (error) {
    OBS_LOGGER.warn({ event: 'media_action.trash_sound_failed', context: { id }, extra: { error: String(error) } })
  }
}

/** Forgets all sound that was made from the media's file, which it no longer has. */
export async function dropWavCache(id: number, formerFile: string): Promise<void> {
  try {
    await dropSoundCopies('media', id, formerFile)
  } catch (error) {
    OBS_LOGGER.warn({
      event: 'media_action.updateFilePath.remove_stale_wav_failed',
      message: 'Failed to remove stale wav cache when rebinding media',
      context: { id },
      extra: { error: String(error) },
    })
  }
}

async function build(id: number, signal: AbortSignal): Promise<string> {
  const { filePath, wavFilePath: stored } = readMediaRow(id)
  const found = await lookForFile(id)
  // What was made of a file that has gone since cannot be made again.
  if (found !== 'own' && found !== 'next' && stored && stored !== filePath && (await isWholeWav(stored))) return stored
  if (found === 'none') throw new Error(I18nKey.error.fileNotExist.title)
  if (found === 'next') {
    // The dates of the two may agree, and then its sound would be that of the one before.
    await dropWavCache(id, filePath)
    updateMediaRow(id, { heardFile: await readMarks(filePath) })
  }
  const conversion = ffmpegAction.convertToWavWithName(filePath, buildMediaWavCacheName(id), signal)
  await Promise.allSettled([conversion])
  const row = findMediaRow(id)
  if (row && row.filePath !== filePath) {
    // Another file was bound meanwhile.
    await dropWavCache(id, filePath)
    return build(id, signal)
  }
  const wavFilePath = await conversion
  if (wavFilePath !== row?.wavFilePath) updateMediaRow(id, { wavFilePath })
  const sound = await ffmpegAction.getMediaInfo(wavFilePath).catch(() => undefined)
  // A note keeps its length, but a recorder or an editor may have written its file again since.
  const isAsLong = !sound || Math.abs(sound.duration - (row?.fileDuration ?? 0)) <= LENGTH_TOLERANCE_S
  if (row && !(row.fileDuration && isAsLong)) await describeAnew(id, filePath, sound?.duration)
  return wavFilePath
}

/**
 * The player goes by length and picture. A file that cannot be read leaves them as they are. One that was joined from
 * several or cut off may state another length than its sound has, which is known once it has been converted.
 */
export async function describeAnew(id: number, filePath: string, soundSeconds?: number): Promise<void> {
  const probed = await ffmpegAction.getMediaInfo(filePath).catch(() => undefined)
  const row = findMediaRow(id)
  if (!probed?.duration || row?.filePath !== filePath) return
  const { isVideo } = probed
  const fileDuration = (!isVideo && soundSeconds) || probed.duration
  if (row.fileDuration !== fileDuration || row.isVideo !== isVideo) updateMediaRow(id, { fileDuration, isVideo })
}
