import { forEachAtOnce } from '@main/core/for-each-at-once'
import { marksOf, readFileState } from '@main/watch/intake/file-state'
import { looksUnchanged, NEVER_HEARD_MESSAGES } from '@main/watch/intake/known-files'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { BUSY_WATCH_TASK_STATUSES } from '@shared/types/watch'
import { handOverLeftover } from './hand-over'
import { failMissingFiles } from './missing-files'
import { watchTaskProcessor } from './task-processor'
import { transcriptionQueue } from './transcription-queue'

const FILES_AT_ONCE = 8

/**
 * Goes on with all that is left to do for a folder that can be used (again), without asking: the user has decided about
 * these files.
 */
export async function goOnWithTasks(configId: number): Promise<void> {
  const gone = watchTaskDb.findFailed(configId, NEVER_HEARD_MESSAGES)
  await forEachAtOnce(gone, FILES_AT_ONCE, async (known) => {
    const state = await readFileState(known.filePath).catch(() => undefined)
    const isBack = state && looksUnchanged({ path: known.filePath, size: state.size, ...marksOf(state) }, known)
    if (isBack) watchTaskDb.resetToPending(known.id)
  })
  await failMissingFiles(configId)
  for (const id of watchTaskDb.findPendingIds(configId)) transcriptionQueue.enqueue(id)
  for (const id of watchTaskDb.findAwaitingHandOver(configId)) void handOverLeftover(id)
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
