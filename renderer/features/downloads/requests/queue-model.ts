/*
 * The common path by which model downloads are requested. A catalogue row becomes task fields,
 * `queueModel` turns away what is running or not wanted, finds the path in the model folder and
 * emits the task as a global event. When the download has finished, the callback reloads the list
 * of downloaded models.
 */
import { ipcAction } from '@renderer/ipc/action'
import { observeOperation } from '@renderer/services/log'
import { type ConfigStore, useConfigStore } from '@renderer/store/config.store'
import type { DownloadTask } from '@renderer/store/download/task'
import { isDownloadRunning } from '@renderer/store/download.store'
import { DownloadEvent, GlobalEvent } from '@renderer/utils/global-event'
import type { ModelSource } from '@shared/models/locations'

/** What a download needs of a catalogue row, over which a manifest may have laid newer facts. */
export interface DownloadableRow {
  model: string
  title: string
  url: string
  fileName: string
  downloadFileName?: string
  sources?: ModelSource[]
  sizeBytes?: number
  sha256?: string
}

interface ModelRequest {
  /** Names the operation in the log. */
  family: string
  /** In the model folder. */
  fileName: string
  /**
   * Asked only when the tag is not running. It may have a side effect: the Whisper request marks
   * its tag as pending here.
   */
  isSkipped: (config: ConfigStore) => boolean
  task: Omit<DownloadTask, 'savePath' | 'isRemoveZip'>
}

/**
 * The folder is read at call time, so a changed setting counts from the next request on.
 */
export const inModelFolder = (name: string) => ipcAction.file.join(useConfigStore.getState().modelSaveLocation, name)
export const reloadDownloadedModels = () => useConfigStore.getState().actions.reloadDownloadedModels()

export function queueDownload(task: DownloadTask): void {
  void GlobalEvent.instance.emit(DownloadEvent.NEW_DOWNLOAD, task)
}

export function taskFieldsOf({
  model,
  title,
  url,
  fileName,
  downloadFileName,
  sizeBytes,
  sha256,
  ...row
}: DownloadableRow) {
  // Blank addresses are dropped. If none remain, `url` becomes the only source, so the list is
  // never empty.
  const listed = row.sources?.map((source) => source.url).filter(Boolean)
  const sources = listed?.length ? listed : [url]
  // The model id is the tag, under which status and cancelling later find the download.
  return { name: title, tag: model, url, sources, downloadFileName, finalFileName: fileName, sizeBytes, sha256 }
}

/** Resolves once the task is handed to the download centre, not when the model has arrived. */
export function queueModel({ family, fileName, isSkipped, task }: ModelRequest): Promise<void> {
  return observeOperation({
    event: `download.${family}.queue-model`,
    context: { tag: task.tag, fileName },
    handler: async (collector) => {
      if (isDownloadRunning(task.tag) || isSkipped(useConfigStore.getState())) {
        return collector.end({ status: 'cancel', message: 'Download skipped because model already exists' })
      }
      // During this wait the task is not yet running, so for Whisper models it is the mark set in
      // `isSkipped` that turns a second click away.
      const savePath = await inModelFolder(fileName)
      queueDownload({
        ...task,
        savePath,
        isRemoveZip: task.isZip,
        hasMessage: true,
        finishCallback: reloadDownloadedModels,
      })
      collector.end({ status: 'success', message: 'Download queued', extra: { savePath } })
    },
  })
}
