import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { pathExists } from '@main/core/files'
import { I18nKey } from '@shared/i18n/keys'

/**
 * The user may keep the models on a disk that comes and goes. A new folder at its mount point would fill the wrong
 * disk, so only the folder of our own is ever made.
 */
export async function isModelFolderMissing(folder = configStore.getModelSaveLocation()): Promise<boolean> {
  return folder !== CONFIG.dirs.modelLocation && !(await pathExists(folder))
}

export async function assertModelFolder(folder?: string): Promise<void> {
  if (await isModelFolderMissing(folder)) throw new Error(I18nKey.warning.modelFolderMissing)
}
