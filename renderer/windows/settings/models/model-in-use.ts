import { ipcAction } from '@renderer/ipc/action'
import { getDownloadStoreState } from '@renderer/store/download.store'
import { useSpeakerDiarizationTaskStore } from '@renderer/store/speaker-diarization.store'
import { useTaskStore } from '@renderer/store/tasks.store'
import { SPEAKER_DIARIZATION_MODEL_CONFIG } from '@shared/models/auxiliary-models'

/**
 * Without a model: whether any is in use. The main process knows what its engines and downloads hold right now; only
 * this window knows what waits in its queues, and what it is unpacking.
 */
export async function checkModelInUse(model?: string): Promise<boolean> {
  const { waitingTasks, runningTasks } = useTaskStore.getState()
  const downloads = getDownloadStoreState()
  const separatesSpeakers = Object.keys(useSpeakerDiarizationTaskStore.getState().tasks).length > 0
  const needed = [
    ...[...waitingTasks, ...runningTasks].map(({ params }) => params.model),
    ...[...downloads.waiting, ...downloads.running].map(({ tag }) => tag),
    ...(separatesSpeakers ? [SPEAKER_DIARIZATION_MODEL_CONFIG.id] : []),
  ]
  return needed.some((other) => !model || other === model) || ipcAction.file.isModelInUse(model)
}
