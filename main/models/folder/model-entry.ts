import { readdir } from 'node:fs/promises'
import type { Held } from '@main/core/open-folder'
import { removeTree } from '@main/core/remove'
import { PUBLISHED_MODELS } from '@shared/models/publishers'
import { SHERPA_ONNX_REQUIRED_FILES } from '@shared/models/required-files'
import { OpusMTModelData } from '@shared/translation/opus-mt'
import { CHECKPOINT_TEXTS, CHECKPOINT_WEIGHTS } from '../publishers/whisper-to-ggml'

/** One of these lies in each folder of a model, whole or not. */
const IN_MODELS = new Set([
  ...PUBLISHED_MODELS.flatMap(({ files }) => files.map(({ name }) => name)),
  ...SHERPA_ONNX_REQUIRED_FILES.flat(),
  ...OpusMTModelData.keys(),
])
const IN_COREML_MODELS = /\.(mil|mlmodel)$/
/** Nothing else lies in the folder of a download in parts. */
const IN_PARTS = new Set([...IN_MODELS, 'tokenizer', ...CHECKPOINT_TEXTS, CHECKPOINT_WEIGHTS])

/**
 * Whether an open folder is the model whose name it bears. Who may write to the model folder, too, can give that name to
 * a private folder of the user's, but can put nothing into it.
 */
export async function isModelFolder({ place, isOpenToOthers }: Held, name: string): Promise<boolean> {
  if (!isOpenToOthers) return true
  const files = (await readdir(place, { recursive: true })).map((file) => file.replace(/\.part(\.json)?$/, ''))
  if (name.endsWith('.parts')) return files.every((file) => IN_PARTS.has(file))
  return files.length === 0 || files.some((file) => IN_MODELS.has(file) || IN_COREML_MODELS.test(file))
}

/** Answers false for a folder that is something else, and stays. */
export const removeModelEntry = (path: string): Promise<boolean> =>
  removeTree(path, (folder) => isModelFolder(folder, path))
