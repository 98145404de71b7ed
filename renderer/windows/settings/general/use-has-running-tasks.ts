import { useSpeakerDiarizationTaskStore } from '@renderer/store/speaker-diarization.store'
import { useTaskStore } from '@renderer/store/tasks.store'
import { useWindowsStore } from '@renderer/store/windows.store'

/** Whether any work is under way that reads the cache, or is about to. */
export function useHasRunningTasks() {
  const hasFileTasks = useTaskStore((store) => store.runningTasks.length + store.waitingTasks.length > 0)
  const hasSpeakerTasks = useSpeakerDiarizationTaskStore((store) => Object.keys(store.tasks).length > 0)
  const isLive = useWindowsStore(
    (store) => store.realtimeMicrophoneModal || store.realtimeAppModal || store.globalRealtimeModal,
  )
  return { hasRunningTasks: hasFileTasks || hasSpeakerTasks || isLive }
}
