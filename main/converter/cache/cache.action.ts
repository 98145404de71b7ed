/*
 * Checks, creates, measures and empties the cache folder. Every path first goes through
 * pathAccess, which may refuse it by throwing. Emptying touches only the default cache folder:
 * `clear` settles the cases where nothing may be removed, then `empty` works through the held
 * folder and spares what audioCacheManager still needs. Most failures come back as a result, but
 * ensureCacheDirectory throws.
 */
import { mkdir, readdir, stat } from 'node:fs/promises'
import { join, relative } from 'node:path'
import { CONFIG } from '@main/core/config'
import { configStore } from '@main/core/config-store'
import { isInside, pathExists, writeProbe } from '@main/core/files'
import { OBS_LOGGER } from '@main/core/logger'
import { type OperationCollector, observeOperation } from '@main/core/observe'
import { holdFolder } from '@main/core/open-folder'
import { pathAccess } from '@main/core/path-access'
import { removeTree } from '@main/core/remove'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { audioCacheManager } from './audio-cache-manager'

const { cacheNotAFolder, cacheHoldsModels } = I18nKey.settings.general

/**
 * With `success` false, `filesDeleted` may still be set: it then tells how many entries went
 * before or despite the errors listed in `error`.
 */
interface ClearResult {
  success: boolean
  filesDeleted?: number
  error?: string
}

/** The cache folder of the settings. */
export class CacheAction {
  /**
   * Has a side effect: a folder that does not exist yet is created, and being able to create it
   * counts as valid without a write test.
   */
  async validateDirectory(dirPath: string): Promise<{ valid: boolean; error?: string }> {
    try {
      const folder = pathAccess.assertUsableFolder(dirPath)
      if (!(await pathExists(folder))) await mkdir(folder, { recursive: true })
      else if (!(await stat(folder)).isDirectory()) return { valid: false, error: cacheNotAFolder }
      else if (!(await isWritable(folder))) return { valid: false, error: 'Directory is not writable' }
      return { valid: true }
    } catch (cause) {
      const error = tryGetErrorMessage(cause)
      const message = 'Failed to validate directory'
      OBS_LOGGER.error({ event: 'cache.validate-directory-failed', message, context: { dirPath }, extra: { error } })
      return { valid: false, error }
    }
  }

  ensureCacheDirectory(dirPath: string): Promise<void> {
    return observeOperation({
      event: 'cache.ensure-directory',
      context: { dirPath },
      handler: async (operation) => {
        try {
          const folder = pathAccess.assertUsableFolder(dirPath)
          // A recursive mkdir answers the first folder it had to create, or undefined when all of
          // them existed.
          const created = (await mkdir(folder, { recursive: true })) !== undefined
          operation.end({ status: 'success', message: 'Ensure cache directory', context: { created } })
        } catch (cause) {
          const error = tryGetErrorMessage(cause)
          operation.end({ status: 'fail', message: 'Ensure cache directory failed', extra: { error } })
          // Thrown again after the operation is ended, so that a caller cannot go on without the
          // folder.
          throw new Error(`Failed to create cache directory: ${error}`)
        }
      },
    })
  }

  /** The folder itself stays. A folder inside it counts as one file. */
  clearCacheDirectory(dirPath: string): Promise<ClearResult> {
    return observeOperation({
      event: 'cache.clear-directory',
      context: { dirPath },
      // The returns in `clear` and `empty` have each ended the operation already; this catch ends
      // it for whatever was thrown instead.
      handler: (operation) =>
        clear(dirPath, operation).catch((cause) => {
          const error = tryGetErrorMessage(cause)
          operation.end({ status: 'fail', message: 'Failed to clear cache directory', extra: { error } })
          return { success: false, error }
        }),
    })
  }

