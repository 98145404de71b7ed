import { waitForFileStable } from '@main/watch/intake/file-state'
import { watchConfigDb } from '@main/watch/tables/watch-config-db'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { WatchTaskStatus } from '@shared/types/record-status'
import { transcriptionQueue } from './transcription-queue'

/** For a recording that goes on. If the application or the folder's work ends meanwhile, the task waits as every other. */
export async function rerunOnceStill(taskId: number, filePath: string): Promise<void> {
  const isWaiting = () => {
    const task = watchTaskDb.findById(taskId)
    return task?.status === WatchTaskStatus.Pending && !task.deleted && watchConfigDb.isAtWork(task.watchConfigId)
  }
  while (isWaiting()) {
    const outcome = await waitForFileStable(filePath)
    if (outcome === 'ended') return
    // The queue says why a file cannot be read.
    if (outcome !== 'restless' && isWaiting()) return transcriptionQueue.enqueue(taskId)
  }
}
