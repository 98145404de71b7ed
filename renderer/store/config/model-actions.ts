/*
 * Builds the actions that change how and with what speech is transcribed, on top of the same
 * `ConfigAccess` that the folder actions use. Simple choices go straight into the record, while
 * scene settings are first completed and then written as a pair. The concurrent limit and the list
 * of models also involve the main process, so those actions are asynchronous and write only after
 * it has answered.
 */
import { ipcAction } from '@renderer/ipc/action'
import {
  normalizeDefaultAsrFileAdvances,
  resolveAsrFileAdvancesByPreset,
} from '@shared/constants/transcribe/asr-advances'
import { isMlEngineAsrModel } from '@shared/models/ml-engine-models'
import { isSherpaOnnxModel } from '@shared/models/streaming-models'
import { isWhisperModel } from '@shared/models/whisper-models'
import type { WhisperLanguage, WhisperModel } from '@shared/types/enums'
import type { AsrFileAdvances } from '@shared/types/whisper'
import { type ConfigAccess, normalizeConcurrentLimit, sceneFields } from './config-data'
import { folderActions } from './folder-actions'

/** The settings of transcription: models, language, scene and how much runs at once. */
export function modelActions(access: ConfigAccess) {
  const { get, set } = access
  // Shares `access` with this function, so a folder it stores is what `get` returns right
  // afterwards.
  const { followModelSaveLocation } = folderActions(access)

  return {
    setWhisperModel: (whisperModel: WhisperModel) => set({ whisperModel }),

    setWhisperLanguage: (whisperLanguage: WhisperLanguage) => set({ whisperLanguage }),

    /** One that knows only one language is run with that, and the chosen language stays for the next model. */
    setDefaultTranscribeModel(model: string): void {
      // The engine's own field is set together with the default, so both name the same model. The
      // ML engine has no such field. A name that none of the three guards knows changes nothing.
      if (isMlEngineAsrModel(model)) set({ defaultTranscribeModel: model })
      else if (isSherpaOnnxModel(model)) set({ defaultTranscribeModel: model, sherpaOnnxModel: model })
      else if (isWhisperModel(model)) set({ defaultTranscribeModel: model, whisperModel: model })
    },

    setDefaultSherpaOnnxFilePreset: (preset: string) => set(sceneFields(resolveAsrFileAdvancesByPreset(preset))),

    // A partial change is completed with the present preset as context, and the preset is then
    // taken from the result.
    setDefaultAsrFileAdvances: (advances: Partial<AsrFileAdvances>) =>
      set(sceneFields(normalizeDefaultAsrFileAdvances({ preset: get().defaultSherpaOnnxFilePreset, advances }))),

    async setDefaultBatchConcurrentLimit(limit: number): Promise<void> {
      const defaultBatchConcurrentLimit = normalizeConcurrentLimit(limit)
      // The main process comes first: if it rejects, the line below is not reached and the record
      // keeps the old limit.
      await ipcAction.transcriptionLimiter.setSharedLimit(defaultBatchConcurrentLimit)
      set({ defaultBatchConcurrentLimit })
    },

    async reloadDownloadedModels(folder?: string) {
      // A move of the models outlives the page that began it. Without an answer the last known folder serves.
      if (!folder) await followModelSaveLocation().catch(() => {})
      // `get` is called after the wait above, so it sees a folder that has just been followed. A
      // folder passed in is read without becoming the saved one.
      const inventory = await ipcAction.file.readModelFolder(folder || get().modelSaveLocation)
      // One `set` for everything, so that no reader sees the models of one folder beside the flags
      // of another.
      set({
        downloadedModels: inventory.models,
        downloadedCoreMLModels: inventory.coremlModels,
        downloadedSherpaModels: inventory.sherpaModels,
        downloadedSherpaOnnxModels: inventory.sherpaOnnxModels,
        downloadedMlEngineAsrModels: inventory.mlEngineAsrModels,
        isVocalSeparationModelDownloaded: inventory.isVocalSeparationModelDownloaded,
        isDtlnModelDownloaded: inventory.isDtlnModelDownloaded,
        isSpeakerDiarizationModelDownloaded: inventory.isSpeakerDiarizationModelDownloaded,
        isModelFolderMissing: inventory.isMissing,
        unfinishedDownloads: inventory.unfinished,
      })
      return inventory
    },
  }
}
