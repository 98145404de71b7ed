import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { MODEL_ENTRIES } from '@shared/models/folder-entries'
import { isWhisperModel } from '@shared/models/whisper-models'
import { modelUse } from '../model-use'
import { rescanModelFolder } from './lock-file'

/** Deletes a model of any family, with its encoder and unfinished downloads. It returns only when all of it is gone. */
export async function deleteModel(folder: string, model: string): Promise<void> {
  const entries = MODEL_ENTRIES.get(model)
  if (!entries) throw new Error(`Unknown model: ${model}`)
  modelUse.assertIdle(model)
  for (const name of entries) await rm(join(folder, name), { recursive: true, force: true })
  if (isWhisperModel(model)) await rescanModelFolder(folder)
}
