import { constants, existsSync, readdirSync } from 'node:fs'
import { copyFile } from 'node:fs/promises'
import { join } from 'node:path'
import { ASIDE_NAME, writeAside, writeFileAtomic } from '@main/core/files'
import { tryGetErrorMessage } from '@shared/log/errors'
import { formatFileSize } from '@shared/models/manifest'
import { WhisperModelData } from '@shared/models/whisper-models'
import { WhisperModel } from '@shared/types/enums'
import { cachedWhisperModel, cachePathOf } from './cached-models'
import { userDataFolder } from './folders.mjs'
import { say, step } from './steps.mjs'

const FIRST_MODELS = [WhisperModel.Tiny, WhisperModel.Base] as const
type FirstModel = (typeof FIRST_MODELS)[number]

let first: Promise<FirstModel | undefined> | undefined

/**
 * The smallest model that can be had, once it lies in the user's cache folder: Tiny, or Base where Tiny's publisher is
 * out of reach; none where neither can be fetched, or should not be.
 */
export function firstModel(): Promise<FirstModel | undefined> {
  first ??= fetchFirst()
  return first
}

/** Sends what this process fetches through the proxy that the environment names. */
export async function followProxy(): Promise<void> {
  if (!process.env.HTTPS_PROXY && !process.env.https_proxy) return
  const { EnvHttpProxyAgent, setGlobalDispatcher } = await import('undici')
  setGlobalDispatcher(new EnvHttpProxyAgent())
}

async function fetchFirst(): Promise<FirstModel | undefined> {
  const kept = FIRST_MODELS.find((model) => existsSync(cachePathOf(model)))
  if (kept || process.env.QM_SKIP_FIRST_MODEL === '1') return kept
  await followProxy()
  for (const model of FIRST_MODELS) {
    try {
      await step(`Fetching the speech model ${model}`, (report) =>
        cachedWhisperModel(model, ({ percentage, downloadedBytes }) =>
          report(`${percentage}% (${formatFileSize(downloadedBytes)})`),
        ),
      )
      return model
    } catch (error) {
      say(`${model} could not be fetched: ${tryGetErrorMessage(error).split('\n')[0]}`)
    }
  }
  say('Quillmere starts without a speech model. Download one in the settings when you can.')
  return undefined
}

/** A first start that was cut off, or found the disk full, leaves the folder without a model. */
const holdsModels = (folder: string) => existsSync(folder) && readdirSync(folder).some((name) => !ASIDE_NAME.test(name))

const markOf = (dataFolder: string) => join(dataFolder, '.first-model')

/**
 * Leaves a model in a new data folder, so that a newcomer can transcribe at once. It tries once for each data folder:
 * after that, the models in it are the user's business.
 */
export async function seedFirstModel(): Promise<void> {
  const dataFolder = join(userDataFolder(), 'data')
  if (process.env.QM_SKIP_FIRST_MODEL === '1' || existsSync(markOf(dataFolder))) return
  const models = join(dataFolder, 'models')
  const wasUsedBefore = existsSync(join(dataFolder, 'media-note.db')) || holdsModels(models)
  const model = wasUsedBefore ? undefined : await firstModel()
  if (model) {
    const target = join(models, WhisperModelData[model].fileName)
    await writeAside(target, (aside) => copyFile(cachePathOf(model), aside, constants.COPYFILE_FICLONE))
  }
  await writeFileAtomic(markOf(dataFolder), '')
}
