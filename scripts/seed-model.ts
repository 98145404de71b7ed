// Leaves the Tiny model in a new data folder, so that a newcomer can transcribe at once. It tries once for each
// data folder: after that, the models in it are the user's business.

import { constants, existsSync } from 'node:fs'
import { copyFile } from 'node:fs/promises'
import { join } from 'node:path'
import { writeAside, writeFileAtomic } from '@main/core/files'
import { tryGetErrorMessage } from '@shared/log/errors'
import { formatFileSize } from '@shared/models/manifest'
import { WhisperModelData } from '@shared/models/whisper-models'
import type { DownloadProgress } from '@shared/types/download'
import { WhisperModel } from '@shared/types/enums'
import { cachedWhisperModel } from './setup/cached-models'
import { userDataFolder } from './setup/folders.mjs'

const BAR_WIDTH = 30

const dataFolder = join(userDataFolder(), 'data')
const target = join(dataFolder, 'models', WhisperModelData.Tiny.fileName)
const { isTTY } = process.stdout
let shownQuarter = -1

/** A terminal gets one line that fills up; a log gets a line for each quarter. */
function showProgress({ percentage, downloadedBytes }: DownloadProgress): void {
  const quarter = Math.floor(percentage / 25)
  if (!isTTY && quarter === shownQuarter) return
  shownQuarter = quarter
  const bar = '#'.repeat(Math.round((percentage / 100) * BAR_WIDTH)).padEnd(BAR_WIDTH, '-')
  const line = `Fetching the Tiny speech model [${bar}] ${percentage}% (${formatFileSize(downloadedBytes)})`
  process.stdout.write(isTTY ? `\r\x1b[K${line}` : `${line}\n`)
}

async function seed(): Promise<string> {
  try {
    if (process.env.HTTPS_PROXY || process.env.https_proxy) {
      const { EnvHttpProxyAgent, setGlobalDispatcher } = await import('undici')
      setGlobalDispatcher(new EnvHttpProxyAgent())
    }
    const cached = await cachedWhisperModel(WhisperModel.Tiny, showProgress)
    await writeAside(target, (aside) => copyFile(cached, aside, constants.COPYFILE_FICLONE))
    return 'The Tiny speech model is ready.'
  } catch (error) {
    const reason = tryGetErrorMessage(error).replace(/\s+/g, ' ')
    return `The Tiny speech model could not be fetched (${reason}). Download a model in the settings when you can.`
  }
}

const wasUsedBefore = existsSync(join(dataFolder, 'media-note.db'))
if (!wasUsedBefore && !existsSync(target)) {
  const outcome = await seed()
  console.log(isTTY ? `\r\x1b[K${outcome}` : outcome)
}
await writeFileAtomic(join(dataFolder, '.first-model'), '')
