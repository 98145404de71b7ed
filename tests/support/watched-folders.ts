import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { runMigrations } from '@main/core/database/migrate'
import { pathAccess } from '@main/core/path-access'
import { globalTranscriptionLimiter as limiter } from '@main/engines/transcription-limiter'
import { transcriptionQueue } from '@main/watch/runs/transcription-queue'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { watchAction } from '@main/watch/watch.action'
import { watchService } from '@main/watch/watch.service'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import type { NewWatchConfig, WatchConfig } from '@shared/types/watch'
import { afterAll, afterEach, beforeAll } from 'vitest'

// Watched folders in a test's own process. Nothing is transcribed: somebody else holds the one slot.

const base = join(dirname(CONFIG.dirs.appDir), 'files')

let slot: number
export const holdSlot = () => {
  slot = limiter.acquireSlot('batch')
}
export const giveSlotBack = () => limiter.releaseSlot(slot)

export const folderOf = (name: string) => join(base, name)

/** Writes a file that holds its own path. */
export const put = (...path: string[]) => writeFileSync(join(base, ...path), path.join())

const tasksIn = (folder: string) =>
  watchTaskDb.findAllBrief().filter(({ filePath }) => filePath.startsWith(folderOf(folder)))

export const statuses = (folder: string) =>
  Object.fromEntries(tasksIn(folder).map(({ fileName, status }) => [fileName, status]))

/** The files in the queue, in the order in which they were found. */
export const waitingIn = (folder: string) =>
  tasksIn(folder)
    .sort((one, other) => one.id - other.id)
    .filter(({ id }) => transcriptionQueue.isInQueue(id))
    .map(({ fileName }) => fileName)

export function askToWatch(name: string, settings: Partial<NewWatchConfig> = {}) {
  const folderPath = folderOf(name)
  return watchAction.configCreate({ folderPath, name, spaceId: 1, whisperParams: defaultWhisperParams, ...settings })
}

export async function watch(name: string, settings?: Partial<NewWatchConfig>): Promise<WatchConfig> {
  mkdirSync(folderOf(name), { recursive: true })
  const answer = await askToWatch(name, settings)
  if (answer.type === 'error') throw new Error(answer.message)
  return answer.value
}

/** For the top of a test file. */
export function startWatching(): void {
  beforeAll(async () => {
    await runMigrations()
    mkdirSync(base)
    pathAccess.remember([base], 'open')
    holdSlot()
    await watchAction.initWatchForSpace(1)
  })
  // Only so many folders can be watched.
  afterEach(async () => {
    for (const { id } of await watchAction.configList()) await watchAction.configDelete(id)
  })
  afterAll(() => watchService.stop())
}
