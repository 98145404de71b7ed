import type { Translate } from '@renderer/components/text/use-i18n'
import { shortClock } from '@renderer/utils/date'
import { I18nKey } from '@shared/i18n/keys'
import {
  DownloadProgressType,
  type LinkDownloadProgress,
  type LinkMediaFormat,
  type LinkQueueState,
} from '@shared/link/task'
import { humanFileSize } from '@shared/utils/file-size'

const secondsOf = (value: unknown) => (Number.isFinite(value) ? Math.max(0, Number(value)) : 0)

/** In lists: parts of a second are cut off. */
export const formatDurationInList = (seconds?: number | null): string => shortClock(secondsOf(seconds))

/** In the detail: to the nearest second. */
export const formatDuration = (seconds?: number | null): string => shortClock(Math.round(secondsOf(seconds)))

/** The day alone, in the order of the language. */
export function formatDay(date: Date | null | undefined, language: string): string {
  if (!date) return '--'
  return new Intl.DateTimeFormat(language || undefined, { year: 'numeric', month: 'short', day: 'numeric' }).format(
    date,
  )
}

/** Whole percent, or null while it is not known. */
export function formatProgressValue(percentage: unknown): number | null {
  return Number.isFinite(percentage) ? Math.min(100, Math.max(0, Math.round(Number(percentage)))) : null
}

type Progress = LinkDownloadProgress | null | undefined

/** Null while a download has nothing to say of its own progress. */
export function downloadPercentageOf(progress: Progress): number | null {
  if (!progress || progress.progressType === DownloadProgressType.Initializing) return null
  const value = formatProgressValue(progress.percentage)
  return value || (value === 0 && Number(progress.totalBytes) > 0) ? value : null
}

/** "12 MB / 40 MB · 3 MB/s", as far as it is known. */
export function describeTransfer(progress: Progress): string {
  if (!progress) return ''
  const { downloadedBytes, totalBytes, speed } = progress
  const downloaded = Number.isFinite(downloadedBytes) ? humanFileSize(Math.max(0, downloadedBytes)) : undefined
  const size = totalBytes ? `${downloaded ?? '--'} / ${humanFileSize(totalBytes)}` : downloaded
  return [size, speed && `${humanFileSize(speed)}/s`].filter(Boolean).join(' · ')
}

const { progressTypes } = I18nKey.linkTranscription.progress

const PROGRESS_LABELS: Record<DownloadProgressType, string> = {
  [DownloadProgressType.Initializing]: progressTypes.initializing,
  [DownloadProgressType.SingleDownload]: progressTypes.singleDownload,
  [DownloadProgressType.VideoDownload]: progressTypes.videoDownload,
  [DownloadProgressType.AudioDownload]: progressTypes.audioDownload,
  [DownloadProgressType.Recording]: progressTypes.recording,
  [DownloadProgressType.Reconnecting]: progressTypes.reconnecting,
  [DownloadProgressType.MergeProcessing]: progressTypes.mergeProcessing,
}

export const getDownloadProgressLabelKey = (type?: DownloadProgressType): string =>
  PROGRESS_LABELS[type ?? DownloadProgressType.SingleDownload]

/** Empty for a task that waits in no queue. */
export const formatQueuePositionText = (queueState: LinkQueueState | undefined, t: Translate): string =>
  queueState ? t(I18nKey.linkTranscription.queue.position, { position: queueState.position }) : ''

export type LinkMediaType = 'audio' | 'video' | 'audio-video' | 'unknown'

export function inferMediaType(format?: LinkMediaFormat | null): LinkMediaType {
  if (!format) return 'unknown'
  if (!format.hasVideo) return 'audio'
  return format.hasAudio || format.selectedAudioFormat ? 'audio-video' : 'video'
}

/** What a link offers in all, before one of its formats is chosen. */
export function inferMediaTypeFromFormats(formats: LinkMediaFormat[] = []): LinkMediaType {
  const kinds = [
    formats.some(({ hasAudio }) => hasAudio) && 'audio',
    formats.some(({ hasVideo }) => hasVideo) && 'video',
  ]
  return (kinds.filter(Boolean).join('-') as LinkMediaType) || 'unknown'
}
