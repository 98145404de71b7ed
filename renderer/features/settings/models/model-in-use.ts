import { ipcAction } from '@renderer/ipc/action'
import { modelsOfRunningWork } from '@renderer/store/running-work'

/**
 * Without a model: whether any is in use. The main process knows what its engines and downloads hold right now; only
 * this window knows what waits in its queues, and what it is unpacking.
 */
export async function checkModelInUse(model?: string): Promise<boolean> {
  return modelsOfRunningWork().some((other) => !model || other === model) || ipcAction.file.isModelInUse(model)
}
