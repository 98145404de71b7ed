import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { BUSY_WATCH_TASK_STATUSES } from '@shared/types/watch'
import { watchTaskProcessor } from './task-processor'
import { transcriptionQueue } from './transcription-queue'

/** The folder's waiting tasks leave the queue and stay as they are, until `goOnWithTasks`. */
export const holdTasks = (configId: number) => transcriptionQueue.recall(watchTaskDb.findPendingIds(configId))

/** Those that run wait as well, and will go on from where they were. Completes when their runs have ended. */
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
