/*
 * Keeps a JSON record in the model folder of where each whisper model came from.
 * `updateModelLockItem` changes one item and `rescanModelFolder` replaces them all from what lies
 * in the folder. Both write the whole file, so each does its reading and writing within one turn
 * of `writers`; a new caller of `writeModelLock` must do the same.
 */
import { join } from 'node:path'
import { pathExists, writeFileAtomic } from '@main/core/files'
import { KeyedLock } from '@main/core/keyed-lock'
import { readText } from '@main/core/open-folder'
import { errorCode, tryGetErrorMessage } from '@shared/log/errors'
import { MODEL_LOCK_FILE_NAME } from '@shared/models/folder-entries'
import type { ModelSource } from '@shared/models/locations'
import { WhisperModelData } from '@shared/models/whisper-models'
import type { WhisperModel } from '@shared/types/enums'
import type { ActionResult } from '@shared/types/ipc'
import { whisperModelManifestService } from '../manifests/manifest-service'
import { readModelFolder } from './inventory'

const LOCK_VERSION = '1.0.0'
const UNKNOWN_SOURCE: ModelSource = { kind: 'official', url: 'legacy-scan' }

/** Where a whisper model's file came from. It is a record for people: nothing is decided by it. */
export interface ModelLockItem {
  modelId: WhisperModel
  appFileName: string
  sourceUrl: string
  downloadedAt: string
  sourceKind: string
}

/**
 * Keyed by folder. Two updates that read the same old list would otherwise each write it back
 * without the other's item.
 */
const writers = new KeyedLock()

/**
 * `downloadedAt` is the moment this is called, so after a rescan it holds the time of the scan.
 */
export function lockItemOf(modelId: WhisperModel, source: ModelSource): ModelLockItem {
  const appFileName = WhisperModelData[modelId].fileName
  const downloadedAt = new Date().toISOString()
  return { modelId, appFileName, sourceUrl: source.url, downloadedAt, sourceKind: source.kind }
}

/** A lock file that is missing or malformed has no items. */
export async function readModelLock(folder: string): Promise<ModelLockItem[]> {
  const lock = await readText(join(folder, MODEL_LOCK_FILE_NAME))
    .then(JSON.parse)
    .catch(() => undefined)
  // Any version is accepted as long as there is one. Null items are dropped because
  // `updateModelLockItem` destructures each item and would throw on them.
  return lock?.version && Array.isArray(lock.models) ? lock.models.filter(Boolean) : []
}

async function writeModelLock(folder: string, models: ModelLockItem[]): Promise<void> {
  const lock = { version: LOCK_VERSION, updatedAt: new Date().toISOString(), models }
  await writeFileAtomic(join(folder, MODEL_LOCK_FILE_NAME), JSON.stringify(lock, null, 2)).catch((error) => {
    // A shared folder may leave each file to its owner, and a colleague's record then stays as it was.
    if (errorCode(error) !== 'EPERM') throw error
  })
}

export function updateModelLockItem(folder: string, item: ModelLockItem): Promise<void> {
  return writers.run(folder, async () => {
    const items = await readModelLock(folder)
    // The file name identifies an item, so a model that arrives again replaces its record in
    // place. The test for a negative index matters: `with(-1, item)` would overwrite the last
    // item.
    const index = items.findIndex(({ appFileName }) => appFileName === item.appFileName)
    await writeModelLock(folder, index < 0 ? [...items, item] : items.with(index, item))
  })
}

/** Writes the lock file anew from the whisper models that are there. */
export async function rescanModelFolder(folder: string): Promise<ActionResult<{ scanned: number }>> {
  // A missing folder is a success with nothing scanned, and no lock file is written.
  if (!(await pathExists(folder))) return { type: 'success', value: { scanned: 0 } }
  const entries = whisperModelManifestService.getAllModels()
  // Where several manifest entries share a file name, the last one wins, with its first source.
  const sourceOf = (model: WhisperModel) =>
    entries.findLast(({ appFileName }) => appFileName === WhisperModelData[model].fileName)?.sources[0]
  // Failures in here become an error result instead of a rejection, so `deleteModel`, which
  // ignores the result, still succeeds when the record cannot be rewritten.
  try {
    return await writers.run(folder, async () => {
      // Read within the turn: an earlier listing could lack a model recorded meanwhile, and the
      // rewrite would drop it.
      const { models } = await readModelFolder(folder)
      // The old items are not consulted, so the source noted at a manual import gives way to the
      // manifest's or to `UNKNOWN_SOURCE`.
      const items = models.map((model) => lockItemOf(model, sourceOf(model) ?? UNKNOWN_SOURCE))
      await writeModelLock(folder, items)
      return { type: 'success', value: { scanned: items.length } } as const
    })
  } catch (error) {
    return { type: 'error', message: `扫描失败: ${tryGetErrorMessage(error)}` }
  }
}
