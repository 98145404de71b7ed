import { constants } from 'node:fs'
import { copyFile, mkdir } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { WhisperModel } from '@shared/types/enums'
import { cachedWhisperModel } from '../../scripts/setup/cached-models'

/** The path of the real Tiny model. The first call on a machine downloads it; the file is shared, so only read it. */
export function tinyModel(): Promise<string> {
  return cachedWhisperModel(WhisperModel.Tiny)
}

/** Puts a copy of the real Tiny model into a model folder, and answers its path there. */
export async function installTinyModel(modelFolder: string): Promise<string> {
  const cached = await tinyModel()
  const installed = join(modelFolder, basename(cached))
  await mkdir(modelFolder, { recursive: true })
  await copyFile(cached, installed, constants.COPYFILE_FICLONE)
  return installed
}