  /** In bytes. */
  async getCacheSize(dirPath: string): Promise<number> {
    try {
      const folder = pathAccess.assertUsableFolder(dirPath)
      // Zero stands for a missing path, for something that is not a folder and for an empty
      // folder; the catch below answers it for failures too.
      return (await pathExists(folder)) && (await stat(folder)).isDirectory() ? await sizeOf(folder) : 0
    } catch {
      OBS_LOGGER.error({ event: 'cache.get-size-failed', message: 'Failed to get cache size', context: { dirPath } })
      return 0
    }
  }
}

export const cacheAction = new CacheAction()

async function clear(dirPath: string, operation: OperationCollector): Promise<ClearResult> {
  const refuse = (error: string) => {
    operation.end({ status: 'fail', message: error })
    return { success: false, error }
  }
  const folder = pathAccess.assertUsableFolder(dirPath)
  if (!(await pathExists(folder))) {
    operation.end({ status: 'success', message: 'Cache directory not found, skip clear', context: { filesDeleted: 0 } })
    return { success: true, filesDeleted: 0 }
  }
  if (!(await stat(folder)).isDirectory()) return refuse(cacheNotAFolder)
  // All that we convert lies in the default folder. What lies in another one is the user's.
  if (folder !== CONFIG.dirs.cacheDir) {
    operation.end({ status: 'success', message: 'Chosen folder left alone', context: { filesDeleted: 0 } })
    return { success: true, filesDeleted: 0 }
  }
  // Models saved below the cache folder would be deleted along with it, so the whole clearing is
  // refused.
  if (isInside(folder, configStore.getModelSaveLocation())) return refuse(cacheHoldsModels)
  return holdFolder(folder, (place) => empty(folder, place, operation))
}

/** `place` leads to the open folder. */
async function empty(folder: string, place: string, operation: OperationCollector): Promise<ClearResult> {
  let filesDeleted = 0
  const errors: string[] = []
  // Removal goes through `place`, so the needed paths must be rewritten to start there or none
  // would compare equal. With folder "/c" and place "/p", "/c/a/b.wav" becomes "/p/a/b.wav".
  const needed = (await audioCacheManager.listNeeded()).map((file) => join(place, relative(folder, file)))
  for (const name of await readdir(place)) {
    // Errors are gathered for each entry, so one that cannot be removed does not keep the rest
    // from being cleared.
    await removeExcept(needed, join(place, name)).then(
      (isGone) => isGone && filesDeleted++,
      (error) => errors.push(`${name}: ${tryGetErrorMessage(error)}`),
    )
  }
  const context = { filesDeleted }
  if (errors.length > 0) {
    operation.end({
      status: 'fail',
      message: 'Clear cache directory completed with errors',
      context,
      extra: { errors },
    })
    return { success: false, error: errors.join('; '), filesDeleted }
  }
  operation.end({ status: 'success', message: 'Cleared cache directory', context })
  return { success: true, filesDeleted }
}

/** Answers whether all of it is gone. */
async function removeExcept(needed: string[], path: string): Promise<boolean> {
  if (needed.includes(path)) return false
  // A folder that holds a needed file is walked instead of removed. If "d" holds "keep.wav", which
  // is needed, and "old.wav", then "old.wav" goes, "d" stays, and nothing is added to the count.
  // An error inside stops the walk of that folder and is reported under its top entry's name.
  if (needed.some((file) => isInside(path, file))) {
    for (const name of await readdir(path)) await removeExcept(needed, join(path, name))
    return false
  }
  await removeTree(path)
  return true
}

/**
 * Tries a real write, and any failure of it means no.
 */
async function isWritable(folder: string): Promise<boolean> {
  return writeProbe(join(folder, '.write-test'), 'test').then(
    () => true,
    () => false,
  )
}

/**
 * A link to a folder is not followed, because its entry is not a directory itself, so links cannot
 * make this run in circles. A file that vanishes between readdir and stat makes the whole sum
 * fail, and getCacheSize then answers 0.
 */
async function sizeOf(folder: string): Promise<number> {
  let total = 0
  for (const entry of await readdir(folder, { withFileTypes: true })) {
    const path = join(folder, entry.name)
    total += entry.isDirectory() ? await sizeOf(path) : (await stat(path)).size
  }
  return total
}
