import { join } from 'node:path'
import { pathExists } from '@main/core/files'
import { hold } from '@main/core/open-folder'
import { MODEL_ENTRIES } from '@shared/models/folder-entries'
import { isWhisperModel } from '@shared/models/whisper-models'
import { modelUse } from '../model-use'
import { rescanModelFolder } from './lock-file'
import { removeModelEntry } from './model-entry'
import { assertModelFolder } from './model-location'

/** Deletes a model of any family, with its encoder and unfinished downloads. It returns only when all of it is gone. */
export async function deleteModel(folder: string, model: string): Promise<void> {
  const entries = MODEL_ENTRIES.get(model)
  if (!entries) throw new Error(`Unknown model: ${model}`)
  modelUse.assertIdle(model)
  await assertModelFolder(folder)
  if (!(await pathExists(folder))) return
  await hold(folder, async ({ place }) => {
    for (const name of entries) await removeModelEntry(join(place, name))
  })
  if (isWhisperModel(model)) await rescanModelFolder(folder)
}
