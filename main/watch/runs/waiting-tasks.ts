import { forEachAtOnce } from '@main/core/for-each-at-once'
import { marksOf, readFileState } from '@main/watch/intake/file-state'
import { looksUnchanged, NEVER_HEARD_MESSAGES } from '@main/watch/intake/known-files'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { handOverLeftover } from './hand-over'
import { failMissingFiles } from './missing-files'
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
export function holdTasks(configId: number): void {
  transcriptionQueue.removeAll(new Set(watchTaskDb.findPendingIds(configId)))
}
