/*
 * Detects and removes model folders in a retired format. The check and the cleanup are separate
 * operations with different tests: the check wants a current model name with the complete set of
 * files, while the cleanup is content with one telltale file, or with one of the oldest folder
 * names. The cleanup can therefore remove folders that the check does not report.
 */
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { pathExists } from '@main/core/files'
import { observeOperation } from '@main/core/observe'
import { errorCode, tryGetErrorMessage } from '@shared/log/errors'
import { AllSherpaModel } from '@shared/models/streaming-models'
import { removeModelEntry } from './model-entry'

// Earlier versions kept their streaming models in the NCNN format, which no engine of ours reads any more.

const NCNN_NETWORKS = ['encoder', 'decoder', 'joiner'].map((network) => `${network}_jit_trace-pnnx.ncnn`)
/**
 * Seven names: a `.param` and a `.bin` for each of the three networks, and the token list.
 */
const NCNN_FILES = [...NCNN_NETWORKS.flatMap((network) => [`${network}.param`, `${network}.bin`]), 'tokens.txt']

/**
 * For these the name is enough, and the cleanup does not look for NCNN files inside.
 */
const OLDEST_MODEL_FOLDERS = [
  'sherpa-ncnn-zipformer-multi-zh-hans-2023-9-2',
  'sherpa-ncnn-zipformer-zh-2023-10-24',
  'sherpa-ncnn-zipformer-en-2023-06-26',
  'sherpa-ncnn-zipformer-fr-2023-04-14',
]

/**
 * A plain file, or a folder that cannot be read, counts as empty and so is not taken for a legacy
 * model.
 */
const namesIn = (folder: string) => readdir(folder).catch((): string[] => [])
/**
 * Looser than `NCNN_FILES`, so that remains of a broken download count too:
 * `encoder_jit_trace-pnnx.ncnn.param.part` matches through the network's name.
 */
const isNcnnFile = (name: string) =>
  /\.ncnn\.(param|bin)$/.test(name) || NCNN_NETWORKS.some((network) => name.includes(network))

/**
 * All seven files must be there under their exact names.
 */
export async function hasNCNNFiles(folder: string): Promise<boolean> {
  const names = await namesIn(folder)
  return NCNN_FILES.every((file) => names.includes(file))
}

/** Fails for a folder that cannot be read: "none found" would end the question for good. */
export function checkLegacyNCNNModels(modelPath: string): Promise<boolean> {
  return observeOperation({
    event: 'file.legacy-ncnn.check',
    context: { modelPath },
    handler: async (collector) => {
      const entries = await readdir(modelPath).catch((error) => {
        // A missing folder is an ordinary answer, kept as undefined so that the closing message
        // can differ from that for a folder without legacy models.
        if (errorCode(error) === 'ENOENT') return undefined
        collector.addMessage('Legacy NCNN check failed')
        throw error
      })
      for (const legacyModel of AllSherpaModel) {
        // The name is tested first, so only folders that are listed get read. Without a listing
        // every model is skipped.
        if (!entries?.includes(legacyModel) || !(await hasNCNNFiles(join(modelPath, legacyModel)))) continue
        collector.end({ status: 'success', message: 'Legacy NCNN model found', context: { legacyModel } })
        return true
      }
      const message = entries ? 'No legacy NCNN models found' : 'Model directory not found'
      collector.end({ status: 'success', message })
      return false
    },
  })
}

/**
 * Only folders that bear a model's name go: users keep other things here too. One that cannot be removed is noted and
 * passed over. Files directly in the model folder always stay.
 */
export function cleanupLegacyModels(modelPath: string): Promise<void> {
  return observeOperation({
    event: 'file.legacy-ncnn.cleanup',
    context: { modelPath },
    handler: async (collector) => {
      if (!(await pathExists(modelPath))) {
        return collector.end({ status: 'success', message: 'Model directory not found' })
      }
      const entries = await readdir(modelPath).catch((error) => {
        collector.addMessage('Legacy model cleanup failed')
        throw error
      })
      const counts = { cleanedCount: 0, knownLegacyCount: 0, detectedLegacyCount: 0, errorCount: 0 }
      for (const name of entries) {
        const isKnown = OLDEST_MODEL_FOLDERS.includes(name)
        const isModel = isKnown || AllSherpaModel.some((model) => model === name)
        // A name shared with a current model is not enough, since that folder may hold the model
        // in its present format. Only an NCNN file inside marks it as old.
        if (!isModel || (!isKnown && !(await namesIn(join(modelPath, name))).some(isNcnnFile))) continue
        try {
          // False means that the folder proved to be something else and stayed. It enters neither
          // the cleaned nor the error count.
          if (!(await removeModelEntry(join(modelPath, name)))) continue
          // Counted only after the removal, so `cleanedCount` is the sum of the known and the
          // detected ones.
          counts.cleanedCount++
          counts[isKnown ? 'knownLegacyCount' : 'detectedLegacyCount']++
        } catch (error) {
          counts.errorCount++
          collector.addExtra({ lastError: tryGetErrorMessage(error), lastErrorDir: name })
        }
      }
      // `totalFiles` counts everything listed in the folder, also what was passed over.
      const context = { ...counts, totalFiles: entries.length }
      collector.end({ status: 'success', message: 'Legacy model cleanup completed', context })
    },
  })
}
