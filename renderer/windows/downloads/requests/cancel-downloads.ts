import { ipcAction } from '@renderer/ipc/action'
import { getDownloadStoreState } from '@renderer/store/download.store'

/** Only asks. A task leaves the store when its download has answered that it stopped. */
export async function cancelDownloads(tags: string[]): Promise<void> {
  const { cancelIdMap } = getDownloadStoreState()
  const cancelIds = tags.flatMap((tag) => cancelIdMap[tag] ?? [])
  if (cancelIds.length > 0) await ipcAction.download.cancel(cancelIds)
}
