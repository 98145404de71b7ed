/*
 * Takes a task's chosen format to a finished media file and answers its path, reporting progress
 * along the way. Each request first tries to record the link as a broadcast, then falls to one of
 * three routes: best sound, a single stream, or picture and sound fetched one after the other and
 * merged. These three share one fetch step, which runs the downloader inside the task's work
 * folder, watches the free room, and checks the result before handing it on. The latest progress
 * is kept on the task itself, and the merge route reads it back between its stages, so updates
 * have to go through the same helper.
 */
import { readdir, stat } from 'node:fs/promises'
import { basename, dirname, extname, join } from 'node:path'
import { ffmpegAction } from '@main/converter/ffmpeg.action'
import { CONFIG } from '@main/core/config'
import { pathExists, sweepAside } from '@main/core/files'
import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import { removeFile } from '@main/core/remove'
import { holdsWebPage } from '@main/core/web-page'
import { linkConfigService } from '@main/network/link-config.service'
import { I18nKey } from '@shared/i18n/keys'
import { DownloadProgressType, type LinkDownloadProgress, type LinkMediaFormat, type LinkTask } from '@shared/link/task'
import { createTaskError, LinkTranscriptionErrorType as ErrorType } from '@shared/link/task-error'
import { tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import { recordBroadcast } from './broadcast/record'
import { makeDownloadFolder } from './download-folder'
import { askDownloader } from './downloader/ask-downloader'
import { isFullDisk, toDownloadError } from './downloader/errors'
import { appendYtDlpProgressArgs, applyDownloadSpeedLimit } from './downloader/options'
import { adjustMergeProgress, type MergePart, parseDownloadProgress } from './downloader/progress'
import { inWorkFolder } from './downloader/work-folder'
import {
  AUDIO_ONLY_FAST_PATH_FORMAT_ID,
  buildAudioOnlyFastPathOutputTemplate,
  generateFilename,
  generateMergedFilename,
  generateStreamFilenames,
  getUniqueFileName,
  isYtDlpTemporaryOrIntermediateFile,
  resolveDownloadedFileLookupBase,
  toOutputTemplate,
} from './file-names'
import { tell } from './link-state'
import { roomOn } from './room'
import { scriptedLinks } from './scripted-links'
import { beginsAnew, joinRows, LEAVE_PARTS, packParts, splitRows } from './stream-parts'
import { LinkTaskFailure, toTaskError } from './task-failure'

/**
 * Given as details when the downloader exits with 0 and yet no matching file can be found.
 */
const NOT_CREATED = 'Downloaded file was not created. This may be due to file merge failure or naming conflicts.'

/**
 * A base to spread into a new object, so that each start of progress can add its own total and
 * type without changing this shared one.
 */
const NOTHING_YET: LinkDownloadProgress = { downloadedBytes: 0, speed: 0, elapsedTime: 0, percentage: 0 }

/** Fetches the task's chosen format, and answers where the file lies. An aborted one resumes when it starts again. */
export async function downloadFile(task: LinkTask, signal: AbortSignal): Promise<string> {
  const { selectedFormat: format } = task
  if (!format) throw new Error('No format selected')
  const { downloadPath } = linkConfigService.getDownloadConfig()
  // A scripted task is written straight into the folder for downloads. It skips the work folder
  // and everything below.
  const scripted = scriptedLinks.getTaskScenario(task)?.download
  if (scripted) {
    const path = join(downloadPath, generateFilename(task, format.ext, format.formatId))
    return scriptedLinks.executeE2EDownload(task, path, scripted, signal)
  }
  // The folder for downloads is made before the work folder, so a disk that is away fails here,
  // before the downloader starts.
  return inWorkFolder(task.id, await makeDownloadFolder(), (folder) => downloadFormat(task, signal, format, folder))
}

async function downloadFormat(
  task: LinkTask,
  signal: AbortSignal,
  format: LinkMediaFormat,
  folder: string,
): Promise<string> {
  // A crash leaves half a file that was being joined or packed.
  await sweepAside(folder, performance.timeOrigin)
  // This comes before the choice of route, because a broadcast is recorded whatever kind of format
  // was picked. An empty answer means that the ordinary routes go on.
  const recorded = await recordFormat(task, signal, format, folder)
  if (recorded) return recorded
  if (format.formatId === AUDIO_ONLY_FAST_PATH_FORMAT_ID) return downloadBestSound(task, signal, folder)
  // Only a picture without sound gets past this line. A format with both, or with sound alone, is
  // complete in one download.
  if (format.hasAudio || !format.hasVideo) return downloadSingleFormat(task, signal, format, folder)
  // The matching sound must have been attached to the format when it was chosen; nothing here
  // looks for another one.
  const { selectedAudioFormat: sound } = format
  if (!sound) throw new Error(I18nKey.linkTranscription.errorMessages.audioNotAvailable)
  return downloadAndMerge(task, signal, format, sound, folder)
}

/** Answers nothing when the link leads to no broadcast. */
function recordFormat(task: LinkTask, signal: AbortSignal, format: LinkMediaFormat, folder: string) {
  const { formatId, hasVideo, height, selectedAudioFormat: sound } = format
  // A broadcast waits for nobody, so picture and sound are recorded at once.
  const wanted = sound ? `${formatId}+${sound.formatId}` : formatId
  // What a site calls its formats may change at any time: some names tell how much it sends a second.
  const size = height ? `[height<=?${height}]` : ''
  // The second choice, when the exact names are gone. With height 720 and sound 140 it reads
  // bv*[height<=?720]+140; the question mark also lets in formats whose height is unknown. Without
  // a separate sound, a picture asks for the best combined format, and anything else for
  // bestaudio.
  const alike = sound ? `bv*${size}+${sound.formatId}` : hasVideo ? `best${size}` : 'bestaudio'
  // The downloader takes the first alternative between slashes that it can satisfy, so the
  // selector runs from the exact format through similar ones to whatever the site has.
  return recordBroadcast({
    task,
    signal,
    folder,
    // It may also send picture and sound apart by then, or only one of them.
    formatId: `${wanted}/${alike}/bv*${size}+ba/best/bv*+ba`,
    stem: resolveDownloadedFileLookupBase(generateFilename(task, 'mp4', wanted)),
    // How long a broadcast lasts is not known, so the percentage stays at 0 while bytes and time
    // grow. Time arrives in milliseconds and is shown in seconds: 1500 becomes 1.5.
    onProgress: (progressType, downloadedBytes, elapsedMs) =>
      showProgress(task, { percentage: 0, progressType, downloadedBytes, elapsedTime: elapsedMs / 1000 }),
  })
}

async function downloadBestSound(task: LinkTask, signal: AbortSignal, folder: string): Promise<string> {
  showProgress(task, { ...NOTHING_YET, progressType: DownloadProgressType.SingleDownload })
  const template = buildAudioOnlyFastPathOutputTemplate(task, folder)
  // The extension is left open in the template, so the path that comes back may differ from the
  // one handed in.
  const file = await fetchFormat({ task, signal, formatId: AUDIO_ONLY_FAST_PATH_FORMAT_ID, outputPath: template })
  const ext = extname(file).slice(1)
  // Now that the real extension is known, the task gets it. A copy replaces the format, so an
  // object shared with the list of formats keeps its old value.
  if (ext && task.selectedFormat) task.selectedFormat = { ...task.selectedFormat, ext }
  return file
}

async function downloadSingleFormat(
  task: LinkTask,
  signal: AbortSignal,
  { formatId, ext, filesize }: LinkMediaFormat,
  folder: string,
): Promise<string> {
  const outputPath = await choosePath(generateFilename(task, ext, formatId), folder)
  showProgress(task, { ...NOTHING_YET, totalBytes: filesize, progressType: DownloadProgressType.Initializing })
  return fetchFormat({ task, signal, formatId, outputPath })
}

function downloadAndMerge(
  task: LinkTask,
  signal: AbortSignal,
  video: LinkMediaFormat,
  audio: LinkMediaFormat,
  folder: string,
): Promise<string> {
  return observeOperation({
    event: 'link-transcription.download-merge',
    context: { taskId: task.id },
    handler: async (operation) => {
      const names = generateStreamFilenames(task, video, audio)
      // All three names are settled before the first byte arrives, so both fetches and the merge
      // agree on them.
      const [videoPath, audioPath] = [await choosePath(names.video, folder), await choosePath(names.audio, folder)]
      const mergedPath = await choosePath(generateMergedFilename(task), folder)
      // A size that the site does not tell counts as 0: a picture of 80 MB with a sound of unknown
      // size gives a total of 80 MB.
      const totalBytes = (video.filesize ?? 0) + (audio.filesize ?? 0)
      const starting = { ...NOTHING_YET, totalBytes, progressType: DownloadProgressType.Initializing }
      let isComplete = false
      try {
        showProgress(task, starting)
        const ofVideo: MergePart = { type: DownloadProgressType.VideoDownload, video, audio }
        await fetchFormat({ task, signal, formatId: video.formatId, outputPath: videoPath, part: ofVideo })
        // Goes on from the last progress of the picture, so that the display does not drop back to
        // zero while the sound is being prepared.
        showProgress(task, { ...(task.downloadProgress ?? starting), progressType: DownloadProgressType.Initializing })
        const ofAudio: MergePart = { type: DownloadProgressType.AudioDownload, video, audio }
        await fetchFormat({ task, signal, formatId: audio.formatId, outputPath: audioPath, part: ofAudio })

        const fetched = task.downloadProgress ?? starting
        // Merging shows at least 95 percent: 93 is raised to 95, while 97 stays.
        const percentage = Math.max(95, fetched.percentage)
        showProgress(task, { ...fetched, percentage, progressType: DownloadProgressType.MergeProcessing })
        // Set before the merge starts, so that the handler below can tell a failed merge from a
        // failed fetch.
        isComplete = true
        // It takes the place of an earlier download only when it is whole.
        await ffmpegAction.mergeVideoAudio(videoPath, audioPath, mergedPath, signal)
        // Runs only after the merge has succeeded. A source that cannot be removed is logged and
        // does not turn the finished download into a failure.
        await cleanupSourceFiles([videoPath, audioPath])
        const downloadedBytes = fetched.totalBytes ?? fetched.downloadedBytes
        showProgress(task, { ...fetched, downloadedBytes, estimatedTime: 0, percentage: 100, progressType: undefined })
        operation.end({ status: 'success', message: 'Download completed', extra: { mergedPath } })
        return mergedPath
      } catch (error) {
        // What has come stays for the next attempt, unless that would begin anew or fail again.
        const cannotBeJoined = isComplete && !signal.aborted && !isFullDisk(toTaskError(error, 'download'))
        const { continueDownloads } = linkConfigService.getDownloadConfig()
        // With resuming on, the streams go only if both had arrived and the merge failed for a
        // reason other than a cancel or a full disk, since the same two files would fail again.
        // After a broken fetch, a cancel or a full disk they stay. With resuming off, they go
        // after every failure.
        if (cannotBeJoined || !continueDownloads) await cleanupSourceFiles([videoPath, audioPath])
        throw error
      }
    },
  })
}

/** When downloads are not to be resumed, no run may find what another has left. */
async function choosePath(name: string, folder: string): Promise<string> {
  const { continueDownloads } = linkConfigService.getDownloadConfig()
  // With resuming on, the name must be the same at each attempt, or the downloader would not find
  // its own partial file.
  return join(folder, continueDownloads ? name : await getUniqueFileName(name, folder))
}

async function cleanupSourceFiles(paths: string[]): Promise<void> {
  for (const path of paths) {
    // Caught for each file, so that one failure does not keep the next file from being removed.
    await removeFile(path).catch((error) =>
      OBS_LOGGER.warn({
        event: 'link-transcription.cleanup-warning',
        message: `Failed to cleanup source file ${path}`,
        extra: { error: tryGetErrorMessage(error) },
      }),
    )
  }
}

interface FormatDownload {
  task: LinkTask
  signal: AbortSignal
  /**
   * Passed to the downloader as its format selector.
   */
  formatId: string
  /** May end in the template of an extension. */
  outputPath: string
  /**
   * Given only for one half of a merge. Without it, progress is shown as it comes, as a single
   * download.
   */
  part?: MergePart
}

/**
 * Runs the downloader once, or a second time in rows when the first result calls for it, then
 * turns a time-out, a bad exit code, a lacking file or a web page into a task failure. Only a file
 * that passes all of these is returned.
 */
async function fetchFormat({ task, signal, formatId, outputPath, part }: FormatDownload): Promise<string> {
  // Checked before the start is announced, so a lacking downloader gets an error type of its own.
  if (!(await pathExists(CONFIG.libs.ytdlBin))) throw failure(ErrorType.EngineNotInstalled)
  const config = linkConfigService.getDownloadConfig()
  // Whole seconds, and at least one: 90.7 becomes 90, while 0, 0.5, a negative number or no value
  // at all becomes 1.
  const timeoutSeconds = Math.max(1, Math.trunc(config.timeoutSeconds || 0))
  // Only the bare name is passed on; the folder is given as the working directory of the run.
  const options = ['-o', toOutputTemplate(basename(outputPath)), '-f', formatId]
  // Otherwise a stream with holes counts as a success.
  options.push(
    '--abort-on-unavailable-fragments',
    ...LEAVE_PARTS,
    ...(config.continueDownloads ? [] : ['--no-continue']),
  )
  // Both calls add to the array in place, so they must come before the options are spread into a
  // run.
  appendYtDlpProgressArgs(options)
  applyDownloadSpeedLimit(options, config)

  const startedAt = Date.now()
  const { id: taskId, url, retryAttempts } = task
  const filename = basename(outputPath)
  // Until it is whole, it may lie in a folder of its own.
  const filepath = join(config.downloadPath, filename)
  // Names the place in the folder for downloads, not in the work folder. For the best sound, the
  // name still holds the template of the extension.
  tell(Channel.LinkTranscriptionDownloadStart, { taskId, filename, filepath, retryAttempts })
  const folder = dirname(outputPath)
  const room = await roomOn(folder)
  // Shared by both runs, so they have the same options, limits and handling of failures. A run
  // stops on the task's own signal or when room on the disk gets short.
  const fetchAs = (how: string[]) =>
    askDownloader({
      taskId,
      url,
      options: [...options, ...how],
      signal: AbortSignal.any([signal, room.isShort]),
      timeoutSeconds,
      measure: () => measureDownload(outputPath),
      // The downloader expands signs in the name of a file, but not in that of its own folder.
      cwd: folder,
      onOutput: (lines) => {
        // A stream without an end would take the whole disk.
        void room.look()
        const progress = parseDownloadProgress(lines, startedAt)
        // Output that holds no progress leaves the last state on display.
        if (!progress) return
        const progressType = part?.type ?? DownloadProgressType.SingleDownload
        showProgress(task, { ...(part ? adjustMergeProgress(progress, part) : progress), progressType })
      },
    }).catch((error) => {
      // Both reasons to stop look alike from here, so the task's own signal is asked first: a
      // cancel keeps its error, and otherwise a lack of room is reported in place of the bare
      // abort.
      if (!signal.aborted) room.throwIfShort()
      throw error
    })

  const whole = await fetchAs([])
  const isInRows = beginsAnew(whole)
  const isOnlyFormat = task.recognition?.formats?.length === 1
  // From here on, only the run that counts is judged: the second if there was one, otherwise the
  // first.
  const ended = isInRows ? await fetchAs(splitRows(formatId, isOnlyFormat, outputPath)) : whole
  if (ended.hasTimedOut)
    throw failure(ErrorType.DownloadTimeout, `Download timed out: nothing more came for ${timeoutSeconds}s`)
  // Comes after the time-out, so that a run stopped for its silence is not explained by the exit
  // code it happened to leave.
  if (ended.exitCode !== 0) throw new LinkTaskFailure(toDownloadError(ended))
  const file = await (isInRows ? joinRows(outputPath, signal) : findDownloadedFile(outputPath))
  if (!file) throw failure(ErrorType.Unknown, NOT_CREATED)
  // A site may answer with a page in place of the media, and the downloader still exits with 0.
  if (await holdsWebPage(file)) {
    // Kept, it would count as downloaded for ever.
    await removeFile(file)
    const message = I18nKey.linkTranscription.errorMessages.accessDenied
    throw new LinkTaskFailure(createTaskError({ type: ErrorType.Unknown, stage: 'download', message }))
  }
  // Comes after the check for a web page, so that a page is never packed. A download in rows has
  // already been put together by the join.
  if (!isInRows) await packParts(file, ended, signal)
  return file
}

const failure = (type: ErrorType, details?: string) =>
  new LinkTaskFailure(createTaskError({ type, stage: 'download', details }))

function showProgress(task: LinkTask, progress: LinkDownloadProgress): void {
  // Stored as well as sent, because the merge reads the last state from here.
  task.downloadProgress = progress
  tell(Channel.LinkTranscriptionDownloadProgress, { taskId: task.id, progress })
}

/** Bytes on the disk, in whatever files the downloader and its helpers work on. */
async function measureDownload(outputPath: string): Promise<number> {
  const folder = dirname(outputPath)
  // Compares only the beginning of the name, so partial files and fragments of the same download
  // count too.
  const names = (await readdir(folder)).filter((name) => name.startsWith(resolveDownloadedFileLookupBase(outputPath)))
  // A file may be renamed or removed between the listing and this look. It then counts as 0 and
  // the sum goes on.
  const sizes = names.map((name) =>
    stat(join(folder, name)).then(
      ({ size }) => size,
      () => 0,
    ),
  )
  return (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0)
}

/** Where the downloader has chosen the extension, the newest file of that name. */
async function findDownloadedFile(outputPath: string): Promise<string | undefined> {
  // A fixed name that exists is taken at once; the search below is for an extension that was left
  // open.
  if (await pathExists(outputPath)) return outputPath
  const folder = dirname(outputPath)
  const base = resolveDownloadedFileLookupBase(outputPath)
  // Only the last extension may differ: for the base talk, talk.m4a fits and talk.f1.m4a does not.
  // A name without an extension is cut to an empty string here, so it does not match the base.
  const isOurs = (name: string) => name.slice(0, -extname(name).length) === base
  const names = (await readdir(folder)).filter((name) => isOurs(name) && !isYtDlpTemporaryOrIntermediateFile(name))
  const found = await Promise.all(
    names.map(async (name) => ({ name, changedAt: (await stat(join(folder, name))).mtimeMs })),
  )
  // Sorted by time of change, the latest first. With no match this is undefined, which the caller
  // turns into a failure.
  const newest = found.sort((a, b) => b.changedAt - a.changedAt)[0]
  return newest && join(folder, newest.name)
}
