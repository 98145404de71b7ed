import { join } from 'node:path'
import { usedBytes } from '@main/core/free-space'
import { MODEL_ENTRIES } from '@shared/models/folder-entries'
import { ONNX_FOLDER_NAME, OpusMTFileName, OpusMTModelData, OpusMTType, toModelKey } from '@shared/translation/opus-mt'

const SPEECH = [...MODEL_ENTRIES].map(([model, names]) => ({
  model,
  files: names.filter((name) => /\.parts?$/.test(name)),
}))

/** Their weights are several files, so one that is whole may wait for the others. */
const TRANSLATION = [...OpusMTModelData.keys()].flatMap((model) =>
  Object.values(OpusMTType).map((type) => ({
    model: toModelKey({ model, type }),
    files: Object.values(OpusMTFileName[type])
      .flatMap((name) => [name, `${name}.part`])
      .map((name) => join(ONNX_FOLDER_NAME, model, ONNX_FOLDER_NAME, name)),
  })),
)

/**
 * What lies there of models that are not whole, in bytes, by the model's id or, of a translation model, its key. Whole
 * translation models are in it too: only the inventory tells them apart.
 */
export async function readUnfinishedDownloads(folder: string): Promise<Record<string, number>> {
  const found = await Promise.all(
    [...SPEECH, ...TRANSLATION].map(async ({ model, files }): Promise<[string, number]> => {
      const sizes = await Promise.all(files.map((name) => usedBytes(join(folder, name))))
      return [model, sizes.reduce((sum, size) => sum + size, 0)]
    }),
  )
  return Object.fromEntries(found.filter(([, bytes]) => bytes > 0))
}
