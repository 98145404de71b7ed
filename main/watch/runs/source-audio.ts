import { constants } from 'node:fs'
import { copyFile, mkdir, open, readlink, rm, symlink } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { dropSoundCopies } from '@main/converter/cache/sound-copies'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { CONFIG } from '@main/core/config'
import { asidePath, isInside, writeAside } from '@main/core/files'
import { isManualStop, throwIfStopped } from '@main/core/manual-stop'
import { linkToOpen } from '@main/core/open-place'
import { realLocation } from '@main/core/real-location'
import { keyOfFailure } from '@main/engines/failure-key'
import { isOpenToOthers } from '@main/watch/intake/file-state'
import { I18nKey } from '@shared/i18n/keys'
import { buildWatchTaskWavCacheName } from '@shared/utils/wav-cache-name'

const WITHOUT_SOUND = /not contain any stream/

interface Source {
  path: string
  /** Whether others could replace the file meanwhile. */
  isShared: boolean
  letGo(): Promise<void>
}

/** The WAV that the engines read: the source itself if it is one, else a copy that this task keeps for its next run. */
export async function prepareSourceAudio(
  task: { id: number; filePath: string },
  folderPath: string,
  signal: AbortSignal,
): Promise<{ path: string; duration: number }> {
  const source = await openSource(task.filePath, folderPath)
  try {
    const probe = ffmpegAction.getMediaInfo(source.path)
    const [wav] = await Promise.allSettled([makeWav(source, buildWatchTaskWavCacheName(task.id), signal)])
    throwIfStopped(signal)
    const { duration } = await probe
    if (wav.status === 'fulfilled') return { path: wav.value, duration }
    if (isManualStop(wav.reason)) throw wav.reason
    // What the converter says about a damaged file helps nobody but its makers; it stands in the log.
    if (WITHOUT_SOUND.test(String(wav.reason))) throw new Error(I18nKey.watch.fsErrors.fileWithoutSound)
    throw new Error(keyOfFailure(wav.reason) ?? I18nKey.watch.fsErrors.fileCorrupted, { cause: wav.reason })
  } finally {
    await source.letGo()
  }
}

/**
 * While a file is read, others may put a link to a private recording in its place, or in that of a folder above it. So
 * it is opened once, and read through a link of our own to the open file.
 */
async function openSource(filePath: string, folderPath: string): Promise<Source> {
  const isShared = await isOpenToOthers(folderPath, filePath)
  if (!isShared || !CONFIG.isLinux) return { path: filePath, isShared, letGo: async () => {} }
  const { outputJsonDir } = CONFIG.whisperCpp
  const path = asidePath(join(outputJsonDir, basename(filePath)))
  // Whoever opens a pipe would wait for its writer.
  const file = await open(filePath, constants.O_RDONLY | constants.O_NONBLOCK)
  const letGo = async () => {
    await rm(path, { force: true })
    await file.close()
  }
  try {
    const isOwn = isInside(realLocation(folderPath) ?? folderPath, await readlink(linkToOpen(file)))
    if (!isOwn) throw new Error(I18nKey.error.pathNotAllowed)
    await mkdir(outputJsonDir, { recursive: true })
    await symlink(linkToOpen(file), path)
    return { path, isShared, letGo }
  } catch (error) {
    await letGo()
    throw error
  }
}

async function makeWav({ path, isShared }: Source, name: string, signal: AbortSignal): Promise<string> {
  const wav = await ffmpegAction.ensureWhisperFormat(path, name, signal)
  if (!wav.isOriginal || !isShared) return wav.path
  // The engine reads it late, and for long.
  const copy = join(CONFIG.dirs.cacheDir, `${name}.wav`)
  await writeAside(copy, (aside) => copyFile(path, aside, constants.COPYFILE_FICLONE))
  return copy
}

/** For a task that nobody will run again. Audio that a note plays stays. */
export function dropTaskAudio(taskId: number): Promise<void> {
  return dropSoundCopies('watch', taskId).catch(() => {})
}
