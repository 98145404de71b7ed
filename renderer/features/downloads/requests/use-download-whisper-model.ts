/*
 * Requests Whisper models and their CoreML encoders. The model takes the common path of
 * `queueModel`; the encoder has its own, because its archive unpacks under one name and has to end
 * under another. Both mark their tag as pending before the first wait, which keeps a double click
 * from queueing twice.
 */
import { ipcAction } from '@renderer/ipc/action'
import { observeOperation } from '@renderer/services/log'
import { useConfigStore } from '@renderer/store/config.store'
import { generateCoreMLTag } from '@renderer/store/download/task'
import { isDownloadRunning } from '@renderer/store/download.store'
import { markPendingQueueTag } from '../center/pending-tags'
import { statusOfWhisperModel, useRunningDownloads } from './model-status'
import {
  type DownloadableRow,
  inModelFolder,
  queueDownload,
  queueModel,
  reloadDownloadedModels,
  taskFieldsOf,
} from './queue-model'

export function downloadWhisperModel(row: DownloadableRow): Promise<void> {
  return queueModel({
    family: 'whisper',
    fileName: row.fileName,
    // The mark comes last because setting it is a side effect: a model that is already downloaded
    // must not be left marked. A tag that is marked already makes the request count as skipped.
    isSkipped: ({ downloadedModels }) =>
      downloadedModels.some((model) => model === row.model) || !markPendingQueueTag(row.model),
    task: { ...taskFieldsOf(row), isZip: false, category: 'whisper' },
  })
}

/** Answers the folder that the encoder will have, or nothing when no download was needed. */
export function downloadCoreMLModel(url: string, model: string): Promise<string | undefined> {
  return observeOperation({
    event: 'download.whisper.queue-coreml',
    context: { tag: model },
    handler: async (collector) => {
      // The encoder runs under its own tag, `Base-COREML` for `Base`, so it is tracked apart from
      // its model.
      const tag = generateCoreMLTag(model)
      const isDownloaded = useConfigStore.getState().downloadedCoreMLModels.some((other) => other === model)
      if (isDownloadRunning(tag) || isDownloaded || !markPendingQueueTag(tag)) {
        collector.end({ status: 'cancel', message: 'Download skipped because CoreML model already exists' })
        return undefined
      }

      // An address ending in `ggml-base-encoder.mlmodelc.zip` gives the folder
      // `ggml-base-encoder.mlmodelc` and the final name `base-encoder.mlmodelc`. The names are cut
      // before they are joined to the model folder, whose own path stays untouched.
      const archive = url.slice(url.lastIndexOf('/') + 1)
      const folder = archive.replace(/\.zip$/, '')
      const [savePath, unpacked, saveName] = await Promise.all([
        inModelFolder(archive),
        inModelFolder(folder),
        inModelFolder(folder.replace(/^ggml-/, '')),
      ])
      if (await ipcAction.file.exists(saveName)) {
        const message = 'Download skipped because CoreML files already exist'
        collector.end({ status: 'cancel', message, extra: { saveName } })
        return undefined
      }

      // The move has to be done before the reload, which would otherwise read the folder while the
      // encoder still has its unpacked name.
      async function finishCallback() {
        await ipcAction.file.moveFile(unpacked, saveName)
        await reloadDownloadedModels()
      }
      queueDownload({
        name: tag,
        url,
        savePath,
        tag,
        isZip: true,
        isRemoveZip: true,
        category: 'whisper',
        finishCallback,
      })
      collector.end({ status: 'success', message: 'Download queued', extra: { savePath, saveName } })
      return saveName
    },
  })
}

/**
 * The two download functions are module constants and keep their identity between renders. The
 * status lookup is new on each render.
 */
export function useDownloadWhisperModel() {
  const downloads = useRunningDownloads()
  return {
    downloadWhisperModel,
    downloadCoreMLModel,
    getWhisperDownloadStatus: (row: { model: string; coreml?: unknown }) => statusOfWhisperModel(row, downloads),
  }
}
