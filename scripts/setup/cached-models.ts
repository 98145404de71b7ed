/*
 * Keeps speech models in the user's cache folder, where several processes may want them at once.
 * Both cached functions give fetchOnce a path and a way to fetch it; a lock folder beside that
 * path lets one process fetch while the others poll. A path that exists counts as complete, so a
 * fetch must not leave a partial result there.
 */
import { existsSync } from 'node:fs'
import { mkdir, rm, stat, utimes } from 'node:fs/promises'
import { dirname } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { FINISHED } from '@main/models/download/failures'
import type { TransferContext, TransferResult } from '@main/models/download/types'
import { downloadModel } from '@main/models/publishers/download-model'
import { errorCode } from '@shared/log/errors'
import { WhisperModelData } from '@shared/models/whisper-models'
import { DownloadResult } from '@shared/types/download'
import { WhisperModel } from '@shared/types/enums'
import { cacheFolder } from './folders.mjs'
import { makeBaseModel } from './packaged-model'

/**
 * The holder touches its lock every 2 s, so one untouched for over 15 s has missed about seven
 * beats and counts as abandoned.
 */
const LOCK_HEARTBEAT_MS = 2000
const LOCK_ABANDONED_MS = 15_000

const settings = { continueDownloads: true, maxRetryAttempts: 2, timeoutSeconds: 60 }

export const cachePathOf = (model: WhisperModel) => cacheFolder('models', WhisperModelData[model].fileName)

/** The model's file in the user's cache folder, fetched as the application would fetch it when it is not there yet. */
export async function cachedWhisperModel(
  model: WhisperModel,
  onProgress?: TransferContext['onProgress'],
): Promise<string> {
  const { url, sizeBytes } = WhisperModelData[model]
  const finalPath = cachePathOf(model)
  await fetchOnce(finalPath, async () => {
    const outcome = await downloadModel({ sources: [url], finalPath, expectedSize: sizeBytes, settings, onProgress })
    const isOutOfReach = outcome.result !== DownloadResult.Finish
    // Only Base can be made locally when its download fails; for other models the failed outcome
    // goes back, and fetchOnce throws its details.
    return isOutOfReach && model === WhisperModel.Base ? makeBaseModel(finalPath).then(() => FINISHED) : outcome
  })
  return finalPath
}

/** The folder of a model that its publisher offers as several files. */
export async function cachedModelFolder(archiveUrl: string, name: string): Promise<string> {
  const folder = cacheFolder('models', name)
  await fetchOnce(folder, () => downloadModel({ sources: [archiveUrl], finalPath: `${folder}.zip`, settings }))
  return folder
}

/** Of several processes that want `path` at once, one fetches it and the others wait. */
export async function fetchOnce(path: string, fetchIt: () => Promise<TransferResult>): Promise<void> {
  const lock = `${path}.lock`
  await mkdir(dirname(path), { recursive: true })
  while (!existsSync(path)) {
    if (!(await takeLock(lock))) continue
    const heartbeat = setInterval(() => utimes(lock, new Date(), new Date()).catch(() => {}), LOCK_HEARTBEAT_MS)
    try {
      // Looks again under the lock, since another process may have finished between the loop's
      // test and takeLock.
      const outcome = existsSync(path) ? undefined : await fetchIt()
      if (outcome && outcome.result !== DownloadResult.Finish) throw new Error(outcome.details)
      return
    } finally {
      clearInterval(heartbeat)
      await rm(lock, { recursive: true, force: true })
    }
  }
}

async function takeLock(lock: string): Promise<boolean> {
  try {
    // Without the recursive option, mkdir fails with EEXIST on an existing folder, so just one
    // contender gets the lock.
    await mkdir(lock)
    return true
  } catch (error) {
    if (errorCode(error) !== 'EEXIST') throw error
    // A lock released before stat counts as fresh: its age is about 0, so the caller sleeps 250 ms
    // and tries again.
    const lastBeat = (await stat(lock).catch(() => undefined))?.mtimeMs ?? Date.now()
    if (Date.now() - lastBeat > LOCK_ABANDONED_MS) await rm(lock, { recursive: true, force: true })
    else await sleep(250)
    return false
  }
}
