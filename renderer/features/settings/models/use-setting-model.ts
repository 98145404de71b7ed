/*
 * Sends the actions of a library row to the download code of the model's family. Type guards on
 * the model choose between the Whisper, ML engine and Sherpa hooks, for the status as well as for
 * the download. Cancelling and deleting need just the model, so they take one path for all
 * families.
 */
import { cancelDownloads } from '@renderer/features/downloads/requests/cancel-downloads'
import {
  useDownloadMlEngineAsrModel,
  useDownloadSherpaModel,
} from '@renderer/features/downloads/requests/use-download-archive-models'
import { useDownloadWhisperModel } from '@renderer/features/downloads/requests/use-download-whisper-model'
import { OBS_LOGGER } from '@renderer/services/log'
import { isMlEngineAsrModel } from '@shared/models/ml-engine-models'
import { isDownloadable } from '@shared/models/publishers'
import { isSherpaOnnxModel } from '@shared/models/streaming-models'
import { isWhisperModel } from '@shared/models/whisper-models'
import { runtimePlatformFlags } from '@shared/runtime-platform'
import { deleteModel } from './model-commands'
import type { ModelEntry } from './model-entries'

/** What a row of the library can do, whichever family its model is of. */
export function useSettingModel() {
  const { downloadWhisperModel, downloadCoreMLModel, getWhisperDownloadStatus } = useDownloadWhisperModel()
  const { downloadSherpaModel, getSherpaDownloadStatus } = useDownloadSherpaModel()
  const { downloadMlEngineAsrModel, getMlEngineAsrDownloadStatus } = useDownloadMlEngineAsrModel()

  // Sherpa is the fallback here, without a check of its own. onDownload does check for it, and
  // logs a model that fits no family.
  function getDownloadStatus(entry: ModelEntry) {
    if (isWhisperModel(entry.model)) return getWhisperDownloadStatus(entry)
    return isMlEngineAsrModel(entry.model) ? getMlEngineAsrDownloadStatus(entry) : getSherpaDownloadStatus(entry)
  }

  async function onDownload(entry: ModelEntry): Promise<void> {
    const { model, coreml } = entry
    if (isMlEngineAsrModel(model)) return downloadMlEngineAsrModel(entry)
    if (isSherpaOnnxModel(model)) return downloadSherpaModel(entry)
    // Logs and resolves instead of throwing, so the caller sees no failure. Past this guard the
    // type is narrowed to a Whisper model, which the calls below rely on.
    if (!isWhisperModel(model)) {
      const message = 'Model download is not supported'
      return OBS_LOGGER.error({ event: 'model.download.unsupported', message, context: { model } })
    }
    // The Core ML part comes second and is not reached if this download rejects. It is fetched
    // only on a Mac, and only if the entry has a Core ML address that can be downloaded; on
    // Windows the work ends with this line.
    await downloadWhisperModel(entry)
    if (runtimePlatformFlags.isMacPlatform && coreml && isDownloadable(coreml.url)) {
      await downloadCoreMLModel(coreml.url, model)
    }
  }

  return {
    getDownloadStatus,
    onDownload,
    onCancel: ({ model }: ModelEntry) => cancelDownloads([model]),
    onDelete: ({ model }: ModelEntry) => deleteModel(model),
  }
}
