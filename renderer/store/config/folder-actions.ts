import { CONFIG } from '@renderer/config/config'
import { buildAudioArchiveRecorderInfo } from '@renderer/config/recording'
import { ipcAction } from '@renderer/ipc/action'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { AppConfig } from '@shared/types/config'
import { movedPath } from '@shared/utils/moved-path'
import type { ConfigAccess } from './config-data'

export interface FolderResult {
  success: boolean
  /** "cancelled" when the user closed the chooser, which is nothing to show. */
  error?: string
}

const failure = (error: unknown): FolderResult => ({ success: false, error: tryGetErrorMessage(error) })

export function folderActions({ get, set }: ConfigAccess) {
  return {
    /** The main process changes the folder itself when it moves the models, and a page's own record may come too late. */
    async followModelSaveLocation(): Promise<void> {
      const modelSaveLocation = await ipcAction.app.getModelSaveLocation()
      if (!modelSaveLocation || modelSaveLocation === get().modelSaveLocation) return
      set({ modelSaveLocation })
      // The translation models have a folder of their own in it.
      await ipcAction.translation.initModelPath(modelSaveLocation)
    },

    async setModelSaveLocation(modelSaveLocation: string): Promise<void> {
      await ipcAction.app.syncRuntimeConfig({ modelSaveLocation })
      set({ modelSaveLocation })
      await ipcAction.translation.initModelPath(modelSaveLocation)
    },

    /** Only a folder that can take a recording is kept. */
    async setAudioSaveLocation(audioSaveLocation: string): Promise<FolderResult> {
      const trial = buildAudioArchiveRecorderInfo({
        saveLocation: audioSaveLocation,
        fileStem: 'recording',
        preset: get().audioArchivePreset,
        recoveryScene: 'microphone-record',
      })
      try {
        const check = await ipcAction.recordingStorage.validate(trial)
        if (!check.valid) return failure(check.messageKey || I18nKey.error.recordSaveFailed)
        set({ audioSaveLocation })
        return { success: true }
      } catch (error) {
        return failure(error)
      }
    },

    /** Lets the user choose the cache folder, starting from the present one. */
    async setCacheLocation(currentFolder: string): Promise<FolderResult> {
      try {
        const chosen = await ipcAction.file.selectFiles({
          directory: true,
          multiple: false,
          defaultPath: currentFolder,
        })
        const folder = chosen?.[0]
        if (!folder) return failure('cancelled')
        const check = await ipcAction.cache.validateDirectory(folder)
        if (!check.valid) return failure(check.error || 'Invalid directory')
        await ipcAction.cache.ensureCacheDirectory(folder)
        set({ cacheLocation: folder })
        return { success: true }
      } catch (error) {
        return failure(error)
      }
    },

    /** What Quillmere converts lies in the default folder. All in a chosen one is the user's. */
    clearCache: (): Promise<FolderResult> => ipcAction.cache.clearCacheDirectory(CONFIG.dirs.cacheDir).catch(failure),
  }
}

/** An early release misspelt the name of its own folder. Where that folder really exists, the models are in it. */
async function withSpellingMended(folder: string): Promise<string> {
  const mended = folder.replace('qiullmere', 'quillmere')
  return mended === folder || (await ipcAction.file.exists(folder)) ? folder : mended
}

async function existingCacheFolder(saved: string, fallback: string): Promise<string> {
  // The default folder is made again when it is needed, so its absence is no news.
  if (!saved || saved === fallback) return fallback
  const exists = await ipcAction.file.exists(saved).catch(() => undefined)
  if (exists === false) {
    const body = 'The saved cache directory was not found. Using default location instead.'
    ipcAction.utils.systemNotification({ title: 'Cache Directory Reset', body }).catch(() => {})
  }
  return exists ? saved : fallback
}

/** Fills in and checks the three folders. The main process is told where the models are, unless it knows. */
export async function initFolders(access: ConfigAccess, { dirs, moves }: AppConfig): Promise<void> {
  const { followModelSaveLocation, setModelSaveLocation } = folderActions(access)
  await followModelSaveLocation()
  const saved = access.get()
  access.set({
    modelSaveLocation: (await withSpellingMended(saved.modelSaveLocation)) || dirs.modelLocation,
    audioSaveLocation: movedPath(saved.audioSaveLocation, moves) || dirs.audioLocation,
    cacheLocation: await existingCacheFolder(movedPath(saved.cacheLocation, moves), dirs.cacheDir),
  })
  try {
    await setModelSaveLocation(access.get().modelSaveLocation)
  } catch (error) {
    // A saved folder that the main process refuses would otherwise stop every start from now on.
    if (tryGetErrorMessage(error) !== I18nKey.error.pathNotAllowed) throw error
    await setModelSaveLocation(dirs.modelLocation)
  }
}
