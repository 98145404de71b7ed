/*
 * Works out what to show for a model's download from the waiting, running and progress parts of
 * the store. One hook subscribes to these parts, and plain functions turn them into a status, so a
 * component can ask for many rows after a single subscription.
 */
import { generateCoreMLTag } from '@renderer/store/download/task'
import {
  type DownloadData,
  type DownloadProgressEntry,
  isDownloadRunning,
  isDownloadWaiting,
  useDownloadStore,
} from '@renderer/store/download.store'
import { runtimePlatformFlags } from '@shared/runtime-platform'
import { useShallow } from 'zustand/react/shallow'

export interface ModelDownloadStatus {
  /** Also while it waits for a free slot. */
  inDownloading: boolean
  isWaiting: boolean
  /** A whole percentage. */
  progress: number
  progressData?: DownloadProgressEntry
}

type Downloads = Pick<DownloadData, 'waiting' | 'running' | 'progress'>

/**
 * The selector builds a new object on each call. `useShallow` compares its three fields instead,
 * so that other changes in the store cause no render.
 */
export const useRunningDownloads = (): Downloads =>
  useDownloadStore(useShallow(({ waiting, running, progress }) => ({ waiting, running, progress })))

export function statusOfTag(tag: string, downloads: Downloads): ModelDownloadStatus {
  const progressData = downloads.progress[tag]
  const isWaiting = isDownloadWaiting(tag, downloads)
  const inDownloading = isWaiting || isDownloadRunning(tag, downloads)
  return { inDownloading, isWaiting, progress: progressData?.percentage ?? 0, progressData }
}

/** A whisper model and its CoreML encoder show as one download. */
export function statusOfWhisperModel(
  row: { model: string; coreml?: unknown },
  downloads: Downloads,
  { isWindowsPlatform } = runtimePlatformFlags,
): ModelDownloadStatus {
  const model = statusOfTag(row.model, downloads)
  // On Windows the encoder is ignored even when the row lists one.
  if (isWindowsPlatform || !row.coreml) return model
  const encoder = statusOfTag(generateCoreMLTag(row.model), downloads)
  const records = [model.progressData, encoder.progressData].filter((record) => record !== undefined)
  // With the model at 100 and the encoder at 40, progress is 70 and the encoder's record is shown,
  // being the first below 100. An encoder still at 0 is left out of the mean, so a model at 60
  // shows 60, not 30.
  return {
    inDownloading: model.inDownloading || encoder.inDownloading,
    isWaiting: model.isWaiting,
    progress: encoder.progress > 0 ? Math.round((model.progress + encoder.progress) / 2) : model.progress,
    progressData: records.find(({ percentage }) => percentage < 100) ?? records[0],
  }
}
