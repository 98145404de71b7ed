import { dropSoundCopies } from '@main/converter/cache/sound-copies'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { isManualStop, throwIfStopped } from '@main/core/manual-stop'
import { keyOfFailure } from '@main/engines/failure-key'
import { I18nKey } from '@shared/i18n/keys'
import { buildWatchTaskWavCacheName } from '@shared/utils/wav-cache-name'

const WITHOUT_SOUND = /not contain any stream/

/** The WAV that the engines read: the source itself if it is one, else a copy that this task keeps for its next run. */
export async function prepareSourceAudio(
  task: { id: number; filePath: string },
  signal: AbortSignal,
): Promise<{ path: string; duration: number }> {
  const probe = ffmpegAction.getMediaInfo(task.filePath)
  const [wav] = await Promise.allSettled([
    ffmpegAction.ensureWhisperFormat(task.filePath, buildWatchTaskWavCacheName(task.id), signal),
  ])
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
