import { mkdir } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { isAnswering } from '@main/core/disk-turns'
import { isDiskAway, noteDiskOf } from '@main/core/disks'
import { pathExists } from '@main/core/files'
import { hold } from '@main/core/open-folder'
import { belowChosen } from '@main/core/real-location'
import { I18nKey } from '@shared/i18n/keys'

/**
 * The user may keep the models on a disk that comes and goes. A new folder at its mount point would fill the wrong
 * disk, so only the folder of our own is ever made.
 */
export async function isModelFolderMissing(folder = configStore.getModelSaveLocation()): Promise<boolean> {
  if (folder === CONFIG.dirs.modelLocation) return false
  if (!(await isAnswering(folder)) || !(await pathExists(folder)) || (await isDiskAway(folder))) return true
  await noteDiskOf(folder)
  return false
}

export async function assertModelFolder(folder?: string): Promise<void> {
  if (await isModelFolderMissing(folder)) throw new Error(I18nKey.warning.modelFolderMissing)
}

/** `use` gets a path to the open folder, made where it is missing. In the model folder, no link of others leads there. */
export async function insideModelPlace<Result>(
  folder: string,
  use: (place: string) => Promise<Result>,
): Promise<Result> {
  if (!(await pathExists(folder))) {
    await insideModelPlace(dirname(folder), (place) => mkdir(join(place, basename(folder)), { recursive: true }))
  }
  const path = belowChosen(configStore.getModelSaveLocation(), folder)
  return hold(path, ({ place }) => use(place), { isGuarded: true })
}
