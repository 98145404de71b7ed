/*
 * Turns raw download figures into texts and states for display. The formatters feed
 * `formatDownloadProgress`, which `describeProgress` extends with a status and animation flags;
 * the hooks expose that result to components. Zero stands for "not known yet" in the total, speed
 * and estimate, so each has a flag that callers can test instead of comparing texts.
 */
import type { DownloadProgress } from '@shared/types/download'
import { decimal } from '@shared/utils/decimal'
import { useMemo } from 'react'

const KIB = 1024
const UNITS = ['B', 'KB', 'MB', 'GB', 'TB']
const UNKNOWN = '--'

export function formatFileSize(bytes: number): string {
  // Finds the largest unit that fits. Zero bytes match none and give -1, which max lifts to plain
  // bytes; sizes beyond TB stay in TB. 1536 bytes match power 1 and read "1.5 KB".
  const unit = Math.max(
    0,
    UNITS.findLastIndex((_, power) => bytes >= KIB ** power),
  )
  return `${decimal(bytes / KIB ** unit, unit === 0 ? 0 : 1)} ${UNITS[unit]}`
}

export function formatSpeed(bytesPerSecond: number): string {
  const kibs = bytesPerSecond / KIB
  return kibs >= KIB ? `${decimal(kibs / KIB, 2)} MB/s` : `${decimal(kibs, 1)} KB/s`
}

/** Rounds first, so that nothing reads "1m 60s". */
export function formatTime(seconds: number): string {
  const whole = Math.round(seconds)
  return whole < 60 ? `${whole}s` : `${Math.floor(whole / 60)}m ${whole % 60}s`
}

type ProgressRecord = Pick<DownloadProgress, 'percentage'> & Partial<DownloadProgress>

export function formatDownloadProgress(progress: ProgressRecord) {
  // These defaults replace undefined but not null.
  const { percentage, downloadedBytes = 0, totalBytes = 0, speed = 0, estimatedTime = 0, elapsedTime = 0 } = progress
  const [hasTotalBytes, hasSpeed, hasEstimatedTime] = [totalBytes > 0, speed > 0, estimatedTime > 0]
  const downloadedSize = formatFileSize(downloadedBytes)
  const totalSize = hasTotalBytes ? formatFileSize(totalBytes) : ''
  return {
    percentage: `${percentage}%`,
    downloadedSize,
    totalSize,
    downloadedWithTotal: hasTotalBytes ? `${downloadedSize} / ${totalSize}` : downloadedSize,
    speed: hasSpeed ? formatSpeed(speed) : UNKNOWN,
    remainingTime: hasEstimatedTime ? formatTime(estimatedTime) : UNKNOWN,
    elapsedTime: formatTime(elapsedTime),
    hasSpeed,
    hasEstimatedTime,
    hasTotalBytes,
  }
}

export type FormattedDownloadProgress = ReturnType<typeof formatDownloadProgress>

function describeProgress(progress?: ProgressRecord | null) {
  // Without a record there is no `formattedData`, so readers must allow for its absence.
  if (!progress) return { downloadStatus: 'preparing', hasProgress: false } as const
  const { percentage, speed = 0 } = progress
  return {
    formattedData: formatDownloadProgress(progress),
    progressAnimation: { percentage, isActive: percentage > 0 && percentage < 100, shouldAnimate: speed > 0 },
    downloadStatus: percentage >= 100 ? 'completed' : percentage > 0 ? 'downloading' : 'starting',
    hasProgress: true,
  } as const
}

export function useDownloadProgress(progress?: ProgressRecord | null) {
  // The memo compares the object itself, so new figures need a new object; changing the old one in
  // place would keep showing stale texts.
  return useMemo(() => describeProgress(progress), [progress])
}

/** The speed and the remaining time, as far as they are known; else empty. */
export function useTransferDetails(progress?: ProgressRecord | null): string {
  const { formattedData: data } = useDownloadProgress(progress)
  return [data?.hasSpeed && data.speed, data?.hasEstimatedTime && data.remainingTime].filter(Boolean).join(' - ')
}
