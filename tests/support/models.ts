import { constants, existsSync } from 'node:fs'
import { copyFile, mkdir } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { tryGetErrorMessage } from '@shared/log/errors'
import { WhisperModel } from '@shared/types/enums'
import type { TestContext } from 'vitest'
import { cachedModelFolder, cachedWhisperModel } from '../../scripts/setup/cached-models'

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

/**
 * The folder of a model too large to keep in the repository, given by its config: from `QM_TEST_MODELS`, else from its
 * publisher. Where neither can be had, the running test is skipped with the reason.
 */
export async function auxiliaryModel(
  { appDirName, sources: [archiveUrl = ''] }: { appDirName: string; sources: string[] },
  test: Pick<TestContext, 'skip'>,
): Promise<string> {
  const atHand = process.env.QM_TEST_MODELS && join(process.env.QM_TEST_MODELS, appDirName)
  if (atHand && existsSync(atHand)) return atHand
  return cachedModelFolder(archiveUrl, appDirName).catch((error) =>
    test.skip(`${appDirName} is not in QM_TEST_MODELS and could not be downloaded: ${tryGetErrorMessage(error)}`),
  )
}
