import { forEachAtOnce } from '@main/core/for-each-at-once'
import { fileSystemValidator } from '@main/watch/checks/file-system-validator'
import { marksOf, readFileState } from '@main/watch/intake/file-state'
import { looksUnchanged, NEVER_HEARD_MESSAGES, SHARED_FAULTS } from '@main/watch/intake/known-files'
import { announceTask } from '@main/watch/tables/announce'
import { watchConfigDb } from '@main/watch/tables/watch-config-db'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { I18nKey } from '@shared/i18n/keys'
import { IpcMainSendType } from '@shared/types/ipc'
import { WatchTaskStatus } from '@shared/types/record-status'
import { BUSY_WATCH_TASK_STATUSES } from '@shared/types/watch'
import { handOverLeftover } from './hand-over'
import { failMissingFiles } from './missing-files'
import { watchTaskProcessor } from './task-processor'
import { transcriptionQueue } from './transcription-queue'

const FILES_AT_ONCE = 8
const { Completed, Failed } = WatchTaskStatus
const { exportDirCreateFailed, exportDirNotFolder, exportDirNoPermission, exportDiskFull } = I18nKey.watch.fsErrors
/** The fault of the export folder, which can be on a disk of its own, and of no recording. */
const EXPORT_FAULTS = [exportDirCreateFailed, exportDirNotFolder, exportDirNoPermission, exportDiskFull]

/**
 * Goes on with all that is left to do for a folder that can be used (again), without asking: the user has decided about
 * these files.
 */
export async function goOnWithTasks(configId: number): Promise<void> {
  const unheard = watchTaskDb.findByMessage(configId, [Failed], [...NEVER_HEARD_MESSAGES, ...SHARED_FAULTS])
  await forEachAtOnce(unheard, FILES_AT_ONCE, async (known) => {
    const state = await readFileState(known.filePath).catch(() => undefined)
    const isBack = state && looksUnchanged({ path: known.filePath, size: state.size, ...marksOf(state) }, known)
    if (isBack) waitAgain(known.id)
  })
  await goOnWithExports(configId)
  await failMissingFiles(configId, true)
  transcriptionQueue.enqueueKnown(watchTaskDb.findPendingIds(configId))
  for (const id of watchTaskDb.findAwaitingHandOver(configId)) void handOverLeftover(id)
}

function waitAgain(taskId: number): void {
  watchTaskDb.resetToPending(taskId)
  announceTask(IpcMainSendType.WatchTaskUpdated, taskId)
}

async function goOnWithExports(configId: number): Promise<void> {
  const config = watchConfigDb.findById(configId)
  const held = watchTaskDb.findByMessage(configId, [Failed, Completed], EXPORT_FAULTS)
  if (!config || held.length === 0) return
  const folder = await fileSystemValidator.validateExportDirectory(config.exportPath || config.folderPath, true)
  if (!folder.valid) return
  for (const { id, status } of held) {
    if (status === Completed) void handOverLeftover(id)
    else waitAgain(id)
  }
}

/** The folder's waiting tasks leave the queue and stay as they are, until `goOnWithTasks`. */
export const holdTasks = (configId: number) => transcriptionQueue.recall(watchTaskDb.findPendingIds(configId))

/** Those that run wait as well, and will begin anew. Completes when their runs have ended. */
export async function stopTasks(configId: number): Promise<void> {
  await holdTasks(configId)
  const running = watchTaskDb.findAllBrief({ watchConfigId: configId, status: BUSY_WATCH_TASK_STATUSES })
  await Promise.all(
    running.map(async ({ id }) => {
      await watchTaskProcessor.stopTask(id, 'putOff')
      await transcriptionQueue.waitForRun(id)
    }),
  )
}
