import { fileTranscribeAction } from '@main/engines/file-transcribe.action'
import { transcriptionLimiterAction } from '@main/engines/transcription-limiter.action'

export interface RunningWork {
  isRunning(): boolean | Promise<boolean>
  /** Left out by work that simply ends with the process. */
  stop?(): Promise<unknown>
}

/** The work that a user is asked about before quitting, in the order in which it is stopped. */
export const RUNNING_WORK: Record<string, RunningWork> = {
  fileTranscription: {
    // A window's task holds its slot also while its file is converted, before any engine knows of it.
    isRunning: () => fileTranscribeAction.running || transcriptionLimiterAction.getStatus().bySource.batch > 0,
    stop: () => fileTranscribeAction.stopAll(),
  },
}

export async function stopRunningWork(): Promise<void> {
  for (const work of Object.values(RUNNING_WORK)) await work.stop?.()
}
