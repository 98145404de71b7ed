import { statfs } from 'node:fs/promises'
import { lastChangeOf } from '@main/converter/cache/sound-copies'
import { CONFIG } from '@main/core/config'
import { inTransaction } from '@main/core/database/db'
import { forEachAtOnce } from '@main/core/for-each-at-once'
import { modelPathOf } from '@main/engines/model-path'
import { fileSystemValidator } from '@main/watch/checks/file-system-validator'
import { Obstacle } from '@main/watch/checks/obstacle'
import { isInPlace } from '@main/watch/intake/known-files'
import { announceTask, type Failure } from '@main/watch/tables/announce'
import { watchConfigDb } from '@main/watch/tables/watch-config-db'
import { type KnownFile, watchTaskDb } from '@main/watch/tables/watch-task-db'
import { IpcMainSendType } from '@shared/types/ipc'
import { WaitsFor, WatchTaskStatus } from '@shared/types/record-status'
import type { PreResumeCheckResult, WatchConfig } from '@shared/types/watch'
import { findExportFault, handOver } from './hand-over'
import { transcriptionQueue } from './transcription-queue'

// Why a recording waits, and what wakes it.
//
// A pending task waits for its turn, or with its whole folder. One that can't go on has failed, and keeps the reason in
// `waitsFor`. So does a completed one: its words are still to be exported, or its source to be cleared away.
//
// `goOnWithTasks` asks which reasons have ended. It is called for every folder that can be used (again): at a start, when
// its disk or its space is back, when it is resumed. `goOnWithExports` asks in between, and when settings were saved.

const FILES_AT_ONCE = 8
const { Completed, Failed } = WatchTaskStatus
const { Room, Model } = WaitsFor

async function hasEnded(task: KnownFile, config: WatchConfig): Promise<boolean> {
  // For these its folder was paused, which it is no longer: see `isHeldUp`.
  if (task.waitsFor === Room || task.waitsFor === Model) return true
  if (task.waitsFor === WaitsFor.ExportFolder) return (await findExportFault(task, config)) === undefined
  return (await isInPlace(task)) === true
}

/** Answers the tasks that are pending again. */
async function wake(configId: number, reasons: readonly WaitsFor[]): Promise<number[]> {
  const config = watchConfigDb.findById(configId)
  const waiting = config ? watchTaskDb.findWaiting(configId, reasons) : []
  if (!config || waiting.length === 0) return []
  const woken: number[] = []
  fileSystemValidator.forgetExportDirectories()
  await forEachAtOnce(waiting, FILES_AT_ONCE, async (task) => {
    if (!(await hasEnded(task, config))) return
    if (task.status === Completed) return void handOver(task.id)
    watchTaskDb.resetToPending(task.id)
    announceTask(IpcMainSendType.WatchTaskUpdated, task.id)
    woken.push(task.id)
  })
  return woken
}

/** Asks nobody: the user has decided about these files. They keep their old order. */
export async function goOnWithTasks(configId: number): Promise<void> {
  await wake(configId, Object.values(WaitsFor))
  await failMissingFiles(configId, true)
  transcriptionQueue.enqueueKnown(watchTaskDb.findPendingIds(configId))
}

/** No watcher tells of export folders, which can be on a disk of their own. */
export async function goOnWithExports(configId: number): Promise<void> {
  transcriptionQueue.enqueueKnown(await wake(configId, [WaitsFor.ExportFolder]))
}

/**
 * Fails the folder's pending tasks whose file cannot be used any more, and answers them. The lists show it; a notice for
 * each would be too many. With `onlyGone`, a file that is locked just now waits for its turn.
 */
export async function failMissingFiles(
  configId: number,
  onlyGone = false,
): Promise<PreResumeCheckResult['deletedTasks']> {
  const faults = new Map<number, Failure>()
  await forEachAtOnce(watchTaskDb.findPending(configId), FILES_AT_ONCE, async (task) => {
    if ((await isInPlace(task)) === false) return faults.set(task.id, new Obstacle(WaitsFor.File))
    const source = onlyGone || (await fileSystemValidator.validateSourceFile(task.filePath))
    if (source !== true && !source.valid) faults.set(task.id, source.error)
  })
  const failed = inTransaction(() =>
    [...faults].flatMap(([id, { message: errorMessage, waitsFor }]) => {
      return watchTaskDb.update(id, { status: Failed, errorMessage, waitsFor }) ?? []
    }),
  )
  void transcriptionQueue.recall([...faults.keys()])
  for (const { id } of failed) announceTask(IpcMainSendType.WatchTaskUpdated, id)
  return failed.map(({ id, fileName }) => ({ id, fileName }))
}

// Without room or its model, each recording of a folder would fail. The folder is paused at the first, and tried again
// when there is more than there was then.

/** Bytes on the disk where sound is prepared, or the time at which the model's file came; 0 without one. */
const AMOUNTS = {
  [Room]: async () => {
    const { bavail, bsize } = await statfs(CONFIG.dirs.cacheDir)
    return bavail * bsize
  },
  [Model]: async ({ whisperParams }: WatchConfig) => lastChangeOf(modelPathOf(whisperParams)),
}
const SHARED = [Room, Model] as const
/** So much more room is worth another try. */
const MORE_BYTES = 500 * 2 ** 20

/** What was too little for a folder. After a start, nobody knows. */
const tooLittle = new Map<number, Partial<Record<WaitsFor, number>>>()

/** Answers whether all its recordings have to wait. */
export async function noteObstacle(config: WatchConfig, reason: WaitsFor): Promise<boolean> {
  if (reason !== Room && reason !== Model) return false
  const amount = await AMOUNTS[reason](config).catch(() => 0)
  tooLittle.set(config.id, { [reason]: amount + (reason === Room ? MORE_BYTES : 0) })
  return true
}

/** For new settings. */
export const forgetObstacle = (configId: number) => tooLittle.delete(configId)

export async function isHeldUp(config: WatchConfig): Promise<boolean> {
  for (const reason of SHARED) {
    if (watchTaskDb.findWaiting(config.id, [reason]).length === 0) continue
    const amount = await AMOUNTS[reason](config).catch(() => 0)
    if (amount <= (tooLittle.get(config.id)?.[reason] ?? 0)) return true
  }
  return false
}
