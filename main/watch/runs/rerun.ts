import { waitForFileStable } from '@main/watch/intake/file-state'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { WatchTaskStatus } from '@shared/types/record-status'
import { transcriptionQueue } from './transcription-queue'

/** For a recording that goes on. If the application ends meanwhile, the task waits as every other. */
export async function rerunOnceStill(taskId: number, filePath: string): Promise<void> {
  const isWaiting = () => {
    const task = watchTaskDb.findById(taskId)
    return task?.status === WatchTaskStatus.Pending && !task.deleted
  }
  while (isWaiting()) {
    const outcome = await waitForFileStable(filePath)
    if (outcome === 'ended') return
    // The queue says why a file cannot be read.
    if (outcome !== 'restless' && isWaiting()) return transcriptionQueue.enqueue(taskId)
  }
}
