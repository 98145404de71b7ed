import { ipcAction } from '@renderer/ipc/action'
import { generateCoreMLTag } from '@renderer/store/download/task'
import { getDownloadStoreState } from '@renderer/store/download.store'
import { clearPendingQueueTag } from '../center/pending-tags'

/**
 * A waiting task goes at once; a running one leaves the store when its download has answered that it stopped.
 * A whisper model takes its CoreML encoder along.
 */
export async function cancelDownloads(givenTags: string[]): Promise<void> {
  const { cancelIdMap, actions } = getDownloadStoreState()
  const tags = givenTags.flatMap((tag) => [tag, generateCoreMLTag(tag)])
  actions.removeWaiting(tags)
  tags.forEach(clearPendingQueueTag)
  const cancelIds = tags.flatMap((tag) => cancelIdMap[tag] ?? [])
  if (cancelIds.length > 0) await ipcAction.download.cancel(cancelIds)
}
