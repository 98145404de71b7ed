import { inTransaction } from '@main/core/database/db'
import { forEachAtOnce } from '@main/core/for-each-at-once'
import { limitReading } from '@main/core/same-file'
import { isShortageOver, noteShortage, shortageOf } from '@main/engines/shortage'
import { fileSystemValidator } from '@main/watch/checks/file-system-validator'
import { HeldUp } from '@main/watch/checks/held-up'
import { findWhereabouts, isInPlace, MAY_COME_BACK } from '@main/watch/intake/known-files'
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
// Every half minute, and when settings were saved, `goOnWithWaiting` asks which reasons have ended. `goOnWithTasks` does
// so for a folder that can be used (again): at a start, when its disk or its space is back, when it is resumed. Only then
// is a file tried anew that its disk could not read: the disk may be worn.

const FILES_AT_ONCE = 8
const { Completed, Failed } = WatchTaskStatus

type Look = (task: KnownFile, config: WatchConfig, isFolderBack: boolean) => boolean | Promise<boolean>

async function isFileBack(task: KnownFile): Promise<boolean> {
  // A heard one waits to be cleared away. Once its disk is back, it may be gone, or another one in its place.
  if (task.status === Completed) return !MAY_COME_BACK.includes(await findWhereabouts(task))
  // Whoever tries a file that would fail again tells the user each time.
  return (await isInPlace(task)) === true && (await fileSystemValidator.validateSourceFile(task.filePath)).valid
}

/** Its folder was paused for what all its files need, and is so no longer: see `hasShortage`. */
const hasEndedWithPause = () => true

/** Whether what a task waits for is there. A reason that only a later version knows is left to that. */
const IS_THERE: Record<WaitsFor, Look> = {
  [WaitsFor.File]: isFileBack,
  [WaitsFor.Folder]: (task, _config, isFolderBack) => isFolderBack && isFileBack(task),
  [WaitsFor.ExportFolder]: async (task, config) => (await findExportFault(task, config)) === undefined,
  [WaitsFor.Room]: hasEndedWithPause,
  [WaitsFor.Model]: hasEndedWithPause,
  // No watched file comes from a network's site.
  [WaitsFor.Connection]: isFileBack,
}

export async function goOnWithWaiting(configId: number, isFolderBack = false): Promise<void> {
  const config = watchConfigDb.findById(configId)
  const waiting = watchTaskDb.findWaiting(configId)
  if (!config || waiting.length === 0) return
  fileSystemValidator.forgetExportDirectories()
  const woken: number[] = []
  await forEachAtOnce(waiting, FILES_AT_ONCE, async (task) => {
    if (!(task.waitsFor && (await IS_THERE[task.waitsFor]?.(task, config, isFolderBack)))) return
    if (task.status === Completed) return void handOver(task.id)
    watchTaskDb.resetToPending(task.id)
    announceTask(IpcMainSendType.WatchTaskUpdated, task.id)
    woken.push(task.id)
  })
  transcriptionQueue.enqueueKnown(woken.sort((one, other) => one - other))
}

/** Asks nobody: the user has decided about these files. */
export async function goOnWithTasks(configId: number): Promise<void> {
  await goOnWithWaiting(configId, true)
  await failMissingFiles(configId, true)
  transcriptionQueue.enqueueKnown(watchTaskDb.findPendingIds(configId))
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
  const mayRead = limitReading()
  await forEachAtOnce(watchTaskDb.findPending(configId), FILES_AT_ONCE, async (task) => {
    if ((await isInPlace(task, mayRead)) === false) return faults.set(task.id, new HeldUp(WaitsFor.File))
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

/** Without room or its model, each recording of the folder would fail. Answers whether all of them have to wait. */
export function noteFolderShortage({ waitsFor }: HeldUp, { whisperParams }: WatchConfig): boolean {
  const shortage = shortageOf(waitsFor, whisperParams)
  if (shortage) noteShortage(shortage)
  return shortage !== undefined
}

export async function hasShortage({ id, whisperParams }: WatchConfig): Promise<boolean> {
  const [shortage] = watchTaskDb.findWaiting(id).flatMap(({ waitsFor }) => shortageOf(waitsFor, whisperParams) ?? [])
  return shortage !== undefined && !(await isShortageOver(shortage))
}
