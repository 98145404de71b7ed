/*
 * Tells whether a model can be used from this machine: a whisper model by looking at its file,
 * another model by the list that the config store yields.
 */
import { ipcAction } from '@renderer/ipc/action'
import { downloadedSpeechModels } from '@renderer/store/config/config-data'
import { useConfigStore } from '@renderer/store/config.store'
import { isWhisperModel, WhisperModelData } from '@shared/models/whisper-models'
import type { WhisperModel } from '@shared/types/enums'

/** Every whisper model is larger; a smaller file is a broken download. */
const SMALLEST_WHISPER_MODEL_BYTES = 50 * 1024 * 1024

export async function checkWhisperModelFileExists(model: WhisperModel): Promise<boolean> {
  const path = await ipcAction.file.join(useConfigStore.getState().modelSaveLocation, WhisperModelData[model].fileName)
  // The size is asked for only once the file is known to exist. A file of exactly 52,428,800 bytes
  // still passes.
  return (await ipcAction.file.exists(path)) && (await ipcAction.file.getFileSize(path)) >= SMALLEST_WHISPER_MODEL_BYTES
}

export async function checkModelFileExists(model: string): Promise<boolean> {
  if (isWhisperModel(model)) return checkWhisperModelFileExists(model)
  // Nothing on disk is looked at here, so the answer is as current as the store.
  return downloadedSpeechModels(useConfigStore.getState()).includes(model)
}
