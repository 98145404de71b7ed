export type DownloadCategory =
  'whisper' | 'realtime' | 'translation' | 'speaker-diarization' | 'vocal-separation' | 'voice-enhance'

export enum DownloadPostProcessKind {
  None = 'none',
  Rename = 'rename',
  Unzip = 'unzip',
  UnzipAndRename = 'unzip_and_rename',
}

/** What a screen hands to the download centre, as the payload of `DownloadEvent.NEW_DOWNLOAD`. */
export interface DownloadTask {
  /** A plain title or a translation key. */
  name: string
  url: string
  savePath: string
  /** Identifies the task everywhere. For a model it is the model's id, by which the main process knows it as busy. */
  tag: string
  /** An archive, to be unpacked into the model folder. */
  isZip: boolean
  isRemoveZip: boolean
  category?: DownloadCategory
  /** Whether success is announced. */
  hasMessage?: boolean
  /** In order of preference. */
  sources?: string[]
  downloadFileName?: string
  finalFileName?: string
  sizeBytes?: number
  sha256?: string
  /** Only describes; `isZip` and `isRemoveZip` decide. */
  postProcessKind?: DownloadPostProcessKind
  /** The task's last step. When it fails, the task has failed. */
  finishCallback?: () => Promise<unknown>
}

export interface DownloadHistoryEntry {
  task: DownloadTask
  status: 'downloading' | 'completed' | 'failed' | 'cancelled'
  progress: number
  startedAt: number
  finishedAt?: number
  error?: string
  /** Why it failed, in words for the user. */
  reason?: string
  category: DownloadCategory
}

/** On macOS a whisper model's encoder is a task of its own, beside the model's. */
export const COREML_TAG_ENDING = '-COREML'
export const generateCoreMLTag = (model: string): string => model + COREML_TAG_ENDING

export const clampProgress = (value: number): number => (Number.isFinite(value) ? Math.min(100, Math.max(0, value)) : 0)

export function isEnhancedDownloadTask({ sources, downloadFileName, finalFileName, sizeBytes, sha256 }: DownloadTask) {
  return Boolean(sources?.length || downloadFileName || finalFileName || typeof sizeBytes === 'number' || sha256)
}

export function inferCategory({ category, savePath, tag, isZip }: DownloadTask): DownloadCategory {
  if (category) return category
  if (/\/onnx\/|\\onnx\\/i.test(savePath) || /encoder|decoder/i.test(tag)) return 'translation'
  return isZip || /sherpa/i.test(tag) ? 'realtime' : 'whisper'
}

/** A task that will resume its partial file starts where its last attempt ended. */
export function resolveDownloadStartProgress(task: DownloadTask, history: DownloadHistoryEntry[]): number {
  const last = history.findLast((entry) => entry.task.tag === task.tag)
  const wasInterrupted = last?.status === 'failed' || last?.status === 'cancelled'
  return wasInterrupted && isEnhancedDownloadTask(task) ? clampProgress(last.progress) : 0
}
