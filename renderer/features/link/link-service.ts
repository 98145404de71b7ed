/*
 * Sends link operations to the main process over IPC and adds pure helpers that check input and
 * turn links and tasks into texts and numbers. Every method of linkService hands its work to
 * runLinkOperation through observe, with an event name, a text for success, one for failure and a
 * context. Input is checked inside that work, so a refusal travels the same way as a failed call
 * and stops before the IPC request. Analytics are sent after the awaited call, so a rejected call
 * is not counted. The helpers below the service keep no state and depend on their arguments alone.
 */
import { ipcAction } from '@renderer/ipc/action'
import { ANALYTICS_EVENT, trackAnalyticsEvent } from '@renderer/services/analytics'
import { runLinkOperation } from '@renderer/store/link/operation'
import type { LinkMediaFormat, LinkSession, LinkTask } from '@shared/link/task'
import type { Fields } from '@shared/log/logger'
import { type DownloadConfigUpdate, SESSION_BROWSERS } from '@shared/types/download-config'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { hostOf, type LinkService, serviceOfHost } from './task/display-values'

// The main process's link operations for callers outside the screens: checked, logged, and without a store behind them.

const LONGEST_TIMEOUT_S = 3600
const FASTEST_LIMIT_MBPS = 1024
const MOST_RETRIES = 5
const SESSION_MODES = ['off', 'retry-on-demand', 'always']
/**
 * Widened to plain strings so that includes() accepts whatever text a config brings.
 */
const browsers: readonly string[] = SESSION_BROWSERS

/**
 * Returns void and asserts nothing to the compiler, which is why validateFormat keeps reading
 * through format?. after its first check.
 */
function refuseIf(isRefused: boolean, message: string): void {
  if (isRefused) throw new Error(message)
}

export const isValidUrl = (text: string): boolean => /^https?:$/.test(URL.parse(text)?.protocol ?? '')

export function validateLinks(links: string[]): void {
  refuseIf(links.length === 0, 'No URLs provided')
  const given = links.filter((link) => link.trim())
  refuseIf(given.length === 0, 'No valid URLs provided')
  const fault = given.findIndex((link) => !isValidUrl(link))
  refuseIf(fault >= 0, `Invalid URL at position ${fault + 1}: ${given[fault]}`)
}

/**
 * The order decides which message a caller sees. A return without an error narrows the optional
 * format to a present one, which startDownload relies on.
 */
export function validateFormat(format?: LinkMediaFormat): asserts format is LinkMediaFormat {
  refuseIf(!format, 'No format selected')
  refuseIf(!format?.formatId, 'Invalid format: missing format ID')
  refuseIf(!format?.ext, 'Invalid format: missing extension')
}

/** Tests only the settings that are there. */
export function validateDownloadConfig(config: DownloadConfigUpdate): void {
  // A missing speed limit or retry count becomes 0, which lies inside both ranges and so passes.
  const { recognitionTimeoutSeconds, timeoutSeconds, downloadSpeedLimitMBps = 0, maxRetryAttempts = 0 } = config
  const { downloadPath, proxy, browserSession } = config
  // The default of 1 lets a missing timeout pass. 3600 is accepted, 0 and 3601 are refused.
  const isNoTimeout = (seconds = 1) => seconds <= 0 || seconds > LONGEST_TIMEOUT_S
  refuseIf(isNoTimeout(recognitionTimeoutSeconds), 'Recognition timeout must be between 1 and 3600 seconds')
  refuseIf(isNoTimeout(timeoutSeconds), 'Timeout must be between 1 and 3600 seconds')
  // Unlike the timeouts, 0 is a permitted value here, and so is 1024 itself.
  const isNoLimit = downloadSpeedLimitMBps < 0 || downloadSpeedLimitMBps > FASTEST_LIMIT_MBPS
  refuseIf(isNoLimit, 'Download speed limit must be between 0 and 1024 MB/s')
  refuseIf(maxRetryAttempts < 0 || maxRetryAttempts > MOST_RETRIES, 'Max retry attempts must be between 0 and 5')
  // A missing path passes, but one made only of spaces is refused.
  refuseIf(downloadPath !== undefined && !downloadPath.trim(), 'Download path cannot be empty')
  // A proxy that is switched off may be half filled in, since its fields are tested only when it
  // is enabled.
  if (proxy?.enabled) {
    refuseIf(!proxy.host || !proxy.port, 'Proxy host and port are required when proxy is enabled')
    refuseIf(Number(proxy.port) < 1 || Number(proxy.port) > 65535, 'Proxy port must be between 1 and 65535')
  }
  if (!browserSession) return
  // Once a browserSession is given it has to carry a mode: a missing one is not among the three
  // and is refused.
  refuseIf(!SESSION_MODES.includes(browserSession.mode ?? ''), 'Invalid browser session mode')
  refuseIf(!browsers.includes(browserSession.browser ?? ''), 'Invalid browser session browser')
}

