import { stat } from 'node:fs/promises'
import { dropSoundCopies } from '@main/converter/cache/sound-copies'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { isManualStop, throwIfStopped } from '@main/core/manual-stop'
import { type Held, hold } from '@main/core/open-folder'
import { underOwnName } from '@main/core/open-place'
import { compare, datesOf } from '@main/core/same-file'
import { forgetHalfHeard, ownerOf } from '@main/engines/half-heard'
import { explainFailure, HeldUp } from '@main/watch/checks/held-up'
import { marksOfTask } from '@main/watch/intake/known-files'
import type { KnownFile } from '@main/watch/tables/watch-task-db'
import { I18nKey } from '@shared/i18n/keys'
import { WaitsFor } from '@shared/types/record-status'
import { buildWatchTaskWavCacheName } from '@shared/utils/wav-cache-name'

const WITHOUT_SOUND = /not contain any stream/

/**
 * The WAV that the engines read: the source itself if it is one and `isCopied` is false, else a copy that this task keeps
 * for its next run.
 */
export function prepareSourceAudio(
  task: KnownFile,
  signal: AbortSignal,
  isCopied = false,
): Promise<{ path: string; duration: number }> {
  const { id, filePath } = task
  const hear = async ({ place, found, isOpenToOthers }: Held) => {
    const { bytes, changedAt } = datesOf(found)
    // Somebody has begun to copy it to its place once more. Should they pause now, a half of it would seem whole.
    const isArriving = found.isFile() && (bytes !== task.fileSize || changedAt !== task.fileModifiedAt)
    if (isArriving) throw new HeldUp(WaitsFor.File)
    const make = async (source: string, isLent: boolean) => {
      const convert = () => makeWav(source, buildWatchTaskWavCacheName(id), signal, isLent)
      const audio = await convert()
      const now = await stat(filePath).catch(() => undefined)
      if (now?.ino !== found.ino || now.ctimeMs === found.ctimeMs) return audio
      // Whoever copies a recording to its place once more empties it first, and then only its beginning was read.
      if (now.mtimeMs !== found.mtimeMs) throw new HeldUp(WaitsFor.File)
      // With its old date, it looks like one that another program has only marked. Some do so all the time.
      return convert()
    }
    if (!isOpenToOthers) return make(filePath, isCopied)
    // Others may have put a pipe in its place, for whose writer the queue would wait, or a private recording.
    const file = { path: place, ...datesOf(found) }
    const isSame = found.isFile() && (await compare(file, marksOfTask(task, file))) !== 'other'
    if (!isSame) throw new HeldUp(WaitsFor.File)
    return underOwnName(place, filePath, async (source) => {
      const audio = await make(source, true)
      // By its name, a link to somebody's private file may have been read. Nobody but the system can set the time that tells.
      const isSame = source !== filePath || (await stat(filePath)).ctimeMs === found.ctimeMs
      if (!isSame) throw new HeldUp(WaitsFor.File)
      return audio
    })
  }
  return hold(filePath, hear, { isGuarded: true, endsAtLink: true })
}

async function makeWav(
  source: string,
  name: string,
  signal: AbortSignal,
  isLent: boolean,
): Promise<{ path: string; duration: number }> {
  const convert = async () => {
    // The conversion goes by what this has found, and need not look into the file again.
    const { duration } = await ffmpegAction.getMediaInfo(source, signal)
    const { path } = await ffmpegAction.ensureWhisperFormat(source, name, signal, isLent)
    return { path, duration }
  }
  const [wav] = await Promise.allSettled([convert()])
  throwIfStopped(signal)
  if (wav.status === 'fulfilled') return wav.value
  if (isManualStop(wav.reason)) throw wav.reason
  if (WITHOUT_SOUND.test(String(wav.reason))) throw new Error(I18nKey.watch.fsErrors.fileWithoutSound)
  throw explainFailure(wav.reason, I18nKey.watch.fsErrors.fileCorrupted)
}

/** For a task that nobody will run again. Audio that a note plays stays. */
export function dropTaskAudio(taskId: number): Promise<void> {
  forgetHalfHeard(ownerOf('watch', taskId))
  return dropSoundCopies('watch', taskId).catch(() => {})
}
