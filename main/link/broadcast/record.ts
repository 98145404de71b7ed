import { realpath, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { lookUnlessHanging } from '@main/core/disk-turns'
import { noteDiskOf } from '@main/core/disks'
import { OBS_LOGGER } from '@main/core/logger'
import { isManualStop } from '@main/core/manual-stop'
import { resolveDownloadLimits } from '@main/network/download-rules'
import { linkConfigService } from '@main/network/link-config.service'
import { DownloadProgressType, type LinkTask } from '@shared/link/task'
import { createTaskError, LinkTranscriptionErrorType } from '@shared/link/task-error'
import { WaitsFor } from '@shared/types/record-status'
import { findAwayRecordings } from '../download-folder'
import { askDownloader } from '../downloader/ask-downloader'
import { toDownloadError } from '../downloader/errors'
import { getUniqueFileName, startOfStretch, stretchTemplateOf, toOutputTemplate } from '../file-names'
import { changeTask } from '../link-state'
import { roomOn } from '../room'
import { LinkTaskFailure, toTaskError } from '../task-failure'
import { type BroadcastState, findBroadcastState } from './site-state'
import { findStretches, hasNews, joinStretches } from './stretches'

/** Some streams go on for ever, and a day of talks does not. */
const LONGEST_MS = 12 * 60 * 60_000
/** Something of a broadcast comes every few seconds. */
const STANDSTILL_SECONDS = 30
const FIRST_PAUSE_MS = 3000
const LONGEST_PAUSE_MS = 30_000

/** A crash loses only what has not arrived yet. Where sound and picture come apart, neither goes on without the other. */
const WRITING = '-flush_packets 1 -shortest'
/** A site lists the last minutes of a broadcast in parts of two seconds or more. As many are taken along at least. */
const PARTS_BEFORE = 20
const LONGEST_GAP_SECONDS = 240
/**
 * Can be read without its end, as the streams of other sites can, and leaves each piece of sound its header: after an advert,
 * it may tell of another format.
 */
const READABLE_AT_ANY_TIME = '-f nut'

export interface Recording {
  task: LinkTask
  signal: AbortSignal
  formatId: string
  folder: string
  /** The name of the file, without its extension. */
  stem: string
  onProgress(type: DownloadProgressType, downloadedBytes: number, elapsedMs: number): void
}

/**
 * Records until the broadcast is over or the user ends it, through lost connections and ends of the application. Answers
 * the file, or nothing when there was no broadcast to record (any more).
 */
export async function recordBroadcast(recording: Recording): Promise<string | undefined> {
  const { task, signal, folder, stem } = recording
  if (task.recognition?.isLive) await rememberFolder(recording)
  const { recognition } = task
  try {
    if (recognition?.isLive) await recordUntilOver(recording)
  } catch (error) {
    // Whoever ends a recording wants what there is of it. Whatever else broke it off, it goes on with the next attempt.
    if (signal.reason !== 'currentOperation') throw error
  }
  const stretches = await findAllStretches(recording)
  const isInPart = (await findAwayRecordings(task)).length > 0
  if (stretches.length === 0 && !isInPart) {
    signal.throwIfAborted()
    return undefined
  }
  // From here on, another attempt only joins what there is.
  if (recognition) changeTask(task, { recognition: { ...recognition, isLive: undefined } })
  if (isInPart) {
    const type = LinkTranscriptionErrorType.Unknown
    throw new LinkTaskFailure(createTaskError({ type, stage: 'download', waitsFor: WaitsFor.File }))
  }
  const file = join(folder, await getUniqueFileName(`${stem}.mp4`, folder))
  await joinStretches(stretches, file, signal.aborted ? undefined : signal).catch((error) => {
    throw isManualStop(error) ? error : new LinkTaskFailure(toTaskError(error, 'download'))
  })
  // Nothing of it lies elsewhere any more, so no other disk is waited for.
  task.recognition = recognition && { ...recognition, recordedIn: undefined }
  return file
}

/** The user may choose another folder for downloads before its end, as when a disk is full. */
async function rememberFolder({ task, folder }: Recording): Promise<void> {
  const { recordedIn = [], ...recognition } = task.recognition ?? { supported: true }
  const place = await realpath(folder)
  // So far, only a link that leads there may be known.
  await noteDiskOf(place)
  const folders = [...new Set([...recordedIn, place])]
  changeTask(task, { recognition: { ...recognition, recordedIn: folders } })
}

/** The stretches of all folders, in the order in which they were recorded. */
async function findAllStretches({ task, folder, stem }: Recording): Promise<string[]> {
  const here = await realpath(folder)
  const others = (task.recognition?.recordedIn ?? []).filter((other) => other !== here)
  const inOthers = others.map((other) => lookUnlessHanging(other, () => findStretches(other, stem)).catch(() => []))
  const found = await Promise.all([...inOthers, findStretches(folder, stem)])
  return found.flat().sort((a, b) => startOfStretch(a) - startOfStretch(b))
}

async function recordUntilOver(recording: Recording): Promise<void> {
  const { task, signal, formatId, folder, stem, onProgress } = recording
  const earlier = await findAllStretches(recording)
  // Whoever reads the link once more begins once more, and keeps what there is.
  const startedAt = earlier.map(startOfStretch).find((start) => start > (task.recognitionAt ?? 0)) ?? Date.now()
  const endsAt = startedAt + LONGEST_MS
  let last = earlier.at(-1)
  let silentSince = Date.now()
  let pauseMs = FIRST_PAUSE_MS
  while (Date.now() < endsAt) {
    const config = linkConfigService.getDownloadConfig()
    const timeoutSeconds = resolveDownloadLimits(config).metadataTimeoutSeconds
    const state = await findBroadcastState(task, formatId, { signal, timeoutSeconds })
    if (state.is === 'over') return
    if (state.error && !last) throw new LinkTaskFailure(state.error)
    let hasAnswered = state.is !== 'away'
    if (state.is === 'live') {
      const stretch = await recordStretch(recording, state, { startedAt, endsAt, last })
      if (stretch && (await hasNews(stretch.path, last))) {
        last = stretch.path
        silentSince = Date.now()
        pauseMs = FIRST_PAUSE_MS
        continue
      }
      // Of a broadcast that has fallen silent, its last minutes come once more. A muted one has no news either, but goes on.
      hasAnswered = stretch !== undefined
      silentSince += stretch?.lastedMs ?? 0
    }
    // Until somebody answers, nobody knows whether the broadcast goes on.
    if (!hasAnswered) silentSince = Date.now()
    if (Date.now() - silentSince > config.timeoutSeconds * 1000) return
    OBS_LOGGER.info({ event: 'link-transcription.broadcast.interrupted', context: { taskId: task.id, is: state.is } })
    onProgress(DownloadProgressType.Reconnecting, await sizeOfAll(folder, stem), Date.now() - startedAt)
    await sleep(pauseMs, undefined, { signal })
    pauseMs = Math.min(pauseMs * 1.5, LONGEST_PAUSE_MS)
  }
}

interface Times {
  startedAt: number
  endsAt: number
  /** The stretch before this one. */
  last: string | undefined
}

/** So that what came while the connection was lost, or the application closed, is not missing. */
async function goBack(last: string | undefined): Promise<string[]> {
  const gapSeconds = last ? (Date.now() - (await stat(last)).mtimeMs) / 1000 : 0
  const parts = PARTS_BEFORE + Math.ceil(Math.min(gapSeconds, LONGEST_GAP_SECONDS) / 2)
  return ['--downloader-args', `ffmpeg_i:-live_start_index -${parts}`]
}

interface Stretch {
  path: string
  /** How long more and more of it came. */
  lastedMs: number
}

/** Whatever it says, the downloader knows no more than that nothing comes for the moment. */
async function recordStretch(
  { task, signal, formatId, folder, stem, onProgress }: Recording,
  { isListed }: BroadcastState,
  { startedAt, endsAt, last }: Times,
): Promise<Stretch | undefined> {
  const now = Date.now()
  let [size, grownAt] = [0, now]
  const timeIsUp = new AbortController()
  const timer = setTimeout(() => timeIsUp.abort(), endsAt - now)
  const room = await roomOn(folder)
  const output = [
    '--downloader',
    'ffmpeg',
    '-o',
    toOutputTemplate(stretchTemplateOf(stem, now)),
    '-f',
    formatId,
    '--fixup',
    'never',
    // Where a site doesn't say what its pictures hold, they are taken to have sound, and its own would be left out.
    '--audio-multistreams',
  ]
  const writing = ['--downloader-args', `ffmpeg_o:${isListed ? WRITING : `${WRITING} ${READABLE_AT_ANY_TIME}`}`]
  const ended = await askDownloader({
    taskId: task.id,
    url: task.url,
    options: [...output, ...writing, ...(isListed ? await goBack(last) : [])],
    signal: AbortSignal.any([signal, timeIsUp.signal, room.isShort]),
    timeoutSeconds: STANDSTILL_SECONDS,
    async measure() {
      await room.look()
      const bytes = await sizeOfAll(folder, stem)
      if (bytes > size) [size, grownAt] = [bytes, Date.now()]
      onProgress(DownloadProgressType.Recording, bytes, Date.now() - startedAt)
      return bytes
    },
    cwd: folder,
  })
    .catch((error) => {
      room.throwIfShort()
      if (signal.aborted || !timeIsUp.signal.aborted) throw error
    })
    .finally(() => clearTimeout(timer))
  const path = (await findStretches(folder, stem)).find((stretch) => startOfStretch(stretch) === now)
  if (ended && !path && !last) throw new LinkTaskFailure(toDownloadError(ended))
  return path ? { path, lastedMs: grownAt - now } : undefined
}

async function sizeOfAll(folder: string, stem: string): Promise<number> {
  const sizes = (await findStretches(folder, stem)).map((path) =>
    stat(path).then(
      ({ size }) => size,
      () => 0,
    ),
  )
  return (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0)
}