const observe = <Result>(
  event: string,
  [worked, failed]: [string, string],
  context: Fields,
  work: () => Promise<Result>,
) => runLinkOperation({ event: `service.${event}`, worked, failed, context }, work)
/**
 * Makes one id and a list of ids alike: 'a' becomes ['a'], and ['a', 'b'] keeps its two entries.
 */
const idsOf = (taskIds: string | string[]) => [taskIds].flat()

/**
 * Stands outside the object because linkService offers it under two names, which therefore share
 * the same log event and analytics.
 */
function cancelTask(taskId: string): Promise<void> {
  return observe('cancel-task', ['Task cancelled', 'Failed to cancel task'], { taskId }, async () => {
    await ipcAction.linkTranscription.cancelTask(taskId)
    trackAnalyticsEvent(ANALYTICS_EVENT.LINK_TRANSCRIPTION_DOWNLOAD_CANCELED, { task_id: taskId })
  })
}

/** @public */
export const linkService = {
  /** Answers the ids of the new tasks. */
  createTask: (links: string[]): Promise<string[]> =>
    observe('create-task', ['Tasks created', 'Failed to create tasks'], { urlCount: links.length }, async () => {
      validateLinks(links)
      // Blank entries pass validation and are dropped here. With one link and one blank, the log
      // context says urlCount 2 while analytics gets url_count 1.
      const urls = links.map((link) => link.trim()).filter(Boolean)
      const tasks = await ipcAction.linkTranscription.createTask({ urls, deduplicate: true })
      const counts = { url_count: urls.length, task_count: tasks.length }
      trackAnalyticsEvent(ANALYTICS_EVENT.LINK_TRANSCRIPTION_TASK_CREATED, counts)
      return tasks.map(({ id }) => id)
    }),

  startRecognition: (taskIds: string | string[]): Promise<void> => {
    const texts: [string, string] = ['Recognition started', 'Failed to start recognition']
    return observe('start-recognition', texts, { taskIds: idsOf(taskIds) }, async () => {
      await ipcAction.linkTranscription.recognizeTask(taskIds)
      const counts = { task_count: idsOf(taskIds).length }
      trackAnalyticsEvent(ANALYTICS_EVENT.LINK_TRANSCRIPTION_RECOGNITION_STARTED, counts)
    })
  },

  startDownload: (taskIds: string | string[], format?: LinkMediaFormat): Promise<void> => {
    const texts: [string, string] = ['Download started', 'Failed to start download']
    // Built before the format is checked, so a refused call is still logged, with undefined fields
    // where no format was given.
    const context = { taskIds: idsOf(taskIds), formatId: format?.formatId, formatExt: format?.ext }
    return observe('start-download', texts, context, async () => {
      validateFormat(format)
      await ipcAction.linkTranscription.startDownload(idsOf(taskIds), format)
      const { ext: format_ext, hasAudio: has_audio, hasVideo: has_video } = format
      const params = { task_count: idsOf(taskIds).length, format_ext, has_audio, has_video }
      trackAnalyticsEvent(ANALYTICS_EVENT.LINK_TRANSCRIPTION_DOWNLOAD_STARTED, params)
    })
  },

  cancelCurrentOperation: (taskId: string) => {
    const texts: [string, string] = ['Current operation cancelled', 'Failed to cancel current operation']
    return observe('cancel-current-operation', texts, { taskId }, async () => {
      // The answer is handed back to the caller, unlike in cancelTask, which resolves to nothing.
      const result = await ipcAction.linkTranscription.cancelCurrentOperation(taskId)
      trackAnalyticsEvent(ANALYTICS_EVENT.LINK_TRANSCRIPTION_DOWNLOAD_CANCELED, { task_id: taskId })
      return result
    })
  },

  retryDownload: (taskId: string): Promise<void> =>
    observe('retry-download', ['Retry scheduled', 'Failed to retry download'], { taskId }, async () => {
      await ipcAction.linkTranscription.retryDownload(taskId)
      trackAnalyticsEvent(ANALYTICS_EVENT.LINK_TRANSCRIPTION_DOWNLOAD_RETRIED, { task_id: taskId })
    }),

  getTasks: (taskIds: string[]) =>
    observe('get-task', ['Task fetched', 'Failed to get task'], { taskIds }, () =>
      ipcAction.linkTranscription.getTasks(taskIds),
    ),

  cancelTask,
  cancelDownload: cancelTask,

  getDownloadConfig: () =>
    observe('get-download-config', ['Download config fetched', 'Failed to get download config'], {}, () =>
      ipcAction.linkTranscription.getDownloadConfig(),
    ),

  /** The log gets the names of the settings only: a proxy may carry its password. */
  updateDownloadConfig: (config: DownloadConfigUpdate): Promise<void> => {
    const texts: [string, string] = ['Download config updated', 'Failed to update download config']
    return observe('update-download-config', texts, { fields: Object.keys(config) }, async () => {
      validateDownloadConfig(config)
      await ipcAction.linkTranscription.updateDownloadConfig(config)
    })
  },
}

