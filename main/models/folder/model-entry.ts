import { readdir } from 'node:fs/promises'
import { dirname } from 'node:path'
import { isSharedFolder, removeTree } from '@main/core/open-folder'

/** One of these lies in each folder of a model, whole or not. */
const MODEL_FILE = /\.(onnx|onnx\.data|safetensors|mil|mlmodel|part)$|^(tokens\.txt|config\.json)$/

/**
 * Whether what bears a model's name is one. Who may write to the model folder, too, can give that name to a private
 * folder of the user's, but can put nothing into it.
 */
export async function isModelEntry(path: string): Promise<boolean> {
  const names = await readdir(path, { recursive: true }).catch((): string[] => [])
  if (names.length === 0 || !(await isSharedFolder(dirname(path)))) return true
  return names.some((name) => MODEL_FILE.test(name))
}

export async function removeModelEntry(path: string): Promise<void> {
  if (await isModelEntry(path)) await removeTree(path)
}
