/*
 * Carries out what a user can do with a model: download it, cancel that, delete it or import a
 * file. Each command picks the request that fits the model's family. Deleting and importing change
 * files through the main process first and reload the list of downloaded models afterwards, so
 * that the window matches the disk.
 */
import { showAlert, showConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { i18nT } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import { useConfigStore } from '@renderer/store/config.store'
import { generateCoreMLTag } from '@renderer/store/download/task'
import { sendError, sendSuccess } from '@renderer/utils/notification'
import { cancelDownloads } from '@renderer/windows/downloads/requests/cancel-downloads'
import { reloadDownloadedModels } from '@renderer/windows/downloads/requests/queue-model'
import {
  downloadMlEngineAsrModel,
  downloadSherpaModel,
} from '@renderer/windows/downloads/requests/use-download-archive-models'
import {
  downloadCoreMLModel,
  downloadWhisperModel,
} from '@renderer/windows/downloads/requests/use-download-whisper-model'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { isMlEngineAsrModel } from '@shared/models/ml-engine-models'
import { isDownloadable } from '@shared/models/publishers'
import { isSherpaOnnxModel } from '@shared/models/streaming-models'
import { isWhisperModel, WhisperModelData } from '@shared/models/whisper-models'
import { runtimePlatformFlags } from '@shared/runtime-platform'
import { WhisperModel } from '@shared/types/enums'
import type { ModelEntry } from './model-entries'
import { checkModelInUse } from './model-in-use'

/**
 * Takes whatever was thrown, so it can be passed directly to a `catch`.
 */
export const showFailure = (error: unknown) => void sendError(tryGetErrorMessage(error))

export async function downloadModel(entry: ModelEntry, { isMacPlatform } = runtimePlatformFlags): Promise<void> {
  const { model, coreml } = entry
  // The family decides the request. Only whisper models get past these three checks; an unknown
  // model is logged and the promise still resolves.
  if (isMlEngineAsrModel(model)) return downloadMlEngineAsrModel(entry)
  if (isSherpaOnnxModel(model)) return downloadSherpaModel(entry)
  if (!isWhisperModel(model)) {
    const message = 'Model download is not supported'
    return OBS_LOGGER.error({ event: 'model.download.unsupported', message, context: { model } })
  }
  await downloadWhisperModel(entry)
  // Runs after the whisper request has resolved; if that one rejects, the Core ML part is not
  // requested.
  if (isMacPlatform && coreml && isDownloadable(coreml.url)) await downloadCoreMLModel(coreml.url, model)
}

export function cancelModelDownload(model: string): Promise<void> {
  // A whisper model on a Mac can have two downloads, each with its own tag, so both tags are
  // cancelled together.
  return cancelDownloads([model, generateCoreMLTag(model)])
}

/** Takes the id of a model of any family, and asks first. */
export async function deleteModel(model: string): Promise<void> {
  if (!(await showConfirm({ ...I18nKey.confirm.removeModel, actionButtonVariant: 'destructive' }))) return
  // Checked after the question, so that a task queued while the dialog was open still counts.
  if (await checkModelInUse(model)) return void showAlert(I18nKey.warning.modelInUse)
  try {
    await ipcAction.file.deleteModel(model)
  } catch (error) {
    // Some of its files may have gone all the same.
    await reloadDownloadedModels().catch(() => {})
    // The caller hears of the failure, and the configured whisper model stays as it was.
    throw error
  }
  const { models } = await reloadDownloadedModels()
  const { whisperModel, actions } = useConfigStore.getState()
  // The configured model must not remain the deleted one. The first model left takes its place, or
  // Tiny when the list is empty.
  if (model === whisperModel) actions.setWhisperModel(models[0] ?? WhisperModel.Tiny)
  if (!isWhisperModel(model)) sendSuccess(I18nKey.success.modelDeleteSuccess, { variant: 'hud' })
}

/** Lets the user choose a whisper model's file. Its name says which model it is. */
export async function importModel(): Promise<void> {
  // Without a result or with an empty one, `file` is undefined and nothing happens. Of several
  // files only the first is imported.
  const [file] = (await ipcAction.file.selectFiles({ filters: [{ name: 'Whisper', extensions: ['bin'] }] })) ?? []
  if (!file) return
  const result = await ipcAction.file.importWhisperModel(file, useConfigStore.getState().modelSaveLocation)
  if (result.type === 'error') return void sendError(result.message, { title: i18nT(I18nKey.download.import.failed) })
  await reloadDownloadedModels()
  sendSuccess(i18nT(result.value.message, { model: WhisperModelData[result.value.model].title }), { variant: 'hud' })
}