interface LinkAnalysis {
  platform: string
  type: 'video' | 'audio' | 'unknown'
}

/**
 * Partial, because a service without an entry is allowed and falls back to "Unknown" in
 * analyzeLinkType.
 */
const ANALYSES: Partial<Record<LinkService, LinkAnalysis>> = {
  youtube: { platform: 'YouTube', type: 'video' },
  bilibili: { platform: 'Bilibili', type: 'video' },
  twitter: { platform: 'Twitter/X', type: 'video' },
  tiktok: { platform: 'TikTok', type: 'video' },
  instagram: { platform: 'Instagram', type: 'video' },
  soundcloud: { platform: 'SoundCloud', type: 'audio' },
}

export function analyzeLinkType(link: string): LinkAnalysis {
  const service = serviceOfHost(hostOf(link) ?? '')
  return (service && ANALYSES[service]) ?? { platform: 'Unknown', type: 'unknown' }
}

/** "YouTube - A talk (62:05)" @public */
export function generateTaskSummary({ url, recognition }: Pick<LinkTask, 'url' | 'recognition'>): string {
  const seconds = recognition?.duration
  // Minutes do not roll over into hours: 3725 seconds is 62 whole minutes and 5 left, padded to
  // "62:05". A missing duration and one of 0 both read "Unknown".
  const length = seconds ? `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}` : 'Unknown'
  return `${analyzeLinkType(url).platform} - ${recognition?.title || 'Unknown'} (${length})`
}

/**
 * The share of the whole that a task in each status counts for. Cancelled and failed tasks count
 * as 1, so a session can reach 100 without a success. The Record type makes the compiler ask for
 * an entry when a status is added.
 */
const WEIGHTS: Record<Status, number> = {
  [Status.Recognizing]: 0.1,
  [Status.PrepareDownload]: 0.2,
  [Status.Downloading]: 0.7,
  [Status.PrepareTranscription]: 0.9,
  [Status.Transcribing]: 0.95,
  [Status.Completed]: 1,
  [Status.Cancelled]: 1,
  [Status.Error]: 1,
}

function weightOf({ status, downloadProgress }: LinkTask): number {
  // Maps 0 to 100 percent onto 0.2 to 0.7, between the weights of PrepareDownload and Downloading:
  // 50 percent gives 0.2 + 0.25 = 0.45.
  return status === Status.Downloading && downloadProgress ? 0.2 + downloadProgress.percentage / 200 : WEIGHTS[status]
}

/** Whole percent. @public */
export function getSessionProgress({ tasks }: Pick<LinkSession, 'tasks'>): number {
  const sum = tasks.reduce((total, task) => total + weightOf(task), 0)
  // A completed and a recognizing task give (1 + 0.1) / 2, so 55. The test of the length avoids
  // dividing by zero.
  return tasks.length > 0 ? Math.round((sum / tasks.length) * 100) : 0
}

/** Whole seconds. @public */
export function estimateDownloadTime(bytes: number, bytesPerSecond = 1_048_576): number {
  // Rounds up, so 1,572,864 bytes at the default rate take 2 seconds, not 1.5. A size or rate of 0
  // or less gives 0.
  return bytes > 0 && bytesPerSecond > 0 ? Math.ceil(bytes / bytesPerSecond) : 0
}

const SIZE_UNITS = ['Bytes', 'KB', 'MB', 'GB', 'TB']

/** @public */
export function formatFileSize(bytes: number): string {
  if (bytes <= 0) return '0 Bytes'
  // The power of 1024 picks the unit, held within the list: sizes beyond TB stay in TB, and
  // fractions of a byte stay in Bytes. 1536 gives unit 1 and "1.5 KB", as Number() drops the
  // trailing zero of "1.50".
  const unit = Math.min(Math.max(0, Math.floor(Math.log(bytes) / Math.log(1024))), SIZE_UNITS.length - 1)
  return `${Number((bytes / 1024 ** unit).toFixed(2))} ${SIZE_UNITS[unit]}`
}

/**
 * isSessionCompleted uses this too, so a task that may be retried counts as ended there.
 */
export const canRetryTask = ({ status }: Pick<LinkTask, 'status'>): boolean =>
  status === Status.Error || status === Status.Cancelled

/** @public */
export const isSessionCompleted = ({ tasks }: Pick<LinkSession, 'tasks'>): boolean =>
  tasks.every((task) => task.status === Status.Completed || canRetryTask(task))
