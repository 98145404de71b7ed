import { mkdir } from 'node:fs/promises'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { lookInTurn } from '@main/core/disk-turns'
import { assertDisk, noteDiskOf } from '@main/core/disks'
import { sweepAside } from '@main/core/files'
import { OBS_LOGGER } from '@main/core/logger'
import { tryGetErrorMessage } from '@shared/log/errors'

export async function initFolderTask(): Promise<void> {
  const { appDir, binDir, modelLocation, audioLocation, cacheDir, scriptsDir } = CONFIG.dirs
  const { outputTextDir, outputJsonDir, whisperScriptDir } = CONFIG.whisperCpp
  const folders = [appDir, binDir, modelLocation, cacheDir, scriptsDir, outputTextDir, outputJsonDir]
  try {
    for (const folder of folders) await mkdir(folder, { recursive: true })
    // It lies in the user's Music folder, which may be on a drive that isn't there, or hangs. So nobody waits for it, and
    // who needs it makes it, or says why not.
    const makeFolder = async () => {
      await assertDisk(audioLocation)
      await mkdir(audioLocation, { recursive: true })
      await noteDiskOf(audioLocation)
    }
    void lookInTurn(audioLocation, makeFolder).catch((error) => {
      const context = { audioLocation, error: tryGetErrorMessage(error) }
      OBS_LOGGER.warn({ event: 'init-folder-task', message: 'No folder for recordings yet', context })
    })
    // An unpacking that was killed leaves a few hundred megabytes behind, a transcription its words.
    await Promise.all([binDir, outputJsonDir, ...Object.values(whisperScriptDir)].map((folder) => sweepAside(folder)))
    // The import of a model leaves even more. Nobody waits for that folder, which may lie on a slow disk.
    void sweepAside(configStore.getModelSaveLocation(), Date.now())
  } catch (error) {
    const context = { error: tryGetErrorMessage(error) }
    OBS_LOGGER.error({ event: 'init-folder-task', message: 'Failed to init folder', context })
    throw error
  }
}
