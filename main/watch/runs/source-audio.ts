import { constants } from 'node:fs'
import { copyFile, open } from 'node:fs/promises'
import { join } from 'node:path'
import { dropSoundCopies } from '@main/converter/cache/sound-copies'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { CONFIG } from '@main/core/config'
import { isInside, writeAside } from '@main/core/files'
import { isManualStop, throwIfStopped } from '@main/core/manual-stop'
import { placeOfOpen, underOwnName } from '@main/core/open-place'
import { realLocation } from '@main/core/real-location'
import { keyOfFailure } from '@main/engines/failure-key'
import { isOpenToOthers } from '@main/watch/intake/file-state'
import { I18nKey } from '@shared/i18n/keys'
import { buildWatchTaskWavCacheName } from '@shared/utils/wav-cache-name'

const WITHOUT_SOUND = /not contain any stream/

/** The WAV that the engines read: the source itself if it is one, else a copy that this task keeps for its next run. */
export async function prepareSourceAudio(
  task: { id: number; filePath: string },
  folderPath: string,
  signal: AbortSignal,
): Promise<{ path: string; duration: number }> {
  const name = buildWatchTaskWavCacheName(task.id)
  if (!(await isOpenToOthers(folderPath, task.filePath))) return makeWav(task.filePath, name, signal)
  return whileOpen(task.filePath, folderPath, async (source) => {
    const wav = await makeWav(source, name, signal)
    if (wav.path !== source) return wav
    // The engine reads it late, and for long.
    const path = join(CONFIG.dirs.cacheDir, `${name}.wav`)
    await writeAside(path, (aside) => copyFile(source, aside, constants.COPYFILE_FICLONE))
    return { ...wav, path }
  })
}

/** Nothing that others put in the place of the file is read for it. */
async function whileOpen<Result>(path: string, folderPath: string, read: (path: string) => Promise<Result>) {
  if (!CONFIG.isLinux) return read(path)
  // Whoever opens a pipe would wait for its writer.
  const file = await open(path, constants.O_RDONLY | constants.O_NONBLOCK)
  try {
    const isOwn = isInside(realLocation(folderPath) ?? folderPath, await placeOfOpen(file))
    if (!isOwn) throw new Error(I18nKey.error.pathNotAllowed)
    return await underOwnName(file, path, read)
  } finally {
    await file.close()
  }
}

async function makeWav(source: string, name: string, signal: AbortSignal): Promise<{ path: string; duration: number }> {
  const probe = ffmpegAction.getMediaInfo(source)
  const [wav] = await Promise.allSettled([ffmpegAction.ensureWhisperFormat(source, name, signal)])
  throwIfStopped(signal)
  const { duration } = await probe
  if (wav.status === 'fulfilled') return { path: wav.value.path, duration }
  if (isManualStop(wav.reason)) throw wav.reason
  // What the converter says about a damaged file helps nobody but its makers; it stands in the log.
  if (WITHOUT_SOUND.test(String(wav.reason))) throw new Error(I18nKey.watch.fsErrors.fileWithoutSound)
  throw new Error(keyOfFailure(wav.reason) ?? I18nKey.watch.fsErrors.fileCorrupted, { cause: wav.reason })
}

/** For a task that nobody will run again. Audio that a note plays stays. */
export function dropTaskAudio(taskId: number): Promise<void> {
  return dropSoundCopies('watch', taskId).catch(() => {})
}
