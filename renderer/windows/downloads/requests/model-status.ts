/*
 * Works out whether a model is being downloaded and how far it has come. useRunningDownloads takes
 * the running list and the progress from the store, and the two status functions receive them as
 * an argument, the whisper one merging two results of the plain one.
 */
import { generateCoreMLTag } from '@renderer/store/download/task'
import {
  type DownloadData,
  type DownloadProgressEntry,
  isDownloadRunning,
  useDownloadStore,
} from '@renderer/store/download.store'
import { runtimePlatformFlags } from '@shared/runtime-platform'
import { useShallow } from 'zustand/react/shallow'

export interface ModelDownloadStatus {
  inDownloading: boolean
  /** A whole percentage. */
  progress: number
  progressData?: DownloadProgressEntry
}

type Downloads = Pick<DownloadData, 'running' | 'progress'>

/**
 * The selector builds a new object each time, so without the shallow comparison it would never
 * count as unchanged.
 */
export const useRunningDownloads = (): Downloads =>
  useDownloadStore(useShallow(({ running, progress }) => ({ running, progress })))

export function statusOfTag(tag: string, downloads: Downloads): ModelDownloadStatus {
  const progressData = downloads.progress[tag]
  return { inDownloading: isDownloadRunning(tag, downloads), progress: progressData?.percentage ?? 0, progressData }
}

/** A whisper model and its CoreML encoder show as one download. */
export function statusOfWhisperModel(
  row: { model: string; coreml?: unknown },
  downloads: Downloads,
  { isWindowsPlatform } = runtimePlatformFlags,
): ModelDownloadStatus {
  const model = statusOfTag(row.model, downloads)
  if (isWindowsPlatform || !row.coreml) return model
  const encoder = statusOfTag(generateCoreMLTag(row.model), downloads)
  const records = [model.progressData, encoder.progressData].filter((record) => record !== undefined)
  // A model at 100 and an encoder at 50 show as 75. While the encoder is at 0 the model's own
  // figure counts, so 40 stays 40 and is not halved. The details come from the first unfinished
  // record, the model before the encoder.
  return {
    inDownloading: model.inDownloading || encoder.inDownloading,
    progress: encoder.progress > 0 ? Math.round((model.progress + encoder.progress) / 2) : model.progress,
    progressData: records.find(({ percentage }) => percentage < 100) ?? records[0],
  }
}
