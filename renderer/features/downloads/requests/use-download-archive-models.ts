/*
 * Requests and status lookups for two model families that arrive as zip archives for realtime use.
 * One factory builds both download functions, which differ in their log name and in the config
 * list that tells whether a model is already there.
 */
import { statusOfTag, useRunningDownloads } from './model-status'
import { type DownloadableRow, queueModel, taskFieldsOf } from './queue-model'

function archiveRequest(family: string, list: 'downloadedSherpaOnnxModels' | 'downloadedMlEngineAsrModels') {
  return (row: DownloadableRow) =>
    queueModel({
      family,
      fileName: row.fileName,
      isSkipped: (config) => config[list].some((model) => model === row.model),
      task: { ...taskFieldsOf(row), isZip: true, category: 'realtime' },
    })
}

export const downloadSherpaModel = archiveRequest('sherpa', 'downloadedSherpaOnnxModels')
export const downloadMlEngineAsrModel = archiveRequest('ml-engine-asr', 'downloadedMlEngineAsrModels')

/**
 * Subscribes once and returns a plain function, which may be called for row after row in a loop
 * where a hook may not.
 */
function useStatusOfRow() {
  const downloads = useRunningDownloads()
  return (row: { model: string }) => statusOfTag(row.model, downloads)
}

export const useDownloadSherpaModel = () => ({ downloadSherpaModel, getSherpaDownloadStatus: useStatusOfRow() })

export const useDownloadMlEngineAsrModel = () => ({
  downloadMlEngineAsrModel,
  getMlEngineAsrDownloadStatus: useStatusOfRow(),
})
