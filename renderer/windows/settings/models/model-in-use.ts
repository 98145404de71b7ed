import { ipcAction } from '@renderer/ipc/action'
import { getDownloadStoreState } from '@renderer/store/download.store'
import { useTaskStore } from '@renderer/store/tasks.store'

/**
 * Without a model: whether any is in use. The main process knows what its engines and downloads hold right now; only
 * this window knows what waits in its queue, and what it is unpacking.
 */
export async function checkModelInUse(model?: string): Promise<boolean> {
  const { waitingTasks, runningTasks } = useTaskStore.getState()
  const needed = [
    ...[...waitingTasks, ...runningTasks].map(({ params }) => params.model),
    ...getDownloadStoreState().running.map(({ tag }) => tag),
  ]
  return needed.some((other) => !model || other === model) || ipcAction.file.isModelInUse(model)
}
