/*
 * Turns a stored link task into the flat record that a detail view reads, replacing gaps with
 * fixed texts, zero, an empty string or undefined.
 */
import type { LinkHistoryTask } from '@shared/link/history'

/** A stored link as a detail view shows it: with something to read in every place. */
export interface LinkTaskDetailData extends Pick<LinkHistoryTask, 'id' | 'url' | 'status' | 'createdAt' | 'updatedAt'> {
  title: string
  /** Seconds. */
  duration: number
  thumbnail: string
  uploader: string
  platform: string
  completedAt?: Date | undefined
  downloadedFilePath?: string | undefined
  transcriptId?: string | undefined
  errorType?: string | undefined
  errorMessage?: string | undefined
}

/**
 * `||` also replaces an empty string, so a title of '' becomes 'Untitled', while `??` replaces
 * only null and undefined. The optional fields turn null or '' into undefined, which leaves
 * callers one absent value to test for.
 */
export function taskRecordToDetailData(task: LinkHistoryTask): LinkTaskDetailData {
  const { id, url, status, createdAt, updatedAt } = task
  return {
    ...{ id, url, status, createdAt, updatedAt },
    title: task.title || 'Untitled',
    duration: task.duration ?? 0,
    thumbnail: task.thumbnail ?? '',
    uploader: task.uploader || 'Unknown',
    platform: task.platform || 'unknown',
    completedAt: task.completedAt ?? undefined,
    downloadedFilePath: task.downloadedFilePath || undefined,
    transcriptId: task.transcriptId || undefined,
    errorType: task.errorType || undefined,
    errorMessage: task.errorMessage || undefined,
  }
}
